#pragma once
#include <boost/describe/class.hpp>

#include "engine/animation/Animator.h"
#include "engine/input/InputAction.h"

namespace zevrin::avatar {

/// Closes, pinches and points with an avatar's hand as the user does with a controller: it leads
/// the animator on its object smoothly to four targets between 0 and 1.
class HandAnim : public engine::Component {
 public:
  bool readInput = true;  // otherwise somebody else sets the targets
  engine::Ref<engine::InputAction> gripAction;
  engine::Ref<engine::InputAction> triggerAction;
  engine::Ref<engine::InputAction> indexAction;
  engine::Ref<engine::InputAction> thumbAction;
  float speed = 4;  // a second

  float _gripTarget = 0;
  float _triggerTarget = 0;
  float _thumbTarget = 0;
  float _pointTarget = 0;

  void UpdateInput();
  void UpdateAnimator();

 protected:
  void EachFrame() override;

 private:
  float _gripCurrent = 0;
  float _triggerCurrent = 0;
  float _thumbCurrent = 0;
  float _pointCurrent = 0;
};
BOOST_DESCRIBE_STRUCT(HandAnim, (),
                      (readInput, gripAction, triggerAction, indexAction, thumbAction, speed,
                       _gripTarget, _triggerTarget, _thumbTarget, _pointTarget, UpdateInput,
                       UpdateAnimator))

}  // namespace zevrin::avatar
