#pragma once
#include <functional>
#include <string>

#include "engine/loop/Task.h"
#include "engine/platform/Notice.h"

namespace engine {

/// The moments of a start at which work can be hung in.
enum class StartStage { Earliest, BeforeFirstScene, AfterFirstScene };

/// The running program as a whole: how it starts and ends, and what reaches it from outside. Main
/// thread only.
class Application {
 public:
  /// Begins a run and reaches the earliest stage.
  static void Begin();
  /// Lives frames until somebody quits, then ends the run.
  static void Run();
  /// Ends the run: cancels the exit token, tells Quitting(), then Ending(), and saves the
  /// preferences.
  static void End();

  /// Work for a stage of the start; at once if the run is past it. A second one of the same name
  /// takes the place of the first. After the first scene means: its objects are enabled, and its
  /// first frame is still to come.
  static void AtStart(StartStage stage, const std::string& name, std::function<void()> work);
  static void Reach(StartStage stage);

  /// Asks the program to end after this frame. So do the signals for interruption and termination.
  static void Quit();
  static bool IsQuitting();

  /// Cancelled when the program ends, before anything else happens.
  static CancelToken ExitToken();
  static Notice<>& Quitting();
  static Notice<>& Ending();  // everybody has been told; scenes end here

  /// Frames a second that Run() keeps to.
  static double FrameRate();
  static void SetFrameRate(double framesPerSecond);
  /// Who waits for the next frame, so many seconds at most, in place of the clock. None: nobody.
  static void SetPacemaker(std::function<void(double seconds)> wait);

  /// Whether the user is turned to the program. Without a window he is. The window sets it.
  static bool HasFocus();
  static void SetFocus(bool focused);
  static Notice<bool>& FocusChanged();
  /// The program went out of sight (true) or came back.
  static Notice<bool>& Paused();

  /// The link that the program was started with (`--link zevrin://coord?12,40`), or "". Later ones
  /// are told.
  static std::string LaunchLink();
  static Notice<std::string>& LinkOpened();

  static std::string Version();
  static void SetVersion(std::string version);
  /// Whether it shows what is for its makers only (`--development`).
  static bool IsDevelopmentBuild();
};

}  // namespace engine
