#pragma once
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/media/AudioSource.h"
#include "engine/physics/NavigationAgent.h"
#include "engine/ui/Camera.h"
#include "engine/view/Light.h"
#include "engine/view/ParticleSystem.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::props {

/// A scene at home: an adult comes in, talks and leaves; then a teenager goes to bed, or picks
/// something up. Both templates have a navigation agent and an animator.
class MoveNPC : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> door;  // is told "SetValue"
  engine::Ref<engine::SceneObject> adultTemplate, teenTemplate;
  engine::Ref<engine::Transform> adultPoint1, adultPoint2;   // where he talks, and leaves
  engine::Ref<engine::Transform> teenPoint1, teenPoint2;     // the bed, and what he faces there
  engine::Ref<engine::Transform> teenPoint3, teenPoint4;     // what he picks up, and where to
  engine::Ref<engine::AudioClip> NuChtoZaGraz, YaOchenRada;  // said before bed, and otherwise
  bool IsGoingToBed = false;
  bool StartAnimation = false;  // without it the adult only comes in
  engine::Ref<engine::SceneObject> adult, teen;
  engine::Ref<engine::AudioSource> audioSource;  // none: that of its object

  /// From the beginning, with new characters.
  void StartBad();
  void OpenDoor() { door->Send("SetValue", {true}); }
  void CloseDoor() { door->Send("SetValue", {false}); }
  void StopAudio() { audioSource->Stop(); }
  void DeleteNPC();

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  void Talk();
  void Leave();
  void GoToBed();
  void PickUp();

  engine::Ref<engine::NavigationAgent> adultAgent_, teenAgent_;
  engine::Ref<engine::Animator> animatorAdult_, animatorTeen_;
  bool isTalking_ = false;
  bool isGoingBack_ = false;
  float talking_ = 0, leaving_ = 0, picking_ = 0;  // seconds that are left
};
BOOST_DESCRIBE_STRUCT(MoveNPC, (),
                      (door, adultTemplate, teenTemplate, adultPoint1, adultPoint2, teenPoint1,
                       teenPoint2, teenPoint3, teenPoint4, NuChtoZaGraz, YaOchenRada, IsGoingToBed,
                       StartAnimation, audioSource, StartBad, OpenDoor, CloseDoor, StopAudio,
                       DeleteNPC))

/// Lets night fall, alone or with fireworks after it; and day break again.
class FireworkController : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> Firework;
  std::vector<engine::Ref<engine::AudioClip>> FireSounds;  // for the audio source of its object
  engine::Ref<engine::Light> Sun;

  void BeginNight() { FadeNight(1); }
  void StartFirework();
  void EndNight();

 protected:
  void WhenStarted() override;

 private:
  void SetNight(float share);
  void FadeNight(float to, std::function<void()> then = {});
  engine::Routine Fire();

  float night_ = 0;  // 1: it is as dark as it gets
  engine::Tween fading_;
};
BOOST_DESCRIBE_STRUCT(FireworkController, (),
                      (Firework, FireSounds, Sun, BeginNight, StartFirework, EndNight))

/// For some seconds: holds the player at a place, has the scene block his input, or shows it
/// through another camera.
class SetPosition : public engine::Component {
 public:
  float duration = 3;
  engine::Ref<engine::Transform> targetPos;
  engine::Ref<engine::Camera> camera;
  engine::Event<> OnStart, OnFinish;

  void ChangePos(InteractionManager* interactionManager);
  void UnParent();
  void BlockInput();
  void UnBlockInput() { OnFinish.Raise(); }
  void StartScenario(bool on);
  void StopScenario() { StartScenario(false); }

 private:
  engine::Ref<engine::Camera> mainCamera_;
  engine::Ref<InteractionManager> interManager_;
};
BOOST_DESCRIBE_STRUCT(SetPosition, (),
                      (duration, targetPos, camera, OnStart, OnFinish, ChangePos, UnParent,
                       BlockInput, UnBlockInput, StartScenario, StopScenario))

}  // namespace zevrin::world::props
