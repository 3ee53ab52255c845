/*
 * Keeps the person's one way in statics that all loaders share, and works out his state from them
 * whenever it is asked for. SetOut ends the earlier way and notes the visit that he leaves; Open
 * must come after it, since SetOut releases an opening that still runs. Arrive then takes the last
 * space from the asset.
 */
#include "content/PersonsWay.h"

#include <algorithm>
#include <functional>

#include "content/AddressableSceneLoader.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Reading.h"

namespace zevrin::content {

using engine::Acting;

// His own way counts before the time to choose, and that before a space's wish: while he chooses,
// a space's opening that still runs gives Choosing, not Led.
PersonsWay::State PersonsWay::Now() {
  const bool isOnWay = (IsOpening() || (loader_ && loader_->isLoading())) && !HasArrived();
  if (isOnWay && isHisWish_) return State::Going;
  if (engine::Clock::UnscaledNow() < choosesUntil_ && !HasChosenSince()) return State::Choosing;
  return isOnWay ? State::Led : State::There;
}

bool PersonsWay::MaySpaceAdd() {
  const bool isHeld =
      lacksIn_ == &Acting::OpenSpace() && engine::Clock::UnscaledNow() < lacksUntil_;
  return IsFreeForSpaces() && !isHeld;
}

void PersonsWay::MissAdded() {
  lacksIn_ = &Acting::OpenSpace();
  lacksUntil_ = engine::Clock::UnscaledNow() + kShortest;
}

/// Also before the first callbacks of the scene that he is brought to. One that opens meanwhile
/// where he was is no arrival.
bool PersonsWay::HasArrived() {
  const engine::Space& open = Acting::OpenSpace();
  return leaves_ != &open && engine::FolderOfSpace(asset_) == open.folder;
}

bool PersonsWay::HasChosenSince() {
  return isHisWish_ && choosesIn_ != &Acting::OpenSpace() && HasArrived();
}

void PersonsWay::EndChoosing() {
  if (!HasChosenSince()) return;
  choosesUntil_ = 0;
  timeToChoose_ = kShortest;
}

void PersonsWay::SetOut(AddressableSceneLoader& loader, bool isHisWish, bool leadsOn) {
  if (loader_) loader_->GiveWay();
  if (IsOpening()) opening_.Release();
  // Before `leaves_` and `isHisWish_` change: HasChosenSince judges the way that ends here by
  // them.
  EndChoosing();
  loader_ = &loader;
  leaves_ = &Acting::OpenSpace();
  isHisWish_ = isHisWish;
  if (!leadsOn) OnSetOut.Raise();
}

void PersonsWay::Open(const Opening& scene, const std::string& asset) {
  opening_ = scene;
  asset_ = asset;
}

void PersonsWay::Arrive() {
  const auto folder = asset_.find("/scenes/");
  // "halls/a/scenes/Attic" gives "halls/a". An asset without such a folder leaves the last space
  // as it was.
  if (folder != asset_.npos) space_ = asset_.substr(0, folder);
}

void PersonsWay::GiveTimeToChoose(bool hasCancelled) {
  EndChoosing();
  choosesIn_ = &Acting::OpenSpace();
  choosesUntil_ = engine::Clock::UnscaledNow() + timeToChoose_;
  // Doubled for the next time only: cancels in a row give 5, 10, 20, 40 and then 60 seconds, until
  // EndChoosing goes back to 5.
  if (hasCancelled) timeToChoose_ = std::min(2 * timeToChoose_, kLongest);
}

void PersonsWay::StayFor(const engine::Task<>& telling) {
  std::erase_if(tellings_, std::mem_fn(&engine::Task<>::IsDone));
  tellings_.push_back(telling);
}

engine::Task<> PersonsWay::WhenTold() {
  const auto tellings = tellings_;
  while (!std::ranges::all_of(tellings, &engine::Task<>::IsDone)) co_await engine::NextFrame();
}

std::string PersonsWay::EndWithoutLoader() {
  if (!IsOpening()) return "";
  opening_.Release();
  return asset_.substr(asset_.rfind('/') + 1);
}

PersonsWay::Opening PersonsWay::Scene() {
  const auto* scene =
      opening_.IsValid() && opening_.IsDone() ? opening_.ResultAs<engine::SceneLoading>() : nullptr;
  return scene && scene->GetScene().IsValid() ? opening_ : Opening();
}

}  // namespace zevrin::content
