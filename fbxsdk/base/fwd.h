// Forward declarations of the library's classes, and the enumerations that cross folders: include this where
// a declaration is enough.
#pragma once

#include <cstddef>
#include <cstdint>

// Marks what a program has to share with the library: variables that headers define. Each would have its own
// otherwise where the program hides its symbols (-fvisibility=hidden).
#define FBX_SHARED [[gnu::visibility("default")]]

namespace fbxsdk {

// The base value type of a data type, a property value or a typed copy.
enum EFbxType : int {
    eFbxUndefined = 0,
    eFbxChar = 1,
    eFbxUChar = 2,
    eFbxShort = 3,
    eFbxUShort = 4,
    eFbxUInt = 5,
    eFbxLongLong = 6,
    eFbxULongLong = 7,
    eFbxHalfFloat = 8,
    eFbxBool = 9,
    eFbxInt = 10,
    eFbxFloat = 11,
    eFbxDouble = 12,
    eFbxDouble2 = 13,
    eFbxDouble3 = 14,
    eFbxDouble4 = 15,
    eFbxDouble4x4 = 16,
    eFbxEnum = 17,
    eFbxEnumM = -17,
    eFbxString = 18,
    eFbxTime = 19,
    eFbxReference = 20,
    eFbxBlob = 21,
    eFbxDistance = 22,
    eFbxDateTime = 23,
    eFbxTypeCount = 24
};

// How a rotation is interpolated between its keys: axis by axis (off) or as a quaternion.
enum EFbxQuatInterpMode : int {
    eQuatInterpOff = 0,
    eQuatInterpClassic = 1,  // by the tangents of the keys
    eQuatInterpAuto = 2,     // the shortest way from key to key
    eQuatInterpSlerp = 3,    // smoothly through the keys: the shortest way is eQuatInterpAuto
    eQuatInterpSquad = 4     // the same, but constant keys hold their value
};

// Base library.
class FbxSharedPages;
class FbxString;
class FbxStringList;
class FbxStatus;
class FbxTime;
class FbxTimeSpan;
class FbxFile;
class FbxStream;
class FbxVector2;
class FbxVector4;
class FbxQuaternion;
class FbxDualQuaternion;
class FbxAMatrix;
class FbxMatrix;
class FbxTransform;
class FbxLimits;
class FbxXRefManager;

// Object and property model.
class FbxManager;
class FbxClassId;
class FbxObject;
class FbxProperty;
class FbxPropertyHandle;
class FbxPropertyPage;
class FbxPropertyFlags;
class FbxPropertyValue;
class FbxDataType;
class FbxConnectionPoint;
class FbxConnectEvent;
class FbxCriteria;
class FbxSystemUnit;
class FbxPeripheral;
class FbxPlugin;
class FbxPluginContainer;
class FbxBlob;
class FbxColor;
class FbxDateTime;
class FbxDistance;
class FbxHalfFloat;

// Documents and scenes.
class FbxAudio;
class FbxAudioLayer;
class FbxAxisSystem;
class FbxCollection;
class FbxCollectionExclusive;
class FbxContainer;
class FbxContainerTemplate;
class FbxDisplayLayer;
class FbxDocument;
class FbxDocumentInfo;
class FbxEnvironment;
class FbxGlobalCameraSettings;
class FbxGlobalLightSettings;
class FbxGlobalSettings;
class FbxLibrary;
class FbxMediaClip;
class FbxObjectMetaData;
class FbxPose;
class FbxScene;
class FbxSceneReference;
class FbxSelectionNode;
class FbxSelectionSet;
class FbxTakeInfo;
class FbxThumbnail;
class FbxVideo;

// Geometry.
class FbxBoundary;
class FbxDeformer;
class FbxGeometry;
class FbxGeometryBase;
class FbxLayer;
class FbxLayerContainer;
class FbxLayerElement;
class FbxLayerElementArray;
class FbxLayerElementMaterial;
class FbxLayerElementTexture;
class FbxLayerElementUV;
class FbxLayerElementUserData;
class FbxLine;
class FbxMesh;
class FbxNurbs;
class FbxNurbsCurve;
class FbxNurbsSurface;
class FbxPatch;
class FbxProceduralGeometry;
class FbxSubDiv;
class FbxTrimNurbsSurface;

// Nodes and their attributes.
class FbxCachedEffect;
class FbxCamera;
class FbxCameraStereo;
class FbxCameraSwitcher;
class FbxGenericNode;
class FbxLODGroup;
class FbxLight;
class FbxMarker;
class FbxNode;
class FbxNodeAttribute;
class FbxNull;
class FbxOpticalReference;
class FbxSkeleton;

// Skins, blend shapes, and what else deforms geometry.
class FbxBlendShape;
class FbxBlendShapeChannel;
class FbxCache;
class FbxCluster;
class FbxGeometryWeightedMap;
class FbxShape;
class FbxSkin;
class FbxSubDeformer;
class FbxVertexCacheDeformer;
class FbxWeightedMapping;

// Constraints and characters.
class FbxCharacter;
class FbxCharacterPose;
class FbxConstraint;
class FbxControlSet;
class FbxControlSetPlug;

// Curves and animation.
class KFCurve;
class KFCurveNode;
class FbxAnimCurve;
class FbxAnimCurveBase;
class FbxAnimCurveDef;
class FbxAnimCurveFilter;
class FbxAnimCurveKFCurve;
class FbxAnimCurveNode;
class FbxAnimEvalClassic;
class FbxAnimEvalState;
class FbxAnimEvaluator;
class FbxAnimLayer;
class FbxAnimStack;

// Materials, textures and shaders.
class FbxBindingOperator;
class FbxBindingTable;
class FbxBindingTableBase;
class FbxFileTexture;
class FbxImplementation;
class FbxImplementationFilter;
class FbxLayeredTexture;
class FbxProceduralTexture;
class FbxSurfaceLambert;
class FbxSurfaceMaterial;
class FbxSurfacePhong;
class FbxTexture;

// Files.
class FbxExporter;
class FbxIO;
class FbxIOBase;
class FbxIOPluginRegistry;
class FbxIOSettings;
class FbxImporter;
class FbxProgress;
class FbxReader;
class FbxStatistics;
class FbxWriter;

}  // namespace fbxsdk
