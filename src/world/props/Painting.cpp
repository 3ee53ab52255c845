/*
 * Runs the painting room and its dinosaurs. In PaintController the bucket is pushed, the splash
 * routine repaints the room, and a growing tween ends in SetOff(), which gives EachFrame() an
 * agent to steer. The triggers beside it react to the player coming and going: one starts the
 * jump, others fade a painting, show a film or begin a chase.
 */
#include "world/props/Painting.h"

#include "engine/core/Console.h"
#include "engine/physics/Rigidbody.h"
#include "engine/ui/Image.h"
#include "world/props/Surfaces.h"
#include "world/props/Tweens.h"

namespace zevrin::world::props {

using namespace engine;

namespace {

void Paint(const SceneObject& object, Ref<Material> material) {
  SetMaterial(object.Need<Renderer>(), material);
}

void FadeOut(Ref<Image> image) {
  // It starts from the present alpha and takes 2 seconds, without holding up the caller.
  Tween::Value<float>(*image, image->color.a, 0, 2,
                      [image](float alpha) { image->color.a = alpha; });
}

}  // namespace

Routine PaintController::Jump() {
  // The animation is frozen by a speed of 0, so it goes on from where it stood and freezes again
  // after 2 seconds.
  dinoAnimator->speed = 1;
  co_await Delay(2);
  dinoAnimator->speed = 0;
}

void PaintController::PushBucket() {
  trigger->SetActive(false);
  TurnTo(plankUnderBucket->GetTransform(), plankUnderBucketCopy->Rotation(), 1);
  Tween::Jump(*bucket, bucketCopyEndPos->Position(), 22, 1.5, {.ease = Ease::Linear});
  Tween::LocalRotation(*bucket, bucketCopyEndPos->Rotation(), 1.5);
}

// The delays set the order: with 5 splashes the room changes after 1 + 0.5 + 1 = 2.5 seconds,
// while they still cover the view, and only then do they fade.
Routine PaintController::SplashRoutine() {
  constexpr double kBetweenSplashes = 0.1;
  Ref(bucket->Owner().Get<Rigidbody>())->useGravity = true;
  paint->Owner().SetActive(true);
  paint->Play();
  co_await Delay(1);
  for (std::size_t i = 0; i < splashes.size(); ++i) {
    splashes[i]->SetActive(true);
    co_await Delay(kBetweenSplashes);
  }
  co_await Delay(1);

  ChangeRoom();
  for (std::size_t i = 0; i < splashes.size(); ++i) {
    FadeOut(splashes[i]->Get<Image>());
    co_await Delay(kBetweenSplashes);
  }
  co_await Delay(0.5);
  dinoAnimator->speed = 0.6f;
  co_await Delay(1);

  dinoAnimator->SetBool("idle", true);
  const auto setOff = [self = Ref(this)] {
    if (self) self->SetOff();
  };
  // Growing to full size takes 10 seconds, and the walk waits for its end.
  Tween::LocalScale(*dinoTransform, Vector3::one, 10, {.whenDone = setOff});
}

void PaintController::ChangeRoom() {
  bucket->Owner().SetActive(false);
  paint->Owner().SetActive(false);
  plankUnderBucket->SetActive(false);
  music_1->SetActive(false);
  // The second music is switched off only after its 10 seconds of sinking, while the third already
  // rises.
  RaiseTo(music_2->GetTransform(), -300, 10, [music = music_2] { music->SetActive(false); });
  music_3->SetActive(true);
  RaiseTo(music_3->GetTransform(), 0, 10);
  for (const auto& wall : wallsArr) Paint(*wall, MaterialPainted);
  for (const auto& part : {walls, floor}) Paint(*part, MaterialPainted);
  for (const auto& part : {dino, dinoCap}) Paint(*part, MaterialPaintedDino);
}

void PaintController::SetOff() {
  SetWalking(true);
  // Until the agent is set here, EachFrame() does nothing.
  dinoAgent_ = dinoTransform->Owner().Get<NavigationAgent>();
  dinoAgent_->SetDestination(goalDino->Position());
  dinoAgent_->speed = 16;
  DinoGoingTo = true;
}

void PaintController::SetWalking(bool isWalking) {
  dinoAnimator->SetBool("walk", isWalking);
  dinoAnimator->SetBool("idle", !isWalking);
}

void PaintController::EachFrame() {
  if (!dinoAgent_) return;
  const bool isThere = dinoAgent_->RemainingDistance() < 3;
  // On the first way it keeps its speed of 16 until it is within 3 of the goal. From then on each
  // frame decides anew whether to stand or to walk at 8.
  if (DinoGoingTo && !isThere) return;
  DinoGoingTo = false;
  dinoAgent_->isStopped = isThere;
  dinoAgent_->speed = 8;
  SetWalking(!isThere);
}

void triggerJumpDino::WhenPlayerEntered(Collider&) {
  paintController->JumpDino();
  // Switching off its own object is what makes the jump happen once.
  Owner().SetActive(false);
}

void Bucket::WhenTriggerEntered(Collider& other) {
  if (other.Owner().Get<Floor>()) HitFloor.Raise();
}

void PaintingOpacity::EachFrame() {
  if (!player_) return;
  const float distance = Distance(GetTransform().Position(), player_->Position());
  // Outside this range the alpha stays as it was last written.
  if (distance <= 30 || distance >= 120) return;
  Material& material = Ref(Owner().Get<Renderer>())->OwnMaterial();
  Color32 color = ToColor32(material.ColorOr("_Color", Color::white));
  // At a distance of 35 the share is 0.5, halfway from 255 to 60, so about 157.
  color.a = ToInteger<std::uint8_t>(Lerp(255.f, 60.f, (distance - 30) / 10));
  material.colors["_Color"] = Color(color);
}

void PaintingVideoController::WhenPlayerEntered(Collider&) {
  videoScreen->SetEnabled(true);
  if (SpotLight) SpotLight->SetActive(true);
  StartRoutine(ShowWhenPrepared());
}

Routine PaintingVideoController::ShowWhenPrepared() {
  const Ref own = Owner().Get<VideoPlayer>();
  while (!own->IsPrepared()) co_await NextFrame();
  meshRenderer->SetEnabled(true);
}

void PaintingVideoController::WhenPlayerLeft() {
  // Without this, a film still being prepared would show its mesh after the player had left.
  StopRoutines();
  videoScreen->SetEnabled(false);
  meshRenderer->SetEnabled(false);
  if (SpotLight) SpotLight->SetActive(false);
}

void DinoController::WhenPlayerEntered(Collider& player) {
  targetPlayer = &player.GetTransform();
  dinoAgent_->speed = 3;
}

void DinoController::EachFrame() {
  // The target is never cleared here, and its place is passed on in each frame because it moves.
  if (targetPlayer) dinoAgent_->SetDestination(targetPlayer->Position());
}

void DinoController::PlayStepSound() {
  LogInfo("step");
  Ref(Owner().Get<AudioSource>())->PlayOneShot(audioClip);
}

}  // namespace zevrin::world::props
