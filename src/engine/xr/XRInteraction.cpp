/*
 * Lets hands hover over, take and use things. Each frame an interactor finds its target, moves its
 * hover there, then turns changes of its controller's state into selecting and activating; the
 * interactable lists its hands and raises the events. Both sides record the link, so it has to be
 * made and ended through the interactor's Hover and Select. Held things and lines are placed in
 * EachFrameLate.
 */
#include "engine/xr/XRInteraction.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RayPointer.h"
#include "engine/view/LineRenderer.h"
#include "engine/xr/XRManager.h"
#include "engine/xr/XRRig.h"

namespace engine {
namespace {

XRInteractable* InteractableOf(const Collider& collider) {
  auto* found = collider.Owner().GetUpwards<XRInteractable>();
  return found && found->IsEnabled() ? found : nullptr;
}

}  // namespace

void XRInteractable::WhenDisabled() {
  // Select and Hover lead back to ExitSelect and ExitHover, which erase from these lists, so the
  // loops walk copies.
  for (const auto& hand : std::vector(selecting_)) {
    if (hand) hand->Select(nullptr, true);
  }
  for (const auto& hand : std::vector(hovering_)) {
    if (hand) hand->Hover(nullptr, true);
  }
}

void XRInteractable::EnterHover(const XRInteraction& interaction) {
  hovering_.push_back(interaction.interactor);
  if (hovering_.size() == 1) OnFirstHoverEntered.Raise(interaction);
}

void XRInteractable::ExitHover(const XRInteraction& interaction) {
  std::erase(hovering_, interaction.interactor);
  if (!IsHovered()) OnLastHoverExited.Raise(interaction);
}

void XRInteractable::EnterSelect(const XRInteraction& interaction) {
  const Hold memory(this);
  selecting_.push_back(interaction.interactor);
  WhenHolderChanged(interaction.interactor.Get());
  if (selecting_.size() == 1) OnFirstSelectEntered.Raise(interaction);
  OnSelectEntered.Raise(interaction);
}

void XRInteractable::ExitSelect(const XRInteraction& interaction) {
  const Hold memory(this);
  std::erase(selecting_, interaction.interactor);
  // If the right hand took it after the left and lets go, the left becomes the holder again.
  WhenHolderChanged(IsSelected() ? selecting_.back().Get() : nullptr);
  OnSelectExited.Raise(interaction);
  if (!IsSelected()) OnLastSelectExited.Raise(interaction);
}

void XRGrabInteractable::WhenHolderChanged(XRInteractor* holder) {
  holder_ = holder;
  if (!holder) {
    if (const auto body = std::exchange(stilledBody_, nullptr)) body->isKinematic = false;
    return;
  }
  const Transform& hand = holder->GetTransform();
  // Measured anew at each change of holder, so the thing doesn't jump. With an unturned, unscaled
  // hand at x = 1 and the thing at 1.2, 0.2 is kept; the hand at 2 puts it at 2.2.
  inHand_ = {hand.ToLocalPoint(GetTransform().Position()),
             Inverse(hand.Rotation()) * GetTransform().Rotation()};
  auto* body = Owner().Get<Rigidbody>();
  // Only a body that wasn't kinematic is remembered, so one that was stays so on release. When a
  // second hand takes it, exchange returns true and the first memory stands.
  if (body && !std::exchange(body->isKinematic, true)) stilledBody_ = body;
}

void XRGrabInteractable::EachFrameLate() {
  if (!holder_) return;
  const Transform& hand = holder_->GetTransform();
  GetTransform().SetPositionAndRotation(hand.ToWorldPoint(inHand_.position),
                                        hand.Rotation() * inHand_.rotation);
}

void XRInteractor::EachFrame() {
  const auto* controller = Owner().GetUpwards<XRController>();
  const bool isSelecting = controller && controller->IsSelecting();
  const bool isActivating = controller && controller->IsActivating();

  // Sought even while something is held, as the ray's FindTarget also sets the length that
  // EndPoint uses.
  const Ref<XRInteractable> target = FindTarget();
  Hover(selected_ ? selected_ : target);
  // Only a change counts: moving onto a thing with select already held doesn't take it.
  if (std::exchange(wasSelecting_, isSelecting) != isSelecting) {
    Select(isSelecting ? hovered_ : nullptr);
  }
  if (std::exchange(wasActivating_, isActivating) != isActivating && selected_) {
    (isActivating ? selected_->OnActivated : selected_->OnDeactivated).Raise({this, selected_});
  }
}

void XRInteractor::WhenDisabled() {
  Select(nullptr, true);
  Hover(nullptr, true);
  wasSelecting_ = wasActivating_ = false;
}

// In both, a listener may switch either side off, which comes back here.
void XRInteractor::Hover(Ref<XRInteractable> target, bool isCanceled) {
  if (target == hovered_) return;
  // Cleared before the call, so a nested Hover(nullptr) finds nothing left to end.
  if (const auto old = std::exchange(hovered_, nullptr)) old->ExitHover({this, old, isCanceled});
  if (!target || !target->IsActiveAndEnabled() || !IsActiveAndEnabled()) return;
  hovered_ = target;
  target->EnterHover({this, target});
}

void XRInteractor::Select(Ref<XRInteractable> target, bool isCanceled) {
  if (const auto old = std::exchange(selected_, nullptr)) old->ExitSelect({this, old, isCanceled});
  if (!target) return;
  selected_ = target;
  target->EnterSelect({this, target});
}

XRInteractable* XRDirectInteractor::FindTarget() {
  const Vector3 hand = GetTransform().Position();
  XRInteractable* nearest = nullptr;
  float least = Physics::kEndless;
  for (const Collider* collider : Physics::OverlapSphere(hand, radius, {layers})) {
    XRInteractable* found = InteractableOf(*collider);
    // What can't be taken gets the distance least and drops out below. Of things at 0.08 and 0.03
    // the second wins; at a tie the first stays.
    const float distance = found ? Distance(hand, collider->ClosestPoint(hand)) : least;
    if (distance >= least) continue;
    least = distance;
    nearest = found;
  }
  return nearest;
}

Vector3 XRRayInteractor::EndPoint() const {
  return GetTransform().Position() + GetTransform().Forward() * length_;
}

XRInteractable* XRRayInteractor::FindTarget() {
  const auto hit = Physics::Raycast(GetTransform().Position(), GetTransform().Forward(),
                                    maxDistance, {layers, Triggers::Ignored});
  // Whatever is hit ends the ray, so a wall at 4 metres hides what lies behind it and the line
  // stops there.
  length_ = hit ? hit->distance : maxDistance;
  return hit ? InteractableOf(*hit->collider) : nullptr;
}

void XRLineVisual::WhenEnabled() {
  line_ = Owner().Get<LineRenderer>();
}

void XRLineVisual::EachFrameLate() {
  const Vector3 hand = GetTransform().Position();
  if (const auto* ray = Owner().Get<XRRayInteractor>()) {
    return ray->IsEnabled() ? Show({hand, ray->EndPoint()}) : Show({});
  }
  const auto* pointer = Owner().Get<RayPointer>();
  if (!pointer) return;
  if (!pointer->Target()) return Show({});
  const auto* controller = Owner().GetUpwards<XRController>();
  // Empty points mean that the line was hidden until now, so this has to run before Show fills
  // them, and one meeting gives one tick.
  if (controller && line_ && line_->points.empty()) {
    XRManager::Vibrate(controller->node, 0.2f, 0.02f);
  }
  Show({hand, *pointer->Target()});
}

void XRLineVisual::Show(std::vector<Vector3> points) {
  if (!line_) return;
  const float scale = GetTransform().Scale().x;
  // The width changes by the ratio to the last scale: 0.01 at scale 1 becomes 0.02 at 2, then
  // stays.
  line_->width *= scale / std::exchange(scale_, scale);
  line_->isInWorld = true;
  line_->points = std::move(points);
}

void XRLineVisual::WhenDisabled() {
  if (line_) line_->points.clear();
}

}  // namespace engine
