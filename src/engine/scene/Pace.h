#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>

#include "engine/loop/LongFrame.h"
#include "engine/scene/Listed.h"

namespace engine {

/// Lets its object and all below it live only in every so many frames, its beats: enough for
/// somebody far away in a crowd. Between two beats their frame steps, late steps and animators are
/// left out, their colliders stay behind, and they are drawn as one piece that goes with this
/// object. In a beat, Clock::Delta() is the time since the one before.
///
/// A component goes by the nearest pace that is at or above it when it is switched on.
class Pace : public Listed<Pace> {
 public:
  /// However slow the frames are, a beat comes after about this many seconds.
  static constexpr double kLongestWait = 0.2;

  /// Frames from one beat to the next; 0: there is none.
  int stride = 1;

  /// None if there is none.
  static Pace* Of(const Component& component);

  bool IsSlowed() const { return isSlowed_; }
  bool IsDue() const { return isDue_; }  // in this frame
  std::int64_t Beats() const { return beats_; }

  /// Does a component's work of this frame, if it is due. Without a pace it always is.
  template <class Work>
  static void Live(const Pace* pace, Work work) {
    if (!pace || !pace->isSlowed_) return work();
    if (!pace->isDue_) return;
    const LongFrame frame(pace->waited_, pace->waitedUnscaled_);
    work();
  }

  /// Settles who is due. The frame calls this.
  static void BeginFrame();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Advance();

  bool isSlowed_ = false;
  bool isDue_ = true;
  unsigned count_ = 0;  // of frames; each pace begins at another
  double waited_ = 0, waitedUnscaled_ = 0;
  std::int64_t beats_ = 0;
};
BOOST_DESCRIBE_STRUCT(Pace, (), (stride))

}  // namespace engine
