#pragma once
#include "engine/animation/Animator.h"
#include "engine/media/AudioSource.h"
#include "engine/view/Renderer.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::props {

/// For the first part of its mesh.
void SetMaterial(engine::Renderer& renderer, engine::Ref<engine::Material> material);
void EnableEmission(engine::Material& material);

/// Scrolls the texture of its object, and of no other that shares the material.
class AnimatedUVs : public engine::Component {
 public:
  float speedY = 0.5f;  // textures a second
  float speedx = 0;

 protected:
  void WhenStarted() override { renderer_ = Owner().Get<engine::Renderer>(); }
  void EachFrame() override;

 private:
  engine::Ref<engine::Renderer> renderer_;
  engine::Vector2 offset_;
};
BOOST_DESCRIBE_STRUCT(AnimatedUVs, (), (speedY, speedx))

/// Scrolls its surfaces for a while when somebody comes in, and then takes him to another portal.
class PortalWithUVScroll : public OwnPlayerTrigger {
 public:
  struct UVScrollSettings {
    engine::Ref<engine::Renderer> renderer;
    engine::Vector2 scrollSpeed{0.5f, 0};
    engine::Vector2 currentOffset;
    BOOST_DESCRIBE_CLASS(UVScrollSettings, (), (renderer, scrollSpeed, currentOffset), (), ())
  };

  std::string parameterName = "_BaseMap";  // or "_MainTex": other textures don't scroll
  engine::Ref<PortalWithUVScroll> targetPortal;
  float teleportCooldown = 1;  // seconds in which neither takes anybody
  float scrollDuration = 2;
  std::vector<UVScrollSettings> scrollSettings;

 private:
  void WhenPlayerEntered(engine::Collider& player) override;
  engine::Routine Teleport(engine::Ref<engine::Transform> traveller);

  double restsUntil_ = 0;
};
BOOST_DESCRIBE_STRUCT(PortalWithUVScroll, (),
                      (parameterName, targetPortal, teleportCooldown, scrollDuration,
                       scrollSettings))

/// A pad that scrolls, swells and glows while somebody stands on it.
class AdvancedTriggerAnimatorUVScroll : public OwnPlayerTrigger {
 public:
  engine::Ref<engine::Animator> animator;
  std::string animatorBoolParameter = "IsTriggered";
  engine::Ref<engine::Renderer> targetRenderer;
  engine::Vector2 scrollSpeed{0, 0.5f};
  engine::Ref<engine::AudioSource> audioSource;
  engine::Ref<engine::Transform> targetTransform;
  float scaleUpFactor = 1.5f;
  float scaleDuration = 0.5f;
  float emissionMaxIntensity = 3;
  float emissionChangeSpeed = 2;

  void ActivateEffects();
  void DeactivateEffects() { SetActivated(false); }

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void WhenPlayerEntered(engine::Collider&) override { ActivateEffects(); }
  void WhenPlayerLeft() override { DeactivateEffects(); }
  void SetActivated(bool isActivated);
  engine::Routine ScaleEffect(bool scaleUp);

  bool isActivated_ = false;
  engine::Vector2 currentUVOffset_;
  engine::Ref<engine::Material> targetMaterial_;
  float originalEmissionIntensity_ = 0;
  engine::Vector3 originalScale_;
};
BOOST_DESCRIBE_STRUCT(AdvancedTriggerAnimatorUVScroll, (),
                      (animator, animatorBoolParameter, targetRenderer, scrollSpeed, audioSource,
                       targetTransform, scaleUpFactor, scaleDuration, emissionMaxIntensity,
                       emissionChangeSpeed, ActivateEffects, DeactivateEffects))

/// A pad whose surfaces gather speed while somebody stands on it, and glide to a stop.
class SmoothUVScrollAndAnimatorTrigger : public OwnPlayerTrigger {
 public:
  struct UVScrollSettings {
    engine::Ref<engine::Renderer> renderer;
    engine::Vector2 scrollSpeed;
    float accelerationTime = 1;
    engine::Vector2 currentSpeed;
    engine::Vector2 currentOffset;
    bool isDeactivating = false;
    BOOST_DESCRIBE_CLASS(UVScrollSettings, (),
                         (renderer, scrollSpeed, accelerationTime, currentSpeed, currentOffset,
                          isDeactivating),
                         (), ())
  };

  std::vector<UVScrollSettings> scrollSettings;
  engine::Ref<engine::Animator> animator;
  std::string triggerName = "Activate";
  engine::Ref<engine::AudioSource> audioSource;
  engine::Ref<engine::AudioClip> triggerSound;

  void ActivateEffects();
  void DeactivateEffects() { SetScrolling(false); }

 protected:
  void EachFrame() override;

 private:
  void WhenPlayerEntered(engine::Collider&) override { ActivateEffects(); }
  void WhenPlayerLeft() override { DeactivateEffects(); }
  void SetScrolling(bool isScrolling);

  bool isScrolling_ = false;
};
BOOST_DESCRIBE_STRUCT(SmoothUVScrollAndAnimatorTrigger, (),
                      (scrollSettings, animator, triggerName, audioSource, triggerSound,
                       ActivateEffects, DeactivateEffects))

/// Lets a material pulse between two colours.
class MaterialColorChanger : public engine::Component {
 public:
  engine::Ref<engine::Material> _material;
  int _seconds = 3;  // for each change
  engine::Color _firstColor = engine::Color::white;
  engine::Color _secondColor{0, 1, 1, 1};

  void StartChanging();
  /// Until the next change.
  void SetColor(const engine::Color& color);

 protected:
  void WhenEnabled() override { StartChanging(); }

 private:
  engine::Routine Pulse();
};
BOOST_DESCRIBE_STRUCT(MaterialColorChanger, (),
                      (_material, _seconds, _firstColor, _secondColor, StartChanging, SetColor))

}  // namespace zevrin::world::props
