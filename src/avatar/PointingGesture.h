#pragma once
#include "avatar/ZevAnimatorHandler.h"

namespace zevrin::avatar {

/// Lets an avatar point where it looks for a while, when it is told of that gesture.
class PointingGesture : public engine::Component {
 public:
  engine::Ref<ZevAnimatorHandler> handler;
  int gesture = 3;
  float duration = 4;  // seconds

  void TakeGesture(int made) {
    if (made != gesture) return;
    pointing_.Stop();
    pointing_ = StartRoutine(Point());
  }

 private:
  engine::Routine Point() {
    handler->SetPointing(true);
    co_await engine::Delay(duration);
    handler->SetPointing(false);
  }

  engine::RunningRoutine pointing_;
};
BOOST_DESCRIBE_STRUCT(PointingGesture, (), (handler, gesture, duration, TakeGesture))

}  // namespace zevrin::avatar
