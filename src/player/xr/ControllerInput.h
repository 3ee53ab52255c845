#pragma once
#include <functional>
#include <vector>

#include "engine/input/InputAsset.h"
#include "engine/xr/XRRig.h"

namespace zevrin::player::xr {

/// Trigger and grip of the XRController of its object, from frame to frame. Other buttons never
/// count as pressed.
class ControllerInput : public engine::Component {
 public:
  bool GetButton(engine::XRButton button) const { return StateOf(button).active; }
  bool GetButtonDown(engine::XRButton button) const { return StateOf(button).activatedThisFrame; }
  bool GetButtonUp(engine::XRButton button) const { return StateOf(button).deactivatedThisFrame; }

  /// Who is asked in place of the device; none goes back to that.
  using Provider = std::function<bool(engine::XRButton)>;
  void SetButtonPressProvider(Provider provider) { provider_ = std::move(provider); }
  bool GetButtonPressedFromInputDevice(engine::XRButton button) const;

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  struct State {
    bool active = false;
    bool activatedThisFrame = false;
    bool deactivatedThisFrame = false;
  };
  State StateOf(engine::XRButton button) const;
  State NextStateOf(engine::XRButton button) const;

  engine::Ref<engine::XRController> controller_;
  Provider provider_;
  State trigger_, grip_;
};
BOOST_DESCRIBE_STRUCT(ControllerInput, (), (GetButton, GetButtonDown, GetButtonUp))

/// Keeps all actions of some input assets enabled while it is.
class MyInputManager : public engine::Component {
 public:
  std::vector<engine::Ref<engine::InputAsset>> actionAssets;

  void EnableInput();
  void DisableInput();

 protected:
  void WhenEnabled() override { EnableInput(); }
  void WhenDisabled() override { DisableInput(); }
};
BOOST_DESCRIBE_STRUCT(MyInputManager, (), (actionAssets, EnableInput, DisableInput))

/// Tells the scene when a button leaves its rest, and when it is back there.
class InputButtonListener : public engine::Component {
 public:
  engine::XRButtonReader inputReader;
  engine::Event<> onButtonDown, onButtonUp;

 protected:
  void WhenEnabled() override { inputReader.EnableOwnAction(true); }
  void EachFrame() override;
  void WhenDisabled() override { inputReader.EnableOwnAction(false); }

 private:
  bool wasPressed_ = false;
};
BOOST_DESCRIBE_STRUCT(InputButtonListener, (), (inputReader, onButtonDown, onButtonUp))

/// Lets the scene teleport the person. He stays upright and turned as he is.
class TeleportationProviderHelper : public engine::Component {
 public:
  engine::Ref<engine::TeleportationProvider> teleportationProvider;

  void TeleportTo(const engine::Vector3& position, const engine::Quaternion& rotation);
  void TeleportTo(engine::Ref<engine::Transform> target);
};
BOOST_DESCRIBE_STRUCT(TeleportationProviderHelper, (), (teleportationProvider))

}  // namespace zevrin::player::xr
