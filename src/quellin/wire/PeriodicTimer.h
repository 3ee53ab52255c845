#pragma once
#include <functional>
#include <memory>

#include "quellin/foundation/Text.h"

namespace quellin::wire {

/// Calls something on the network thread, at once and then after every period, also while the main
/// thread is busy. Once the timer has gone, nothing is called any more.
class PeriodicTimer {
 public:
  PeriodicTimer(TimeSpan period, std::function<void()> call);
  ~PeriodicTimer();
  PeriodicTimer(const PeriodicTimer&) = delete;
  PeriodicTimer& operator=(const PeriodicTimer&) = delete;

 private:
  class Ticker;
  const std::shared_ptr<Ticker> ticker_;
};

}  // namespace quellin::wire
