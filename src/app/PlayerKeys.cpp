#include "app/PlayerKeys.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/EventSystem.h"
#include "player/ZevPawnInput.h"
#include "player/input/CameraZoom.h"
#include "player/interaction/InputLocks.h"
#include "player/interaction/Steerable.h"
#include "player/touch/OnScreenSticks.h"

namespace zevrin::app {

using player::interaction::LockInputManager, player::interaction::Steerable;

/// There the wheel may mean a list. The panel that stands in for a stick covers the whole screen
/// once a finger has touched that.
static bool IsOverScreen() {
  const auto* mouse = engine::EventSystem::Find(engine::PointerEvent::kMouse);
  return engine::EventSystem::IsPointerOver() &&
         !mouse->target->Get<player::touch::OnScreenStickPanel>();
}

void PlayerKeys::EachFrame() {
  const bool isFree = LockInputManager::AreKeysFree();
  auto& input = *Owner().Get<player::ZevPawnInput>();
  if (input.isActive != isFree) input.LockInput(!isFree);
  if (!isFree) {  // a space may have a PlayerInput of its own
    const auto& keys = *input.playerInput;
    keys.actions->FindMap(keys.map)->Disable();
  }
  if (auto* zoom = Owner().GetDownwards<player::input::BaseCameraZoom>())
    zoom->AllowInput(isFree && !IsOverScreen());
  HoldLegs();
}

void PlayerKeys::HoldLegs() {
  const bool isSteering = Steerable::IsAnySteered();
  if (!std::exchange(isSteering_, isSteering) && !isSteering) return;
  const auto& input = *Owner().Get<engine::PlayerInput>();
  for (const char* name : {"Move", "Sprint", "Jump"}) {
    auto& action = *input.actions->FindAction(name, true);
    isSteering || !input.IsEnabled() ? action.Disable() : action.Enable();
  }
}

}  // namespace zevrin::app
