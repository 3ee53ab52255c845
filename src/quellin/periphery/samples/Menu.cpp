/*
 * Runs the menu around the sample scenes, along with its safe area, its control hints and the
 * player's name. A click passes through LoadNewScene_UI, which checks it, to the routine Switch,
 * which closes the old scene before it opens the new one.
 */
#include "quellin/periphery/samples/Menu.h"

#include <stdexcept>
#include <utility>

#include "engine/core/Console.h"
#include "engine/platform/SafeArea.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/Canvas.h"
#include "quellin/bridge/QuellinBridge.h"

namespace quellin::periphery::samples {

void SceneSwitcher::LoadNewScene_UI(int newSceneIndex) {
  const auto index = static_cast<std::size_t>(newSceneIndex);
  // A negative index becomes a huge std::size_t, so -1 fails the same comparison as one past the
  // end.
  if (index >= sceneNames.size() || index >= buttons.size()) {
    throw std::out_of_range(TextOf("The menu has no scene ", newSceneIndex));
  }
  // Clicks during a switch are dropped, not queued, so two routines never share scene_.
  if (!switching_.IsRunning()) switching_ = StartRoutine(Switch(index));
}

engine::Routine SceneSwitcher::Switch(std::size_t index) {
  raycaster->blocksRaycasts = false;
  // Freed before the new one is blocked, so choosing the same scene again leaves its button
  // blocked.
  buttons[currentScene_]->interactable = true;
  if (scene_.IsLoaded()) {
    if (auto* bridge = bridge::QuellinBridge::Find(scene_)) bridge->Disconnect();
    // Emptied before the wait: if opening fails later, the next switch finds nothing to unload.
    co_await engine::Scenes::Unload(std::exchange(scene_, {}));
  }
  currentScene_ = index;
  buttons[index]->interactable = false;
  try {
    const auto opening =
        engine::OpenScene(sceneNames[index], engine::LoadMode::Additive).WhenOpen();
    scene_ = co_await opening;
    engine::Scenes::SetActive(scene_);
  } catch (const std::exception& problem) {
    engine::LogError(problem.what(), this);
    buttons[index]->interactable = true;
  }
  raycaster->blocksRaycasts = true;
}

void SafeAreaSetter::SafeAreaChanged() {
  lastSafeArea_ = engine::SafeArea::Get();
  const engine::Vector2 size = engine::Ref(Owner().Get<engine::Canvas>())->PixelSize();
  const engine::Vector2 min = lastSafeArea_.Min(), max = lastSafeArea_.Max();
  // Anchors are fractions of the canvas: on a width of 1000, a safe area from 50 to 950 gives 0.05
  // and 0.95.
  safeAreaTransform->SetAnchorMin({min.x / size.x, min.y / size.y});
  safeAreaTransform->SetAnchorMax({max.x / size.x, max.y / size.y});
}

void SafeAreaSetter::EachFrame() {
  if (engine::SafeArea::Get() != lastSafeArea_) SafeAreaChanged();
}

void ControlsUISwitcher::WhenCreated() {
  mobileControls->SetActive(true);
  standaloneControls->SetActive(false);
  bottomBarLayoutGroup->SetEnabled(true);
}

void ControlsUISwitcher::Show(ControlsType type) {
  CONTROLS_TYPE = type;
  const bool isKeyboard = type == ControlsType::Keyboard;
  keyboardControls->SetActive(isKeyboard);
  gamepadControls->SetActive(!isKeyboard);
  keyboardButton->interactable = !isKeyboard;
  gamepadButton->interactable = isKeyboard;
}

void UserInterface::WhenCreated() {
  // The static name fills only an empty field; text already there wins and replaces it.
  if (playerNameField->Text().empty()) playerNameField->SetText(PLAYER_NAME);
  PLAYER_NAME = playerNameField->Text();
  playerNameField->OnValueChanged.Add(this, &UserInterface::TextFieldChanged);
}

}  // namespace quellin::periphery::samples
