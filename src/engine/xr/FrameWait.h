#pragma once
#include <memory>
#include <optional>

#include "engine/xr/OpenXR.h"

namespace engine {

/// Asks a headset when the next picture is due, on a thread of its own: one that has come to a stop
/// doesn't hold up the program.
class FrameWait {
 public:
  explicit FrameWait(XrSession session);
  /// Answers whether that thread has ended. Otherwise it still uses the session.
  bool End();
  ~FrameWait() { End(); }

  struct Answer {
    XrResult result;
    XrFrameState frame;
  };
  void Ask();
  /// Also asks, where nobody has. Each answer is given once; none if it takes longer than that.
  std::optional<Answer> Take(double seconds);

 private:
  struct Shared;
  std::shared_ptr<Shared> shared_;
};

}  // namespace engine
