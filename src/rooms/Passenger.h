#pragma once
#include "player/SittingBehaviour.h"
#include "quellin/sync/QuellinSync.h"

namespace zevrin::rooms {

/// Whoever stands or sits on something that moves and that all share, say a boat, belongs to it:
/// the others see him at his place on it. Beside an avatar's networked object, which
/// rides its parent, and its pawn.
class Passenger : public engine::Component {
 protected:
  void WhenCreated() override;
  void EachFrameLate() override;

 private:
  engine::Transform* FindVehicle() const;

  engine::Ref<quellin::sync::QuellinSync> sync_;
  engine::Ref<player::GlidelCapsulePawn> pawn_;
  engine::Ref<player::SittingBehaviour> sitting_;
};
BOOST_DESCRIBE_STRUCT(Passenger, (), ())

}  // namespace zevrin::rooms
