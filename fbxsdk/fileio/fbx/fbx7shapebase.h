// Turns the shapes of one base geometry, as files hold them, into whole geometries: the base's control points
// and layer elements with the shape's differences on top. A shape as read has a control point, and in the old
// form a normal, for each index in its list. The base must stay as it is. One thread at a time.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <tuple>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxsharedpages.h"
#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/geometry/fbxcornernormals.h"
#include "fbxsdk/geometry/fbxlayerelementarray.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxLayerElementNormal;

class Fbx7ShapeBase {
public:
    // Where a shape's normals come from, but for those that the file changes: its points turn the base's, or
    // they stay as they are, if the base has one for each control point. Files before version 7 mean the
    // latter.
    enum class ENormals { eOfShape, eOfBase };

    explicit Fbx7ShapeBase(const FbxGeometry& base, ENormals normals = ENormals::eOfShape)
        : mBase(base), mKind(normals) {}
    Fbx7ShapeBase(const Fbx7ShapeBase&) = delete;
    ~Fbx7ShapeBase();

    // Answers about how many bytes the shape takes, with those that are stored for it to share. The ones that
    // it shares count for one in kSharedPart: whoever goes on with the scene handles them all, so that a few
    // bytes of a file mustn't ask for any number.
    std::uint64_t Rebuild(FbxShape& shape);
    static constexpr std::uint64_t kSharedPart = 64;
    // The same before, if it shares none with others.
    static std::uint64_t GetRebuiltSize(const FbxGeometry& base, const FbxShape& shape);
    // The normals of the shape's first layer, made when there are none.
    static FbxLayerElementNormal& GetNormalsOf(FbxShape& shape);

private:
    // What the shape's record says of one control point.
    struct Change {
        int mPoint;
        FbxVector4 mValue;
        FbxVector4 mNormal;
    };

    // Values of a shape, which may be shared page by page until they are written to.
    template <class T>
    class Values {
    public:
        explicit Values(std::span<T> values);
        bool IsEmpty() const { return mValues.empty(); }
        // To write to it.
        T& operator[](std::size_t index);
        // Of shared bytes it counts a part.
        std::uint64_t GetSize() const;

    private:
        static constexpr std::size_t kPage = 4096;

        std::span<T> mValues;
        // By page; empty when all are the shape's own.
        std::vector<bool> mIsOwn;
        std::size_t mSharedCount = 0;
    };

    // An element of the base, and whether the shapes' values are absolute.
    using ElementKey = std::pair<const void*, bool>;

    // Gives an element of a shape in the extended form its values or its indices.
    template <class T>
    void StoreValues(FbxLayerElementArrayTemplate<T>& array, std::span<const T> values,
                     const ElementKey& key);

    std::vector<Change> TakeChanges(FbxShape& shape) const;
    void PlacePoints(FbxShape& shape, const std::vector<Change>& changes);
    // Whether enough stays as it is in the base to share it.
    bool LeavesPages(const std::vector<Change>& changes) const;
    void TurnBaseNormals(FbxShape& shape, const std::vector<Change>& changes);

    // ---- Normals of shapes in the old form
    const FbxMesh& GetMesh() const;
    // Once for all shapes.
    void PrepareNormals();
    void TakeBaseNormals();
    void RebuildNormals(FbxShape& shape, const std::vector<Change>& changes);
    // The normals by control point that the geometry's points give; empty when some polygon can't have any.
    // They are good until the next call.
    std::span<const FbxVector4> GenerateNormals(const FbxGeometryBase& geometry);
    // Those of the base, worked out once.
    void GenerateBaseNormals();
    // The same for the corners of these control points, each worked out once.
    void GenerateBaseCorners(const std::vector<int>& points);
    // Those that control points have where the shape at hand turns nothing.
    std::span<const FbxVector4> GetUnturned();
    // The changed control points, each once, to which AddNear adds one that isn't listed yet.
    std::vector<int> ListChanged(const std::vector<Change>& changes);
    void AddNear(std::vector<int>& near, int point);
    // Turns the normals of the control points of the changes' polygons as the shape's points say.
    void TakePointNormals(Values<FbxVector4>& normals, const std::vector<Change>& changes);
    // The same for all control points. `normals` are those that the shape's points give.
    void TurnPointNormals(Values<FbxVector4>& normals);
    // The same for the corners at and beside the changes.
    void TakeCornerNormals(Values<FbxVector4>& normals, const std::vector<Change>& changes, FbxShape& shape);
    // False also for a difference along the base's normal: it changes nothing, and is zero when saved again.
    bool TurnsNormal(const Change& change) const;
    void AddDifferences(Values<FbxVector4>& normals, const std::vector<Change>& changes) const;
    template <class Visit>
    void ForEachComponent(int point, Visit&& visit) const;

    const FbxGeometry& mBase;
    const ENormals mKind;
    // What the shapes have in common lies in memory once.
    FbxSharedPages mPages;
    // Null for a shape that gets arrays of its own.
    FbxSharedPages* mPagesNow = nullptr;
    int mShapeCount = 0;
    // Of the shape at hand.
    std::uint64_t mSize = 0;
    // Those of the first such element that may share them: the others begin with these.
    std::tuple<std::map<ElementKey, std::vector<FbxVector4>>, std::map<ElementKey, std::vector<FbxVector2>>,
               std::map<ElementKey, std::vector<FbxColor>>, std::map<ElementKey, std::vector<int>>>
        mFirstValues;
    // Those of the shape at hand, and of the base between two shapes.
    std::vector<FbxVector4> mPoints;
    bool mIsPrepared = false;
    // The base's normals, one for each control point or each corner; empty without any.
    std::vector<FbxVector4> mNormals;
    bool mIsByPoint = true;
    // What the base's points give: the normals of all control points, or those of the corners of the ones
    // that shapes touched, which begin at mGeneratedStarts.
    std::vector<FbxVector4> mGenerated;
    std::vector<int> mGeneratedStarts;
    bool mIsGenerated = false;
    // By control point: mNormals with generated ones where it has none; empty when it has all.
    std::vector<FbxVector4> mUnturned;
    // A copy of the base in no document; it takes the points of other geometries.
    FbxWeakPtr<FbxMesh> mWork;
    // By control point, from the first shape on that moves few of them.
    std::optional<FbxCornerNormals> mCorners;
    // Which control points are listed as near the changes of the shape at hand.
    std::vector<bool> mIsNear;
};

}  // namespace fbxsdk
