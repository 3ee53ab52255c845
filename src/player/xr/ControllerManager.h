#pragma once
#include <array>
#include <vector>

#include "engine/xr/XRInteraction.h"
#include "engine/xr/XRRig.h"

namespace zevrin::player::xr {

/// Switches both hands between their base and their teleport controller, by buttons of the devices.
class ControllerManager : public engine::Component {
 public:
  /// A hand aims a teleport while any of these is pressed.
  std::vector<engine::XRButton> activationButtons;
  /// Any of these ends that, until all of the above have been let go.
  std::vector<engine::XRButton> deactivationButtons;

  engine::Ref<engine::SceneObject> leftBaseController, leftTeleportController;
  engine::Ref<engine::SceneObject> rightBaseController, rightTeleportController;

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  enum ControllerStates { Select, Teleport, MAX };  // the last: none

  /// What is switched of one controller. Each may be missing.
  struct InteractorController {
    void Attach(const engine::Ref<engine::SceneObject>& object);
    void SetLive(bool live) const;

    engine::Ref<engine::XRController> controller;
    engine::Ref<engine::XRLineVisual> line;
    engine::Ref<engine::XRInteractor> interactor;
  };

  struct Hand {
    void ClearAll();
    void SetState(ControllerStates next);

    engine::Ref<engine::InputDevice> device;
    ControllerStates state = MAX;
    std::array<InteractorController, MAX> interactors;
    bool isTeleportDeactivated = false;
  };

  void RegisterDevices(engine::Ref<engine::InputDevice> device);
  void Follow(Hand& hand) const;

  Hand left_, right_;
};
BOOST_DESCRIBE_STRUCT(ControllerManager, (),
                      (activationButtons, deactivationButtons, leftBaseController,
                       leftTeleportController, rightBaseController, rightTeleportController))

}  // namespace zevrin::player::xr
