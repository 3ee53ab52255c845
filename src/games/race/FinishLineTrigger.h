#pragma once
#include "games/LocalPlayerTrigger.h"

namespace zevrin::games::race {

/// The line where a race starts, or the one where it ends.
class FinishLineTrigger : public LocalPlayerTrigger {
 public:
  engine::Event<> onReached;
  float reachedTimestamp = 0;  // seconds of game time

  void OnFinishLineTriggered();
  /// Whether the player himself runs across it in this frame. A scene can call it reached, too.
  bool IsCrossed() const;
  /// The same of any.
  static bool IsAnyCrossed();

 protected:
  void WhenPlayerEntered(engine::Collider&) override;

 private:
  std::int64_t crossedIn_ = 0;  // frame
  inline static std::int64_t anyCrossedIn_ = 0;
};
BOOST_DESCRIBE_STRUCT(FinishLineTrigger, (), (onReached, reachedTimestamp, OnFinishLineTriggered))

}  // namespace zevrin::games::race
