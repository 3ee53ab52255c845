#pragma once
#include "engine/animation/Animator.h"
#include "engine/media/AudioSource.h"
#include "engine/physics/BoxCollider.h"
#include "engine/view/BlendShapes.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::props {

/// A door that is open as long as anybody is in the trigger of its object, whoever else goes or
/// vanishes there.
class Doorway : public engine::Component, public engine::TriggerListener {
 public:
  void WhenTriggerEntered(engine::Collider& other) override { EachStepInTrigger(other); }
  void EachStepInTrigger(engine::Collider& other) override;

 protected:
  void EachFrame() override;

 private:
  virtual bool Counts(const engine::Collider&) const { return true; }
  virtual void SetOpen(bool isOpen) = 0;

  double lastVisit_ = -1;
  bool isOpen_ = false;
};

/// Tells its animators by "isOpen" whether somebody is there. That may be anybody: nobody is seen
/// to walk through a closed door.
class SlidingDoorsController : public Doorway {
 public:
  engine::Ref<engine::Animator> leftDoorAnimator, rightDoorAnimator;

 private:
  bool Counts(const engine::Collider& other) const override { return HasPlayerTag(other.Owner()); }
  void SetOpen(bool isOpen) override;
};
BOOST_DESCRIBE_STRUCT(SlidingDoorsController, (), (leftDoorAnimator, rightDoorAnimator))

/// A door that opens for anything, by what the scene wires to it.
class EnterTriggerDoor : public Doorway {
 public:
  engine::Event<> OpenDoor, CloseDoor;

 private:
  void SetOpen(bool isOpen) override;
};
BOOST_DESCRIBE_STRUCT(EnterTriggerDoor, (), (OpenDoor, CloseDoor))

/// Stairs that are there from when somebody comes until somebody goes.
class SimpleStairsToggleController : public PlayerTrigger {
 public:
  engine::Ref<engine::Transform> stairsContainer;
  bool stairsVisible = false;

 protected:
  void WhenStarted() override;

 private:
  void WhenPlayerEntered(engine::Collider&) override { SetVisible(true); }
  void WhenPlayerLeft() override { SetVisible(false); }
  void SetVisible(bool isVisible);
};
BOOST_DESCRIBE_STRUCT(SimpleStairsToggleController, (), (stairsContainer, stairsVisible))

/// A lift that closes around the player and carries him along.
class PlatformMove : public engine::Component {
 public:
  engine::Ref<InteractionManager> interactionManagerPlayer;
  engine::Ref<engine::BoxCollider> boxCollider;  // solid while he rides, else a trigger
  engine::Ref<engine::SceneObject> colliders;    // its walls
  engine::Ref<engine::Animator> liftAnimator;

  void SetParent(InteractionManager* interactionManager);
  void UnSetParent();

 protected:
  void WhenStarted() override { colliders->SetActive(false); }

 private:
  void SetCarrying(bool isCarrying);
};
BOOST_DESCRIBE_STRUCT(PlatformMove, (),
                      (boxCollider, colliders, liftAnimator, SetParent, UnSetParent))

/// Takes the player to a place at once.
class PortalPos : public engine::Component {
 public:
  engine::Ref<engine::Transform> targetPos;

  void ChangePos(engine::Ref<InteractionManager> interactionManager);
};
BOOST_DESCRIBE_STRUCT(PortalPos, (), (targetPos, ChangePos))

/// A window that opens after a lead-in, for a character to jump out. It opens by a blend shape.
class WindowAndCharacterWithPreAnimation : public OwnPlayerTrigger {
 public:
  engine::Ref<engine::Animator> preAnimationAnimator;
  std::string preAnimationTriggerName = "PreTrigger";
  float preAnimationDuration = 2;
  engine::Ref<engine::SkinnedMeshRenderer> skinnedMeshRenderer;
  int blendShapeIndex = 0;
  float blendShapeAnimationSpeed = 1;  // weight a second, of 100
  engine::Ref<engine::AudioSource> audioSource;
  engine::Ref<engine::AudioClip> blendShapeSound;
  engine::Ref<engine::Animator> animator;
  std::string jumpTriggerName = "JumpTrigger";
  bool returnToOriginalPosition = true;  // otherwise its trigger works once
  float delayBeforeReturn = 2;           // from when it begins to open

  /// Also while it is under way.
  void Execute();

 private:
  void WhenPlayerEntered(engine::Collider&) override;
  engine::BlendShapes* Shapes() const;  // none: they lack the one it needs
  engine::Routine Sequence();
  engine::Routine Blend(float from, float to);

  bool hasTriggered_ = false;
};
BOOST_DESCRIBE_STRUCT(WindowAndCharacterWithPreAnimation, (),
                      (preAnimationAnimator, preAnimationTriggerName, preAnimationDuration,
                       skinnedMeshRenderer, blendShapeIndex, blendShapeAnimationSpeed, audioSource,
                       blendShapeSound, animator, jumpTriggerName, returnToOriginalPosition,
                       delayBeforeReturn, Execute))

}  // namespace zevrin::world::props
