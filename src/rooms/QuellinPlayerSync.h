#pragma once
#include <deque>
#include <optional>

#include "player/AbstractPawn.h"
#include "rooms/QuellinBehaviour.h"

namespace zevrin::rooms {

/// What a pawn does at a moment.
struct PawnInputFrame {
  static constexpr std::size_t kOctets = 64;

  double timestamp = 0;  // network time, in seconds
  engine::Vector3 clientMoveDir;
  engine::Quaternion clientLookRot;
  engine::Vector3 clientPosition;
  engine::Quaternion clientRotation;

  Bytes Write() const;
  /// None: there are too few octets, or a number is not finite.
  static std::optional<PawnInputFrame> Read(const Bytes& data);
};

/// Lets others see a player's pawn walk. Its copies follow a little later than they are told, so
/// that there is mostly a next frame to walk to.
class QuellinPlayerSync : public QuellinBehaviour {
 public:
  engine::Ref<player::AbstractPawn> controlledPawn;
  float InterpolationTimeGapMS = 100;  // how much later
  bool notUseInterpolation = false;    // positions are taken as they are

  void OnSerialize(Bytes& data) override;
  void OnDeserialize(const Bytes& data) override;

 protected:
  void EachFrame() override;

 private:
  PawnInputFrame CurrentFrame(double timestamp) const;
  double networkTime() const;
  void MoveTo(const engine::Vector3& position);

  bool isClient_ = false;  // follows
  std::deque<PawnInputFrame> inputQueue_;
  std::optional<PawnInputFrame> newFrame_, lastAppliedFrame_;
};
BOOST_DESCRIBE_STRUCT(QuellinPlayerSync, (),
                      (controlledPawn, InterpolationTimeGapMS, notUseInterpolation))

}  // namespace zevrin::rooms
