/*
 * Runs one hand as a state machine in which Select is the hub: Teleport and Interact are entered
 * from it and lead back to it. WhenEnabled finds the controller parts and hooks the handlers,
 * WhenStarted enters Select, and EachFrame updates the state whose flag is set. Update handlers
 * decide when to leave; enter and exit handlers switch the input actions and the two controllers.
 * The handlers must be hooked before the first transition, which acts on the hand only through
 * events.
 */
#include "player/xr/ActionBasedControllerManagers.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player::xr {

using namespace engine;
using Manager = MyActionBasedControllerManager;

namespace {

constexpr char kBase[] = "Base Controller";
constexpr char kTeleport[] = "Teleport Controller";

void SetActions(std::initializer_list<Ref<InputAction>> actions, bool enable) {
  for (const auto& action : actions) {
    if (action && action->IsEnabled() != enable) enable ? action->Enable() : action->Disable();
  }
}

bool WasTriggered(const Ref<InputAction>& action) {
  return action && action->WasPerformed();
}

}  // namespace

void Manager::WhenEnabled() {
  FindBaseControllerComponents();
  FindTeleportControllerComponents();
  Listen(true);
}

void Manager::WhenDisabled() {
  Listen(false);
}

// One list serves for adding and removing, so that whatever is hooked here is also unhooked.
void Manager::Listen(bool listen) {
  const auto to = [&](auto& event, auto handler) {
    listen ? event.Add(this, handler) : event.Remove(this, handler);
  };
  to(selectState.onEnter, &Manager::OnEnterSelectState);
  to(selectState.onUpdate, &Manager::OnUpdateSelectState);
  to(selectState.onExit, &Manager::OnExitSelectState);
  to(teleportState.onEnter, &Manager::OnEnterTeleportState);
  to(teleportState.onUpdate, &Manager::OnUpdateTeleportState);
  to(teleportState.onExit, &Manager::OnExitTeleportState);
  to(interactState.onEnter, &Manager::OnEnterInteractState);
  to(interactState.onUpdate, &Manager::OnUpdateInteractState);
  to(interactState.onExit, &Manager::OnExitInteractState);
}

void Manager::WhenStarted() {
  // EachFrame asks Teleport before Interact, so a Teleport flag left set would later be updated in
  // place of Interact.
  teleportState.enabled = interactState.enabled = false;  // it may be the copy of a busy hand
  TransitionState(nullptr, selectState);
}

void Manager::EachFrame() {
  for (ControllerState* state : {&selectState, &teleportState, &interactState}) {
    // Returning after one update keeps a state entered during it from being updated in the same
    // frame.
    if (state->enabled) return state->onUpdate.Raise();
  }
}

// The old state finishes its exit before the new one is entered, so from Teleport to Select the
// teleport controller is off before the base controller comes on. A null from marks the start and
// is passed on as None.
void Manager::TransitionState(ControllerState* from, ControllerState& to) {
  if (from) {
    from->enabled = false;
    from->onExit.Raise(to.id);
  }
  to.onEnter.Raise(from ? from->id : StateId::None);
  to.enabled = true;
}

bool Manager::IsHolding() const {
  return baseInteractor_ && baseInteractor_->HasSelection();
}

void Manager::OnEnterSelectState(StateId previous) {
  if (previous == StateId::Select) return;
  // No exit handler turns these two off again, because Select and Teleport both read them.
  if (previous == StateId::None) SetActions({teleportModeActivate, teleportModeCancel}, true);
  SetActions({turn, move}, true);
  // Coming from Interact the base controller is still on: OnExitSelectState leaves it so, since
  // IsHolding goes on asking its interactor.
  if (previous != StateId::Interact) SetBaseController(true);
}

void Manager::OnUpdateSelectState() {
  // If both are triggered in one frame, cancel wins and the hand does not start to aim.
  if (WasTriggered(teleportModeActivate) && !WasTriggered(teleportModeCancel)) {
    return TransitionState(&selectState, teleportState);
  }
  FindBaseControllerComponents();
  if (IsHolding()) TransitionState(&selectState, interactState);
}

void Manager::OnExitSelectState(StateId next) {
  if (next == StateId::Teleport || next == StateId::Interact) SetActions({turn, move}, false);
  if (next == StateId::Teleport) SetBaseController(false);
}

void Manager::OnUpdateTeleportState() {
  // A missing action never counts as released, so then only cancel could end the aiming.
  const bool isReleased =
      teleportModeActivate && teleportModeActivate->Phase() == ActionPhase::Waiting;
  if (isReleased || WasTriggered(teleportModeCancel)) TransitionState(&teleportState, selectState);
}

void Manager::OnEnterInteractState() {
  SetActions({translateAnchor, rotateAnchor}, true);
}

void Manager::OnUpdateInteractState() {
  if (!IsHolding()) TransitionState(&interactState, selectState);
}

void Manager::OnExitInteractState() {
  SetActions({translateAnchor, rotateAnchor}, false);
}

bool Manager::IsGiven(const Ref<SceneObject>& object, const std::string& role) const {
  if (!object) LogWarning("The reference to the " + role + " object is missing", this);
  return static_cast<bool>(object);
}

template <class T>
void Manager::Find(Ref<T>& part, const SceneObject& object, const std::string& role) const {
  // A part once found is kept, so repeated calls look up only what is still missing.
  if (!part) part = object.Get<T>();
  if (!part) LogWarning("The " + role + " object has no " + NameOf(typeid(T)), this);
}

void Manager::FindBaseControllerComponents() {
  if (!IsGiven(baseControllerObject, kBase)) return;
  Find(baseController_, *baseControllerObject, kBase);
  Find(baseInteractor_, *baseControllerObject, kBase);
  // The cast also gives null for a missing interactor, so a line is asked for, and warned about,
  // only with a ray.
  if (dynamic_cast<XRRayInteractor*>(baseInteractor_.Get())) {
    Find(baseLineVisual_, *baseControllerObject, kBase);
  }
}

void Manager::FindTeleportControllerComponents() {
  if (!IsGiven(teleportControllerObject, kTeleport)) return;
  Find(teleportController_, *teleportControllerObject, kTeleport);
  Find(teleportLineVisual_, *teleportControllerObject, kTeleport);
  Find(teleportInteractor_, *teleportControllerObject, kTeleport);
}

void Manager::SetBaseController(bool enable) {
  FindBaseControllerComponents();
  if (baseController_) baseController_->enableInputActions = enable;
  if (baseInteractor_) baseInteractor_->SetEnabled(enable);
  const bool isRay = dynamic_cast<XRRayInteractor*>(baseInteractor_.Get());
  if (isRay && baseLineVisual_) baseLineVisual_->SetEnabled(enable);
}

void Manager::SetTeleportController(bool enable) {
  FindTeleportControllerComponents();
  if (teleportLineVisual_) teleportLineVisual_->SetEnabled(enable);
  if (teleportController_) teleportController_->enableInputActions = enable;
  if (teleportInteractor_) teleportInteractor_->SetEnabled(enable);
}

}  // namespace zevrin::player::xr
