#pragma once
#include <cstdint>
#include <vector>

#include "quellin/foundation/Connection.h"

namespace quellin::wire {

/// The newest latencies of a connection, one way, in milliseconds.
class LatencyCollection {
 public:
  explicit LatencyCollection(const ConnectionSettings::PingSettings& settings = {})
      : settings_(settings) {}

  void AddLatency(int milliseconds);
  quellin::Ping Ping() const;

 private:
  int Average() const;
  int Deviation(int average) const;

  ConnectionSettings::PingSettings settings_;
  std::vector<int> latencies_;
};

}  // namespace quellin::wire
