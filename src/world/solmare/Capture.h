#pragma once
#include <boost/describe/class.hpp>
#include <future>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Camera.h"

namespace zevrin::world::solmare {

/// Whether the person has just asked for a photo, by a click or a key. Each is good for one.
bool IsPhotoAskedFor();

/// Writes what a camera sees now, or else the screen, into the folder "Screenshots", named after
/// the second, and returns the file's path. Tells the person where that is, or that it has failed,
/// which throws std::runtime_error. A space takes only so many that nobody has asked for.
std::string SavePhoto(const engine::Ref<engine::Camera>& camera, bool isAskedFor);

/// Saves what the screen shows as PNG files: once, or as a row in the folder "VideoFrames".
class WebGLCapture : public engine::Component {
 public:
  engine::Ref<engine::Camera> camera;  // which takes the screenshot; none: it is all of the screen
  static constexpr float frameRate = 30;  // at most
  int maxFrames = 1800;                   // of a recording; they wait in memory for its end

  void TakeScreenshot() { StartRoutine(Photograph()); }
  void StartRecording();
  void StopRecording();

 private:
  engine::Routine Photograph();
  engine::Routine Record();

  engine::RunningRoutine recording_;
  std::vector<std::shared_future<std::string>> capturedFrames;  // the octets of their files
};
BOOST_DESCRIBE_STRUCT(WebGLCapture, (),
                      (camera, maxFrames, TakeScreenshot, StartRecording, StopRecording))

/// For scenes that were made for a browser: says that only there it could hand over a file.
class WebGLManager : public engine::Component {
 public:
  void SaveScreenshot(const std::string& /*filename*/) { StartRoutine(Decline()); }

 private:
  engine::Routine Decline();
};
BOOST_DESCRIBE_STRUCT(WebGLManager, (), (SaveScreenshot))

}  // namespace zevrin::world::solmare
