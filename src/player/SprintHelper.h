/*
 * Declares a component whose private handlers are driven by the pawn's events, so other code sets
 * the two references and calls nothing.
 */
#pragma once
#include "player/GlidelCapsulePawn.h"

namespace zevrin::player {

/// Shows an object while a pawn sprints.
class SprintHelper : public engine::Component {
 public:
  engine::Ref<GlidelCapsulePawn> avatar;
  engine::Ref<engine::SceneObject> showSprintModeTestObject;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Show();
  void Hide();
};
BOOST_DESCRIBE_STRUCT(SprintHelper, (), (avatar, showSprintModeTestObject))

}  // namespace zevrin::player
