#pragma once
#include <cstdint>
#include <ctime>

#include "engine/loop/Clock.h"

namespace quellin::bridge {

/// Tells how much of a frame has gone into a kind of work that can wait.
class FrameShare {
 public:
  /// Seconds of this frame.
  double Spent() const { return frame_ == engine::Clock::Frame() ? spent_ : 0; }

  /// Does a piece of the work.
  template <class Work>
  void Spend(Work work) {
    const double before = Spent(), start = Now();
    work();
    frame_ = engine::Clock::Frame();
    spent_ = before + Now() - start;
  }

 private:
  /// Of this thread: what other programs take is no fault of the work.
  static double Now() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
  }

  std::int64_t frame_ = 0;
  double spent_ = 0;
};

}  // namespace quellin::bridge
