/*
 * Grows networked flowers and keeps count of them. Plant shows a preview while its action is held
 * and, on release over a free spot, tells the FlowersHandler and copies the template. A Flower
 * derives its bud, bloom and wilt from its planting time and the UTC clock, so a stage can be
 * worked out at any moment without having watched the earlier ones. The handler passes count
 * changes to whoever has authority over the Counter, and at the limit removes the oldest flower
 * instead of counting up.
 */
#include "quellin/periphery/samples/Flowers.h"

#include <algorithm>
#include <chrono>

#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/physics/Physics.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/sync/ActiveSceneScope.h"

namespace quellin::periphery::samples {

using engine::Physics, engine::Ref, engine::Triggers, engine::Vector3, sync::QuellinSync;

namespace {

// Taken from UTC, not from time since the program started, so that planting times can be compared
// between clients.
std::uint32_t Now() {
  return static_cast<std::uint32_t>(std::chrono::system_clock::to_time_t(engine::Clock::Utc()));
}

// 15 of 60 gives 0.25. A zero span gives 0 instead of dividing by it, and overruns are clamped.
float Share(double part, std::uint32_t whole) {
  return whole == 0 ? 0 : engine::Clamp01(static_cast<float>(part / whole));
}

QuellinSync& SyncOf(const engine::Component& component) {
  return component.Owner().Need<QuellinSync>();
}

/// In the same scene: another one may belong to another client of this process.
template <class T>
std::vector<T*> AllBeside(const engine::Component& component) {
  std::vector<T*> all;
  for (const auto* root : component.Owner().GetScene().Roots()) {
    std::ranges::copy(root->GetAllDownwards<T>(), std::back_inserter(all));
  }
  return all;
}

}  // namespace

void Counter::SetTo(int newValue) {
  count = newValue;
  CounterChanged.Raise(newValue);
}

void Flower::Plant() {
  timePlanted = Now();
  ChangeState(FlowerState::Bud, false);
}

void Flower::SetInitialState(std::uint32_t, std::uint32_t newValue) {
  timePlanted = newValue;
  // Wilting is tested first, because a flower old enough to wilt also passes HasToBloom.
  if (HasToWilt()) return ChangeState(FlowerState::Wilted, true);
  ChangeState(HasToBloom() ? FlowerState::Flower : FlowerState::Bud, true);
}

void Flower::ChangeState(FlowerState newState, bool instantly) {
  state = newState;
  if (state == FlowerState::Wilted) canvas->SetActive(false);
  pieChart->SetFillAmount(0);
  for (std::size_t i = 0; i < parts.size(); ++i) {
    // State number n shows only parts[n - 1]; number 0 shows none of them.
    parts[i]->SetActive(static_cast<std::size_t>(state) == i + 1);
  }
  // A flower that is set up at a later stage skips the effects and the animator change.
  if (instantly) return;
  if (state >= FlowerState::Flower) pollen->Play();
  if (state == FlowerState::Flower) sparks->Play();
  Ref(Owner().GetDownwards<engine::Animator>())->SetInteger("State", static_cast<int>(state));
}

bool Flower::HasToBloom() const {
  return Now() >= timePlanted + timespanToBloom;
}

// Planted at 1000 with 60 to bloom and 30 to wilt, a flower blooms from 1060 and wilts from 1090.
bool Flower::HasToWilt() const {
  return Now() >= timePlanted + timespanToBloom + timespanToWilt;
}

float Flower::ProgressToBloom() const {
  return Share(Now() - timePlanted, timespanToBloom);
}

float Flower::ProgressToWilt() const {
  // With those numbers, 1075 gives (75 - 60) / 30 = 0.5. The double lets the value go below zero
  // before blooming, where an unsigned one would wrap; Share then clamps it to 0.
  return Share(static_cast<double>(Now() - timePlanted) - timespanToBloom, timespanToWilt);
}

// Moves on by one stage a frame, so an overdue bud still passes through Flower before it wilts.
void Flower::EachFrame() {
  if (state == FlowerState::Bud) {
    pieChart->SetFillAmount(ProgressToBloom());
    if (HasToBloom()) ChangeState(FlowerState::Flower, false);
  } else if (state == FlowerState::Flower) {
    pieChart->SetFillAmount(ProgressToWilt());
    if (HasToWilt()) ChangeState(FlowerState::Wilted, false);
  }
}

void Flower::DestroyRemote() {
  QuellinSync& sync = SyncOf(*this);
  // Removing before adding keeps a single subscription when removal is asked for repeatedly. The
  // flower is destroyed once authority arrives.
  sync.OnStateAuthority.Remove(this, &Flower::DestroyThis);
  sync.OnStateAuthority.Add(this, &Flower::DestroyThis);
  sync.RequestAuthority(AuthorityType::Full);
}

void Flower::DestroyThis() {
  SyncOf(*this).OnStateAuthority.Remove(this, &Flower::DestroyThis);
  engine::Destroy(&Owner(), 0.1);
}

void FlowersHandler::WhenEnabled() {
  bridge_ = bridge::QuellinBridge::Find(Owner().GetScene());
  bridge_->onConnected.Add(this, &FlowersHandler::OnLiveQuerySynced);  // a room may have no query
  bridge_->onLiveQuerySynced.Add(this, &FlowersHandler::OnLiveQuerySynced);
  bridge_->onDisconnected.Add(this, &FlowersHandler::OnDisconnect);
  // When already connected, the connection event has passed, so the counter is looked up right
  // away.
  if (bridge_->IsConnected()) OnLiveQuerySynced();
}

void FlowersHandler::WhenDisabled() {
  // Comes before the bridge check, so the counter is let go even when there is no bridge.
  if (counter_) counter_->CounterChanged.Remove(this, &FlowersHandler::OnCounterChanged);
  if (!bridge_) return;
  bridge_->onConnected.Remove(this, &FlowersHandler::OnLiveQuerySynced);
  bridge_->onLiveQuerySynced.Remove(this, &FlowersHandler::OnLiveQuerySynced);
  bridge_->onDisconnected.Remove(this, &FlowersHandler::OnDisconnect);
}

void FlowersHandler::OnLiveQuerySynced() {
  // This runs for both bridge events; without the removal the same counter would be subscribed to
  // twice.
  if (counter_) counter_->CounterChanged.Remove(this, &FlowersHandler::OnCounterChanged);
  const auto counters = AllBeside<Counter>(*this);
  if (counters.empty()) return;
  counter_ = counters.front();
  counter_->CounterChanged.Add(this, &FlowersHandler::OnCounterChanged);
  // The event reports only later changes, so the present count is shown by hand.
  OnCounterChanged(counter_->count);
}

void FlowersHandler::OnCounterChanged(int newValue) {
  flowersCountText->text = std::to_string(newValue);
}

/// There is nobody left to ask for authority.
void FlowersHandler::OnDisconnect() {
  for (Flower* flower : AllBeside<Flower>(*this)) engine::Destroy(&flower->Owner());
}

void FlowersHandler::AddFlower() {
  // With a limit of 10 and a count of 10, one flower goes as the new one comes, and the count
  // stays 10.
  if (counter_ && counter_->count >= maxFlowers) return RemoveOldestFlower();
  TellCounter(&Counter::AddOne);
}

void FlowersHandler::RemoveOldestFlower() {
  const auto flowers = AllBeside<Flower>(*this);
  // The minimum of an empty range is undefined, hence the check. Of equally old flowers the first
  // found goes.
  if (!flowers.empty()) RemoveFlower(std::ranges::min(flowers, {}, &Flower::timePlanted));
}

void FlowersHandler::RemoveFlower(Ref<Flower> flower) {
  if (!SyncOf(*flower).HasStateAuthority()) return flower->DestroyRemote();
  engine::Destroy(&flower->Owner());
}

void FlowersHandler::RemoveFlowerObjects() {
  for (Flower* flower : AllBeside<Flower>(*this)) RemoveFlower(flower);
}

void FlowersHandler::ClearFlowersFromUI() {
  RemoveFlowerObjects();
  TellCounter(&Counter::ResetToZero);
}

// Runs the command directly with authority and otherwise sends it to the one who has it, so each
// change is made in one place.
void FlowersHandler::TellCounter(void (Counter::*command)()) {
  if (!counter_) return;
  QuellinSync& sync = SyncOf(*counter_);
  if (sync.HasStateAuthority()) return (counter_.Get()->*command)();
  sync.commands.SendCommand(command, MessageTarget::StateAuthorityOnly);
}

void Plant::WhenEnabled() {
  EnableMapOf(*plantAction);
  plantAction->OnStarted.Add(this, &Plant::Press);
  plantAction->OnCanceled.Add(this, &Plant::Release);
}

void Plant::WhenDisabled() {
  if (!plantAction) return;
  plantAction->OnStarted.Remove(this, &Plant::Press);
  plantAction->OnCanceled.Remove(this, &Plant::Release);
}

void Plant::SetPreviewing(bool previewing) {
  isPreviewing_ = previewing;
  // Forgets the last spot, so letting go before the next frame has checked the ground plants
  // nothing.
  hasSpot_ = false;
  flowerPreview->Owner().SetActive(previewing);
  bulbPreview->Owner().SetActive(previewing);
  animator->SetBool("CarryingSmall", previewing);
}

void Plant::EachFrame() {
  if (!isPreviewing_) return;
  const Vector3 origin = plantPosition->Position() + Vector3::up;
  // The sphere sits 1 above the planting position and spans 0.6 to 1.4 above it, so level ground
  // does not count as an obstacle. The ray of 1.1 reaches 0.1 below that position.
  const bool isFree =
      Physics::OverlapSphere(origin, 0.4f, {engine::LayerMask::all, Triggers::Ignored}).empty();
  const auto ground =
      Physics::Raycast(origin, -Vector3::up, 1.1f, {groundLayer, Triggers::Ignored});
  hasSpot_ = isFree && ground;
  if (hasSpot_) {
    flowerPreview->SetPosition(ground->point);
  } else {
    flowerPreview->SetLocalPosition({});
  }
  const Ref renderer = flowerPreview->Owner().GetDownwards<engine::Renderer>();
  renderer->OwnMaterial().colors["_Color"] = hasSpot_ ? regular : blocked;
}

void Plant::Release() {
  // Read first, because SetPreviewing clears it.
  const bool plants = hasSpot_;
  SetPreviewing(false);
  if (!plants) return;
  // Told before the new flower exists, so the search for the oldest cannot pick it.
  for (FlowersHandler* handler : AllBeside<FlowersHandler>(*this)) handler->AddFlower();
  TriggerEverywhere(*animator, sync.Get(), "Plant");

  // Stays in force to the end of the function, and so covers the copy being made.
  const sync::ActiveSceneScope scope(Owner().GetScene());
  const Vector3 facing = engine::Random::InsideUnitSphere();
  auto& flower = engine::Copy(*plantTemplate, flowerPreview->Position(),
                              engine::Quaternion::LookRotation({facing.x, 0, facing.z}));
  flower.name = "Flower";
  // Stamps the copy with the present time, from which its stages are reckoned.
  Ref(flower.Get<Flower>())->Plant();
}

}  // namespace quellin::periphery::samples
