#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <random>
#include <utility>

#include "quellin/foundation/Text.h"

namespace zevrin::local {

/// What is done to datagrams on purpose, on their way in as well as on their way out.
struct NetworkConditions {
  double lossRate = 0;         // from 0 to 1
  quellin::TimeSpan delay{};   // of every datagram
  quellin::TimeSpan jitter{};  // up to so much more, so that they overtake one another
  std::uint32_t seed = 1;      // the same one spoils the same datagrams
};

/// Where datagrams wait until they may arrive.
template <class Datagram>
class RoughNetwork {
 public:
  explicit RoughNetwork(const NetworkConditions& conditions)
      : conditions_(conditions), random_(conditions.seed) {}

  void Put(Datagram datagram, quellin::UtcTime now) {
    std::uniform_real_distribution<double> chance(0, 1);
    if (chance(random_) < conditions_.lossRate) return;
    const quellin::TimeSpan extra(
        static_cast<quellin::TimeSpan::rep>(chance(random_) * conditions_.jitter.count()));
    waiting_.emplace(now + conditions_.delay + extra, std::move(datagram));
  }

  std::optional<Datagram> Take(quellin::UtcTime now) {
    if (waiting_.empty() || waiting_.begin()->first > now) return {};
    return std::move(waiting_.extract(waiting_.begin()).mapped());
  }

 private:
  const NetworkConditions conditions_;
  std::mt19937 random_;
  std::multimap<quellin::UtcTime, Datagram> waiting_;  // by the time at which they arrive
};

}  // namespace zevrin::local
