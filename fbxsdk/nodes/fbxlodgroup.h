// The attribute that switches the detail of the nodes below: a list of thresholds (distances, or percentages)
// and a list of display settings, one for each level. Levels are child properties; they can be overwritten
// and added at the end. One thread at a time.
#pragma once

#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/objects/fbxdistance.h"

namespace fbxsdk {

class FbxLODGroup : public FbxNodeAttribute {
    FBX_OBJECT(FbxLODGroup, FbxNodeAttribute);

public:
    // A code that is stored and returned unchanged.
    enum EDisplayLevel : int {};

    int GetNumThresholds() const;
    // Both forms fill the value of an existing level and answer whether the group uses thresholds of that
    // kind.
    bool GetThreshold(int index, FbxDistance& threshold) const;
    bool GetThreshold(int index, double& threshold) const;
    // Distances, or numbers while ThresholdsUsedAsPercentage is set. False for the other kind, and for an
    // index beyond the end.
    bool AddThreshold(const FbxDistance& threshold);
    bool SetThreshold(int index, const FbxDistance& threshold);
    bool AddThreshold(double threshold);
    bool SetThreshold(int index, double threshold);

    int GetNumDisplayLevels() const;
    bool GetDisplayLevel(int index, EDisplayLevel& level) const;
    bool AddDisplayLevel(EDisplayLevel level);
    bool SetDisplayLevel(int index, EDisplayLevel level);

    FbxStringList GetTypeFlags() const override { return {"LodGroup"}; }
    EType GetAttributeType() const override { return eLODGroup; }

    FbxPropertyT<bool> ThresholdsUsedAsPercentage;
    FbxPropertyT<bool> MinMaxDistance;
    FbxPropertyT<double> MinDistance;
    FbxPropertyT<double> MaxDistance;
    FbxPropertyT<bool> WorldSpace;
    FbxProperty Thresholds;
    FbxProperty DisplayLevels;

protected:
    void ConstructProperties(bool forceSet) override;

private:
    bool RetrieveThreshold(int index, FbxDistance& threshold) const;
    bool StoreThreshold(int index, const FbxDistance& threshold);
    bool DisplayLevel(int index, EDisplayLevel level);
};

}  // namespace fbxsdk
