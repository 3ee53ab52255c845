#pragma once
#include <functional>
#include <string>
#include <vector>

namespace engine {

/// One named piece of a frame's work.
struct FrameStep {
  std::string name;
  std::function<void()> run;
};

struct FramePhase {
  std::string name;
  std::vector<FrameStep> steps;
};

/// What happens in a frame, in order, as data: whoever has work to do each frame puts a step of his
/// own before or after one that is there. Steps run under a guard.
///
/// FixedUpdate (0 to n times a frame): ComponentSteps, Physics, DelayedWork
/// Update: ComponentSteps, Tasks, DelayedWork (the main-thread queue)
/// PreLateUpdate: Animation, ComponentSteps
/// Render: Draw, EndOfFrame, Destruction
class Frame {
 public:
  using Phases = std::vector<FramePhase>;

  /// The present phases. A copy: change it and hand it to Set().
  static Phases Get();
  static Phases Default();
  static void Set(Phases phases);

  /// Changes the present phases. Throws std::invalid_argument when the phase or step is missing.
  static void InsertBefore(const std::string& phase, const std::string& step, FrameStep added);
  static void InsertAfter(const std::string& phase, const std::string& step, FrameStep added);
  static void Fill(const std::string& phase, const std::string& step, std::function<void()> run);

  /// Work that comes before the first phase, whether or not a fixed step is due.
  static void RunFirst(std::function<void()> work);

  /// Lives one frame that took so many real seconds.
  static void Run(double seconds);
};

}  // namespace engine
