#pragma once
#include <optional>

#include "engine/animation/Animator.h"
#include "engine/input/Cursor.h"
#include "engine/media/AudioSource.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Label.h"
#include "engine/view/LineRenderer.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::props {

/// Tells the scene when the player of this client comes and goes, and when a spectator's camera
/// comes.
class EnterTrigger : public PlayerTrigger {
 public:
  engine::Event<> EnterTriggerEvent, ExitTriggerEvent;
  engine::Event<InteractionManager*> EnterTriggerEventInter;  // after the first, for a player
  engine::Ref<InteractionManager> interactionManager;         // who came last

  void WhenTriggerEntered(engine::Collider& other) override;

 private:
  bool Counts(const engine::Collider& other) const override {
    return HasPlayerTag(other.Owner()) && EnabledManagerOnOrBelow(other.Owner());
  }
  void WhenPlayerEntered(engine::Collider& player) override;
  void WhenPlayerLeft() override { ExitTriggerEvent.Raise(); }
};
BOOST_DESCRIBE_STRUCT(EnterTrigger, (),
                      (EnterTriggerEvent, ExitTriggerEvent, EnterTriggerEventInter,
                       interactionManager))

/// Sets one of three objects going, by the tag of what comes in: "1" a state of the first one's
/// animator, "2" and "3" the clip of the second and third.
class AnimTrigger : public engine::Component, public engine::TriggerListener {
 public:
  std::vector<engine::Ref<engine::SceneObject>> Obj;
  std::string NameAnimation;

  void WhenTriggerEntered(engine::Collider& other) override;
};
BOOST_DESCRIBE_STRUCT(AnimTrigger, (), (Obj, NameAnimation))

/// Shows an object while somebody is there.
class ScreenToggleController : public OwnPlayerTrigger {
 public:
  engine::Ref<engine::SceneObject> screenObject;

 protected:
  void WhenStarted() override { Show(false); }

 private:
  void WhenPlayerEntered(engine::Collider&) override { Show(true); }
  void WhenPlayerLeft() override { Show(false); }
  void Show(bool isShown);
};
BOOST_DESCRIBE_STRUCT(ScreenToggleController, (), (screenObject))

/// Shows a panel and frees the cursor for it while the player is there; then locks the cursor. Once
/// it has gone, the cursor is as it was at first.
class PanelVisibilityController : public OwnPlayerTrigger {
 public:
  engine::Ref<engine::SceneObject> panel;

 protected:
  void WhenStarted() override;
  void WhenDisabled() override;

 private:
  void WhenPlayerEntered(engine::Collider&) override { Show(true); }
  void WhenPlayerLeft() override { Show(false); }
  void Show(bool isShown);

  std::optional<engine::Cursor::Wish> cursorBefore_;
};
BOOST_DESCRIBE_STRUCT(PanelVisibilityController, (), (panel))

/// Silences the music while the player of this client is there.
class MuteSoundTrigger : public PlayerTrigger {
 public:
  engine::Ref<engine::SharedFloat> VolumeMusic;
  float oldValueMusicVolume = 0;

 protected:
  void WhenDisabled() override;

 private:
  bool Counts(const engine::Collider& other) const override {
    return EnabledManagerOn(other.Owner());
  }
  void WhenPlayerEntered(engine::Collider&) override;
  void WhenPlayerLeft() override;

  int entries_ = 0;  // several colliders may meet
};
BOOST_DESCRIBE_STRUCT(MuteSoundTrigger, (), (VolumeMusic, oldValueMusicVolume))

/// Fires at whoever comes.
class WeaponController : public OwnPlayerTrigger {
 public:
  engine::Ref<engine::Animator> weaponAnimator;
  std::string triggerAnimationName = "TriggerFire";

 private:
  void WhenPlayerEntered(engine::Collider&) override;
};
BOOST_DESCRIBE_STRUCT(WeaponController, (), (weaponAnimator, triggerAnimationName))

/// Shows how many colliders are in its trigger, unless it is empty, and sounds for each that comes.
class CounterDressRoom : public engine::Component, public engine::TriggerListener {
 public:
  int Counter = 0;
  engine::Ref<engine::Label> counterText;

  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;

 protected:
  void WhenCreated() override { Show(Counter); }
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void Show(int count);

  struct Guest {
    engine::Ref<engine::Collider> collider;
    int triggers = 1;  // of this room, in which he is
  };
  std::vector<Guest> inside_;  // who ends in there doesn't leave
};
BOOST_DESCRIBE_STRUCT(CounterDressRoom, (), (Counter, counterText))

/// Is switched on and off by whatever comes in, but for what is on Layer::IgnoreRaycast.
class LaserPad : public engine::Component, public engine::TriggerListener {
 public:
  engine::Ref<engine::AudioSource> audioSource;
  engine::Ref<engine::Material> mat1, mat2;  // off, on
  engine::Ref<engine::Renderer> Rend;
  engine::Event<> OnLaserOn, OnLaserOff;
  bool IsOn = false;

  void WhenTriggerEntered(engine::Collider& other) override;
};
BOOST_DESCRIBE_STRUCT(LaserPad, (), (mat1, mat2, Rend, OnLaserOn, OnLaserOff, IsOn))

/// A string of light along its object's upright axis, which sounds when something comes into it.
class LaserHarp : public engine::Component {
 public:
  float MaxLaserDistance = 10;
  engine::Ref<engine::AudioSource> audioSource;
  engine::Ref<engine::Material> mat1, mat2;        // blocked, free
  engine::Ref<engine::LineRenderer> lineRenderer;  // none: that of its object
  bool isIntersected = false;

 protected:
  void WhenCreated() override;
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(LaserHarp, (), (MaxLaserDistance, mat1, mat2, lineRenderer))

}  // namespace zevrin::world::props
