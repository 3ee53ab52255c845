#pragma once
#include <array>
#include <boost/describe/class.hpp>

#include "engine/physics/Pose.h"
#include "engine/scene/Listed.h"
#include "engine/text/Enumeration.h"

namespace zevrin::avatar {

/// The joints of a hand as headsets number them.
enum class HandJoint {
  Wrist = 1,
  Palm,
  ThumbMetacarpal,
  ThumbProximal,
  ThumbDistal,
  ThumbTip,
  IndexMetacarpal,
  IndexProximal,
  IndexIntermediate,
  IndexDistal,
  IndexTip,
  MiddleMetacarpal,
  MiddleProximal,
  MiddleIntermediate,
  MiddleDistal,
  MiddleTip,
  RingMetacarpal,
  RingProximal,
  RingIntermediate,
  RingDistal,
  RingTip,
  LittleMetacarpal,
  LittleProximal,
  LittleIntermediate,
  LittleDistal,
  LittleTip
};
BOOST_DESCRIBE_ENUM(HandJoint, Wrist, Palm, ThumbMetacarpal, ThumbProximal, ThumbDistal, ThumbTip,
                    IndexMetacarpal, IndexProximal, IndexIntermediate, IndexDistal, IndexTip,
                    MiddleMetacarpal, MiddleProximal, MiddleIntermediate, MiddleDistal, MiddleTip,
                    RingMetacarpal, RingProximal, RingIntermediate, RingDistal, RingTip,
                    LittleMetacarpal, LittleProximal, LittleIntermediate, LittleDistal, LittleTip)

/// Where the joints of a hand are, all in one space, whichever that is.
struct TrackedHand {
  std::array<engine::Pose, static_cast<int>(HandJoint::LittleTip)> poses;

  engine::Pose& operator[](HandJoint joint) { return poses[static_cast<int>(joint) - 1]; }
  const engine::Pose& operator[](HandJoint joint) const {
    return poses[static_cast<int>(joint) - 1];
  }
};

enum class Handedness { None, Left, Right };
BOOST_DESCRIBE_ENUM(Handedness, None, Left, Right)

/// Tells a scene of one bare hand. Whatever tracks that hand reports here.
class HandTrackingEvents : public engine::Listed<HandTrackingEvents> {
 public:
  Handedness handedness = Handedness::None;  // of the player's hands, the one that it is to tell of
  engine::Event<bool> trackingChanged;
  engine::Event<> jointsUpdated;

  bool IsTracked() const { return isTracked_; }
  /// As it was seen last.
  const TrackedHand& Hand() const { return hand_; }

  void Report(const TrackedHand& hand) {
    hand_ = hand;
    if (!std::exchange(isTracked_, true)) trackingChanged.Raise(true);
    jointsUpdated.Raise();
  }
  void ReportLost() {
    if (std::exchange(isTracked_, false)) trackingChanged.Raise(false);
  }

 private:
  bool isTracked_ = false;
  TrackedHand hand_;
};
BOOST_DESCRIBE_STRUCT(HandTrackingEvents, (), (handedness, trackingChanged, jointsUpdated))

}  // namespace zevrin::avatar
