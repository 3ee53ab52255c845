/*
 * Ties canvases and other objects to a camera, again in each frame. The setter writes the main
 * camera into the canvas's own camera field, and the world-space offset reads that field to place
 * its object before the camera. The follower copies the main camera's pose in the late callback
 * and stays put while there is none.
 */
#include "ui/transforms/CameraFollowers.h"

#include <boost/describe/enum_to_string.hpp>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::transforms {

using namespace engine;

Canvas& CanvasCameraSetter::canvas() {
  if (!_canvas) _canvas = Owner().Get<Canvas>();
  return *_canvas;
}

void CanvasCameraSetter::SetCanvasRenderMode(int n) {
  const auto mode = static_cast<RenderMode>(n);
  const char* name = boost::describe::enum_to_string(mode, nullptr);
  if (!name) throw std::invalid_argument("There is no render mode " + std::to_string(n));
  LogInfo(Owner().name + " render mode set to " + name, this);
  canvas().renderMode = mode;
}

void CanvasCameraSetter::EachFrame() {
  // A reference, so the assignment below lands in the canvas itself. With no main camera either,
  // the field becomes empty.
  Ref<Camera>& camera = canvas().camera;
  if (!camera || !camera->IsActiveAndEnabled()) camera = Camera::Main();
}

void CanvasCameraWorldSpaceOffset::WhenEnabled() {
  canvas = Owner().Get<Canvas>();
}

void CanvasCameraWorldSpaceOffset::EachFrame() {
  if (!canvas->camera) return;
  // Set in each frame, so while there is a camera a mode chosen through SetCanvasRenderMode
  // doesn't last.
  canvas->renderMode = RenderMode::World;
  const Transform& eye = canvas->camera->GetTransform();
  GetTransform().SetPositionAndRotation(eye.ToWorldPoint(canvasLocalPosition),
                                        eye.Rotation() * Quaternion::Euler(canvasLocalRotation));
  GetTransform().SetLocalScale(localScale);
}

void MainCameraFollower::EachFrameLate() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Transform& eye = camera->GetTransform();
  GetTransform().SetPositionAndRotation(eye.Position(), eye.Rotation());
}

}  // namespace zevrin::ui::transforms
