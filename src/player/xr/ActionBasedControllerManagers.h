#pragma once
#include <vector>

#include "engine/xr/XRInteraction.h"
#include "engine/xr/XRRig.h"

namespace zevrin::player::xr {

enum class StateId { None, Select, Teleport, Interact };
BOOST_DESCRIBE_ENUM(StateId, None, Select, Teleport, Interact)

/// One of the things that a hand can be doing.
struct ControllerState {
  StateId id = StateId::None;
  bool enabled = false;            // it is the present one
  engine::Event<StateId> onEnter;  // with the one that was left
  engine::Event<> onUpdate;
  engine::Event<StateId> onExit;  // with the one that comes
};
BOOST_DESCRIBE_STRUCT(ControllerState, (), (onEnter, onUpdate, onExit))

/// Decides what the stick of one hand is for: it turns and moves the person (Select), aims a
/// teleport (Teleport), or moves what the hand holds (Interact). To that end it switches actions
/// and the hand's two controllers on and off. The teleport controller is to be off in the scene.
class MyActionBasedControllerManager : public engine::Component {
 public:
  // Each with an XRController, an interactor and, if that is a ray, an XRLineVisual.
  engine::Ref<engine::SceneObject> baseControllerObject, teleportControllerObject;

  engine::Ref<engine::InputAction> teleportModeActivate, teleportModeCancel;
  engine::Ref<engine::InputAction> turn, move;
  engine::Ref<engine::InputAction> translateAnchor, rotateAnchor;

  ControllerState selectState{StateId::Select};
  ControllerState teleportState{StateId::Teleport};
  ControllerState interactState{StateId::Interact};

 protected:
  virtual bool IsHolding() const;

  void WhenEnabled() override;
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void Listen(bool listen);
  static void TransitionState(ControllerState* from, ControllerState& to);

  void OnEnterSelectState(StateId previous);
  void OnUpdateSelectState();
  void OnExitSelectState(StateId next);
  void OnEnterTeleportState() { SetTeleportController(true); }
  void OnUpdateTeleportState();
  void OnExitTeleportState() { SetTeleportController(false); }
  void OnEnterInteractState();
  void OnUpdateInteractState();
  void OnExitInteractState();

  void FindBaseControllerComponents();
  void FindTeleportControllerComponents();
  bool IsGiven(const engine::Ref<engine::SceneObject>& object, const std::string& role) const;
  template <class T>
  void Find(engine::Ref<T>& part, const engine::SceneObject& object, const std::string& role) const;
  void SetBaseController(bool enable);
  void SetTeleportController(bool enable);

  engine::Ref<engine::XRController> baseController_, teleportController_;
  engine::Ref<engine::XRInteractor> baseInteractor_;
  engine::Ref<engine::XRRayInteractor> teleportInteractor_;
  engine::Ref<engine::XRLineVisual> baseLineVisual_, teleportLineVisual_;
};
BOOST_DESCRIBE_STRUCT(MyActionBasedControllerManager, (),
                      (baseControllerObject, teleportControllerObject, teleportModeActivate,
                       teleportModeCancel, turn, move, translateAnchor, rotateAnchor, selectState,
                       teleportState, interactState))

/// The same for a hand that can also carry something in build mode, which the scene tells it.
class ZevActionBasedControllerManager : public MyActionBasedControllerManager {
 public:
  void SetHasPlaceable(bool hasPlaceable) { hasPlaceable_ = hasPlaceable; }

 protected:
  bool IsHolding() const override {
    return hasPlaceable_ || MyActionBasedControllerManager::IsHolding();
  }

 private:
  bool hasPlaceable_ = false;
};
BOOST_DESCRIBE_STRUCT(ZevActionBasedControllerManager, (MyActionBasedControllerManager),
                      (SetHasPlaceable))

}  // namespace zevrin::player::xr
