/*
 * Runs timed shows: a scene with two characters, a nightfall with fireworks, and a spell in which
 * the player is held or sees through another camera. MoveNPC is a small state machine that
 * EachFrame drives with flags and countdowns, and StartBad has to set it up first.
 * FireworkController derives sun and sky from one share of night that a tween moves. SetPosition
 * acts at once and has a delayed call undo it after its duration.
 */
#include "world/props/Shows.h"

#include "engine/animation/Tween.h"
#include "engine/core/Console.h"
#include "engine/core/Visit.h"
#include "engine/loop/FrameSeconds.h"
#include "engine/view/Atmosphere.h"
#include "world/Carrier.h"

namespace zevrin::world::props {

using namespace engine;

namespace {

bool IsWithin(float distance, const SceneObject& who, const Transform& place) {
  return Distance(who.GetTransform().Position(), place.Position()) < distance;
}

}  // namespace

void MoveNPC::WhenCreated() {
  if (!audioSource) audioSource = Owner().Get<AudioSource>();
}

void MoveNPC::StartBad() {
  // The old pair goes first, since the references to it are overwritten below.
  DeleteNPC();
  OpenDoor();
  isTalking_ = isGoingBack_ = false;
  picking_ = 5;
  adult = &Copy(*adultTemplate, {-48, 0, -14}, Quaternion::identity);
  teen = &Copy(*teenTemplate, {-44.51435f, 0.05299997f, -17.20733f},
               Quaternion::Euler(0, 308.946f, 0));
  adultAgent_ = adult->Get<NavigationAgent>();
  teenAgent_ = teen->Get<NavigationAgent>();
  animatorAdult_ = adult->Get<Animator>();
  animatorTeen_ = teen->Get<Animator>();
  adultAgent_->SetDestination(adultPoint1->Position());
}

void MoveNPC::DeleteNPC() {
  if (adult) Destroy(adult.Get());
  if (teen) Destroy(teen.Get());
}

void MoveNPC::EachFrame() {
  if (!StartAnimation || !adult) return;
  // Talk can set isGoingBack_, in which case Leave already runs in the same frame.
  if (!isGoingBack_ && IsWithin(0.3f, *adult, *adultPoint1)) Talk();
  if (isGoingBack_) Leave();
}

void MoveNPC::Talk() {
  animatorAdult_->SetBool("talk", true);
  talking_ -= FrameSeconds();
  // True only in the first frame of the talk. The countdown is set here, after the subtraction
  // above, so what an earlier run left in it doesn't matter.
  if (!std::exchange(isTalking_, true)) {
    StopAudio();
    talking_ = IsGoingToBed ? 5 : 20;
    audioSource->PlayOneShot(IsGoingToBed ? NuChtoZaGraz : YaOchenRada);
  }
  if (talking_ >= 0) return;
  isGoingBack_ = true;
  leaving_ = 3;
}

void MoveNPC::Leave() {
  adultAgent_->SetDestination(adultPoint2->Position());
  animatorAdult_->SetBool("walk", true);
  animatorAdult_->SetBool("talk", false);
  leaving_ -= FrameSeconds();
  // The countdown stays below zero from here on, so the teenager's part is called again in each
  // later frame and must bear repetition.
  if (leaving_ >= 0) return;
  teenAgent_->SetEnabled(true);
  IsGoingToBed ? GoToBed() : PickUp();
}

void MoveNPC::GoToBed() {
  teenAgent_->SetDestination(teenPoint1->Position());
  animatorTeen_->SetBool("walk", true);
  if (!IsWithin(1, *teen, *teenPoint1)) return;
  animatorTeen_->SetBool("lay", true);
  Transform& body = teen->GetTransform();
  body.SetRotation(Quaternion::LookRotation(teenPoint2->Position() - body.Position()));
}

void MoveNPC::PickUp() {
  const bool isAtIt = IsWithin(0.3f, *teen, *teenPoint3);
  // The five seconds run only while the teenager is at the spot. Once below zero they stay there,
  // so walking off to teenPoint4 doesn't start the picking again.
  if (isAtIt) picking_ -= FrameSeconds();
  const bool isDone = picking_ < 0;
  teenAgent_->SetDestination((isDone ? teenPoint4 : teenPoint3)->Position());
  animatorTeen_->SetBool("pick", isAtIt && !isDone);
  animatorTeen_->SetBool("walk", !isAtIt || isDone);
}

void FireworkController::WhenStarted() {
  Firework->Stop();
  SetNight(0);
}

void FireworkController::SetNight(float share) {
  night_ = share;
  // Halfway, at 0.5, the sun has intensity 0.5 and the sky an exposure of 0.6; full night leaves
  // the sky at 0.2.
  Sun->intensity = 1 - share;
  const auto sky = Atmosphere::Current().skyMaterial;
  if (sky) sky->numbers["_Exposure"] = Lerp(1.f, 0.2f, share);
}

void FireworkController::StartFirework() {
  FadeNight(1, [this] { StartRoutine(Fire()); });
}

void FireworkController::EndNight() {
  // Ends Fire, which would otherwise go on playing its remaining sounds.
  StopRoutines();
  Firework->Stop();
  FadeNight(0);
}

void FireworkController::FadeNight(float to, std::function<void()> then) {
  // Two fades at once would both write the night. The new one starts from the current share, so
  // turning back halfway makes no jump, though it still takes five seconds.
  fading_.Stop();
  fading_ = Tween::Value<float>(*this, night_, to, 5, [this](float share) { SetNight(share); },
                                {.whenDone = std::move(then)});
}

Routine FireworkController::Fire() {
  Firework->Play();
  for (std::size_t i = 0; i < FireSounds.size(); ++i) {
    Ref(Owner().Get<AudioSource>())->PlayOneShot(FireSounds[i]);
    co_await Delay(0.5);
  }
}

void SetPosition::ChangePos(InteractionManager* interactionManager) {
  interManager_ = interactionManager;
  interManager_->GetTransform().SetPosition(targetPos->Position());
  Carrier::Take(interManager_->GetTransform(), *targetPos);
  CallLater(&SetPosition::UnParent, duration);
}

void SetPosition::UnParent() {
  if (interManager_) interManager_->GetTransform().SetParent(nullptr);
}

void SetPosition::BlockInput() {
  // Blocks nothing by itself: that is up to the listeners of OnStart and OnFinish.
  OnStart.Raise();
  CallLater(&SetPosition::UnBlockInput, duration);
}

void SetPosition::StartScenario(bool on) {
  LogInfo("StartScenario " + ToText(on));
  // While a scenario runs, the main camera is inactive and can't be found.
  const bool isRunning = mainCamera_ && !mainCamera_->Owner().IsActive();
  if (on && !isRunning) mainCamera_ = Camera::Main();
  if (!mainCamera_) return LogInfo("no main camera");
  Visit::Changes(mainCamera_.Get(), [camera = mainCamera_] {
    // Tested when it runs, as the camera may be gone by then.
    if (camera) camera->Owner().SetActive(true);
  });
  mainCamera_->Owner().SetActive(!on);
  camera->Owner().SetActive(on);
  if (!on) return OnFinish.Raise();
  OnStart.Raise();
  // A repeated start gets its full time: with a duration of 3, starting at second 0 and again at 2
  // ends at 5, not at 3.
  CancelCalls(&SetPosition::StopScenario);
  CallLater(&SetPosition::StopScenario, duration);
}

}  // namespace zevrin::world::props
