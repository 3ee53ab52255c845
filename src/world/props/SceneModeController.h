#pragma once
#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/view/Light.h"
#include "engine/view/Renderer.h"

namespace zevrin::world::props {

/// The look of a stage, chosen by buttons: a mode for its lights, portals and tree, and on top of
/// that effects for the music, as fast as a slider says. What is missing is left out.
class SceneModeController : public engine::Component {
 public:
  using MaterialRef = engine::Ref<engine::Material>;

  MaterialRef portalEffects2Normal, portalEffects2Reversed, portalEffectsNormal,
      portalEffectsReversed;
  MaterialRef spriteEnergyEffectNormal, spriteEnergyEffectFast;
  engine::Ref<engine::Renderer> portalObject1, portalObject2, portalObject3, portalObject4,
      treeEnergyEffectObject;
  // The effects: their surfaces, and objects with their animators.
  engine::Ref<engine::Renderer> laserEffects, laserEffects001, superLaser, superLaser001,
      magicParticle, universeEffects;
  engine::Ref<engine::SceneObject> emptyLaserEffects, emptyLaserEffects001, emptySuperLaser,
      emptySuperLaser001;
  // Of the stage.
  engine::Ref<engine::Animator> butterflyEffect, emptyPlanetRotate, emptySideStage3,
      emptySideStage4, planetEffect2, spaceTimePortalVFX, spaceTimePortalVFX1,
      spaceTimePortalVFX1_001, spaceTimePortalVFX3, spaceTimePortalVFX3_001, spaceTimePortalVFX_001;
  engine::Ref<engine::Button> buttonSlowMusic, buttonFastMusic, buttonEvent, buttonDemo,
      toggleEffectButton;
  engine::Ref<engine::Slider> speedSlider;
  MaterialRef sceneLightMaterial;
  std::vector<engine::Ref<engine::Light>> spotLights;
  // How fast portals and tree scroll, in textures a second.
  float eventModeSpeed = 0.2f, slowModeSpeed = 0.3f, fastModeSpeed = 0.5f;
  float treeDemoModeSpeed = 0.06f, treeEventModeSpeed = 0.1f, treeSlowModeSpeed = 0.2f,
        treeFastModeSpeed = 0.3f;
  bool isMusicFXActive = false;
  float baseSpotlightChangeInterval = 0.1f;  // seconds, with the slider at 1

  void ActivateSlowMusicMode();
  void ActivateFastMusicMode();
  void ActivateEventMode();
  void ActivateDemoMode();
  /// Stops what the effects do in each frame, but not their animators.
  void SetMode(const engine::Color& color, MaterialRef portalMaterial, float portalSpeed,
               MaterialRef treeMaterial, float treeSpeed);
  void ToggleMusicFXMode();
  void StartFXAnimations() { SetAnimatorState(true); }
  void StopFXAnimations() { SetAnimatorState(false); }
  void SetAnimatorState(bool state);      // of the effects
  void ActivateAllAnimators(bool state);  // of the stage
  void SetSceneLightColor(const engine::Color& color);
  void SetSpotLightColor(const engine::Color& color);
  void ResetButterflyAnimation() { SetButterflyFast(false); }

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void CheckReferences() const;
  void SetButterflyFast(bool isFast);
  void ScrollPortalsAndTree(float seconds);
  void ChangeSpotLights(float speed);
  void ScrollEffects(float seconds, float speed);

  MaterialRef currentPortalMaterial_, currentTreeMaterial_;
  float currentPortalSpeed_ = 0, currentTreeSpeed_ = 0;
  float spotlightChangeTimer_ = 0;
};
// A description can't hold its operations beside these: they are registered by hand.
BOOST_DESCRIBE_STRUCT(
    SceneModeController, (),
    (portalEffects2Normal, portalEffects2Reversed, portalEffectsNormal, portalEffectsReversed,
     spriteEnergyEffectNormal, spriteEnergyEffectFast, portalObject1, portalObject2, portalObject3,
     portalObject4, treeEnergyEffectObject, laserEffects, laserEffects001, superLaser,
     superLaser001, magicParticle, universeEffects, emptyLaserEffects, emptyLaserEffects001,
     emptySuperLaser, emptySuperLaser001, butterflyEffect, emptyPlanetRotate, emptySideStage3,
     emptySideStage4, planetEffect2, spaceTimePortalVFX, spaceTimePortalVFX1,
     spaceTimePortalVFX1_001, spaceTimePortalVFX3, spaceTimePortalVFX3_001, spaceTimePortalVFX_001,
     buttonSlowMusic, buttonFastMusic, buttonEvent, buttonDemo, toggleEffectButton, speedSlider,
     sceneLightMaterial, spotLights, eventModeSpeed, slowModeSpeed, fastModeSpeed,
     treeDemoModeSpeed, treeEventModeSpeed, treeSlowModeSpeed, treeFastModeSpeed, isMusicFXActive,
     baseSpotlightChangeInterval))

}  // namespace zevrin::world::props
