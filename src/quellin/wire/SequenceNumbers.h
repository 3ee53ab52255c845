#pragma once
#include <compare>
#include <cstdint>
#include <stdexcept>
#include <string>

#include "quellin/foundation/Text.h"

namespace quellin::wire {

/// The number of a command in an ordered channel: 15 bits, after 32767 comes 0.
class MessageID {
 public:
  static constexpr int MaxRange = 32768;
  static constexpr int MaxValue = MaxRange - 1;

  constexpr MessageID() = default;
  explicit constexpr MessageID(int value) : value_(static_cast<std::uint16_t>(value)) {
    if (value < 0 || value > MaxValue) {
      throw std::invalid_argument(TextOf("Invalid MessageID: ", value));
    }
  }

  constexpr int Value() const { return value_; }
  constexpr MessageID Next() const { return Advance(1); }
  constexpr MessageID Advance(int count) const { return MessageID((value_ + count) % MaxRange); }
  /// How far the other lies ahead.
  constexpr int Distance(MessageID other) const {
    return (other.value_ + MaxRange - value_) % MaxRange;
  }

  std::string ToString() const { return std::to_string(value_); }
  friend constexpr bool operator==(MessageID, MessageID) = default;

 private:
  std::uint16_t value_ = 0;
};

/// The number of a channel packet, which travels in fragments: 1 to a largest one, then 1 again.
class ChannelPacketID {
 public:
  static constexpr std::uint32_t EndOfChannelPackets = 0;  // ends their list, is none

  constexpr ChannelPacketID(std::uint32_t value, std::uint32_t maxValue)
      : value_(value), maxValue_(maxValue) {
    if (value > maxValue) {
      throw std::invalid_argument(TextOf("Invalid ChannelPacketID: ", value,
                                         ". It must be less than or equal to ", maxValue, "."));
    }
  }

  constexpr std::uint32_t Value() const { return value_; }
  constexpr operator std::uint32_t() const { return value_; }
  constexpr ChannelPacketID Next() const { return {value_ % maxValue_ + 1, maxValue_}; }
  /// How far the other lies ahead.
  constexpr std::uint32_t Distance(ChannelPacketID other) const {
    return other.value_ < value_ ? other.value_ + maxValue_ - value_ : other.value_ - value_;
  }
  /// Whether the other lies ahead rather than behind.
  constexpr bool IsValidSuccessor(ChannelPacketID other) const {
    return value_ != other.value_ && Distance(other) <= maxValue_ / 2;
  }

  std::string ToString() const { return TextOf("[ChannelPacketID ", value_, "]"); }
  friend constexpr bool operator==(ChannelPacketID a, ChannelPacketID b) {
    return a.value_ == b.value_;
  }

 private:
  std::uint32_t value_;
  std::uint32_t maxValue_;
};

/// A run of a channel packet's fragments, at least one.
class FragmentSection {
 public:
  constexpr FragmentSection(std::uint32_t index, std::uint32_t count)
      : index_(index), count_(count) {
    if (count == 0) throw std::invalid_argument("Count must be greater than zero.");
  }

  constexpr std::uint32_t Index() const { return index_; }
  constexpr std::uint32_t Count() const { return count_; }
  constexpr std::uint32_t LastIndex() const { return index_ + count_ - 1; }

  std::string ToString() const {
    return TextOf("FragmentSection(Index: ", index_, ", Count: ", count_, ")");
  }
  friend constexpr bool operator==(const FragmentSection&, const FragmentSection&) = default;

 private:
  std::uint32_t index_;
  std::uint32_t count_;
};

}  // namespace quellin::wire
