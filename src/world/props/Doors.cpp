/*
 * Reacts to players at doors, stairs, a lift, a portal and a window. A Doorway doesn't listen for
 * anybody leaving: physics steps stamp the time of the last visit, and EachFrame closes the door
 * when that stamp gets old. The lift holds the player between SetParent and UnSetParent. The
 * portal places him, then looks for others in the way at once and again later. The window runs one
 * routine through lead-in, opening, jump and return.
 */
#include "world/props/Doors.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/loop/FrameSeconds.h"
#include "engine/math/Random.h"
#include "engine/physics/Physics.h"
#include "player/GlidelCapsulePawn.h"
#include "player/PlaceBeside.h"
#include "world/Carrier.h"

namespace zevrin::world::props {

using namespace engine;

namespace {

std::vector<Vector3> OthersAround(const Transform& somebody) {
  constexpr float kNear = 3;  // metres
  std::vector<Vector3> people;
  for (const Collider* body : Physics::OverlapSphere(somebody.Position(), kNear)) {
    const Transform& other = body->GetTransform().Root();
    // The comparison is with the root of the body, so somebody has to be a root himself to be left
    // out.
    if (HasPlayerTag(other.Owner()) && &other != &somebody) people.push_back(other.Position());
  }
  return people;
}

void MakeRoom(Transform& place) {
  constexpr float kTooClose = 0.5f;
  const auto others = OthersAround(place);
  const auto isFree = [&](const Vector3& other) {
    return Distance(other, place.Position()) > kTooClose;
  };
  // People up to 3 metres off are gathered, but he moves only if one is within 0.5. PlaceBeside
  // gets the wider list, and if it finds no place, he stays.
  if (std::ranges::all_of(others, isFree)) return;
  if (const auto beside = player::PlaceBeside(place, others)) place.SetPosition(*beside);
}

/// Two who come at the same moment don't see each other there yet. So each looks again, after times
/// of his own, unless he has left.
Routine MakeRoomLater(Ref<Transform> place) {
  constexpr int kLooks = 3;
  constexpr float kStays = 0.3f;
  for (int look = 0; look < kLooks; ++look) {
    // Taken anew for each look, so a step aside by MakeRoom doesn't pass for leaving.
    const Vector3 before = place->Position();
    co_await Delay(Random::Range(0.3f, 1.0f));
    if (!place || Distance(place->Position(), before) > kStays) co_return;
    MakeRoom(*place);
  }
}

}  // namespace

void Doorway::EachStepInTrigger(Collider& other) {
  if (Counts(other)) lastVisit_ = Clock::Now();
}

void Doorway::EachFrame() {
  constexpr double kPause = 0.1;  // seconds; not every frame has a physics step
  // lastVisit_ starts at -1, so the door is shut at time 0: 0 is more than -0.9.
  const bool isOpen = Clock::Now() <= lastVisit_ + kPause;
  if (std::exchange(isOpen_, isOpen) != isOpen) SetOpen(isOpen);
}

void SlidingDoorsController::SetOpen(bool isOpen) {
  leftDoorAnimator->SetBool("isOpen", isOpen);
  rightDoorAnimator->SetBool("isOpen", isOpen);
}

void EnterTriggerDoor::SetOpen(bool isOpen) {
  LogInfo(isOpen ? "OpenDoor" : "CloseDoor");
  (isOpen ? OpenDoor : CloseDoor).Raise();
}

void SimpleStairsToggleController::WhenStarted() {
  if (!stairsContainer) return LogError("Stairs container is not assigned.", this);
  // Scale zero hides the stairs while their object stays active.
  stairsContainer->SetLocalScale(Vector3::zero);
  LogInfo("Stairs initialized and set to invisible.");
}

void SimpleStairsToggleController::SetVisible(bool isVisible) {
  if (!stairsContainer || stairsVisible == isVisible) return;
  stairsContainer->SetLocalScale(isVisible ? Vector3::one : Vector3::zero);
  LogInfo(isVisible ? "Stairs are now visible." : "Stairs are now hidden.");
  stairsVisible = isVisible;
}

void PlatformMove::SetParent(InteractionManager* interactionManager) {
  SetCarrying(true);
  interactionManagerPlayer = interactionManager;
  Carrier::Take(interactionManagerPlayer->GetTransform(), GetTransform());
}

void PlatformMove::UnSetParent() {
  SetCarrying(false);
  // The player may have vanished during the ride.
  if (interactionManagerPlayer) interactionManagerPlayer->GetTransform().SetParent(nullptr);
}

void PlatformMove::SetCarrying(bool isCarrying) {
  liftAnimator->Play(isCarrying ? "open" : "close");
  colliders->SetActive(isCarrying);
  boxCollider->SetTrigger(!isCarrying);
}

void PortalPos::ChangePos(Ref<InteractionManager> interactionManager) {
  LogInfo("[PortalPos] ChangePos for " + interactionManager->Owner().name);
  const auto* pawn = interactionManager->Owner().GetUpwards<player::GlidelCapsulePawn>();
  if (!pawn) return LogWarning("[PortalPos] ChangePos GlidelCapsulePawn not found", this);
  Transform& place = pawn->GetTransform();
  place.SetPositionAndRotation(targetPos->Position(), targetPos->Rotation());
  MakeRoom(place);
  // A portal that is switched off still takes him, but with the first look only.
  if (IsActiveAndEnabled()) StartRoutine(MakeRoomLater(&place));
}

void WindowAndCharacterWithPreAnimation::WhenPlayerEntered(Collider&) {
  if (!hasTriggered_) Execute();
}

void WindowAndCharacterWithPreAnimation::Execute() {
  hasTriggered_ = true;
  StartRoutine(Sequence());
}

BlendShapes* WindowAndCharacterWithPreAnimation::Shapes() const {
  auto* shapes = skinnedMeshRenderer ? skinnedMeshRenderer->Owner().Get<BlendShapes>() : nullptr;
  return shapes && shapes->Has(blendShapeIndex) ? shapes : nullptr;
}

Routine WindowAndCharacterWithPreAnimation::Sequence() {
  if (preAnimationAnimator && !preAnimationTriggerName.empty()) {
    preAnimationAnimator->SetTrigger(preAnimationTriggerName);
    co_await Delay(preAnimationDuration);
  }
  // A missing shape costs the opening and its sound, but the jump still comes.
  if (!Shapes()) {
    LogError("BlendShape nicht korrekt konfiguriert!", this);
  } else if (audioSource && blendShapeSound) {
    audioSource->PlayOneShot(blendShapeSound);
  }
  // Not awaited, so that the jump begins together with the opening.
  RunningRoutine opening = StartRoutine(Blend(0, BlendShapes::kFull));
  if (animator && !jumpTriggerName.empty()) animator->SetTrigger(jumpTriggerName);
  if (!returnToOriginalPosition) co_return;

  co_await Delay(delayBeforeReturn);
  // Otherwise a slow opening would go on setting the same weight against the return.
  opening.Stop();
  co_await Blend(BlendShapes::kFull, 0);
  hasTriggered_ = false;
}

Routine WindowAndCharacterWithPreAnimation::Blend(float from, float to) {
  for (float weight = from; Shapes();) {
    // MoveTowards ends exactly on the goal, so the test for equality holds. At speed 200 and 0.02
    // seconds a frame, a step is 4 and the way from 0 to 100 takes 25 of them.
    weight = MoveTowards(weight, to, FrameSeconds() * blendShapeAnimationSpeed);
    Shapes()->SetWeight(blendShapeIndex, weight);
    if (weight == to) break;
    co_await NextFrame();
  }
}

}  // namespace zevrin::world::props
