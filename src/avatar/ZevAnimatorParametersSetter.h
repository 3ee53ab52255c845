#pragma once
#include "avatar/HumanoidFootPlacement.h"
#include "avatar/ZevAnimatorHandler.h"
#include "player/SittingBehaviour.h"

namespace zevrin::avatar {

/// Tells the avatar's model each frame what its pawn does.
class ZevAnimatorParametersSetter : public engine::Component {
 public:
  engine::Ref<player::GlidelCapsulePawn> capsulePawn;
  engine::Ref<player::SittingBehaviour> sittingBehaviour;  // none: that of the pawn's object
  // None: those of its own object, or the nearest above.
  engine::Ref<AnimatorStatesHandler> animatorStatesHandler;
  engine::Ref<ZevAnimatorHandler> animatorStatesHandlerZev;
  engine::Ref<HumanoidFootPlacement> humanoidFootPlacement;  // on its own object only

  void SetActionID(int id) { animatorStatesHandlerZev->SetActionID(id); }
  void SetPointing(bool isPointing) { animatorStatesHandlerZev->SetPointing(isPointing); }

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(ZevAnimatorParametersSetter, (),
                      (capsulePawn, sittingBehaviour, animatorStatesHandler,
                       animatorStatesHandlerZev, humanoidFootPlacement, SetActionID, SetPointing))

}  // namespace zevrin::avatar
