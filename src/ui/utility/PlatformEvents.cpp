/*
 * Switches off objects that are not meant for run time, and raises the event for Android.
 */
#include "ui/utility/PlatformEvents.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::utility {

void EditorOnlyBehaviour::WhenStarted() {
  if (!DisableInRuntime) return;
  engine::LogInfo(
      "[EditorOnlyBehaviour] " + Owner().name + " <color=grey>disabled</color> (DisableInRuntime)",
      this);
  // Turns off the whole object, not just this component.
  Owner().SetActive(false);
}

void PlatformOnlyEvent::WhenEnabled() {
  engine::LogInfo("onAndroid.Invoke", this);
  onAndroid.Raise();
}

}  // namespace zevrin::ui::utility
