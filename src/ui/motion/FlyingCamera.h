#pragma once
#include <string>

#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/ui/Camera.h"

namespace zevrin::ui::motion {

/// A place that the camera remembers.
struct TransformInfo {
  engine::Vector3 position;
  engine::Quaternion rotation = engine::Quaternion::identity;
};
BOOST_DESCRIBE_STRUCT(TransformInfo, (), (position, rotation))

/// Flies the camera of its object through a scene. A click takes hold of it, Escape lets go.
///   mouse, arrow keys   look
///   W A S D, Q E        fly, sink and rise; with Shift fast, with C slowly
///   + -, wheel          speed
///   J K, Page Up Down   field of view
///   T                   circles what lies ahead
///   a digit             jumps to a bookmark; with Alt flies there, with Ctrl sets it
class FlyingCamera : public engine::Component {
 public:
  float xSpeed = 120;  // of looking aside, and of the arrow keys
  float ySpeed = 120;  // of looking up and down
  float rotationLerpSpeed = 10;
  float fovLerpSpeed = 1;
  bool hideCursor = true;
  float targetSpeed = 5;  // metres a second
  float maxSpeed = 100;
  float accelerationRate = 10;
  float decelerationRate = 10;

  /// Flies straight on until it is stopped.
  void GoForward();
  void Stop() { StopRoutines(); }
  /// Sets the bookmark of that preference key or goes there, as the held keys say.
  void UpdateCameraInfo(const std::string& name);

  engine::Routine FlyTo(TransformInfo info, float smoothTime);
  engine::Routine FlyAroundPivot();

 protected:
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void Begin(engine::Routine routine);
  void SetFocused(bool focused);
  void TakeAngles();
  void UseBookmarks(const engine::Keyboard& keys);
  void Look(const engine::Keyboard& keys, const engine::Mouse& mouse);
  void Zoom(const engine::Keyboard& keys);
  void Steer(const engine::Keyboard& keys, const engine::Mouse& mouse);
  void UsePivot(const engine::Keyboard& keys);
  void ScaleSpeed(float factor);
  void Fly(const engine::Vector3& direction, float rate);
  engine::Routine FlyStraight();

  engine::Ref<engine::Camera> camera_;
  bool isFocused_ = false;
  float yaw_ = 0, pitch_ = 0;  // that the rotation follows
  float targetFieldOfView_ = 0;
  float speedFactor_ = 1;
  engine::Vector3 velocity_;  // along its own axes
  engine::Vector3 pivot_;     // zero: none
};
BOOST_DESCRIBE_STRUCT(FlyingCamera, (),
                      (xSpeed, ySpeed, rotationLerpSpeed, fovLerpSpeed, hideCursor, targetSpeed,
                       maxSpeed, accelerationRate, decelerationRate, GoForward, Stop,
                       UpdateCameraInfo))

}  // namespace zevrin::ui::motion
