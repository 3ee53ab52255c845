#pragma once
#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "quellin/foundation/Logger.h"

namespace quellin::core {

/// What each packet in flight carried, from the oldest to the newest. There is one record for each
/// packet, and their fates become known in the order of sending. Records are used again, with the
/// memory that they hold.
template <class Record>
class SentCache {
 public:
  struct Sent {
    std::uint32_t packetID = 0;
    Record record;
  };

  explicit SentCache(const Logger& logger) : logger_(logger) {}

  /// The record of a packet that has just been sent, to be filled in. Empty if its last user left
  /// it so.
  Record& Enqueue(std::uint32_t packetID) {
    if (inFlight_ == packets_.size()) packets_.emplace_back();
    Sent& sent = packets_[inFlight_++];
    sent.packetID = packetID;
    return sent.record;
  }

  /// The record of the oldest packet, which is no longer in flight; none if none is. Good until the
  /// next call of Enqueue().
  Record* TryDequeue(std::uint32_t expectedID) {
    if (inFlight_ == 0) return nullptr;
    std::ranges::rotate(packets_, packets_.begin() + 1);
    --inFlight_;
    Sent& sent = packets_.back();
    if (sent.packetID != expectedID) {
      logger_.Error(log::Error::CoreChannelOutOrderedNetworkChannelSequenceID,
                    {{"expected", expectedID}, {"queued", sent.packetID}});
    }
    return &sent.record;
  }

  std::span<Sent> InFlight() { return {packets_.data(), inFlight_}; }
  std::span<const Sent> InFlight() const { return {packets_.data(), inFlight_}; }

  void Clear() {
    packets_.clear();
    inFlight_ = 0;
  }

 private:
  const Logger logger_;
  std::vector<Sent> packets_;  // those in flight, then spare ones
  std::size_t inFlight_ = 0;
};

}  // namespace quellin::core
