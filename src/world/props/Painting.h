#pragma once
#include "engine/animation/Animator.h"
#include "engine/media/AudioSource.h"
#include "engine/media/VideoPlayer.h"
#include "engine/physics/NavigationAgent.h"
#include "engine/view/ParticleSystem.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::props {

/// A bucket of paint is pushed off a plank and splashes over the room; then a dinosaur that was
/// frozen grows and walks to a goal.
class PaintController : public engine::Component {
 public:
  using ObjectRef = engine::Ref<engine::SceneObject>;
  using Place = engine::Ref<engine::Transform>;

  engine::Ref<engine::Material> MaterialPainted, MaterialPaintedDino;
  std::vector<ObjectRef> wallsArr;
  ObjectRef walls, floor, dino, dinoCap;
  engine::Ref<engine::Animator> dinoAnimator;
  Place dinoTransform;  // with a navigation agent
  ObjectRef trigger;
  Place goalDino;
  ObjectRef plankUnderBucket;
  Place plankUnderBucketCopy;  // as the plank will be turned
  Place bucket;                // with a body
  Place bucketCopyEndPos;
  engine::Ref<engine::ParticleSystem> paint;
  ObjectRef music_1, music_2, music_3;  // the first stops, the second sinks away, the third comes
  std::vector<ObjectRef> splashes;      // each with an image
  bool DinoGoingTo = false;

  /// Two seconds of its animation.
  void JumpDino() { StartRoutine(Jump()); }
  void PushBucket();
  void StartSplashRoutine() { StartRoutine(SplashRoutine()); }

 protected:
  void WhenStarted() override { dinoAnimator->speed = 0; }
  void EachFrame() override;

 private:
  engine::Routine Jump();
  engine::Routine SplashRoutine();
  void ChangeRoom();
  void SetOff();
  void SetWalking(bool isWalking);

  engine::Ref<engine::NavigationAgent> dinoAgent_;  // once it has grown
};
BOOST_DESCRIBE_STRUCT(PaintController, (),
                      (MaterialPainted, MaterialPaintedDino, wallsArr, walls, floor, dino, dinoCap,
                       dinoAnimator, dinoTransform, trigger, goalDino, plankUnderBucket,
                       plankUnderBucketCopy, bucket, bucketCopyEndPos, paint, music_1, music_2,
                       music_3, splashes, JumpDino, PushBucket, StartSplashRoutine))

/// Lets the dinosaur jump, once.
class triggerJumpDino : public OwnPlayerTrigger {
 public:
  engine::Ref<PaintController> paintController;

 private:
  void WhenPlayerEntered(engine::Collider&) override;
};
BOOST_DESCRIBE_STRUCT(triggerJumpDino, (), (paintController))

/// Marks what a Bucket can hit.
class Floor : public engine::Component {};

class Bucket : public engine::Component, public engine::TriggerListener {
 public:
  engine::Event<> HitFloor;

  void WhenTriggerEntered(engine::Collider& other) override;
};
BOOST_DESCRIBE_STRUCT(Bucket, (), (HitFloor))

/// A painting that pales between 30 and 40 metres from the player, while he is in its trigger.
class PaintingOpacity : public OwnPlayerTrigger {
 protected:
  void EachFrame() override;

 private:
  void WhenPlayerEntered(engine::Collider& player) override { player_ = &player.GetTransform(); }
  void WhenPlayerLeft() override { player_ = nullptr; }

  engine::Ref<engine::Transform> player_;
};

/// A painting that becomes a film while the player stands before it.
class PaintingVideoController : public PlayerTrigger {
 public:
  engine::Ref<engine::VideoPlayer> videoScreen;
  engine::Ref<engine::Renderer> meshRenderer;  // seen once its own object's film is prepared
  engine::Ref<engine::SceneObject> SpotLight;

 private:
  bool Counts(const engine::Collider& other) const override {
    return HasPlayerTag(other.Owner()) && EnabledManagerOnOrBelow(other.Owner());
  }
  void WhenPlayerEntered(engine::Collider&) override;
  void WhenPlayerLeft() override;
  engine::Routine ShowWhenPrepared();
};
BOOST_DESCRIBE_STRUCT(PaintingVideoController, (), (videoScreen, meshRenderer, SpotLight))

/// Chases the player from when he has come into its trigger, and never gives up. Its object has a
/// navigation agent and an audio source.
class DinoController : public OwnPlayerTrigger {
 public:
  engine::Ref<engine::Transform> targetPlayer;
  engine::Ref<engine::AudioClip> audioClip;

  void PlayStepSound();

 protected:
  void WhenCreated() override { dinoAgent_ = Owner().Get<engine::NavigationAgent>(); }
  void EachFrame() override;

 private:
  void WhenPlayerEntered(engine::Collider& player) override;

  engine::Ref<engine::NavigationAgent> dinoAgent_;
};
BOOST_DESCRIBE_STRUCT(DinoController, (), (targetPlayer, audioClip, PlayStepSound))

}  // namespace zevrin::world::props
