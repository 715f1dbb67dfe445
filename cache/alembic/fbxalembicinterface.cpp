/*
 * Turns an archive into a table of the objects it handles and gives each a list of channels, one
 * for each property that changes over time. Open builds both once: FillMaps walks the tree, then
 * AddChannels goes through the scalars and arrays of each object. GetChannelIdFromName hands out
 * ids, and the questions that take an id find their channel through TrueChannel, which also sets
 * mCurrentObject. GetNumChannels therefore answers for the object asked about last. Mesh samples
 * are read by mGeometry, and Sound turns damage met there into a plain refusal.
 */
#include "cache/alembic/fbxalembicinterface.h"

#include <algorithm>

using fbxsdk::FbxString;
using fbxsdk::FbxTime;
using ogawa::IObject;
using ogawa::kStrictMatching;

namespace {

// Indexed by the factory's CoreType, so the order has to follow that enum. Each starts with a
// space because it is appended straight to the message.
constexpr const char* kKindNames[] = {" (HDF5)", " (Ogawa)", " (Layer)", " (Unknown)"};

// What a damaged archive can't answer, it doesn't answer.
template <class Result, class Ask>
Result Sound(Result otherwise, Ask ask) {
    // Only ogawa::Damage is absorbed; other exceptions, such as a failed allocation, pass through.
    try {
        return ask();
    } catch (const ogawa::Damage&) {
        return otherwise;
    }
}

// Half and double count as floats too, so true doesn't mean that GetChannelBuffer can deliver the
// channel.
bool IsFloat(ogawa::PlainOldDataType type) {
    return type == ogawa::kFloat16POD || type == ogawa::kFloat32POD || type == ogawa::kFloat64POD;
}

}  // namespace

bool AlembicInterface::IsMaterial(const IObject& object) {
    return ogawa::IMaterial::matches(object.getMetaData(), kStrictMatching);
}

bool AlembicInterface::IsGeometry(const IObject& object) {
    const ogawa::MetaData& data = object.getMetaData();
    return ogawa::IPolyMesh::matches(data, kStrictMatching) ||
           ogawa::ICurves::matches(data, kStrictMatching) || ogawa::ISubD::matches(data, kStrictMatching) ||
           ogawa::INuPatch::matches(data, kStrictMatching);
}

bool AlembicInterface::IsXForm(const IObject& object) {
    return ogawa::IXform::matches(object.getMetaData(), kStrictMatching);
}

bool AlembicInterface::IsHandled(const IObject& object) const {
    return IsMaterial(object) || IsGeometry(object) || (mIncludeTransforms && IsXForm(object));
}

bool AlembicInterface::Open(const char* fileName, int) {
    if (!fileName || !*fileName) return false;
    if (mArchive.valid()) return mFileName == fileName;
    ogawa::IFactory::CoreType type;
    mArchive = ogawa::IFactory::getArchive(fileName, type);
    if (!mArchive.valid()) {
        if (mStatus)
            mStatus->SetCode(fbxsdk::FbxStatus::eUnknownError, "Invalid or unsupported Alembic archive%s",
                             kKindNames[type]);
        return false;
    }
    mFileName = fileName;
    const ogawa::ArchiveInfo info = ogawa::GetArchiveInfo(mArchive);
    mInfo = {info.mApplicationWriter.c_str(), info.mAlembicVersion.c_str(), info.mAlembicApiVersion,
             info.mDateWritten.c_str(), info.mUserDescription.c_str()};
    FillMaps();
    // Scalars come before arrays, so where both hold a property of the same name, the search in
    // GetChannelIdFromName finds the scalar.
    for (Object& object : mObjects) {
        AddChannels<ogawa::IScalarProperty>(object);
        AddChannels<ogawa::IArrayProperty>(object);
    }
    return true;
}

// Each object before those below it. One that doesn't keep what its schema promises is left out, those below
// it are not.
void AlembicInterface::FillMaps() {
    std::vector<IObject> open = {mArchive.getTop()};
    while (!open.empty()) {
        const IObject object = open.back();
        open.pop_back();
        // Pushed in reverse, so that the stack gives them back in the archive's order: a top with
        // A (holding A1) and B yields A, A1, B. This comes before the tests below, which is why
        // the children of a skipped object are still visited.
        for (std::size_t i = object.getNumChildren(); i-- > 0;)
            open.push_back(object.getChild(i));
        if (!object.getParent().valid() || !IsHandled(object)) continue;
        std::unique_ptr<FbxAlembicObject> entry = Sound(
            std::unique_ptr<FbxAlembicObject>(), [&] { return std::make_unique<FbxAlembicObject>(object); });
        if (!entry) continue;
        // The count before the push is the place that the object is about to take, so these two
        // lines must stay in this order.
        mNames.emplace(object.getFullName(), GetObjectCount());
        mObjects.push_back({std::move(entry), {}});
    }
}

template <class Property>
void AlembicInterface::AddChannels(Object& object) {
    constexpr bool kIsArray = std::is_same_v<Property, ogawa::IArrayProperty>;
    for (int i = 0; i < object.mObject->GetPropertyCount<Property>(); ++i) {
        const Property property = object.mObject->GetProperty<Property>(i);
        // Still properties get no channel, so a channel's place and its property's place can
        // differ: with scalar 0 constant and scalar 1 animated, channel 0 has mProperty 1.
        if (property.isConstant() || property.getNumSamples() < 2) continue;
        const ogawa::DataType& type = property.getHeader().getDataType();
        const std::string& name = property.getName();
        Kind kind = kOther;
        // Any property may have these names; only what the mesh's own arrays look like is read as such.
        if (kIsArray && type.pod == ogawa::kFloat32POD)
            kind = name == "P" && type.extent == 3   ? kPoints
                   : name == "N" && type.extent == 3 ? kNormals
                   : name == "U" && type.extent == 2 ? kUVs
                                                     : kOther;
        object.mChannels.push_back({i, kIsArray, name.c_str(), type.getNumBytes(), type.extent,
                                    FindBufferLength(object, kind), IsFloat(type.pod), kind});
    }
}

// Gives 0 for kOther and for arrays whose damage shows here, so that Open can go on with the other
// channels.
unsigned AlembicInterface::FindBufferLength(const Object& object, Kind kind) {
    return Sound(0u, [&] {
        const IObject opened(object.mObject->GetPtr());
        unsigned size = 0;
        if (kind == kPoints) mGeometry.GetPointsArraySize(opened, size);
        if (kind == kNormals) mGeometry.GetNormalsArraySize(opened, size);
        if (kind == kUVs) mGeometry.GetUVsArraySize(opened, size);
        return size;
    });
}

bool AlembicInterface::GetMetaData(AlembicInfo& info) const {
    info = mInfo;
    return true;
}

bool AlembicInterface::GetObj(int index, IObject& object) const {
    if (index < 0 || index >= GetObjectCount()) return false;
    object = IObject(mObjects[static_cast<std::size_t>(index)].mObject->GetPtr());
    return true;
}

// -- Channels --

bool AlembicInterface::GetChannelIdFromName(const char* name, unsigned& id) {
    // 0 is also the first id handed out, so a caller has to go by the return value.
    id = 0;
    if (!name || !*name) return false;
    // "/body/shape[P]" splits into "/body/shape" and "P"; the last brackets count. Without both
    // brackets the whole text is the object's name and the property stays empty, which still gets
    // an id if the object exists.
    std::string object = name, property;
    const std::size_t open = object.rfind('['), close = object.rfind(']');
    if (open != std::string::npos && close != std::string::npos) {
        if (close > open) property = object.substr(open + 1, close - open - 1);
        object.resize(open);
    }
    const auto found = mNames.find(object);
    if (found == mNames.end()) return false;
    mCurrentObject = found->second;
    Object& current = mObjects[static_cast<std::size_t>(mCurrentObject)];
    std::vector<Channel>& channels = current.mChannels;
    const auto channel = std::find_if(channels.begin(), channels.end(),
                                      [&](const Channel& c) { return c.mName == property.c_str(); });
    const bool isChannel = channel != channels.end();
    // A reference, so that the id is stored where the next request for the name finds it. Names
    // that are no channel's share the object's mOtherId, which keeps mIds from growing with each
    // wrong name.
    int& known = isChannel ? channel->mId : current.mOtherId;
    if (known < 0) {
        known = static_cast<int>(mIds.size());
        mIds.push_back({mCurrentObject, isChannel ? static_cast<int>(channel - channels.begin()) : -1});
    }
    id = static_cast<unsigned>(known);
    return true;
}

const AlembicInterface::Channel* AlembicInterface::TrueChannel(unsigned id) {
    if (id >= mIds.size()) return nullptr;
    // Set before the test for a channel: an id that reports nothing still makes its object
    // current, while one out of range changes nothing.
    mCurrentObject = mIds[id].mObject;
    if (mIds[id].mChannel < 0) return nullptr;
    return &mObjects[static_cast<std::size_t>(mCurrentObject)]
                .mChannels[static_cast<std::size_t>(mIds[id].mChannel)];
}

int AlembicInterface::GetNumChannels() const {
    return mCurrentObject < 0
               ? 0
               : static_cast<int>(mObjects[static_cast<std::size_t>(mCurrentObject)].mChannels.size());
}

bool AlembicInterface::GetChannelName(unsigned id, FbxString& name) {
    const Channel* channel = TrueChannel(id);
    if (channel) name = channel->mName;
    return channel != nullptr;
}

unsigned AlembicInterface::GetChannelNumSamples(unsigned id) {
    const Channel* channel = TrueChannel(id);
    if (!channel) return 0;
    const FbxAlembicObject& object = *mObjects[static_cast<std::size_t>(mCurrentObject)].mObject;
    return static_cast<unsigned>(
        channel->mIsArray ? object.GetProperty<ogawa::IArrayProperty>(channel->mProperty).getNumSamples()
                          : object.GetProperty<ogawa::IScalarProperty>(channel->mProperty).getNumSamples());
}

void AlembicInterface::GetChannelStartEnd(unsigned id, FbxTime& start, FbxTime& end) {
    if (!TrueChannel(id)) return;
    const FbxAlembicObject& object = *mObjects[static_cast<std::size_t>(mCurrentObject)].mObject;
    Sound(false, [&] {
        // Both times are read before either is assigned, so damage leaves start and end as the
        // caller had them. They are the object's times, not those of the single property.
        const FbxTime first = object.GetStartTime(), last = object.GetEndTime();
        start = first;
        end = last;
        return true;
    });
}

unsigned AlembicInterface::GetChannelTypeSize(unsigned id) {
    const Channel* channel = TrueChannel(id);
    return channel ? channel->mTypeSize : 0;
}

unsigned AlembicInterface::GetChannelDataLength(unsigned id) {
    const Channel* channel = TrueChannel(id);
    return channel ? channel->mDataLength : 0;
}

unsigned AlembicInterface::GetChannelBufferLength(unsigned id) {
    const Channel* channel = TrueChannel(id);
    return channel ? channel->mBufferLength : 0;
}

bool AlembicInterface::GetChannelTypeIsFloat(unsigned id) {
    const Channel* channel = TrueChannel(id);
    return channel && channel->mIsFloat;
}

bool AlembicInterface::GetChannelBuffer(unsigned id, float* buffer, unsigned count, const FbxTime& time) {
    const Channel* channel = TrueChannel(id);
    IObject object;
    // GetObj needs the object that TrueChannel has just made current, so the channel is looked up
    // first.
    if (!channel || !GetObj(mCurrentObject, object)) return false;
    const bool transform = !mIncludeTransforms;
    const double seconds = time.GetSecondDouble();
    return Sound(false, [&] {
        switch (channel->mKind) {
            case kPoints:
                return mGeometry.GetPointsArray(object, buffer, count, transform, seconds);
            case kNormals:
                return mGeometry.GetNormalsArray(object, buffer, count, transform, seconds);
            case kUVs:
                return mGeometry.GetUVsArray(object, buffer, count, transform, seconds);
            // kOther has no reader, so its samples can be counted but not fetched.
            default:
                return false;
        }
    });
}
