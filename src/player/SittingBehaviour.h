#pragma once
#include "player/GlidelCapsulePawn.h"

namespace zevrin::player {

/// How somebody sits. Others send and store the numbers.
enum class SittingMode : int {
  None,
  SittingOnGround,
  SittingOnChair,
  SittingLegsCrossed,
  Laying,
  Levitating
};
BOOST_DESCRIBE_ENUM(SittingMode, None, SittingOnGround, SittingOnChair, SittingLegsCrossed, Laying,
                    Levitating)

/// Whether and how a pawn sits. It stands up when the player wants to move. While it sits, or plays
/// a gesture, its body doesn't turn.
class SittingBehaviour : public engine::Component {
 public:
  engine::Ref<GlidelCapsulePawn> capsulePawn;  // none: that of its own object
  engine::Event<bool> OnSittingChanged;
  SittingMode sittingMode = SittingMode::None;

  bool IsSitting() const { return isSitting_; }
  /// Leaves the mode as it is.
  void SetSitting(bool sits);
  void SetIsSitting(bool sits, SittingMode mode = SittingMode::SittingOnGround);
  void SetSittingMode(SittingMode mode) { sittingMode = mode; }

  /// What it sits on takes it along when it moves, until it stands up or is put somewhere else.
  void SetSeat(engine::Transform& seat);
  /// None while it sits on nothing in particular, or stands.
  const engine::Transform* Seat() const { return isSitting_ ? seat_.Get() : nullptr; }
  bool IsCarried() const { return isCarried_ && Seat(); }

 protected:
  void WhenCreated() override;
  void EachFrame() override;
  void EachFrameLate() override;

 private:
  bool isSitting_ = false;
  engine::Ref<engine::Transform> seat_;
  engine::Vector3 seatPlace_;                                    // in the last frame
  bool isCarried_ = false;                                       // it has moved
  PawnRotationMode usualRotationMode_ = PawnRotationMode::None;  // None: not known yet
};
BOOST_DESCRIBE_STRUCT(SittingBehaviour, (),
                      (capsulePawn, OnSittingChanged, sittingMode, SetSittingMode))

}  // namespace zevrin::player
