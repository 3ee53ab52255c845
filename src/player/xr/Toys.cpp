/*
 * Small things to play with, each answering to input in its own way. BubbleGun and ComplexCube
 * listen to the interactable on their object, the first timing how long the trigger is held and
 * the second choosing a colour from the current state. UpdateControlText offers handlers for a
 * slider and a button, and RotateWithMouse reads the mouse itself in each frame.
 */
#include "player/xr/Toys.h"

#include "engine/input/Cursor.h"
#include "engine/input/LegacyInput.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::player::xr {

using namespace engine;

constexpr double kHeldThreshold = 0.1;  // seconds
constexpr float kFadeSeconds = 0.5f;
constexpr float kDegreesPerStep = 0.02f;  // of a mouse axis, at speed 1

void BubbleGun::WhenStarted() {
  animator_ = Owner().Get<Animator>();
  auto* interactable = Owner().Get<XRGrabInteractable>();
  if (!interactable) return;
  // Letting go of the gun counts as releasing the trigger; otherwise a gun dropped while firing
  // would go on.
  interactable->OnSelectExited.Add(this, &BubbleGun::TriggerReleased);
  interactable->OnActivated.Add(this, &BubbleGun::TriggerPulled);
  interactable->OnDeactivated.Add(this, &BubbleGun::TriggerReleased);
}

void BubbleGun::TriggerPulled() {
  if (animator_) animator_->SetTrigger("TriggerDown");
  isTriggerDown_ = true;
}

void BubbleGun::TriggerReleased() {
  if (animator_) animator_->SetTrigger("TriggerUp");
  // Cleared along with the held time, so that EachFrame() doesn't start the bubbles again and the
  // next pull counts from zero.
  isTriggerDown_ = false;
  triggerHeldTime_ = 0;
  if (bubbleParticleSystem) bubbleParticleSystem->Stop();
}

void BubbleGun::EachFrame() {
  if (!isTriggerDown_) return;
  triggerHeldTime_ += Clock::Delta();
  // A short pull starts no stream. With frames of 0.04 s it begins in the third, at 0.12 s.
  if (triggerHeldTime_ >= kHeldThreshold && bubbleParticleSystem) bubbleParticleSystem->Play();
}

void BubbleGun::ShootEvent() {
  if (bubbleParticleSystem) bubbleParticleSystem->Emit(1);
}

void ComplexCube::WhenEnabled() {
  interactable_ = Owner().Get<XRInteractable>();
  renderer_ = Owner().Get<Renderer>();
  Listen(true);
  // Its state may have changed while nothing was listening, so the colour is brought up to date at
  // once.
  UpdateColor();
}

void ComplexCube::Listen(bool listen) {
  if (!interactable_) return;
  const auto to = [&](auto& event, auto handler) {
    // Adding and removing share the list below, so an event entered there is covered both ways.
    listen ? event.Add(this, handler) : event.Remove(this, handler);
  };
  to(interactable_->OnFirstHoverEntered, &ComplexCube::OnFirstHoverEntered);
  to(interactable_->OnLastHoverExited, &ComplexCube::OnLastHoverExited);
  to(interactable_->OnFirstSelectEntered, &ComplexCube::OnFirstSelectEntered);
  to(interactable_->OnLastSelectExited, &ComplexCube::OnLastSelectExited);
}

void ComplexCube::UpdateColor() {
  if (!interactable_ || !renderer_) return;
  const Color unheld = interactable_->IsHovered() ? kHoveredColor : Color::white;
  // Being held goes before being hovered over, as both can be true together.
  renderer_->OwnMaterial().colors["_Color"] = interactable_->IsSelected() ? kSelectedColor : unheld;
}

void UpdateControlText::OnSliderEvent(float value) {
  if (textMesh) textMesh->text = Format("{0:0.#}", value);
}

void UpdateControlText::OnButtonEvent() {
  // A fade still running would write the same alpha as the new one, and the text would flicker
  // between them.
  fade_.Stop();
  fade_ = StartRoutine(Fade());
}

Routine UpdateControlText::Fade() {
  // The loop ends once the time is past 0.5 s, and by then the clamped share of 1 has set alpha to
  // 0. The text is tested in each round, as it may go away during the wait.
  for (float seconds = 0; textMesh && seconds <= kFadeSeconds;) {
    seconds += static_cast<float>(Clock::Delta());
    const float share = Clamp01(seconds / kFadeSeconds);
    // Eases in and out: after 0.125 s the share is 0.25 and alpha about 0.84, and after 0.25 s it
    // is 0.5.
    textMesh->color.a = 1 - share * share * (3 - 2 * share);
    co_await NextFrame();
  }
}

void RotateWithMouse::EachFrame() {
  // In a window the mouse also serves other ends, so there button 0 must be held and the cursor
  // visible.
  if (Screen::IsFullScreen() || (LegacyInput::IsHeld(0) && Cursor::IsVisible())) {
    x += LegacyInput::Axis("Mouse X") * kDegreesPerStep * speed;
    y -= LegacyInput::Axis("Mouse Y") * kDegreesPerStep * speed;
  }
  // Moving the mouse sideways turns about the vertical axis, hence the crossed order. It is set in
  // each frame, so turns made by others don't last.
  GetTransform().SetRotation(Quaternion::Euler(y, x, 0));
}

}  // namespace zevrin::player::xr
