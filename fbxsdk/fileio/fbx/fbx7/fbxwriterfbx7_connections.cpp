// The "Connections" section: one "C" record for every link between the written objects and their properties.
// The order of the records is the order in which a reader connects them again, and with it the order of
// children and channels.
#include <algorithm>
#include <unordered_set>
#include <vector>

#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxconstraintlinks.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"

namespace fbxsdk {

namespace {

// The members whose connections stand before those of all others. A document that hangs on an object as well
// joins that object's document with it: its own place has to be taken before. And a character takes over what
// its plug holds when a reader connects the two.
std::vector<FbxObject*> GetFirstMembers(const FbxDocument& document) {
    std::vector<FbxObject*> first;
    const auto add = [&first](const auto& objects) {
        first.insert(first.end(), objects.begin(), objects.end());
    };
    // Plugs stand ahead of characters, so that a plug already holds its objects when the character
    // that takes them over is connected.
    add(document.GetSrcObjects<FbxDocument>());
    add(document.GetSrcObjects<FbxControlSetPlug>());
    add(document.GetSrcObjects<FbxCharacter>());
    return first;
}

bool IsSavable(const FbxProperty& property) {
    return !property.GetFlag(FbxPropertyFlags::eNotSavable);
}

}  // namespace

// Goes through the documents of the hierarchy one by one, and in each through the first members
// and then the rest. FindTurnedLinks has to run before the first object, as IsTurned and the end
// of the per-object method read the map that it fills.
void FbxWriterFbx7_Impl::WriteObjectConnections(FbxDocument* document) {
    if (!document) return;
    WriteSectionComments(" Object connections");
    WriteBlock(*mContainer, "Connections", [&] {
        FindTurnedLinks();
        for (FbxDocument* visited : GetDocumentHierarchy(document)) {
            const std::vector<FbxObject*> first = GetFirstMembers(*visited);
            // The first members can turn up again in the full member list; without this set their
            // links would be written twice.
            const std::unordered_set<const FbxObject*> isWritten(first.begin(), first.end());
            for (FbxObject* object : first)
                WriteObjectConnections(visited, object);
            for (FbxObject* object : GetMembers(visited).mObjects) {
                if (!isWritten.contains(object)) WriteObjectConnections(visited, object);
            }
        }
    });
}

// Writes the links that end at this object or at one of its properties, in a fixed order: objects
// to the object, then for each connected property its source properties and its source objects,
// then properties to the object, and last the links that were turned round to end here.
void FbxWriterFbx7_Impl::WriteObjectConnections(FbxDocument* document, FbxObject* object) {
    if (!document || !IsWritten(object)) return;
    // These lists are members so that their memory is used again for the next object. They hold
    // the last object's ends until cleared, and the method must not be entered again while it
    // loops over them.
    auto& [rootSources, connected, sources] = mEnds;
    rootSources.clear();
    object->RootProperty.GetHandle().GetSources(nullptr, rootSources);
    // A document is written as a source of the document being visited. The objects that are its
    // own sources are not written here.
    if (object->Is<FbxDocument>()) {
        WriteFieldConnection(document, static_cast<FbxDocument*>(object));
    } else {
        for (const FbxPropertyHandle& handle : rootSources) {
            const FbxProperty end(handle);
            // An end that isn't a root property belongs to a link from a property; those wait for
            // the loop over the same list further down.
            FbxObject* source = end.IsRoot() ? end.GetFbxObject() : nullptr;
            if (source && IsLinked(*source, *object)) WriteFieldConnection(document, source, object);
        }
    }

    // A link from a property counts only if the property can be saved, its object is in the file
    // and the link isn't written the other way round.
    const auto isWrittenProperty = [this](const FbxProperty& source) {
        return !source.IsRoot() && IsSavable(source) && IsWritten(source.GetFbxObject()) && !IsTurned(source);
    };
    connected.clear();
    object->RootProperty.GetHandle().GetConnected(connected);
    for (const FbxPropertyHandle& handle : connected) {
        const FbxProperty property(handle);
        if (!IsSavable(property)) continue;
        sources.clear();
        handle.GetSources(nullptr, sources);
        for (const FbxPropertyHandle& end : sources) {
            const FbxProperty source(end);
            if (isWrittenProperty(source)) WriteFieldConnection(document, source, property);
        }
        // The object at the other end of a turned link is left out here, since the link is written
        // when that object has its own turn. With source S and property P of constraint C, "OP S C
        // P" becomes "PO C P S". Other source objects of the same property keep the usual form.
        const FbxObject* turned = IsTurned(property) ? property.GetSrcObject() : nullptr;
        for (const FbxPropertyHandle& end : sources) {
            const FbxProperty source(end);
            if (source.IsRoot() && IsWritten(source.GetFbxObject()) && source.GetFbxObject() != turned)
                WriteFieldConnection(document, source.GetFbxObject(), property);
        }
    }

    for (const FbxPropertyHandle& handle : rootSources) {
        const FbxProperty source(handle);
        if (isWrittenProperty(source)) WriteFieldConnection(document, source, object);
    }
    // The links that were left out at the constraint's property, now with this object as their
    // destination.
    const auto turned = mTurnedLinks.find(object);
    if (turned == mTurnedLinks.end()) return;
    for (const FbxProperty& link : turned->second) {
        if (IsWritten(link.GetFbxObject())) WriteFieldConnection(document, link, object);
    }
}

// Collects the constraint links that files up to rules version 201400 hold in the opposite
// direction, under the object that is their source in the scene. For later versions the map stays
// empty, and IsTurned then answers at once. A link without a source object has nothing to turn to
// and is left out.
void FbxWriterFbx7_Impl::FindTurnedLinks() {
    mTurnedLinks.clear();
    if (!mScene || GetRulesVersion() > 201400) return;
    for (const FbxProperty& link : GetOlderConstraintLinks(*mScene)) {
        if (FbxObject* object = link.GetSrcObject()) mTurnedLinks[object].push_back(link);
    }
}

bool FbxWriterFbx7_Impl::IsTurned(const FbxProperty& property) const {
    if (mTurnedLinks.empty() || !property.GetFbxObject()->Is<FbxConstraint>()) return false;
    // A property without a source object looks up null, which FindTurnedLinks never puts in the
    // map, so the answer is false.
    const auto found = mTurnedLinks.find(property.GetSrcObject());
    return found != mTurnedLinks.end() &&
           std::find(found->second.begin(), found->second.end(), property) != found->second.end();
}

const char* FbxWriterFbx7_Impl::GetPath(const FbxProperty& property) {
    return GetPropertyHead(property, property.GetFlags()).Get().front().c_str();
}

// The child is the source and the document the destination, as with a link between two plain
// objects.
bool FbxWriterFbx7_Impl::WriteFieldConnection(FbxDocument* document, FbxDocument* child) {
    return WriteFieldConnection(document, static_cast<FbxObject*>(child), document);
}

// False means that there is no link to write: an end is missing, or both are the same object. An
// attribute link that is left out on purpose still gives true.
bool FbxWriterFbx7_Impl::WriteFieldConnection(FbxDocument*, FbxObject* source, FbxObject* destination) {
    if (!source || !destination || source == destination) return false;
    // Without the models' attributes in the file there is nothing to connect.
    if (source->Is<FbxNodeAttribute>() && destination->Is<FbxNode>() && !mWritesModels) return true;
    WriteCommentsForConnections(source, destination);
    mContainer->FieldWriteBegin("C");
    mContainer->FieldWriteS("OO");
    mContainer->FieldWriteLL(GetObjectId(source));
    mContainer->FieldWriteLL(GetObjectId(destination));
    mContainer->FieldWriteEnd();
    return true;
}

bool FbxWriterFbx7_Impl::WriteFieldConnection(FbxDocument* document, FbxObject* source,
                                              const FbxProperty& destination) {
    if (!source || !destination.IsValid()) return false;
    // The visited document as a source is not named by an id: the record is "EP", id, path instead
    // of "OP", source id, id, path. A reader has to tell from the first value how many follow.
    const bool isDocument = source == document;
    WriteCommentsForConnections(isDocument ? nullptr : source, destination.GetFbxObject());
    mContainer->FieldWriteBegin("C");
    mContainer->FieldWriteS(isDocument ? "EP" : "OP");
    if (!isDocument) mContainer->FieldWriteLL(GetObjectId(source));
    mContainer->FieldWriteLL(GetObjectId(destination.GetFbxObject()));
    mContainer->FieldWriteS(GetPath(destination));
    mContainer->FieldWriteEnd();
    return true;
}

// A path stands right behind the id of the object that it belongs to, so here it comes between the
// two ids, and in "OP" at the end.
bool FbxWriterFbx7_Impl::WriteFieldConnection(FbxDocument*, const FbxProperty& source,
                                              FbxObject* destination) {
    if (!source.IsValid() || !destination) return false;
    WriteCommentsForConnections(source.GetFbxObject(), destination);
    mContainer->FieldWriteBegin("C");
    mContainer->FieldWriteS("PO");
    mContainer->FieldWriteLL(GetObjectId(source.GetFbxObject()));
    mContainer->FieldWriteS(GetPath(source));
    mContainer->FieldWriteLL(GetObjectId(destination));
    mContainer->FieldWriteEnd();
    return true;
}

// Both ends are properties, so each id has its path behind it: four values after "PP".
bool FbxWriterFbx7_Impl::WriteFieldConnection(FbxDocument*, const FbxProperty& source,
                                              const FbxProperty& destination) {
    if (!source.IsValid() || !destination.IsValid()) return false;
    WriteCommentsForConnections(source.GetFbxObject(), destination.GetFbxObject());
    mContainer->FieldWriteBegin("C");
    mContainer->FieldWriteS("PP");
    mContainer->FieldWriteLL(GetObjectId(source.GetFbxObject()));
    mContainer->FieldWriteS(GetPath(source));
    mContainer->FieldWriteLL(GetObjectId(destination.GetFbxObject()));
    mContainer->FieldWriteS(GetPath(destination));
    mContainer->FieldWriteEnd();
    return true;
}

void FbxWriterFbx7_Impl::WriteCommentsForConnections(const FbxObject* source, const FbxObject* destination) {
    // Binary files have no comments, and names are costly to put together.
    if (mContainer->IsBinary()) return;
    // The source is null for an "EP" link, which gives an empty name: the comment for a
    // destination "Lamp" then reads ", Lamp".
    const auto getName = [](const FbxObject* object) {
        return object ? object->GetNameWithNameSpacePrefix() : FbxString();
    };
    mContainer->WriteComments("");
    mContainer->WriteComments(getName(source) + ", " + getName(destination));
}

}  // namespace fbxsdk
