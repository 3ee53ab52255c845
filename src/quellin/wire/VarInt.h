#pragma once
#include <array>
#include <cstdint>
#include <initializer_list>
#include <stdexcept>

namespace quellin::wire {

class InBitStream;
class OutBitStream;

/// Describes numbers that take more bits the larger they are. The parts add up: a number is written
/// with the bits of the first part, or of the first two, and so on. Before it stands one bit for
/// each part that did not suffice, 1, and a 0 for the one that did.
class VarIntDefinition {
 public:
  /// With `fullyCompressMaxValue` the last part has such a bit as well, and the largest number of
  /// all is written with these bits alone.
  constexpr VarIntDefinition(std::initializer_list<int> partSizes,
                             bool fullyCompressMaxValue = false);

  constexpr int GetMaxBits() const { return sums_[count_ - 1] + count_ - 1; }

 private:
  friend int WriteVarIntSize(std::uint32_t value, const VarIntDefinition& definition);
  friend int WriteVarInt(OutBitStream& stream, std::uint32_t value,
                         const VarIntDefinition& definition);
  friend std::uint32_t ReadVarInt(InBitStream& stream, const VarIntDefinition& definition);

  /// How many parts do not suffice.
  int PartsBefore(std::uint32_t value) const;
  std::uint32_t MaxValue(int part) const { return (std::uint64_t{1} << sums_[part]) - 1; }
  int PartsWithPrefix() const { return fullyCompressMaxValue_ ? count_ : count_ - 1; }

  std::array<std::uint8_t, 34> sums_{};  // of the sizes up to each part; then 0, for no bits at all
  int count_ = 0;
  bool fullyCompressMaxValue_;
};

/// Writes a number; returns the bits it took.
int WriteVarInt(OutBitStream& stream, std::uint32_t value, const VarIntDefinition& definition);
int WriteVarIntSize(std::uint32_t value, const VarIntDefinition& definition);
std::uint32_t ReadVarInt(InBitStream& stream, const VarIntDefinition& definition);

/// Numbers of 16 bits that are small as a rule.
void WriteShortVarInt(OutBitStream& stream, std::uint16_t value);
std::uint16_t ReadShortVarInt(InBitStream& stream);
/// The same behind a sign bit, 1 for a negative number.
void WriteShortVarIntSigned(OutBitStream& stream, std::int16_t value);
std::int16_t ReadShortVarIntSigned(InBitStream& stream);

constexpr VarIntDefinition::VarIntDefinition(std::initializer_list<int> partSizes,
                                             bool fullyCompressMaxValue)
    : fullyCompressMaxValue_(fullyCompressMaxValue) {
  if (partSizes.size() == 0) throw std::invalid_argument("Part sizes must not be null or empty.");
  if (partSizes.size() == 1 && *partSizes.begin() == 0) {
    throw std::invalid_argument("Part sizes must not contain a single zero element.");
  }
  int sum = 0;
  for (const int size : partSizes) {
    if (size == 0 && count_ > 0) {
      throw std::invalid_argument(
          "Part sizes must not contain zero elements after the first element.");
    }
    if (size > 32) throw std::invalid_argument("Part size must not exceed 32 bits.");
    sum += size;
    if (sum > 32) throw std::invalid_argument("Sum of part sizes must not exceed 32 bits.");
    sums_[count_++] = static_cast<std::uint8_t>(sum);
  }
}

}  // namespace quellin::wire
