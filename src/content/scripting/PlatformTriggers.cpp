/*
 * Raises the events that a scene has wired for its platform, with Device::IsMobile() as the
 * deciding question. One trigger can also be sent the mobile way by a flag that it takes from the
 * manager's Instance. The checks for macOS and Windows ask nothing and report false.
 */
#include "content/scripting/PlatformTriggers.h"

#include "engine/core/Console.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::content::scripting {

using engine::Device;
using engine::LogInfo;

void OnStartMobilePlathformManager::WhenStarted() {
  Owner().KeepAcrossScenes();
}

void OnStartMobilePlatformTrigger::WhenStarted() {
  if (const auto manager = OnStartMobilePlathformManager::Instance) {
    // Replaces the trigger's own flag even when the manager says false; the value from the scene
    // counts only where there is no manager.
    testInEditor = manager->SimulateMobileTriggers;
  }
  // The flag alone is not enough: outside a development build the device decides.
  const bool isSimulated = testInEditor && engine::Application::IsDevelopmentBuild();
  (isSimulated || Device::IsMobile() ? OnMobilePlatform : OnOtherPlatforms).Raise();
}

void OnEnablePlatformSpecific::WhenEnabled() {
  const bool isMobile = Device::IsMobile();
  (isMobile ? onEnableMobile : onEnableOther).Raise();
  LogInfo(std::string("OnEnable platform Specific - ") + (isMobile ? "Mobile" : "default"), this);
}

void OnEnablePlatformSpecific::WhenDisabled() {
  (Device::IsMobile() ? onDisableMobile : onDisableOther).Raise();
}

void MacOsCondition::CheckOnMac() {
  OnMac.Raise(false);
  LogInfo("OnMac.Invoke(false);", this);
}

void WindowsOsCondition::CheckOnWindows() {
  OnWindows.Raise(false);
  LogInfo("OnWindows.Invoke(false)", this);
}

}  // namespace zevrin::content::scripting
