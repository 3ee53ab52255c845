#include "ui/utility/PlatformEvents.h"

#include "engine/core/Console.h"
#include "engine/platform/Device.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::utility {

void EditorOnlyBehaviour::WhenStarted() {
  if (!DisableInRuntime) return;
  engine::LogInfo(
      "[EditorOnlyBehaviour] " + Owner().name + " <color=grey>disabled</color> (DisableInRuntime)",
      this);
  Owner().SetActive(false);
}

void PlatformOnlyEvent::WhenEnabled() {
  const bool isIos = engine::Device::Profile() == engine::Platform::Ios;
  engine::LogInfo(isIos ? "onIOS.Invoke" : "onAndroid.Invoke", this);
  (isIos ? onIOS : onAndroid).Raise();
}

}  // namespace zevrin::ui::utility
