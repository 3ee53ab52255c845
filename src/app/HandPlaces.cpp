/*
 * A player's own hands go out as poses relative to this object, and other players' hands come in
 * the same way and are followed smoothly. Place moves a target in the world, and OnSerialize sends
 * where that lies locally. OnDeserialize only stores what came. EachFrame then moves the targets
 * towards it and decides which hands are pinned. Sitting travels separately, as two octets.
 */
#include "app/HandPlaces.h"

#include <algorithm>
#include <cmath>

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "rooms/Octets.h"

namespace zevrin::app {

using engine::Clock, engine::Pose;

void HandPlaces::Place(int side, const std::optional<Pose>& hand) {
  own_.at(static_cast<std::size_t>(side)) = hand;
  // Without a hand the target stays where it was, and EachFrame unpins it.
  if (hand) Target(side).SetPositionAndRotation(hand->position, hand->rotation);
}

avatar::HandTrackingEvents* HandPlaces::Fingers(int side) const {
  return Target(side).Owner().Get<avatar::HandTrackingEvents>();
}

engine::Ref<engine::Transform>& HandPlaces::Pinned(int side) const {
  return side == kLeft ? reach->leftHandTarget : reach->rightHandTarget;
}

/// Both hands, or the side of the only one and that. Older clients take both or nothing.
void HandPlaces::OnSerialize(rooms::Bytes& data) {
  data.clear();
  const bool areBoth = own_[kLeft] && own_[kRight];
  for (const int side : {kLeft, kRight}) {
    if (!own_.at(static_cast<std::size_t>(side))) continue;
    // The side goes first only if one hand is sent, so the length tells the reader which form it
    // is. With no hand the message is empty, which changes nothing there.
    if (!areBoth) rooms::WriteAll(data, static_cast<std::uint8_t>(side));
    rooms::WriteAll(data, Target(side).LocalPosition(), Target(side).LocalRotation());
  }
}

void HandPlaces::OnDeserialize(const rooms::Bytes& data) {
  constexpr float kReach = 3;  // metres: nobody's arms are longer
  constexpr std::size_t kHand = sizeof(engine::Vector3) + sizeof(engine::Quaternion);
  rooms::OctetReader reader(data);
  std::uint8_t only = kLeft;
  const bool isOne = data.size() == kHand + 1 && reader.Read(only);
  if (only > kRight) return;
  // Filled as a copy, so that a message that breaks off or reaches too far after the first hand
  // changes neither.
  auto received = received_;
  for (std::size_t side = only; side <= (isOne ? only : kRight); ++side) {
    Pose& hand = received[side].place;
    if (!reader.Read(hand.position) || !reader.Read(hand.rotation)) return;
    if (Length(hand.position) > kReach) return;
    hand.rotation = Normalized(hand.rotation);
    received[side].at = Clock::Now();
  }
  received_ = received;
}

void HandPlaces::EachFrame() {
  constexpr double kPatience = 1;  // seconds without news until a hand sinks
  for (const int side : {kLeft, kRight}) {
    const auto number = static_cast<std::size_t>(side);
    const News& news = received_[number];
    const bool isTold = news.at >= 0 && Clock::Now() - news.at < kPatience;
    // Must come before the pin is set: Follow takes an unpinned hand for a new one and puts it in
    // place at once.
    if (isTold) Follow(side, news);
    Pinned(side) = isTold || own_[number] ? &Target(side) : nullptr;
  }
  reach->SetEnabled(Pinned(kLeft) || Pinned(kRight));
}

void HandPlaces::Follow(int side, const News& news) {
  constexpr float kRate = 15;  // of the way, a second: news come ten times in one
  const bool isNew = !reach->IsEnabled() || !Pinned(side);
  // Independent of the frame rate: 0.02 seconds cover about 26 % of the remaining way, 0.1 seconds
  // about 78 %.
  const float share = isNew ? 1 : 1 - std::exp(-kRate * static_cast<float>(Clock::Delta()));
  engine::Transform& hand = Target(side);
  hand.SetLocalPosition(Lerp(hand.LocalPosition(), news.place.position, share));
  hand.SetLocalRotation(Lerp(hand.LocalRotation(), news.place.rotation, share));
}

void HandPlaces::WhenDisabled() {
  QuellinBehaviour::WhenDisabled();
  // Else an old pose would pin the hand again once this is enabled.
  own_ = {};
  if (reach) reach->SetEnabled(false);
}

player::SittingBehaviour& SittingNews::Sitting() const {
  return *engine::Ref(Owner().GetUpwards<player::SittingBehaviour>(engine::Seen::All));
}

void SittingNews::OnSerialize(rooms::Bytes& data) {
  data = {Sitting().IsSitting(), static_cast<std::uint8_t>(Sitting().sittingMode)};
}

void SittingNews::OnDeserialize(const rooms::Bytes& data) {
  constexpr auto kLast = static_cast<std::uint8_t>(player::SittingMode::Levitating);
  // Both octets are checked before either is applied. A mode numbered above Levitating would be
  // refused here.
  if (data.size() != 2 || data[0] > 1 || data[1] > kLast) return;
  Sitting().SetSitting(data[0] == 1);
  Sitting().SetSittingMode(static_cast<player::SittingMode>(data[1]));
}

}  // namespace zevrin::app
