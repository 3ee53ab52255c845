#pragma once
#include <cstdint>
#include <functional>
#include <thread>
#include <vector>

#include "engine/platform/Processes.h"
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/foundation/Logger.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::periphery::hosting {

/// How threads are found and resumed. Tests put their own in place.
struct ThreadControl {
  std::function<std::vector<std::uint64_t>(int process)> findSuspended =
      engine::Processes::SuspendedThreads;
  std::function<bool(int process, std::uint64_t thread)> resume = engine::Processes::Resume;
  const IDateTimeProvider& clock = SteadyDateTimeProvider::Instance();
};

/// Other programs on the machine may suspend threads of the replication server and forget them.
/// While this lives and its settings enable it, a thread of its own lets them go on.
class ThreadResumer {
 public:
  /// Throws std::invalid_argument for an interval of 0.
  ThreadResumer(int rsProcessId, const ThreadResumerSettings& settings, ThreadControl control = {});

  /// One search. Resumes those that the search before has found too, and counts all.
  int FindAndResumeSuspendedThreads();

 private:
  void Run(const std::stop_token& stop);

  const int rsProcessId_;
  const ThreadResumerSettings settings_;
  const ThreadControl control_;
  const Logger logger_;
  std::vector<std::uint64_t> suspendedThreads_;
  std::jthread thread_;
};

}  // namespace quellin::periphery::hosting
