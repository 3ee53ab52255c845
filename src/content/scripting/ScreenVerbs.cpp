/*
 * Does what the wiring of screens asks: opens links, announces a pop-up after a short wait, quits
 * the program and steers cameras.
 */
#include "content/scripting/ScreenVerbs.h"

#include "engine/core/Console.h"
#include "engine/platform/Application.h"
#include "engine/platform/Pages.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Encoding.h"

namespace zevrin::content::scripting {

constexpr double kOpeningDelay = 0.2;

void LinkOpener::SetURLUnmarshal(const std::string& text) {
  url = engine::PercentDecode(text);
}

void LinkOpener::OpenActionLink() {
  engine::OpenPage(url);
}

engine::Routine ExitPopUpFixer::OpenSoon() {
  co_await engine::Delay(kOpeningDelay);
  for (auto& entry : EventsList) {
    // The name is read after the wait, so a SetPopUpName during those 0.2 seconds still counts.
    // All entries with that name are raised; without a match nothing happens.
    if (entry.TriggerText == _popUpName) entry.TriggerEvent.Raise();
  }
}

void ExitApplicationManager::ExitApplication() {
  engine::Application::Quit();
}

void CameraSizeCopy::WhenCreated() {
  // EachFrame uses this without a check, so the object needs a camera of its own.
  camera_ = Owner().Get<engine::Camera>();
}

void FocusCameraOnMe::Focus() {
  const engine::Vector3 place = GetTransform().Position();
  // The height is left out: from (3, 10, 5) with a moveTime of 1, the values sent are 3, 5 and 1.
  if (zevCamera->Send("MoveToCoords", {place.x, place.z, moveTime}) == 0) {
    engine::LogError(zevCamera->name + " is no camera of a map", this);
  }
}

}  // namespace zevrin::content::scripting
