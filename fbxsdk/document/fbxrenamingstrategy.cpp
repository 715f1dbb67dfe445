/*
 * Makes the names of a scene's objects unique before an old file is written, gives them back
 * afterwards, and strips the marks from names that were read. Encoding visits the objects in a
 * fixed order and passes a copy of each name through the version's EncodeString, which ends in
 * EncodeUnique and its table of names. Each object that gets renamed is noted first with its old
 * name and namespace, and RestoreNames works through these notes. The table outlives RestoreNames:
 * without CleanUp, a second encoding takes all earlier names for duplicates.
 */
#include "fbxsdk/document/fbxrenamingstrategy.h"

#include <atomic>

#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxrenamingstrategyutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/rigging/fbxconstraint.h"
#include "fbxsdk/rigging/fbxdeformer.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxsubdeformer.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

namespace {

template <class T, class Visit>
void VisitObjects(const FbxScene& scene, Visit& visit) {
    for (T* object : scene.GetSrcObjects<T>())
        visit(*object);
}

// Objects of equal names are numbered in this order.
template <class Visit>
void VisitNamedObjects(const FbxScene& scene, Visit visit) {
    // Whoever comes first keeps the plain name: a node and its attribute both called "Arm" become
    // "Arm" and "Arm_ncl1_1".
    VisitObjects<FbxNode>(scene, visit);
    VisitObjects<FbxNodeAttribute>(scene, visit);
    VisitObjects<FbxPose>(scene, visit);
    VisitObjects<FbxGlobalSettings>(scene, visit);
    VisitObjects<FbxSurfaceMaterial>(scene, visit);
    VisitObjects<FbxTexture>(scene, visit);
    VisitObjects<FbxVideo>(scene, visit);
    VisitObjects<FbxDeformer>(scene, visit);
    VisitObjects<FbxSubDeformer>(scene, visit);
    VisitObjects<FbxConstraint>(scene, visit);
}

// Only files need these names: nobody else hears of them.
void Rename(FbxObject& object, const char* name, const char* nameSpace) {
    object.GetNameHandler().SetCurrentName(name);
    object.SetNameSpace(nameSpace);
}

}  // namespace

// ---- What both versions share

void FbxRenamingStrategyBase::CleanUp() {
    mNames.clear();
    mFormerNames.clear();
}

bool FbxRenamingStrategyBase::DecodeScene(FbxScene* scene) {
    if (!scene) return false;
    bool isChanged = false;
    VisitNamedObjects(*scene, [&](FbxObject& object) {
        FbxNameHandler name(object.GetName());
        const bool isDecoded = DecodeString(name);
        isChanged |= isDecoded;
        if (isDecoded) object.GetNameHandler().SetCurrentName(name.GetCurrentName());
        // The namespace goes even when the name had no mark, and this alone does not count as a
        // change.
        object.SetNameSpace("");
    });
    return isChanged;
}

bool FbxRenamingStrategyBase::DecodeString(FbxNameHandler& name) {
    FbxString decoded = name.GetCurrentName();
    // Both decoders must run, so their answers are stored before they are tested.
    // "bone_ncl1_2_ncl2_lu1" becomes "bone_ncl2_lu1" and then "Bone".
    const bool hadNumber = FbxRenamingStrategyUtils::DecodeDuplicate(decoded);
    const bool hadCase = FbxRenamingStrategyUtils::DecodeCaseInsensitive(decoded);
    if (!hadNumber && !hadCase) return false;
    name.SetCurrentName(decoded);
    return true;
}

bool FbxRenamingStrategyBase::EncodeObjects(FbxScene* scene, bool withShapes) {
    if (!scene) return false;
    bool isChanged = false;
    VisitNamedObjects(*scene, [&](FbxObject& object) {
        if (!withShapes && object.Is<FbxShape>()) return;
        FbxNameHandler name(object.GetName());
        const bool isEncoded = EncodeString(name, false);
        isChanged |= isEncoded;
        // An object is left alone only when its namespace stays, too. One that just gets another
        // namespace is renamed and noted, but doesn't make the result true.
        if (!isEncoded && object.GetNameSpaceOnly() == name.GetNameSpace()) return;
        mFormerNames.push_back({&object, object.GetName(), object.GetNameSpaceOnly()});
        Rename(object, name.GetCurrentName(), name.GetNameSpace());
    });
    return isChanged;
}

void FbxRenamingStrategyBase::RestoreNames() {
    // From the last: an object can have been renamed more than once.
    for (; !mFormerNames.empty(); mFormerNames.pop_back()) {
        const FormerName& former = mFormerNames.back();
        if (former.mObject) Rename(*former.mObject, former.mName, former.mNameSpace);
    }
}

bool FbxRenamingStrategyBase::EncodeUnique(FbxNameHandler& name, bool needsMark) {
    const FbxString given = name.GetCurrentName();
    const auto [known, isNew] = mNames.emplace(given.Buffer(), 0);
    // The loop below inserts into the same map. References to its elements survive a rehash,
    // iterators don't, so only this reference may be used from there on.
    int& number = known->second;
    FbxString encoded = given;
    if (!isNew || needsMark) {
        // A repeated name counts on from its last number: the third "Arm" gets 2. A new name that
        // merely needs a mark starts at 0, as in "Bone(1)_ncl1_0". Marked names enter the table as
        // well, so an object really called "Arm_ncl1_1" can't collide with one made here.
        if (!isNew) ++number;
        // Another object may bear the marked name already.
        for (;; ++number) {
            encoded = given;
            FbxRenamingStrategyUtils::EncodeDuplicate(encoded, number);
            if (mNames.emplace(encoded.Buffer(), 0).second) break;
        }
        name.SetCurrentName(encoded);
    }
    // The last symbol counts: "a:b:Arm" gets the namespace "a:b" and keeps its full name. Without
    // a symbol the handler's namespace stays as it was.
    const int symbol = encoded.ReverseFind(mNameSpaceSymbol);
    if (symbol >= 0) name.SetNameSpace(encoded.Left(static_cast<std::size_t>(symbol)));
    return encoded != given;
}

// ---- Version 5

bool FbxRenamingStrategyFbx5::EncodeScene(FbxScene* scene) {
    return EncodeObjects(scene, true);
}

bool FbxRenamingStrategyFbx5::EncodeString(FbxNameHandler& name, bool) {
    // A scratch copy: only whether decoding would cut something matters, and the name itself
    // reaches EncodeUnique untouched.
    FbxString decoded = name.GetCurrentName();
    // A list of names ends where one is empty.
    return EncodeUnique(name, decoded.IsEmpty() || FbxRenamingStrategyUtils::DecodeDuplicate(decoded));
}

// ---- Version 6

bool FbxRenamingStrategyFbx6::EncodeScene(FbxScene* scene) {
    return EncodeObjects(scene, false);
}

bool FbxRenamingStrategyFbx6::EncodeString(FbxNameHandler& name, bool keepReservedName) {
    // Shared by all strategies of the process, which may run on different threads, hence atomic.
    // The numbers go on from scene to scene.
    static std::atomic<int> gReservedNameCount = 0;
    FbxString encoded = name.GetCurrentName();
    const bool isReserved = !keepReservedName && encoded.CompareNoCase("Scene") == 0;
    if (isReserved) {
        FbxRenamingStrategyUtils::EncodeDuplicate(encoded, ++gReservedNameCount);
        name.SetCurrentName(encoded);
    }
    // EncodeUnique stands first so that it also runs for a reserved name, which has to enter the
    // table and get its namespace.
    return EncodeUnique(name, false) || isReserved;
}

}  // namespace fbxsdk
