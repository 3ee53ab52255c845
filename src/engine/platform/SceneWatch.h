#pragma once
#include <ctime>

namespace engine {

class SystemFile;

/// What a downloaded scene may take of the program before that counts as a crash.
struct SceneLimits {
  /// Seconds of the main thread's work for a frame, or for several in a row that are too long for
  /// anybody to do something meanwhile. With short ones between them, or where it waits for others,
  /// it may be three times as much.
  double longestFrame = 20;
  /// In gigabytes. A scene's pictures, sounds and meshes have 2.
  double memory = 8;
};

/// Looks from another thread at what becomes of the main thread. Time counts only as far as the
/// program could use it: not while the machine sleeps, the process is stopped or a debugger holds
/// it, nor while others leave it no processor.
class SceneWatch {
 public:
  /// To be made on the main thread.
  explicit SceneWatch(const SceneLimits& limits);

  /// Waits a moment and looks. Answers what the scene does that is too much; none if it does
  /// nothing such.
  const char* Look();
  bool TakesTooMuchMemory() const;
  /// Another scene has nothing to do with what was before.
  void Forget() { frame_ = row_ = owed_ = 0; }

 private:
  double Cost(const SystemFile& process);
  bool TakesTooMuchMemory(const SystemFile& process) const;

  SceneLimits limits_;
  // What the system tells. They stay open for the run, as a scene may take all files there can be.
  int process_, machine_;
  clockid_t mainThread_;
  double worked_ = 0, allWorked_ = 0;  // seconds of the main thread, and of all together
  int number_ = 0;                     // of the frame
  // What frames have cost, in seconds.
  double frame_ = 0;  // the present one
  double row_ = 0;    // the long ones just before it
  double owed_ = 0;   // all long ones, as far as the program hasn't moved as long since
};

/// While one lives, the main thread waits for something that no scene can help, such as the
/// display. That counts only as far as the process itself is busy meanwhile: where there is no
/// graphics card, that is how it draws.
class WaitForOthers {
 public:
  WaitForOthers();
  ~WaitForOthers();
  WaitForOthers(const WaitForOthers&) = delete;
  WaitForOthers& operator=(const WaitForOthers&) = delete;
};

}  // namespace engine
