#pragma once
#include <cstddef>
#include <deque>

namespace zevrin::rooms {

/// Lets so many lines through in five seconds.
class LinePace {
 public:
  explicit LinePace(std::size_t most) : most_(most) {}

  bool HasRoom(double now) const { return times_.size() < most_ || times_.front() <= now - 5; }
  void Take(double now) {
    if (times_.size() == most_) times_.pop_front();
    times_.push_back(now);
  }

 private:
  std::size_t most_;
  std::deque<double> times_;  // of the last lines
};

}  // namespace zevrin::rooms
