// Short forms for building and reading legacy curve nodes.
#pragma once

#include <memory>
#include <vector>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/curves/kdatatype.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "tests/fbxsdk/curves/curvefixture.h"

namespace fbxsdk {

using NodePtr = std::unique_ptr<KFCurveNode, FbxDeleter<KFCurveNode>>;

// The base class sets up the curve pools before a test body runs and frees them after it, so nodes
// held in local pointers are gone by then.
class CurveNodeTest : public CurveTest {
protected:
    // Channels are named from a fixed list of ten, so more than ten can't be asked for.
    static NodePtr Make(const char* name, int layerType = KFCL_NONE, int channels = 0) {
        NodePtr node(KFCurveNodeCreate(name, KDataTypeLclRotation::DataType, layerType));
        for (int i = 0; i < channels; ++i) {
            const char* names[] = {"X", "Y", "Z", "W", "V", "U", "T", "S", "R", "Q"};
            node->FindOrCreate(names[i]);
        }
        return node;
    }
    // Each value needs an existing channel with a curve, as neither pointer is tested.
    static void SetValues(KFCurveNode& node, std::vector<float> values) {
        for (std::size_t i = 0; i < values.size(); ++i) {
            node.Get(static_cast<int>(i))->FCurveGet()->SetValue(values[i]);
        }
    }
    static std::vector<double> Evaluate(KFCurveNode& node, double seconds, bool candidate = false) {
        std::vector<double> values(static_cast<std::size_t>(node.GetValueCount()));
        // The evaluation returns the position after the last value written, which must be the end
        // of the buffer.
        EXPECT_EQ(node.GeneralEvaluate(values.data(), At(seconds), nullptr, candidate),
                  values.data() + values.size());
        return values;
    }
    static std::vector<int> LayerIds(KFCurveNode& node) {
        std::vector<int> ids;
        // The list starts with the node's own ID and follows the chain of layers until it ends.
        for (KFCurveNode* layer = &node; layer; layer = layer->LayerGet()) {
            ids.push_back(layer->GetLayerID());
        }
        return ids;
    }
    // Two rotations, one second apart.
    static void KeyRotation(KFCurveNode& node, std::uint32_t flags, FbxVector4 from, FbxVector4 to) {
        // The node must have at least three channels; a fourth component of the vectors is
        // ignored.
        for (int i = 0; i < 3; ++i) {
            AddKey(*node.Get(i)->FCurveGet(), 0, static_cast<float>(from[i]), flags);
            AddKey(*node.Get(i)->FCurveGet(), 1, static_cast<float>(to[i]), flags);
        }
    }
};

}  // namespace fbxsdk
