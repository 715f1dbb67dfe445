// The fast end of a scene: finds everything that only the scene holds, cuts what joins it to the rest, and
// then drops all remaining connections at once instead of one by one.
#include <vector>

#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

namespace {

// Calls visit for the object's root property and for every property below it.
template <class Visit>
void ForEachProperty(const FbxObject* object, Visit visit) {
    const FbxProperty root = object->RootProperty;
    visit(root);
    for (const FbxProperty property : FbxPropertiesBelow(root))
        visit(property);
}

int CountDestinations(const FbxObject* object) {
    int count = 0;
    ForEachProperty(object, [&](const FbxProperty& property) { count += property.GetDstCount(); });
    return count;
}

// Disconnects the object from the destinations whose owners are marked, or from the others.
void DisconnectDestinations(FbxObject* object, const FbxMarkedObjects& marked, bool whenMarked) {
    ForEachProperty(object, [&](FbxProperty property) {
        for (int i = property.GetDstCount() - 1; i >= 0; --i) {
            const FbxProperty destination = property.GetDst(i);
            if ((marked.count(destination.GetFbxObject()) != 0) == whenMarked)
                property.DisconnectDst(destination);
        }
    });
}

}  // namespace

void FbxMarkObject(FbxObject* object, FbxDestinationCounts& counts, FbxMarkedObjects& marked,
                   FbxArray<FbxObject*>& output) {
    // Scenes nest nodes deeper than the call stack goes.
    struct Level {
        std::vector<FbxObject*> sources;
        std::size_t next = 0;
    };
    std::vector<Level> levels;
    const auto enter = [&](FbxObject* entered) {
        counts.erase(entered);
        if (!marked.insert(entered).second) return;
        output.Add(entered);
        Level level;
        ForEachProperty(entered, [&](const FbxProperty& property) {
            const int count = property.GetSrcCount();
            for (int i = 0; i < count; ++i) {
                if (FbxObject* source = property.GetSrc(i).GetFbxObject()) level.sources.push_back(source);
            }
        });
        levels.push_back(std::move(level));
    };
    enter(object);
    while (!levels.empty()) {
        Level& level = levels.back();
        if (level.next == level.sources.size()) {
            levels.pop_back();
            continue;
        }
        FbxObject* source = level.sources[level.next++];
        auto [count, isNew] = counts.try_emplace(source, 0);
        if (isNew) count->second = CountDestinations(source);
        if (count->second-- == 1) enter(source);
    }
}

void FbxCleanUpConnectionsAtDestructionBoundary(FbxScene* scene, FbxArray<FbxObject*>& output) {
    std::vector<FbxObject*> roots{scene};
    const int memberCount = scene->GetMemberCount();
    for (int i = 0; i < memberCount; ++i) {
        roots.push_back(scene->GetMember(i));
    }
    FbxDestinationCounts counts;
    FbxMarkedObjects marked;
    for (FbxObject* root : roots) {
        FbxMarkObject(root, counts, marked, output);
    }
    for (FbxObject* root : roots) {
        DisconnectDestinations(root, marked, false);
    }
    // What is left was reached from the dying objects, but others hold it too.
    for (const auto& [survivor, count] : counts) {
        if (marked.count(survivor) == 0) DisconnectDestinations(survivor, marked, true);
    }
}

void FbxScene::DestroyLoneThumbnail() {
    FbxDocumentInfo* info = GetDocumentInfo();
    FbxThumbnail* thumbnail = info ? info->GetSceneThumbnail() : nullptr;
    if (!thumbnail) return;
    const FbxProperty& root = thumbnail->RootProperty;
    if (root.GetSrcCount() + root.GetDstCount() < 2) thumbnail->Destroy();
}

void FbxScene::ForceKill() {
    FbxManager* manager = GetFbxManager();
    manager->IncreaseDestroyingSceneFlag();
    manager->UnregisterObject(this);
    ReleaseOwnData();

    SetWipeMode(true);
    FbxArray<FbxObject*> dying;
    FbxCleanUpConnectionsAtDestructionBoundary(this, dying);
    // All lists go before the first object does: afterwards nothing can reach a freed one.
    std::vector<FbxWeakPtr<FbxObject>> objects;
    std::vector<FbxWeakPtr<FbxDocument>> documents;
    for (FbxObject* object : dying) {
        ForEachProperty(object,
                        [](const FbxProperty& property) { property.GetHandle().WipeAllConnections(); });
        if (object == this) continue;
        if (object->Is<FbxDocument>()) {
            documents.emplace_back(static_cast<FbxDocument*>(object));
        } else {
            objects.emplace_back(object);
        }
    }
    for (const FbxWeakPtr<FbxObject>& object : objects) {
        if (object) object->Destroy();
    }
    for (const FbxWeakPtr<FbxDocument>& document : documents) {
        if (!document) continue;
        if (document->Is<FbxScene>()) {
            SetWipeMode(false);
            static_cast<FbxScene*>(document.Get())->ForceKill();
            SetWipeMode(true);
        } else {
            document->Destroy();
        }
    }
    Destroy(true);
    SetWipeMode(false);
    manager->DecreaseDestroyingSceneFlag();
}

}  // namespace fbxsdk
