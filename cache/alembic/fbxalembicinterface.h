// An archive as the cache object sees it: a table of the objects that can carry cache data, and a channel for
// each of their animated properties. A channel is asked for by "object[property]", with the object's full
// name.
//
// One adapter serves one archive and one thread: each question about a channel makes its object the current
// one. An archive that turns out to be damaged gives false, and nothing to report.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "cache/alembic/fbxalembicgeometry.h"
#include "cache/alembic/fbxalembicobject.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"

struct AlembicInfo {
    fbxsdk::FbxString mApplicationWriter, mAlembicVersion;
    unsigned mAlembicApiVersion = 0;
    fbxsdk::FbxString mDateWritten, mUserDescription;
};

class AlembicInterface {
public:
    // With transforms among the objects, the values of meshes stay in their own space; else they are the
    // world's. The status may be null and isn't owned.
    explicit AlembicInterface(bool includeTransforms) : AlembicInterface(nullptr, includeTransforms) {}
    AlembicInterface(fbxsdk::FbxStatus* status, bool includeTransforms)
        : mStatus(status), mIncludeTransforms(includeTransforms) {}
    AlembicInterface(const AlembicInterface&) = delete;
    AlembicInterface& operator=(const AlembicInterface&) = delete;

    // There is nothing to close.
    static void CloseLibrary() {}

    // Once it is open, only the same name gives true.
    bool Open(const char* fileName, int streams);
    bool GetMetaData(AlembicInfo& info) const;
    bool GetObj(int index, ogawa::IObject& object) const;
    bool IsHandled(const ogawa::IObject& object) const;
    static bool IsMaterial(const ogawa::IObject& object);
    static bool IsGeometry(const ogawa::IObject& object);
    static bool IsXForm(const ogawa::IObject& object);
    int GetObjectCount() const { return static_cast<int>(mObjects.size()); }

    // False, and id 0, when the archive has no such object. A property that is no channel gets an id that
    // reports nothing.
    bool GetChannelIdFromName(const char* name, unsigned& id);
    // Of the current object.
    int GetNumChannels() const;
    bool GetChannelName(unsigned id, fbxsdk::FbxString& name);
    unsigned GetChannelNumSamples(unsigned id);
    void GetChannelStartEnd(unsigned id, fbxsdk::FbxTime& start, fbxsdk::FbxTime& end);
    // Bytes and values of an element, elements of the sample at time 0. The last is 0 for all but points,
    // normals and texture coordinates.
    unsigned GetChannelTypeSize(unsigned id);
    unsigned GetChannelDataLength(unsigned id);
    unsigned GetChannelBufferLength(unsigned id);
    bool GetChannelTypeIsFloat(unsigned id);
    bool GetChannelBuffer(unsigned id, float* buffer, unsigned count, const fbxsdk::FbxTime& time);

private:
    enum Kind { kPoints, kNormals, kUVs, kOther = 5 };
    struct Channel {
        int mProperty;  // its place among the object's arrays or scalars
        bool mIsArray;
        fbxsdk::FbxString mName;
        unsigned mTypeSize, mDataLength, mBufferLength;
        bool mIsFloat;
        Kind mKind;
        int mId = -1;  // -1 until somebody asks for it
    };
    struct Object {
        std::unique_ptr<FbxAlembicObject> mObject;
        std::vector<Channel> mChannels;
        int mOtherId = -1;  // that of all names that are no channel's
    };
    struct ObjIdAndChnl {
        int mObject, mChannel;
    };

    void FillMaps();
    template <class Property>
    void AddChannels(Object& object);
    unsigned FindBufferLength(const Object& object, Kind kind);
    // Makes the id's object current; null when the id reports nothing.
    const Channel* TrueChannel(unsigned id);

    ogawa::IArchive mArchive;
    std::string mFileName;
    fbxsdk::FbxStatus* mStatus;
    const bool mIncludeTransforms;
    int mCurrentObject = -1;
    AlembicInfo mInfo;
    FbxAlembicGeometryUtils mGeometry;
    std::vector<Object> mObjects;
    std::unordered_map<std::string, int> mNames;
    std::vector<ObjIdAndChnl> mIds;
};
