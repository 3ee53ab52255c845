/*
 * Moves and colours materials over time, partly in answer to a player who enters or leaves a
 * trigger. The scrolling classes add speed times frame time to an offset that they keep
 * themselves, and write it to the renderer's own material. Longer effects run as routines that go
 * on frame by frame: the portal's scrolling before it teleports, the swelling of a pad, the
 * endless colour pulse. The two free functions at the top also serve other code that swaps
 * materials or lets them glow.
 */
#include "world/props/Surfaces.h"

#include "engine/animation/Tween.h"
#include "engine/loop/FrameSeconds.h"

namespace zevrin::world::props {

using namespace engine;

namespace {

float Brightest(const Color& color) {
  return std::max({color.r, color.g, color.b});
}

}  // namespace

void SetMaterial(Renderer& renderer, Ref<Material> material) {
  // Reading the front of an empty list is undefined, so a slot is made first.
  if (renderer.sharedMaterials.empty()) renderer.sharedMaterials.emplace_back();
  renderer.sharedMaterials.front() = material;
}

void EnableEmission(Material& material) {
  // Added once only, so repeated calls don't make the list grow.
  if (!material.Has("_EMISSION")) material.keywords.push_back("_EMISSION");
}

void AnimatedUVs::EachFrame() {
  offset_ += Vector2{speedx, speedY} * FrameSeconds();
  renderer_->OwnMaterial().textureOffset = offset_;
}

void PortalWithUVScroll::WhenPlayerEntered(Collider& player) {
  if (targetPortal && Clock::Now() >= restsUntil_) StartRoutine(Teleport(&player.GetTransform()));
}

Routine PortalWithUVScroll::Teleport(Ref<Transform> traveller) {
  const bool scrolls = parameterName == "_BaseMap" || parameterName == "_MainTex";
  for (float passed = 0; passed < scrollDuration; passed += FrameSeconds()) {
    for (auto& surface : scrollSettings) {
      surface.currentOffset += surface.scrollSpeed * FrameSeconds();
      if (surface.renderer && scrolls) {
        surface.renderer->OwnMaterial().textureOffset = surface.currentOffset;
      }
    }
    co_await NextFrame();
  }
  // Tested again because either may have gone during the scrolling.
  if (!traveller || !targetPortal) co_return;
  traveller->SetPosition(targetPortal->GetTransform().Position());
  // Both portals rest, or arriving at the target could send the traveller straight back.
  restsUntil_ = targetPortal->restsUntil_ = Clock::Now() + teleportCooldown;
}

void AdvancedTriggerAnimatorUVScroll::WhenStarted() {
  if (targetTransform) originalScale_ = targetTransform->LocalScale();
  if (!targetRenderer) return;
  targetMaterial_ = &targetRenderer->OwnMaterial();
  EnableEmission(*targetMaterial_);
  // Kept as the level to which the glow returns once the pad is left.
  originalEmissionIntensity_ = Brightest(targetMaterial_->ColorOr("_EmissionColor", Color::black));
}

void AdvancedTriggerAnimatorUVScroll::ActivateEffects() {
  if (audioSource && !audioSource->IsPlaying()) audioSource->Play();
  SetActivated(true);
}

void AdvancedTriggerAnimatorUVScroll::SetActivated(bool isActivated) {
  isActivated_ = isActivated;
  if (animator && !animatorBoolParameter.empty()) {
    animator->SetBool(animatorBoolParameter, isActivated);
  }
  if (targetTransform) StartRoutine(ScaleEffect(isActivated));
}

Routine AdvancedTriggerAnimatorUVScroll::ScaleEffect(bool scaleUp) {
  const Vector3 goal = originalScale_ * (scaleUp ? scaleUpFactor : 1);
  for (float passed = 0; passed < scaleDuration; passed += FrameSeconds()) {
    // Starts from the present scale with a growing share, so a change midway doesn't jump. The
    // last line below then sets the goal exactly.
    targetTransform->SetLocalScale(
        Lerp(targetTransform->LocalScale(), goal, passed / scaleDuration));
    co_await NextFrame();
  }
  targetTransform->SetLocalScale(goal);
}

void AdvancedTriggerAnimatorUVScroll::EachFrame() {
  if (!targetMaterial_) return;
  if (isActivated_) {
    currentUVOffset_ += scrollSpeed * FrameSeconds();
    targetMaterial_->textureOffset = currentUVOffset_;
  }
  const Color glow = targetMaterial_->ColorOr("_EmissionColor", Color::black);
  const float now = Brightest(glow);
  const float goal = isActivated_ ? emissionMaxIntensity : originalEmissionIntensity_;
  const float next = Lerp(now, goal, FrameSeconds() * emissionChangeSpeed);
  // Scaling the whole colour keeps its hue. From 1 towards 3 at speed 2, a frame of 0.02 seconds
  // gives a share of 0.04 and a level of 1.08. Black is kept apart, as it would divide by zero.
  targetMaterial_->colors["_EmissionColor"] = now > 0 ? glow * (next / now) : Color::black * next;
}

void SmoothUVScrollAndAnimatorTrigger::ActivateEffects() {
  SetScrolling(true);
  if (animator && !triggerName.empty()) animator->SetTrigger(triggerName);
  if (audioSource && triggerSound) audioSource->PlayOneShot(triggerSound);
}

void SmoothUVScrollAndAnimatorTrigger::SetScrolling(bool isScrolling) {
  isScrolling_ = isScrolling;
  for (auto& surface : scrollSettings) surface.isDeactivating = !isScrolling;
}

void SmoothUVScrollAndAnimatorTrigger::EachFrame() {
  for (auto& surface : scrollSettings) {
    if (surface.isDeactivating || isScrolling_) {
      const Vector2 wanted = surface.isDeactivating ? Vector2::zero : surface.scrollSpeed;
      const float share =
          surface.accelerationTime > 0 ? FrameSeconds() / surface.accelerationTime : 1;
      // Closes a share of the remaining gap, so the speed nears its goal ever more slowly: with an
      // accelerationTime of 1 about 63 percent is reached after a second. A time of 0 jumps there
      // at once.
      surface.currentSpeed = Lerp(surface.currentSpeed, wanted, share);
    }
    surface.currentOffset += surface.currentSpeed * FrameSeconds();
    if (surface.renderer) surface.renderer->OwnMaterial().textureOffset = surface.currentOffset;
  }
}

void MaterialColorChanger::StartChanging() {
  // Without this, enabling the object again could leave two pulses fighting over the colour.
  StopRoutines();
  StartRoutine(Pulse());
}

Routine MaterialColorChanger::Pulse() {
  for (bool isFirst = true;; isFirst = !isFirst) {
    SetColor(isFirst ? _firstColor : _secondColor);
    // As long as a fade, so one is over when the next begins.
    co_await Delay(_seconds);
  }
}

void MaterialColorChanger::SetColor(const Color& color) {
  // Fades from whatever colour the material has now. It writes to the material itself, not to a
  // renderer's own copy, so whatever shares it changes too.
  Tween::Value<Color>(*this, _material->ColorOr("_Color", Color::white), color, _seconds,
                      [material = _material](Color now) { material->colors["_Color"] = now; });
}

}  // namespace zevrin::world::props
