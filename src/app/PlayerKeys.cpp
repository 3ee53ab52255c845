#include "app/PlayerKeys.h"

#include "engine/platform/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/InputField.h"
#include "player/ZevPawnInput.h"
#include "player/input/CameraZoom.h"
#include "player/interaction/InputLocks.h"

namespace zevrin::app {

using player::interaction::LockInputManager;

void PlayerKeys::EachFrame() {
  const bool isFree = engine::Application::HasFocus() && !engine::InputField::Focused() &&
                      !LockInputManager::LatestRequester();
  auto& input = *Owner().Get<player::ZevPawnInput>();
  if (input.isActive != isFree) input.LockInput(!isFree);
  if (auto* zoom = Owner().GetDownwards<player::input::BaseCameraZoom>())
    zoom->AllowInput(isFree && !engine::EventSystem::IsPointerOver());
}

}  // namespace zevrin::app
