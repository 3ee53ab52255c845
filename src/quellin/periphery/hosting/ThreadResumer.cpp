/*
 * Resumes threads of one process that two searches in a row have found suspended, so a short
 * suspension is left alone. When enabled, a thread of its own searches, sleeps and searches again.
 * Nothing guards the list of the last search, so only one thread may search at a time.
 */
#include "quellin/periphery/hosting/ThreadResumer.h"

#include <algorithm>
#include <condition_variable>
#include <stdexcept>

#include "quellin/foundation/Log.h"

namespace quellin::periphery::hosting {

using std::chrono::milliseconds;

ThreadResumer::ThreadResumer(int rsProcessId, const ThreadResumerSettings& settings,
                             ThreadControl control)
    : rsProcessId_(rsProcessId),
      settings_(settings),
      control_(std::move(control)),
      logger_(Log::GetLogger<ThreadResumer>()) {
  if (settings.searchIntervalMs == 0) {
    throw std::invalid_argument("Search interval must be at least 1 ms. Was 0.");
  }
  // Starts last, when the fields that Run reads are ready. On destruction the jthread asks for a
  // stop and joins.
  if (settings.enabled) thread_ = std::jthread([this](std::stop_token stop) { Run(stop); });
}

void ThreadResumer::Run(const std::stop_token& stop) {
  std::mutex mutex;
  std::condition_variable_any sleep;
  std::unique_lock lock(mutex);
  while (!stop.stop_requested()) {
    FindAndResumeSuspendedThreads();
    // The predicate is never true, so only the interval or a stop request ends the wait.
    sleep.wait_for(lock, stop, milliseconds(settings_.searchIntervalMs), [] { return false; });
  }
}

int ThreadResumer::FindAndResumeSuspendedThreads() {
  const UtcTime start = control_.clock.UtcNow();
  auto found = control_.findSuspended(rsProcessId_);
  const auto timeMs = duration_cast<milliseconds>(control_.clock.UtcNow() - start).count();

  for (const std::uint64_t thread : found) {
    if (std::ranges::count(suspendedThreads_, thread) == 0) continue;
    if (settings_.warnOnSuspension) {
      logger_.Warning(log::Warning::ThreadResumerSuspendedThreadFound, {{"threadId", thread}});
    }
    control_.resume(rsProcessId_, thread);
  }
  // Resumed threads stay listed, so one that is still suspended next time is resumed again.
  suspendedThreads_ = std::move(found);

  // A threshold of 0 turns this warning off.
  if (settings_.longSearchWarnThresholdMs != 0 && timeMs > settings_.longSearchWarnThresholdMs) {
    logger_.Warning(log::Warning::ThreadResumerLongSearch, {{"timeMs", timeMs}});
  }
  return static_cast<int>(suspendedThreads_.size());
}

}  // namespace quellin::periphery::hosting
