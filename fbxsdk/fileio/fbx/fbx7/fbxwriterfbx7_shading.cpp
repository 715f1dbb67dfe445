// The records of materials and textures. The reader's side is fbxreaderfbx7_shading.cpp.
#include <vector>

#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7shading.h"
#include "fbxsdk/fileio/fbx/fbxtemporarychanges.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxproceduraltexture.h"

namespace fbxsdk {

namespace {

// The value of a colour or, as its first component, of a number.
FbxDouble3 GetNumbers(const FbxProperty& property) {
    // A number of 0.25 becomes (0.25, 0, 0), so that the code below can treat colours and numbers
    // alike.
    return property.GetHandle().GetType() == eFbxDouble3 ? property.Get<FbxDouble3>()
                                                         : FbxDouble3(property.Get<double>(), 0.0, 0.0);
}

// Nobody is told, since nothing will have changed in the end.
void SetNumbers(const FbxProperty& property, const FbxDouble3& value) {
    const FbxPropertyHandle handle = property.GetHandle();
    // For a number only the first double of the value is read, which works because the first
    // component lies at its start.
    handle.Set(&value, handle.GetType() == eFbxDouble3 ? eFbxDouble3 : eFbxDouble, false);
}

// Gives a material the older form of its channels for as long as its record is written. What it had under
// those names it has again afterwards.
class OlderChannels {
public:
    OlderChannels(FbxSurfaceMaterial& material, const FbxSurfaceMaterial* original) {
        // Other materials have none of these channels and keep their properties as they are.
        if (!material.Is<FbxSurfaceLambert>()) return;
        const bool isPhong = material.Is<FbxSurfacePhong>();
        // An original of a lesser class lacks some of the properties that GetValues looks up, so
        // it can't serve for comparison and the channels are written in full.
        if (original && !(isPhong ? original->Is<FbxSurfacePhong>() : original->Is<FbxSurfaceLambert>()))
            original = nullptr;
        for (const Fbx7OlderChannel& channel : kFbx7OlderChannels) {
            // A Lambert material has no properties for the channels that need Phong.
            if (isPhong || !channel.mNeedsPhong) Add(material, original, channel);
        }
    }

private:
    // What an older channel is computed from. Two materials with equal inputs get the same result,
    // so comparing these is enough.
    struct Values {
        FbxDouble3 mValue;
        double mFactor;
        bool operator==(const Values&) const = default;
    };

    static Values GetValues(const FbxObject& material, const Fbx7OlderChannel& channel) {
        const FbxProperty& root = material.RootProperty;
        // A channel without a factor property counts as having the factor 1.
        return {GetNumbers(root.Find(channel.mName)),
                channel.mFactor ? root.Find(channel.mFactor).Get<double>() : 1.0};
    }

    static FbxDouble3 Compute(const Values& values, Fbx7OlderChannel::EForm form) {
        const auto& [value, factor] = values;
        // With a factor of 0.5 and the value (0.2, 0.4, 0.6) the mean is 0.2. That makes an
        // opacity of 0.8, a reflectivity of 0.1 and a colour of (0.1, 0.2, 0.3).
        const double mean = factor * (value[0] + value[1] + value[2]) / 3.0;
        switch (form) {
            case Fbx7OlderChannel::eOpacity:
                return {1.0 - mean, 0.0, 0.0};
            // The factor counts twice: that is how the number is understood.
            case Fbx7OlderChannel::eReflectivity:
                return {factor * mean, 0.0, 0.0};
            default:
                return {value[0] * factor, value[1] * factor, value[2] * factor};
        }
    }

    // Either hides the older property, creates it or overwrites it for a while. Each change is
    // noted in mChanges, which takes it back when this object goes.
    void Add(FbxSurfaceMaterial& material, const FbxObject* original, const Fbx7OlderChannel& channel) {
        const Values values = GetValues(material, channel);
        FbxProperty property = material.RootProperty.Find(channel.mOlderName);
        // Nothing differs from the original here, so the channel has no place in the record.
        if (original && values == GetValues(*original, channel)) {
            mChanges.Hide(&material, property);
            return;
        }
        const bool isColor = channel.mForm == Fbx7OlderChannel::eColor;
        if (!property.IsValid()) {
            // The step finds the property by name because it is noted before the property exists.
            mChanges.AddStep(
                [&material, name = channel.mOlderName] { material.RootProperty.Find(name).Destroy(); });
            property = FbxProperty::Create(&material, isColor ? FbxDouble3DT : FbxDoubleDT,
                                           channel.mOlderName, "", false);
        } else if (property.GetHandle().GetType() == (isColor ? eFbxDouble3 : eFbxDouble)) {
            // The former value has to be read before SetNumbers overwrites it below. The inherit
            // type is kept along with it, or a property that inherited its value would be left
            // with one of its own.
            mChanges.AddStep(
                [property, former = GetNumbers(property), inheritType = property.GetValueInheritType()] {
                    SetNumbers(property, former);
                    // Comes after the value, so that setting the value doesn't have the last word
                    // on inheritance.
                    property.GetHandle().SetValueInheritType(inheritType);
                });
        } else {
            // A property with the older name but another type is left alone, and is written with
            // the value it has.
            return;
        }
        SetNumbers(property, Compute(values, channel.mForm));
    }

    FbxTemporaryChanges mChanges;
};

// With a shading model of its own a material comes back without its class, and then has no other channels
// than those in its record.
bool KeepsItsClass(const FbxSurfaceMaterial& material) {
    if (!material.Is<FbxSurfaceLambert>()) return true;
    // Phong is asked for first, since a Phong material is a Lambert one too.
    const FbxClassId needed =
        material.Is<FbxSurfacePhong>() ? FbxSurfacePhong::ClassId : FbxSurfaceLambert::ClassId;
    // Judges by the text that goes into the record. A Phong material whose text stands for plain
    // Lambert fails the test, while a Lambert material whose text stands for Phong passes, as that
    // class derives from Lambert.
    return Fbx7ClassOfShadingModel(material.ShadingModel.Get()).Is(needed);
}

}  // namespace

// Where there is an original, the shading model and the layer flag are written only if they differ
// from it. The version is written in any case.
bool FbxWriterFbx7_Impl::WriteFbxObject(FbxSurfaceMaterial* material) {
    return WriteClassRecord(material, "Material", [&] {
        const FbxSurfaceMaterial* original = GetOriginal(material);
        mContainer->FieldWriteI("Version", 102);
        const FbxString shadingModel = material->ShadingModel.Get();
        // The comparison minds the case although the file gets the text in lower case, so "Phong"
        // against "phong" counts as a difference.
        if (!original || shadingModel != original->ShadingModel.Get())
            mContainer->FieldWriteS("ShadingModel", shadingModel.Lower());
        const bool isMultiLayer = material->MultiLayer.Get();
        if (!original || isMultiLayer != original->MultiLayer.Get())
            mContainer->FieldWriteI("MultiLayer", isMultiLayer ? 1 : 0);
        // Has to be a named object: it must outlive the call of WriteObjectProperties, and a
        // temporary would take the older channels back at once.
        const OlderChannels olderChannels(*material, original);
        StepProgress(material);
        // Called directly, and with its own progress step, because WriteObjectPropertiesAndFlags
        // has no way to ask for the whole set. A material that comes back without its class would
        // have no template to fill the gaps.
        WriteObjectProperties(material, !KeepsItsClass(*material));
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxFileTexture* texture) {
    return WriteClassRecord(texture, "Texture", [&] {
        using Texture = FbxFileTexture;
        const Texture* original = GetOriginal(texture);
        // The same function reads the texture and its original, so that derived texts such as
        // prefixed names are compared in the form in which they are written.
        const auto writeText = [&](const char* record, auto getText) {
            const FbxString text = getText(*texture);
            if (!original || text != getText(*original)) mContainer->FieldWriteS(record, text);
        };
        const auto writePair = [&](const char* record, auto getPair) {
            const FbxVector2 pair = getPair(*texture);
            if (!original || pair != getPair(*original)) mContainer->FieldWriteDn(record, pair.Buffer(), 2);
        };

        if (!original) mContainer->FieldWriteS("Type", texture->GetTextureType());
        mContainer->FieldWriteI("Version", 202);
        writeText("TextureName", [](const Texture& t) { return t.GetNameWithNameSpacePrefix(); });
        WriteObjectPropertiesAndFlags(texture);
        // An empty media name stays an empty text instead of a bare prefix.
        writeText("Media", [](const Texture& t) {
            return t.GetMediaName().IsEmpty() ? FbxString()
                                              : FbxManager::PrefixName("Video::", t.GetMediaName());
        });
        writeText("FileName", [](const Texture& t) { return FbxString(t.GetFileName()); });
        writeText("RelativeFilename", [](const Texture& t) { return FbxString(t.GetRelativeFileName()); });
        writePair("ModelUVTranslation", [](const Texture& t) { return t.GetUVTranslation(); });
        writePair("ModelUVScaling", [](const Texture& t) { return t.GetUVScaling(); });
        // A source that the table doesn't list is written as "None".
        writeText("Texture_Alpha_Source", [](const Texture& t) {
            return FbxString(FindFbx7Token(kFbx7AlphaSources, t.GetAlphaSource(), "None"));
        });
        // A clone starts without cropping, whatever the original has.
        const int cropping[] = {texture->GetCroppingLeft(), texture->GetCroppingRight(),
                                texture->GetCroppingTop(), texture->GetCroppingBottom()};
        if (!original || cropping[0] || cropping[1] || cropping[2] || cropping[3]) {
            // The order is left, right, top, bottom, and all four are written even if only one is
            // set.
            mContainer->FieldWriteBegin("Cropping");
            for (const int pixels : cropping)
                mContainer->FieldWriteI(pixels);
            mContainer->FieldWriteEnd();
        }
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxLayeredTexture* texture) {
    return WriteClassRecord(texture, "LayeredTexture", [&] {
        // The version number below tells whether alphas follow, so the two must go by the same
        // condition.
        const bool hasAlphas = GetRulesVersion() > 201100;
        mContainer->FieldWriteI("LayeredTexture", hasAlphas ? 101 : 100);
        WriteObjectPropertiesAndFlags(texture);

        // Both lists below run over these inputs in this order, so the entries of one position
        // belong to the same texture.
        const std::vector<int> written = GetLinkedSources<FbxTexture>(*texture);
        mContainer->FieldWriteBegin("BlendModes");
        for (const int input : written) {
            // Preset, as is the alpha below, so that an input without an entry still fills its
            // position.
            FbxLayeredTexture::EBlendMode mode = FbxLayeredTexture::eNormal;
            texture->GetTextureBlendMode(input, mode);
            mContainer->FieldWriteI(mode);
        }
        mContainer->FieldWriteEnd();
        if (hasAlphas) {
            mContainer->FieldWriteBegin("Alphas");
            for (const int input : written) {
                double alpha = 1.0;
                texture->GetTextureAlpha(input, alpha);
                mContainer->FieldWriteD(alpha);
            }
            mContainer->FieldWriteEnd();
        }
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxProceduralTexture* texture) {
    return WriteClassRecord(texture, "ProceduralTexture", [&] {
        mContainer->FieldWriteI("ProceduralTexture", 100);
        WriteObjectPropertiesAndFlags(texture);
    });
}

}  // namespace fbxsdk
