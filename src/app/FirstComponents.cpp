/*
 * Holds small behaviours that work independently of each other, and the function that registers
 * their types with the engine.
 */
#include "app/FirstComponents.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Numbers.h"
#include "engine/ui/Camera.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"

namespace zevrin::app {

using engine::Camera;

void PlayerKeys::EachFrame() {
  // Set anew in each frame, so the keys come back by themselves once no field has the focus.
  Owner().Get<engine::PlayerInput>()->SetEnabled(!engine::InputField::Focused());
}

void Companion::WhenStarted() {
  beside_ = GetTransform().Position() - leader->Position();
}

void Companion::EachFrameLate() {
  constexpr float kSeconds = 0.15f;
  // velocity_ carries the smoothing from frame to frame. With no limit to the speed, a far leader
  // is caught up with about as soon as a near one.
  GetTransform().SetPosition(engine::SmoothDamp(
      GetTransform().Position(), leader->Position() + beside_, velocity_, kSeconds,
      std::numeric_limits<float>::infinity(), static_cast<float>(engine::Clock::Delta())));
}

void FacesCamera::EachFrameLate() {
  if (const Camera* camera = Camera::Main()) {
    // Takes the camera's rotation instead of aiming at its place, so texts at the edge of the
    // picture aren't skewed.
    GetTransform().SetRotation(camera->GetTransform().Rotation());
  }
}

void Counter::Add(int amount) {
  count += amount;
  // Written only here: until the first Add the label keeps its own text.
  Owner().Get<engine::Label>()->text = text + engine::ToText(count);
}

void RegisterFirstComponents() {
  // PlayerKeys uses the PlayerInput on its object without asking whether there is one.
  engine::Types::Add<PlayerKeys>().Requires<engine::PlayerInput>();
  engine::Types::Add<Companion>();
  engine::Types::Add<FacesCamera>();
  engine::Types::Add<Counter>();
}

}  // namespace zevrin::app
