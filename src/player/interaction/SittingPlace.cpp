#include "player/interaction/SittingPlace.h"

#include <algorithm>
#include <ranges>

#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "player/PlaceBeside.h"
#include "player/interaction/PlayerSigns.h"

namespace zevrin::player::interaction {
namespace {

/// How long one waits for a rival to stand up, in seconds. Both know each other's names, with
/// something before it in a copy's: who comes later by these waits until the other must have done
/// so. Where they are called alike, it is left to chance.
float Patience(const std::string& own, const std::string& rival) {
  if (own.ends_with(rival) || rival.ends_with(own)) return engine::Random::Range(0.5f, 2.0f);
  const bool isFirst =
      std::ranges::lexicographical_compare(own | std::views::reverse, rival | std::views::reverse);
  return isFirst ? 0.5f : 3;
}

}  // namespace

void SittingPlace::SetInstigator(InteractionManager* instigator) {
  instigator_ = instigator ? &instigator->GetTransform() : nullptr;
  if (!instigator_) return;
  engine::Transform& person = instigator_->Root();
  sitter_ = person.Owner().Get<SittingBehaviour>();
  if (sitter_) {
    sitter_->SetIsSitting(true, sittingMode);
    sitter_->SetSeat(GetTransform());
  } else {
    person.Owner().Send("SetIsSitting", {true});
    person.Owner().Send("SetSittingMode", {static_cast<int>(sittingMode)});
  }
  stood_ = person.Position();
  way_ = GetTransform().ToLocalPoint(stood_);
  person.SetPositionAndRotation(GetTransform().Position(), GetTransform().Rotation());
  SetCanBeUsed(false);
}

void SittingPlace::UseAgain() {
  if (HasPlayer() && interactiveObject) interactiveObject->onInteraction.Raise(true);
}

void SittingPlace::SetCanBeUsed(bool can) {
  if (std::exchange(canBeUsed_, can) != can && interactiveObject)
    interactiveObject->SetCanBeUsed(can);
}

void SittingPlace::WhenTriggerEntered(engine::Collider& other) {
  if (other.IsTrigger() || EnabledManagerOn(other.Owner())) return;
  if (sitter_) StartRoutine(GiveWay(&other.GetTransform()));
  others_.emplace_back(&other.GetTransform());
  SetCanBeUsed(false);
}

/// Both clients believe that theirs was first.
engine::Routine SittingPlace::GiveWay(engine::Ref<engine::Transform> rival) {
  const engine::Ref own = sitter_;
  co_await engine::Delay(Patience(own->Owner().name, rival->Root().Owner().name));
  const auto* other = rival ? rival->Root().Owner().Get<SittingBehaviour>() : nullptr;
  const bool sitsHere =
      other && other->IsSitting() && Distance(rival->Position(), GetTransform().Position()) < 0.3f;
  if (!sitsHere || !sitter_) co_return;
  sitter_->SetSitting(false);
  engine::Transform& person = sitter_->GetTransform().Root();
  StepDown();
  instigator_ = nullptr;
  if (Distance(person.Position(), GetTransform().Position()) > 0.3f) co_return;
  const auto beside = PlaceBeside(person, {rival->Position()});  // on a boat that is under way
  if (beside) person.SetPosition(*beside);
}

/// A seat that has moved since may be far from there: then he stands on it. A boat at its jetty
/// only rocks.
void SittingPlace::StepDown() {
  constexpr float kOnIt = 0.5f;  // metres; he may have been put somewhere else
  constexpr float kRocking = 0.5f;
  engine::Transform& person = std::exchange(sitter_, nullptr)->GetTransform().Root();
  engine::Vector3 back = GetTransform().ToWorldPoint(way_);
  if (Distance(person.Position(), GetTransform().Position()) > kOnIt) return;
  if (Distance(back, stood_) > kRocking) return;
  back.y = std::max(back.y, stood_.y);  // not below the floor
  person.SetPosition(back);
}

void SittingPlace::WhenTriggerLeft(engine::Collider& other) {
  if (instigator_ && instigator_->IsBelowOrSame(other.GetTransform())) instigator_ = nullptr;
  const auto found = std::ranges::find(others_, &other.GetTransform());
  if (found != others_.end()) others_.erase(found);
  SetCanBeUsed(!IsTaken());
}

bool SittingPlace::IsTaken() {
  std::erase(others_, nullptr);  // who has gone from the space
  return instigator_ || !others_.empty();
}

void SittingPlace::EachFrame() {
  if (sitter_ && !HasPlayer()) {
    if (sitter_->IsSitting()) {
      sitter_ = nullptr;  // somewhere else
    } else {
      StepDown();
    }
    instigator_ = nullptr;
  }
  if (!IsTaken()) SetCanBeUsed(true);
  if (!HasPlayer() || engine::Clock::Now() < due_) return;
  due_ = engine::Clock::Now() + engine::Random::Range(1.5f, 2.5f);  // two may sit here for a moment
  OnStay.Raise();
}

}  // namespace zevrin::player::interaction
