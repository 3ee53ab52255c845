#pragma once
#include <algorithm>
#include <utility>

namespace zevrin::rooms {

/// Those between questions to a backend that doesn't answer, in seconds. Each is longer, since many
/// may be asking.
class Pauses {
 public:
  double Next() { return std::exchange(next_, std::min(2 * next_, 30.0)); }

 private:
  double next_ = 2;
};

}  // namespace zevrin::rooms
