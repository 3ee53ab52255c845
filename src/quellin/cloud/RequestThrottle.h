#pragma once
#include <map>
#include <string>
#include <utility>

namespace quellin::cloud {

/// Lets each request pass once in a while only. Requests are the same when path and method are.
class RequestThrottle {
 public:
  double requestInterval = 1.1;  // seconds from one to the next

  /// Seconds until the same request may pass again.
  double RequestCooldown(const std::string& path, const std::string& method) const;

  /// Whether it comes too early. If not, it counts as sent.
  bool HandleTooManyRequests(const std::string& path, const std::string& method);

 private:
  std::map<std::pair<std::string, std::string>, double> requestTimeByPath_;
};

}  // namespace quellin::cloud
