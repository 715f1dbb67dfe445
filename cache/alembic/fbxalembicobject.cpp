/*
 * Gives archive objects of six schemas one face: times, number of samples and two flat lists of
 * their properties. FbxAlembicObject tries the schemas in turn and keeps the first implementation
 * that matches, or none. Building an implementation fills the lists through FindProps, while times
 * and sample counts are worked out at each call by FindTimeSource, except for materials, whose
 * answers are fixed.
 */
#include "cache/alembic/fbxalembicobject.h"

#include <utility>

using fbxsdk::FbxTime;
using ogawa::IObject;
using ogawa::IXform;
using ogawa::kStrictMatching;

namespace {

// What an object's times come from.
struct TimeSource {
    std::uint64_t mSamples;
    ogawa::TimeSampling mSampling;

    FbxTime At(std::uint64_t sample) const {
        FbxTime time;
        time.SetSecondDouble(mSampling.getSampleTime(sample));
        return time;
    }
};

// An object with fewer than two samples takes its times from the nearest animated transform above
// it: a mesh with 1 sample below transforms with 1 and then 24 samples answers 24. The climb ends
// at the first parent that isn't a transform, and if none of them is animated, the last one
// visited counts.
TimeSource FindTimeSource(const ogawa::ISchemaObject& object) {
    TimeSource source{object.getNumSamples(), object.getTimeSampling()};
    for (IObject above = object.getParent(); source.mSamples < 2 && above.valid();
         above = above.getParent()) {
        if (!IXform::matches(above.getMetaData(), kStrictMatching)) break;
        const IXform xform(above, ogawa::kWrapExisting);
        source = {xform.getNumSamples(), xform.getTimeSampling()};
    }
    return source;
}

template <class Schema>
class Imp : public AlembicObjectImp {
public:
    explicit Imp(const IObject& object) : mObject(object.getParent(), object.getName()) {
        FindProps(mObject.getProperties());
    }
    ogawa::ObjectReaderPtr GetPtr() override { return mObject.getPtr(); }
    FbxTime GetStartTime() const override { return FindTimeSource(mObject).At(0); }
    FbxTime GetEndTime() const override {
        const TimeSource source = FindTimeSource(mObject);
        // The count is unsigned, so 0 - 1 would wrap around to a huge index.
        return source.At(source.mSamples == 0 ? 0 : source.mSamples - 1);
    }
    int GetNumSamples() const override { return static_cast<int>(FindTimeSource(mObject).mSamples); }

private:
    Schema mObject;
};

// Materials stand still.
class MaterialImp : public Imp<ogawa::IMaterial> {
public:
    using Imp::Imp;
    FbxTime GetStartTime() const override { return FbxTime(0); }
    FbxTime GetEndTime() const override { return FbxTime(0); }
    int GetNumSamples() const override { return 1; }
};

template <class Schema, class Implementation = Imp<Schema>>
std::unique_ptr<AlembicObjectImp> MakeIfMatches(const IObject& object) {
    if (!Schema::matches(object.getMetaData(), kStrictMatching)) return nullptr;
    return std::make_unique<Implementation>(object);
}

}  // namespace

// A list of what is left, and no call for each level: compounds can lie as deep as a file likes.
void AlembicObjectImp::FindProps(const ogawa::ICompoundProperty& top) {
    std::vector<std::pair<ogawa::ICompoundProperty, std::size_t>> open = {{top, 0}};
    while (!open.empty()) {
        // Fetched anew each round, because emplace_back below may move the vector's elements. The
        // place in next is advanced before that, so the walk resumes behind a nested compound once
        // its contents are done.
        auto& [compound, next] = open.back();
        if (next == compound.getNumProperties()) {
            open.pop_back();
            continue;
        }
        const ogawa::PropertyHeader& header = compound.getPropertyHeader(next++);
        if (header.isArray())
            mArrays.emplace_back(compound, header.getName());
        else if (header.isScalar())
            mScalars.emplace_back(compound, header.getName());
        else
            open.emplace_back(ogawa::ICompoundProperty(compound, header.getName()), 0);
    }
}

FbxAlembicObject::FbxAlembicObject(const IObject& object) {
    mImp = MakeIfMatches<IXform>(object);
    if (!mImp) mImp = MakeIfMatches<ogawa::IPolyMesh>(object);
    if (!mImp) mImp = MakeIfMatches<ogawa::ICurves>(object);
    if (!mImp) mImp = MakeIfMatches<ogawa::ISubD>(object);
    if (!mImp) mImp = MakeIfMatches<ogawa::INuPatch>(object);
    if (!mImp) mImp = MakeIfMatches<ogawa::IMaterial, MaterialImp>(object);
}
