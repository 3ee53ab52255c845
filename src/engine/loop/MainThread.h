#pragma once
#include <functional>

namespace engine {

/// The way from any thread to the main thread: work posted here runs there, in order, once a frame.
/// What is posted while the queue runs waits for the next frame.
class MainThread {
 public:
  static void Post(std::function<void()> work);

  /// Whether the caller runs on the main thread: the one that last called Adopt(), or at first the
  /// one that started the program.
  static bool IsCurrent();
  static void Adopt();

  /// Runs what has been posted up to now, each piece under a guard. The frame calls this; tests and
  /// programs without a frame may do so too.
  static void RunPosted();
};

}  // namespace engine
