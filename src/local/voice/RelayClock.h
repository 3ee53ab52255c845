#pragma once
#include <chrono>
#include <functional>

namespace zevrin::local {

/// The time by which a relay forgets who is silent. The network thread asks for it; tests set it.
struct RelayClock {
  using Time = std::chrono::steady_clock::time_point;
  static inline std::function<Time()> now = &std::chrono::steady_clock::now;
};

}  // namespace zevrin::local
