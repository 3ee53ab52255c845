#pragma once
#include <cstdlib>

namespace zevrin::app {

/// A sweep asks one question of everything. ./test takes a share that is quickly done; with
/// `SWEEP=50 ./test app Passing` it takes its time.
inline int SweepSize(int usual) {
  const char* wanted = std::getenv("SWEEP");
  return wanted ? std::max(1, std::atoi(wanted)) : usual;
}
inline bool IsWholeSweep() {
  return SweepSize(0) > 0;
}

}  // namespace zevrin::app
