#pragma once
#include "player/CharacterControllerPawn.h"

namespace zevrin::player {

/// Lets a CharacterControllerPawn walk at another speed while it sprints.
class PawnSprintAbility : public engine::Component {
 public:
  float sprintSpeed = 8.8f;
  bool isSprinting = false;

  void Sprint(bool sprinting);
  void StartSprint();
  void StopSprint();

 protected:
  void WhenStarted() override;

 private:
  void Walk(bool sprinting);
  engine::Ref<CharacterControllerPawn> pawn_;
  float originalSpeed_ = 0;
};
BOOST_DESCRIBE_STRUCT(PawnSprintAbility, (),
                      (sprintSpeed, isSprinting, Sprint, StartSprint, StopSprint))

}  // namespace zevrin::player
