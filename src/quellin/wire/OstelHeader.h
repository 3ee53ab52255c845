#pragma once
#include <cstdint>
#include <string>

namespace quellin::wire {

class InOctetStream;
class OutOctetStream;

/// The number of a reliable packet: 11 bits, after 2047 comes 0.
struct SequenceID {
  static constexpr std::uint16_t MaxRange = 2048;
  static constexpr std::uint16_t MaxValue = MaxRange - 1;
  static const SequenceID Max;  // the last one received when none has been

  std::uint16_t value = 0;

  constexpr SequenceID Next() const { return {static_cast<std::uint16_t>((value + 1) % MaxRange)}; }
  /// How far the other lies ahead.
  constexpr int Distance(SequenceID other) const {
    return (other.value + MaxRange - value) % MaxRange;
  }
  /// Whether the other lies so little ahead that a receive mask tells of all between.
  constexpr bool IsValidSuccessor(SequenceID next) const;

  std::string ToString() const;
  friend constexpr bool operator==(SequenceID, SequenceID) = default;
};

inline constexpr SequenceID SequenceID::Max{MaxValue};

/// Which reliable packets have arrived: the lowest bit stands for the last one, the next for the
/// one before it.
struct ReceiveMask {
  static constexpr int Range = 32;

  std::uint32_t bits = 0;

  std::string ToString() const;
};

constexpr bool SequenceID::IsValidSuccessor(SequenceID next) const {
  const int distance = Distance(next);
  return 1 <= distance && distance <= ReceiveMask::Range;
}

/// Stands in every packet right behind the transport's own header. An unreliable packet has one
/// octet of it, all 0; a reliable one 7, which also acknowledge what has come from the other side.
struct OstelHeader {
  static constexpr int TotalOctets = 7;

  bool isReliable = false;
  SequenceID packetID;
  SequenceID receivedID;
  ReceiveMask receiveMask;

  void Serialize(OutOctetStream& stream) const;
  static OstelHeader Deserialize(InOctetStream& stream);
};

}  // namespace quellin::wire
