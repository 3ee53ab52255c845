/*
 * Opens OpenXR's runtime, asks it for a headset and answers questions about both. The constructor
 * compares the extensions on offer with those the program needs, creates the instance with the
 * useful ones and then looks for the system. It throws HeadsetLacks for a missing extension and a
 * plain runtime_error for other failures, which lets a caller tell the two apart.
 */
#include "engine/xr/OpenXRInstance.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <functional>

#include "engine/platform/CommandLine.h"

namespace engine {
namespace {

/// Or the loader complains where there is no headset. Once there are threads, they read the
/// environment at any time, and nobody may change it any more.
[[maybe_unused]] const int kIsQuiet = setenv("XR_LOADER_DEBUG", "none", 0);

std::vector<std::string> OfferedExtensions() {
  std::vector<std::string> names;
  // OpenXR wants the type set in each item before it fills the list, hence the blank. The null
  // pointer asks for the runtime's own extensions rather than a layer's.
  for (const auto& extension : Offered<XrExtensionProperties>(
           "its name", std::bind_front(xrEnumerateInstanceExtensionProperties, nullptr),
           {XR_TYPE_EXTENSION_PROPERTIES})) {
    names.emplace_back(extension.extensionName);
  }
  return names;
}

}  // namespace

OpenXRInstance::OpenXRInstance() {
  const auto offered = OfferedExtensions();
  for (const char* needed :
       {XR_KHR_OPENGL_ES_ENABLE_EXTENSION_NAME, XR_MNDX_EGL_ENABLE_EXTENSION_NAME}) {
    if (std::ranges::count(offered, needed)) continue;
    throw HeadsetLacks(std::string("The headset's runtime can't show this program's pictures: it "
                                   "lacks ") +
                       needed);
  }
  // Creating an instance fails if it names an extension that isn't offered. The first two are
  // known to be there by now, while the others may be left out, and Has tells later.
  for (const char* wanted :
       {XR_KHR_OPENGL_ES_ENABLE_EXTENSION_NAME, XR_MNDX_EGL_ENABLE_EXTENSION_NAME,
        XR_EXT_HAND_TRACKING_EXTENSION_NAME, XR_FB_DISPLAY_REFRESH_RATE_EXTENSION_NAME}) {
    if (std::ranges::count(offered, wanted)) extensions_.emplace_back(wanted);
  }

  XrInstanceCreateInfo info{XR_TYPE_INSTANCE_CREATE_INFO};
  const std::string program = std::filesystem::path(CommandLine::All().at(0)).filename();
  // Stops one short of the array's size. The info began as zeros, so a long name still ends in
  // one.
  program.copy(info.applicationInfo.applicationName, XR_MAX_APPLICATION_NAME_SIZE - 1);
  info.applicationInfo.apiVersion = XR_MAKE_VERSION(1, 0, 0);
  std::vector<const char*> names;
  // Points into extensions_, which mustn't change until the instance is created.
  for (const auto& extension : extensions_) names.push_back(extension.c_str());
  info.enabledExtensionCount = static_cast<uint32_t>(names.size());
  info.enabledExtensionNames = names.data();
  Require(xrCreateInstance(&info, &instance_), "to begin");

  XrSystemGetInfo worn{XR_TYPE_SYSTEM_GET_INFO};
  worn.formFactor = XR_FORM_FACTOR_HEAD_MOUNTED_DISPLAY;
  const XrResult found = xrGetSystem(instance_, &worn, &system_);
  if (XR_SUCCEEDED(found)) return;
  // A constructor that throws gets no destructor call, so the instance has to go here.
  xrDestroyInstance(instance_);
  if (found == XR_ERROR_FORM_FACTOR_UNAVAILABLE) {
    throw std::runtime_error("The headset is not connected");
  }
  Require(found, "to tell what it is");
}

OpenXRInstance::~OpenXRInstance() {
  xrDestroyInstance(instance_);
}

std::string OpenXRInstance::SystemName() const {
  XrSystemProperties properties{XR_TYPE_SYSTEM_PROPERTIES};
  // An unknown name isn't an error: it comes back empty.
  if (XR_FAILED(xrGetSystemProperties(instance_, system_, &properties))) return "";
  return properties.systemName;
}

bool OpenXRInstance::TracksHands() const {
  if (!Has(XR_EXT_HAND_TRACKING_EXTENSION_NAME)) return false;
  XrSystemHandTrackingPropertiesEXT hands{XR_TYPE_SYSTEM_HAND_TRACKING_PROPERTIES_EXT};
  // Hangs the hand properties onto the general ones, so one call fills both.
  XrSystemProperties properties{XR_TYPE_SYSTEM_PROPERTIES, &hands};
  return XR_SUCCEEDED(xrGetSystemProperties(instance_, system_, &properties)) &&
         hands.supportsHandTracking;
}

bool OpenXRInstance::Has(const std::string& extension) const {
  return std::ranges::count(extensions_, extension) > 0;
}

XrPath OpenXRInstance::Path(const std::string& text) const {
  XrPath path = XR_NULL_PATH;
  Require(xrStringToPath(instance_, text.c_str(), &path), text.c_str());
  return path;
}

}  // namespace engine
