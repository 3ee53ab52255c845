#pragma once
#include <array>

#include "avatar/HandTrackingEvents.h"
#include "avatar/rig/HandPlacement.h"
#include "player/SittingBehaviour.h"
#include "rooms/QuellinBehaviour.h"

namespace zevrin::app {

/// Where an avatar's hands are while its player wears a headset. Others are told, and see them
/// move. One that isn't tracked moves with the body. The player's own is switched off at other
/// times.
class HandPlaces : public rooms::QuellinBehaviour {
 public:
  static constexpr int kLeft = 0, kRight = 1;

  /// Pins the hands to two objects, which this moves.
  engine::Ref<avatar::rig::HumanoidTargetHandPlacement> reach;
  engine::Ref<engine::Transform> left, right;

  /// The player's own hand is there, in the world, or isn't tracked.
  void Place(int side, const std::optional<engine::Pose>& hand);
  avatar::HandTrackingEvents* Fingers(int side) const;

  void OnSerialize(rooms::Bytes& data) override;
  void OnDeserialize(const rooms::Bytes& data) override;

 protected:
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  /// Of another player's hand.
  struct News {
    engine::Pose place;  // seen from this object
    double at = -1;      // when they came
  };

  engine::Transform& Target(int side) const { return side == kLeft ? *left : *right; }
  engine::Ref<engine::Transform>& Pinned(int side) const;
  void Follow(int side, const News& news);

  std::array<std::optional<engine::Pose>, 2> own_;
  std::array<News, 2> received_;
};
BOOST_DESCRIBE_STRUCT(HandPlaces, (), (reach, left, right))

/// Tells others whether and how the avatar above it sits. That is for templates without fields for
/// it: those with hands have none.
class SittingNews : public rooms::QuellinBehaviour {
 public:
  void OnSerialize(rooms::Bytes& data) override;
  void OnDeserialize(const rooms::Bytes& data) override;

 private:
  player::SittingBehaviour& Sitting() const;
};

}  // namespace zevrin::app
