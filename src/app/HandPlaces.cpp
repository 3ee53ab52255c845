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
  if (hand) Target(side).SetPositionAndRotation(hand->position, hand->rotation);
}

avatar::HandTrackingEvents* HandPlaces::Fingers(int side) const {
  return Target(side).Owner().Get<avatar::HandTrackingEvents>();
}

void HandPlaces::OnSerialize(rooms::Bytes& data) {
  data.clear();
  if (!own_[kLeft] || !own_[kRight]) return;
  for (const int side : {kLeft, kRight}) {
    rooms::WriteAll(data, Target(side).LocalPosition(), Target(side).LocalRotation());
  }
}

void HandPlaces::OnDeserialize(const rooms::Bytes& data) {
  constexpr float kReach = 3;  // metres: nobody's arms are longer
  std::array<Pose, 2> hands;
  rooms::OctetReader reader(data);
  for (Pose& hand : hands) {
    if (!reader.Read(hand.position) || !reader.Read(hand.rotation)) return;
    if (Length(hand.position) > kReach) return;
    hand.rotation = Normalized(hand.rotation);
  }
  received_ = hands;
  receivedAt_ = Clock::Now();
}

void HandPlaces::EachFrame() {
  constexpr double kPatience = 1;  // seconds without news until the hands sink
  constexpr float kRate = 15;      // of the way, a second: news come ten times in one
  const bool isTold = receivedAt_ >= 0 && Clock::Now() - receivedAt_ < kPatience;
  if (isTold) {
    const float share =
        reach->IsEnabled() ? 1 - std::exp(-kRate * static_cast<float>(Clock::Delta())) : 1;
    for (const int side : {kLeft, kRight}) {
      const Pose& to = received_.at(static_cast<std::size_t>(side));
      engine::Transform& hand = Target(side);
      hand.SetLocalPosition(Lerp(hand.LocalPosition(), to.position, share));
      hand.SetLocalRotation(Lerp(hand.LocalRotation(), to.rotation, share));
    }
  }
  reach->SetEnabled(isTold || (own_[kLeft] && own_[kRight]));
}

void HandPlaces::WhenDisabled() {
  QuellinBehaviour::WhenDisabled();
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
  if (data.size() != 2 || data[0] > 1 || data[1] > kLast) return;
  Sitting().SetSitting(data[0] == 1);
  Sitting().SetSittingMode(static_cast<player::SittingMode>(data[1]));
}

}  // namespace zevrin::app
