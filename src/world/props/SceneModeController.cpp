/*
 * Dresses a stage in one of four looks and, on request, lays a music show over it. Each mode
 * function hands its colour, materials and speeds to SetMode, which colours the lights at once and
 * stores the rest for EachFrame to scroll. ToggleMusicFXMode flips isMusicFXActive, and while that
 * is set EachFrame also recolours the spot lights and scrolls the effect surfaces at the slider's
 * speed. Choosing a mode clears the flag, so the show has to be toggled on again afterwards.
 */
#include "world/props/SceneModeController.h"

#include "engine/core/Console.h"
#include "engine/loop/FrameSeconds.h"
#include "engine/math/Random.h"
#include "world/props/Surfaces.h"

namespace zevrin::world::props {

using namespace engine;

void SceneModeController::WhenStarted() {
  CheckReferences();
  const auto listen = [this](const Ref<Button>& button, void (SceneModeController::*method)()) {
    if (button) button->OnClick.Add(this, method);
  };
  listen(buttonSlowMusic, &SceneModeController::ActivateSlowMusicMode);
  listen(buttonFastMusic, &SceneModeController::ActivateFastMusicMode);
  listen(buttonEvent, &SceneModeController::ActivateEventMode);
  listen(buttonDemo, &SceneModeController::ActivateDemoMode);
  listen(toggleEffectButton, &SceneModeController::ToggleMusicFXMode);
  // Without a first mode the current materials would stay empty, and neither portals nor tree
  // would scroll until somebody presses a button.
  ActivateSlowMusicMode();
}

// Only reports what is unset and changes nothing; the code that uses these references tests them
// again before it touches them.
void SceneModeController::CheckReferences() const {
  if (!(portalObject1 && portalObject2 && portalObject3 && portalObject4 &&
        treeEnergyEffectObject && laserEffects && laserEffects001 && superLaser && superLaser001 &&
        universeEffects)) {
    LogError("Ein oder mehrere Renderer-Komponenten fehlen.", this);
  }
  if (!(portalEffects2Normal && portalEffects2Reversed && portalEffectsNormal &&
        portalEffectsReversed)) {
    LogError("Ein oder mehrere Materialien fehlen.", this);
  }
}

void SceneModeController::ActivateSlowMusicMode() {
  SetMode(Color::blue, portalEffects2Reversed, slowModeSpeed, spriteEnergyEffectNormal,
          treeSlowModeSpeed);
  SetButterflyFast(false);
}

void SceneModeController::ActivateFastMusicMode() {
  SetMode(Color::red, portalEffectsNormal, fastModeSpeed, spriteEnergyEffectFast,
          treeFastModeSpeed);
  SetButterflyFast(true);
}

void SceneModeController::ActivateEventMode() {
  SetMode(Color::green, portalEffects2Normal, eventModeSpeed, spriteEnergyEffectFast,
          treeEventModeSpeed);
  SetButterflyFast(false);
}

void SceneModeController::ActivateDemoMode() {
  constexpr Color kYellow{1, 235 / 255.f, 4 / 255.f, 1};
  // The tree's speed serves for the portals too. With the default 0.06 they are slower here than
  // in the other modes.
  SetMode(kYellow, portalEffectsNormal, treeDemoModeSpeed, spriteEnergyEffectNormal,
          treeDemoModeSpeed);
  SetButterflyFast(false);
}

void SceneModeController::SetMode(const Color& color, MaterialRef portalMaterial, float portalSpeed,
                                  MaterialRef treeMaterial, float treeSpeed) {
  // Cleared so that EachFrame leaves the spot lights alone; otherwise random colours would soon
  // replace the colour of the mode.
  isMusicFXActive = false;
  SetSceneLightColor(color);
  SetSpotLightColor(color);
  currentPortalMaterial_ = portalMaterial;
  currentPortalSpeed_ = portalSpeed;
  currentTreeMaterial_ = treeMaterial;
  currentTreeSpeed_ = treeSpeed;
  ActivateAllAnimators(true);
}

void SceneModeController::ToggleMusicFXMode() {
  isMusicFXActive = !isMusicFXActive;
  SetAnimatorState(isMusicFXActive);
  if (universeEffects) universeEffects->Owner().SetActive(isMusicFXActive);
}

void SceneModeController::SetAnimatorState(bool state) {
  // The animators are looked up on each call, and an object that is unset or has none is skipped.
  for (const auto& object :
       {emptyLaserEffects, emptyLaserEffects001, emptySuperLaser, emptySuperLaser001}) {
    if (auto* animator = object ? object->Get<Animator>() : nullptr)
      animator->SetBool("Play", state);
  }
}

void SceneModeController::ActivateAllAnimators(bool state) {
  for (const auto& animator :
       {butterflyEffect, emptyPlanetRotate, emptySideStage3, emptySideStage4, planetEffect2,
        spaceTimePortalVFX, spaceTimePortalVFX1, spaceTimePortalVFX1_001, spaceTimePortalVFX3,
        spaceTimePortalVFX3_001, spaceTimePortalVFX_001}) {
    if (animator) animator->SetBool("Play", state);
  }
}

void SceneModeController::SetButterflyFast(bool isFast) {
  if (butterflyEffect) butterflyEffect->SetBool("IsFastMusicMode", isFast);
}

void SceneModeController::SetSceneLightColor(const Color& color) {
  if (!sceneLightMaterial) return;
  // Doubling lifts bright channels above 1: the demo yellow, with 1 and about 0.92, becomes 2 and
  // about 1.84.
  sceneLightMaterial->colors["_EmissionColor"] = color * 2;
  EnableEmission(*sceneLightMaterial);
}

void SceneModeController::SetSpotLightColor(const Color& color) {
  for (const auto& light : spotLights) {
    if (light) light->color = color;
  }
}

void SceneModeController::EachFrame() {
  const float seconds = FrameSeconds();
  ScrollPortalsAndTree(seconds);
  // Counts even while the effects are off, so after a pause longer than the interval the lights
  // change in the first frame with effects.
  spotlightChangeTimer_ += seconds;
  if (!isMusicFXActive) return;
  const float speed = speedSlider ? speedSlider->Value() : 1;
  ChangeSpotLights(speed);
  ScrollEffects(seconds, speed);
}

/// These scroll the materials that they share.
void SceneModeController::ScrollPortalsAndTree(float seconds) {
  if (currentPortalMaterial_) {
    for (const auto& portal : {portalObject1, portalObject2, portalObject3, portalObject4}) {
      if (portal) SetMaterial(*portal, currentPortalMaterial_);
    }
    // Advanced once, outside the loop, because the portals share this material: inside it, four
    // portals would scroll four times as fast. At speed 0.3 a frame of 0.02 seconds adds 0.006 on
    // both axes.
    currentPortalMaterial_->textureOffset += Vector2::one * (currentPortalSpeed_ * seconds);
  }
  if (currentTreeMaterial_ && treeEnergyEffectObject) {
    currentTreeMaterial_->textureOffset.x += currentTreeSpeed_ * seconds;
    SetMaterial(*treeEnergyEffectObject, currentTreeMaterial_);
  }
}

void SceneModeController::ChangeSpotLights(float speed) {
  // A higher speed shortens the wait: 0.1 seconds at speed 1, 0.05 at 2. The floor of 0.1 keeps a
  // slider at 0 from dividing by zero and gives one change a second.
  if (spotlightChangeTimer_ < baseSpotlightChangeInterval / std::max(speed, 0.1f)) return;
  spotlightChangeTimer_ = 0;
  for (const auto& light : spotLights) {
    if (light) light->color = {Random::Value(), Random::Value(), Random::Value(), 1};
  }
}

void SceneModeController::ScrollEffects(float seconds, float speed) {
  const auto scroll = [seconds](const Ref<Renderer>& surface, float by) {
    if (surface) surface->OwnMaterial().textureOffset += Vector2::one * (by * seconds);
  };
  for (const auto& surface :
       {laserEffects, laserEffects001, superLaser, superLaser001, universeEffects}) {
    scroll(surface, speed);
  }
  // Keeps its own pace, whatever the slider says.
  scroll(magicParticle, 0.1f);
  if (universeEffects) universeEffects->SetEnabled(true);
}

}  // namespace zevrin::world::props
