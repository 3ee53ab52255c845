/*
 * Leads a headset through its life: Initialize makes the instance, Start the session and its
 * devices, and Stop and Deinitialize take them away in reverse. While it is started, a listener
 * before each input update runs the session first and the devices after it, and the session sets
 * the program's pace. A failure in an update is logged and shuts the loader down.
 */
#include "engine/xr/OpenXRLoader.h"

#include <cstdlib>
#include <filesystem>

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/platform/Application.h"
#include "engine/platform/HeadsetWorn.h"
#include "engine/xr/OpenXRDevices.h"

namespace engine {
namespace {

// Drops spaces and lowers A to Z, so "Quest 3S" becomes "quest3s".
std::string LowerLetters(std::string_view text) {
  std::string letters;
  for (const char c : text) {
    if (c != ' ') letters += c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
  }
  return letters;
}

/// Most people have no headset and want to hear nothing of it. Who names a runtime has one.
void TellWhyNot(const std::string& reason) {
  const char* named = std::getenv("XR_RUNTIME_JSON");
  if (!named) return LogInfo("There is no headset: " + reason);
  const bool isThere = std::filesystem::exists(named);
  LogError("XR_RUNTIME_JSON names " + std::string(named) +
           ", which can't be used: " + (isThere ? reason : "there is no such file"));
}

/// None where there is no headset.
std::unique_ptr<OpenXRInstance> Connect() {
  // HeadsetLacks is a std::exception too, so it has to be caught first, or it would be told as if
  // there were no headset.
  try {
    return std::make_unique<OpenXRInstance>();
  } catch (const HeadsetLacks& lack) {
    LogError(lack.what());
  } catch (const std::exception& reason) {
    TellWhyNot(reason.what());
  }
  return nullptr;
}

}  // namespace

OpenXRLoader::OpenXRLoader() = default;
OpenXRLoader::~OpenXRLoader() = default;

bool OpenXRLoader::IsThere() {
  // The instance made for the question is destroyed again at once.
  return Connect() != nullptr;
}

bool OpenXRLoader::Initialize() {
  instance_ = Connect();
  return instance_ != nullptr;
}

void OpenXRLoader::Start() {
  try {
    session_ = std::make_unique<OpenXRSession>(*instance_);
    devices_ = std::make_unique<OpenXRDevices>(*instance_, *session_);
  } catch (const std::exception& failure) {
    // Also reached when the devices fail after the session was made. Without a session, Stop
    // returns at once and the listener was never added.
    session_.reset();
    return LogError(failure.what());
  }
  updates_ = Input::BeforeUpdate().Add([this] { Update(); });
  Application::SetPacemaker([this](double seconds) { session_->Pace(seconds); });
}

void OpenXRLoader::Update() {
  try {
    session_->Update();
    devices_->Update();
    SetHeadsetWorn(session_->IsWorn());
  } catch (const std::exception& failure) {
    LogWarning(std::string("The headset is no longer used: ") + failure.what());
    // Has to stay the last step, since Stop destroys the session and the devices.
    XRManager::Instance()->DeinitializeLoader();  // also stops this
  }
}

void OpenXRLoader::Stop() {
  // Makes it harmless to stop twice, or after a start that failed.
  if (!session_) return;
  // The listener and the pacemaker both use the session, so they go before it does.
  Input::BeforeUpdate().Remove(updates_);
  Application::SetPacemaker({});
  SetHeadsetWorn(false);
  // The devices refer to the session and have to go first.
  devices_.reset();
  session_.reset();
}

void OpenXRLoader::Deinitialize() {
  instance_.reset();
}

void OpenXRLoader::Vibrate(XRNode node, float strength, float seconds) {
  if (devices_) devices_->Vibrate(node, strength, seconds);
}

SystemHeadset OpenXRLoader::GetSystemHeadsetType() const {
  if (!instance_) return SystemHeadset::None;
  const std::string name = LowerLetters(instance_->SystemName());
  using enum SystemHeadset;
  // "quest3s" also contains "quest3" and "quest", so a shorter name further up would win too
  // early.
  for (const auto& [part, kind] :  // the longer names first
       {std::pair("quest3s", Meta_Quest_3S), std::pair("quest3", Meta_Quest_3),
        std::pair("questpro", Meta_Quest_Pro), std::pair("quest2", Oculus_Quest_2),
        std::pair("quest", Oculus_Quest)}) {
    if (name.find(part) != name.npos) return kind;
  }
  return None;
}

std::optional<std::vector<float>> OpenXRLoader::AvailableDisplayRefreshRates() const {
  if (!session_ || !instance_->Has(XR_FB_DISPLAY_REFRESH_RATE_EXTENSION_NAME)) return std::nullopt;
  const auto list =
      instance_->Find<PFN_xrEnumerateDisplayRefreshRatesFB>("xrEnumerateDisplayRefreshRatesFB");
  uint32_t count = 0;
  // Asks for the length, then for the rates. A refusal gives no answer here, where Offered would
  // throw.
  if (XR_FAILED(list(session_->Get(), 0, &count, nullptr))) return std::nullopt;
  std::vector<float> rates(count);
  if (XR_FAILED(list(session_->Get(), count, &count, rates.data()))) return std::nullopt;
  return rates;
}

bool OpenXRLoader::TrySetDisplayRefreshRate(float rate) {
  if (!session_ || !instance_->Has(XR_FB_DISPLAY_REFRESH_RATE_EXTENSION_NAME)) return false;
  const auto request =
      instance_->Find<PFN_xrRequestDisplayRefreshRateFB>("xrRequestDisplayRefreshRateFB");
  return XR_SUCCEEDED(request(session_->Get(), rate));
}

}  // namespace engine
