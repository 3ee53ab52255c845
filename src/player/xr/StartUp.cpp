/*
 * Brings the headset's loader up and down, and finds out what is there. ManualXRControl does it
 * over several frames in a routine, XRLoadersRestart in a single call. VROnlyEvent shares one
 * answer among its instances through static fields, and OculusSettingsSetter keeps the kind of
 * headset in another.
 */
#include "player/xr/StartUp.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/xr/XRDevices.h"

namespace zevrin::player::xr {

using namespace engine;

constexpr double kSecondsToShowUp = 1;
constexpr float kLeastRefreshRate = 72;

void ManualXRControl::WhenStarted() {
  if (startXRDelay > 0) CallLater(&ManualXRControl::StartXR, startXRDelay);
}

void ManualXRControl::StartXR() {
  // A call while a start is under way is dropped, so two routines never initialize the loader side
  // by side.
  if (!starting_.IsRunning()) starting_ = StartRoutine(Starting());
}

Routine ManualXRControl::Starting() {
  LogInfo("Initializing XR...");
  const Ref<XRManager> manager = XRManager::Instance();
  if (manager) co_await manager->InitializeLoader();
  // A missing manager and a loader that didn't come up end in the same error, and the subsystems
  // stay untouched.
  if (!manager || !manager->ActiveLoader()) {
    LogError("Initializing XR Failed. Check Editor or Player log for details.");
    co_return;
  }
  LogInfo("Starting XR...");
  manager->StartSubsystems();
}

void ManualXRControl::StopXR() {
  LogInfo("Stopping XR...");
  // Before the loader goes, as a routine still waiting could otherwise go on to start the
  // subsystems afterwards.
  starting_.Stop();
  if (XRManager* manager = XRManager::Instance()) manager->DeinitializeLoader();
  LogInfo("XR stopped completely.");
}

void XRLoadersRestart::WhenCreated() {
  XRManager* manager = XRManager::Instance();
  if (!manager) return;
  manager->DeinitializeLoader();
  manager->InitializeLoaderSync();
  manager->StartSubsystems();
}

void VROnlyEvent::WhenEnabled() {
  lastCheckTime == 0 ? Recheck() : Tell();
}

Routine VROnlyEvent::Check() {
  double waited = 0;
  do {
    co_await EndOfFrame();
    // Waits for at least one frame and checks the time after each. With frames of 0.3 s and no
    // headset it gives up after the fourth, at 1.2 s.
    waited += Clock::Delta();
  } while (!XRDevices::At(XRNode::Head) && waited < kSecondsToShowUp);

  isVR = XRDevices::At(XRNode::Head);
  lastCheckTime = Clock::Now();
  LogInfo(Format("[VROnlyEvent] {0} {1} event", Owner().name, isVR ? "VR" : "Non-VR"));
  // The answer is stored for all, but just this instance raises its event; others tell it when
  // they are next enabled.
  Tell();
}

OculusLoader* FindOculusLoader() {
  const XRManager* manager = XRManager::Instance();
  if (!manager) return nullptr;
  OculusLoader* found = nullptr;
  for (const auto& loader : manager->loaders) {
    if (!loader) continue;
    LogInfo("Active loader: " + loader->Describe());
    // The first match is kept, but the loop goes on so that the remaining loaders get their line
    // too.
    if (!found) found = dynamic_cast<OculusLoader*>(loader.Get());
  }
  return found;
}

void OculusSettingsSetter::WhenCreated() {
  if (!XRManager::Instance()) {
    return LogWarning("[OculusSettingsSetter] The XR settings or their manager are missing");
  }
  OculusLoader* loader = FindOculusLoader();
  if (!loader) return LogWarning("[OculusSettingsSetter] OculusLoader not found in active loaders");
  // Stored before the rates are asked for, so the kind is known even if there are none.
  systemHeadset_ = loader->GetSystemHeadsetType();

  const auto rates = loader->AvailableDisplayRefreshRates();
  if (!rates) return;
  float rate = kLeastRefreshRate;
  // The highest rate wins, but never less than 72: {72, 90, 120} gives 120, and an empty list
  // gives 72.
  for (const float each : *rates) rate = std::max(rate, each);
  if (loader->TrySetDisplayRefreshRate(rate)) {
    LogInfo("[OculusSettingsSetter] Refresh rate set to " + ToText(rate));
  } else {
    LogError("[OculusSettingsSetter] Refresh rate can't be set to " + ToText(rate));
  }
}

}  // namespace zevrin::player::xr
