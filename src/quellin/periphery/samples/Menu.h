#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/LayoutPart.h"

namespace quellin::periphery::samples {

/// Opens one of several scenes beside the menu's, at first the first. The bridge of the one before
/// is disconnected.
class SceneSwitcher : public engine::Component {
 public:
  std::vector<std::string> sceneNames;               // keys: "scenes/Garden"
  std::vector<engine::Ref<engine::Button>> buttons;  // one for each
  engine::Ref<engine::CanvasGroup> raycaster;        // the menu; takes no clicks meanwhile

  void LoadNewScene_UI(int newSceneIndex);

 protected:
  void WhenStarted() override { LoadNewScene_UI(0); }

 private:
  engine::Routine Switch(std::size_t index);

  std::size_t currentScene_ = 0;
  engine::Scene scene_;
  engine::RunningRoutine switching_;
};
BOOST_DESCRIBE_STRUCT(SceneSwitcher, (), (sceneNames, buttons, raycaster, LoadNewScene_UI))

/// On a canvas: keeps a rectangle within the safe area of the screen.
class SafeAreaSetter : public engine::Component {
 public:
  engine::Ref<engine::RectTransform> safeAreaTransform;

  void SafeAreaChanged();

 protected:
  void WhenCreated() override { SafeAreaChanged(); }
  void EachFrame() override;

 private:
  engine::Rect lastSafeArea_;
};
BOOST_DESCRIBE_STRUCT(SafeAreaSetter, (), (safeAreaTransform, SafeAreaChanged))

enum class ControlsType { Keyboard, Gamepad };

/// Chooses the hints on how to steer: at first those for a phone.
class ControlsUISwitcher : public engine::Component {
 public:
  static inline ControlsType CONTROLS_TYPE = ControlsType::Keyboard;  // as chosen last

  engine::Ref<engine::SceneObject> mobileControls, standaloneControls;
  engine::Ref<engine::SceneObject> keyboardControls, gamepadControls;
  engine::Ref<engine::Button> keyboardButton, gamepadButton;
  engine::Ref<engine::VerticalLayoutGroup> bottomBarLayoutGroup;

  void ShowKeyboardControls() { Show(ControlsType::Keyboard); }
  void ShowGamepadControls() { Show(ControlsType::Gamepad); }

 protected:
  void WhenCreated() override;

 private:
  void Show(ControlsType type);
};
BOOST_DESCRIBE_STRUCT(ControlsUISwitcher, (),
                      (mobileControls, standaloneControls, keyboardControls, gamepadControls,
                       keyboardButton, gamepadButton, bottomBarLayoutGroup, ShowKeyboardControls,
                       ShowGamepadControls))

/// Keeps the name that the player types, from scene to scene.
class UserInterface : public engine::Component {
 public:
  static inline std::string PLAYER_NAME;

  engine::Ref<engine::InputField> playerNameField;

 protected:
  void WhenCreated() override;

 private:
  void TextFieldChanged(const std::string& text) { PLAYER_NAME = text; }
};
BOOST_DESCRIBE_STRUCT(UserInterface, (), (playerNameField))

/// Shows that name.
class PlayerName : public engine::Component {
 public:
  engine::Ref<engine::Label> textField;

 protected:
  void WhenStarted() override { textField->text = UserInterface::PLAYER_NAME; }
};
BOOST_DESCRIBE_STRUCT(PlayerName, (), (textField))

}  // namespace quellin::periphery::samples
