#pragma once
#include <chrono>
#include <string>

#include "engine/loop/Task.h"
#include "engine/text/DateTime.h"

namespace zevrin::session {

/// What time it is for everybody: by the backend's clock, since that of a device may be wrong.
class CommonClock {
 public:
  using Moment = std::chrono::system_clock::time_point;  // of this device's clock

  /// UTC. What has begun for the backend has begun here, too.
  static engine::DateTime Now();
  /// From the "Date" of its answer to a question that was asked then. That tells whole seconds, so
  /// with each answer the time is known better.
  static void Learn(const std::string& date, Moment asked);
  /// Asks a few times more, until the time is known to a twentieth of a second: for what is heard
  /// together. That takes some seconds.
  static engine::Task<> Sharpen();
};

}  // namespace zevrin::session
