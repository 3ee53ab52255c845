#pragma once
#include <vector>

#include "engine/xr/OpenXR.h"

namespace engine {

/// The way to a headset: the runtime that OpenXR's loader has found, and what it offers.
class OpenXRInstance {
 public:
  /// Throws where there is no headset, or none that can show this program's pictures.
  OpenXRInstance();
  ~OpenXRInstance();
  OpenXRInstance(const OpenXRInstance&) = delete;
  OpenXRInstance& operator=(const OpenXRInstance&) = delete;

  XrInstance Get() const { return instance_; }
  XrSystemId System() const { return system_; }
  std::string SystemName() const;
  bool TracksHands() const;

  /// Whether it has one of these, which not every runtime does.
  bool Has(const std::string& extension) const;
  /// A function of an extension.
  template <class Function>
  Function Find(const char* name) const {
    PFN_xrVoidFunction found = nullptr;
    Require(xrGetInstanceProcAddr(instance_, name, &found), name);
    return reinterpret_cast<Function>(found);
  }

  XrPath Path(const std::string& text) const;

 private:
  XrInstance instance_ = XR_NULL_HANDLE;
  XrSystemId system_ = XR_NULL_SYSTEM_ID;
  std::vector<std::string> extensions_;
};

}  // namespace engine
