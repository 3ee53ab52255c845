#pragma once
// For this module's sources: OpenXR with the graphics library that this program draws with.
#define XR_USE_PLATFORM_EGL
#define XR_USE_GRAPHICS_API_OPENGL_ES
#include <EGL/egl.h>
#include <openxr/openxr.h>
#include <openxr/openxr_platform.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "engine/physics/Pose.h"

namespace engine {

/// Throws for what failed.
inline void Require(XrResult result, const char* what) {
  if (XR_SUCCEEDED(result)) return;
  throw std::runtime_error(std::string("The headset refuses ") + what + " (" +
                           std::to_string(static_cast<int>(result)) + ')');
}

/// What the headset offers of a kind. OpenXR is asked for such a list twice: how long it is, then
/// what stands in it.
template <class Item, class Ask>
std::vector<Item> Offered(const char* what, const Ask& ask, const Item& blank = {}) {
  uint32_t count = 0;
  Require(ask(0, &count, nullptr), what);
  std::vector<Item> all(count, blank);
  Require(ask(count, &count, all.data()), what);
  return all;
}

/// There may be a headset, but this program can't use it.
struct HeadsetLacks : std::runtime_error {
  using runtime_error::runtime_error;
};

/// OpenXR looks along -z.
inline Vector3 FromXr(const XrVector3f& v) {
  return {v.x, v.y, -v.z};
}
inline Quaternion FromXr(const XrQuaternionf& q) {
  return {-q.x, -q.y, q.z, q.w};
}
inline Pose FromXr(const XrPosef& pose) {
  return {FromXr(pose.position), FromXr(pose.orientation)};
}

/// Stands where the space that it belongs to begins.
inline constexpr XrPosef kXrOrigin{{0, 0, 0, 1}, {0, 0, 0}};

}  // namespace engine
