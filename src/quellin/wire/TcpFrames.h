#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {

// How packets travel over TCP. The client first says which room it wants; from then on both sides
// send packets, each behind its length.

/// The client's first octets.
struct TcpGreeting {
  static constexpr std::uint32_t Size = 10;

  std::uint64_t uniqueRoomId = 0;

  void Serialize(OutOctetStream& stream) const;
  /// Throws when this is no greeting.
  static TcpGreeting Deserialize(std::span<const std::uint8_t> octets);
};

struct TcpFrame {
  static constexpr std::uint32_t HeaderSize = 2;
  static constexpr std::uint32_t MaxPacketSize = 0x7FFF;

  /// Fills in a packet's length in its first octets, which were left free for it.
  static void FillIn(OutOctetStream& packet);
};

/// Puts what comes over TCP in pieces together again. What it gives out is valid until the next
/// Append().
class TcpFrameReader {
 public:
  void Append(std::span<const std::uint8_t> octets);

  /// The next octets, once so many are there.
  std::optional<std::span<const std::uint8_t>> Take(std::uint32_t count);

  /// The next packet, once all of it is there. Throws ConnectionException, from then on always,
  /// when it claims to be larger than packets may be.
  std::optional<std::span<const std::uint8_t>> TakePacket();

 private:
  std::span<const std::uint8_t> Rest() const { return std::span(buffer_).subspan(taken_); }

  std::vector<std::uint8_t> buffer_;
  std::size_t taken_ = 0;
};

}  // namespace quellin::wire
