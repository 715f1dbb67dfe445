// What stands for the modes of layer elements, surfaces, curves and patches in files. Files of older versions
// use the same tokens.
#pragma once

#include "fbxsdk/fileio/fbx/fbx7tokens.h"

namespace fbxsdk {

// FbxLayerElement::EMappingMode. Some programs write "ByVertex"; the first token of a value is the written
// one.
inline constexpr Fbx7Token kFbx7MappingModes[] = {
    {0, "NoMappingInformation"},
    {1, "ByVertice"},
    {2, "ByPolygonVertex"},
    {3, "ByPolygon"},
    {4, "ByEdge"},
    {5, "AllSame"},
    {1, "ByVertex"},
};

// FbxLayerElement::EReferenceMode.
inline constexpr Fbx7Token kFbx7ReferenceModes[] = {
    {0, "Direct"},
    {1, "Index"},
    {2, "IndexToDirect"},
};

// FbxLayerElementTexture::EBlendMode. Two of them end in a tab.
inline constexpr Fbx7Token kFbx7BlendModes[] = {
    {0, "Translucent"},   {1, "Add"},        {2, "Modulate"},     {3, "Modulate2"},   {4, "Over"},
    {5, "Normal"},        {6, "Dissolve"},   {7, "Darken"},       {8, "Colorburn"},   {9, "Linearburn"},
    {10, "Darkercolor"},  {11, "Lighten"},   {12, "Screen\t"},    {13, "Colordodge"}, {14, "Lineardodge"},
    {15, "Lightercolor"}, {16, "Softlight"}, {17, "Hardlight\t"}, {18, "Vividlight"}, {19, "Linearlight"},
    {20, "Pinlight"},     {21, "Hardmix"},   {22, "Difference"},  {23, "Exclusion"},  {24, "Subtract"},
    {25, "Divide"},       {26, "Hue"},       {27, "Saturation"},  {28, "Color"},      {29, "Luminosity"},
    {30, "Overlay"},      {31, "MaxBlend"},
};

// The forms of surfaces and of curves are numbered the other way round.
inline constexpr Fbx7Token kFbx7SurfaceForms[] = {{0, "Periodic"}, {1, "Closed"}, {2, "Open"}};
inline constexpr Fbx7Token kFbx7CurveForms[] = {{0, "Open"}, {1, "Closed"}, {2, "Periodic"}};

// FbxPatch::EType.
inline constexpr Fbx7Token kFbx7PatchTypes[] = {
    {0, "Bezier"}, {1, "BezierQuadric"}, {2, "Cardinal"}, {3, "BSpline"}, {4, "Linear"},
};

}  // namespace fbxsdk
