// A module with one plug-in, which selects its settings object when it hears of a changed property, and names
// it after what it finds in a file.
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxplugin.h"

namespace fbxsdk {
namespace {

class ModulePlugin : public FbxPlugin {
public:
    explicit ModulePlugin(void* module) : FbxPlugin({"Module", "2.0"}, module) {}
    void Destroy() override { delete this; }
    void WriteParameters(FbxObject& parameters) override {
        FbxProperty::Create(&parameters, FbxStringDT, "Cloth").Set(FbxString("silk"));
    }
    void ReadParameters(FbxObject& parameters) override {
        GetPluginSettings()->SetName(parameters.RootProperty.Find("Cloth").Get<FbxString>());
    }

protected:
    class Handler : public FbxEventHandler {
    public:
        explicit Handler(ModulePlugin& plugin) : mPlugin(plugin) {}
        int GetHandlerEventType() override { return FbxObjectPropertyChanged::GetStaticTypeId(); }
        void FunctionCall(const FbxEventBase&) override { mPlugin.GetPluginSettings()->SetSelected(true); }
        FbxListener* GetListener() override { return &mPlugin; }

    private:
        ModulePlugin& mPlugin;
    };

    bool SpecificInitialize() override {
        GetData().mQueryEmitter->AddListener(*new Handler(*this));
        return true;
    }
    bool SpecificTerminate() override { return true; }
};

}  // namespace
}  // namespace fbxsdk

extern "C" void RegisterFbxPlugins(fbxsdk::FbxPluginContainer& container, void* module) {
    container.Register(*new fbxsdk::ModulePlugin(module));
}
