/*
 * Counts each cooldown from the time at which a path and method last passed, on the unscaled
 * clock. A refused call leaves that time alone, so asking too often does not lengthen the wait.
 */
#include "quellin/cloud/RequestThrottle.h"

#include <algorithm>

#include "engine/loop/Clock.h"

namespace quellin::cloud {

double RequestThrottle::RequestCooldown(const std::string& path, const std::string& method) const {
  const auto last = requestTimeByPath_.find({path, method});
  if (last == requestTimeByPath_.end()) return 0;
  return std::max(0.0, last->second + requestInterval - engine::Clock::UnscaledNow());
}

bool RequestThrottle::HandleTooManyRequests(const std::string& path, const std::string& method) {
  if (RequestCooldown(path, method) > 0) return true;
  const double now = engine::Clock::UnscaledNow();
  // Entries that have cooled down give 0 just as absent ones do, so dropping them only keeps the
  // map small.
  std::erase_if(requestTimeByPath_,
                [&](const auto& last) { return last.second + requestInterval <= now; });
  requestTimeByPath_[{path, method}] = now;
  return false;
}

}  // namespace quellin::cloud
