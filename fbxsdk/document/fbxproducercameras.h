// The names of a viewer's cameras, which FbxGlobalCameraSettings owns and files know by these names.
#pragma once

namespace fbxsdk {

inline constexpr const char* kProducerPerspective = "Producer Perspective";
inline constexpr const char* kProducerTop = "Producer Top";
inline constexpr const char* kProducerFront = "Producer Front";
inline constexpr const char* kProducerRight = "Producer Right";
inline constexpr const char* kProducerLeft = "Producer Left";
inline constexpr const char* kProducerBack = "Producer Back";
inline constexpr const char* kProducerBottom = "Producer Bottom";

// In the order in which files hold the cameras.
inline constexpr const char* kProducerCameraNames[] = {kProducerPerspective, kProducerTop,  kProducerFront,
                                                       kProducerRight,       kProducerLeft, kProducerBack,
                                                       kProducerBottom};

}  // namespace fbxsdk
