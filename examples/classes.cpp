// A C++ program that makes and saves a scene with the classes. It needs a library that exports them.
#include <cstdio>

#include <fbxsdk/document/fbxscene.h>
#include <fbxsdk/fileio/fbxexporter.h>
#include <fbxsdk/nodes/fbxnode.h>
#include <fbxsdk/objects/fbxmanager.h>

using namespace fbxsdk;

int main() {
    FbxManager* manager = FbxManager::Create();
    FbxScene* scene = FbxScene::Create(manager, "Scene");
    FbxNode* hips = FbxNode::Create(scene, "Hips");
    hips->LclTranslation = FbxDouble3(0, 95, 0);
    scene->GetRootNode()->AddChild(hips);
    FbxExporter* exporter = FbxExporter::Create(manager, "");
    const bool saved = exporter->Initialize("hips.fbx") && exporter->Export(scene);
    if (!saved) std::fprintf(stderr, "failed: %s\n", exporter->GetStatus().GetErrorString());
    manager->Destroy();
    return saved ? 0 : 1;
}
