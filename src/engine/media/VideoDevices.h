#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/media/PictureSource.h"

namespace engine {

struct VideoDevice {
  std::string id;
  std::string name;  // for people
};

/// What this machine can show to others. Main thread only.
class VideoDevices {
 public:
  /// The cameras that are there now, the standard one first.
  static std::vector<VideoDevice> Cameras();
  /// The first one if that id is empty, or if no such camera is plugged in. Whether there is any
  /// shows with its first picture.
  static std::shared_ptr<PictureSource> OpenCamera(const std::string& id = "");
  /// What the desktop shows.
  static std::shared_ptr<PictureSource> OpenScreen();

  /// Makes a picture or a film into a camera, which shows it over and over: where there is none, or
  /// nobody to be seen. Throws std::runtime_error when the file is neither.
  static void AddStandIn(const std::string& id, const std::filesystem::path& file);
  static void RemoveStandIn(const std::string& id);
  /// The same for the screen.
  static void SetScreen(const std::filesystem::path& file);
};

}  // namespace engine
