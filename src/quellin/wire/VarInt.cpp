/*
 * Writes and reads numbers whose length in bits grows with their value, as a VarIntDefinition lays
 * down. PartsBefore finds how many parts are too small; the writer puts that count in front as
 * ones, and the reader counts them to find the same entry in sums_.
 */
#include "quellin/wire/VarInt.h"

#include <stdexcept>

#include "quellin/wire/InBitStream.h"
#include "quellin/wire/OutBitStream.h"

namespace quellin::wire {
namespace {

// The sums are 3, 8 and 16: 5 takes 1 + 3 bits, 100 takes 2 + 8, 300 takes 3 + 16, and 65535 just
// three ones.
constexpr VarIntDefinition kShort({3, 5, 8}, true);

}  // namespace

int VarIntDefinition::PartsBefore(std::uint32_t value) const {
  int part = 0;
  while (part < count_ && value > MaxValue(part)) ++part;
  if (part == count_) {
    throw std::runtime_error("Value too large to serialize with the provided part sizes.");
  }
  // For the largest number count_ leads to the entry of sums_ behind the last part, which is 0, so
  // no bits of the value follow.
  const bool isLargest = part == count_ - 1 && value == MaxValue(part);
  return fullyCompressMaxValue_ && isLargest ? count_ : part;
}

int WriteVarIntSize(std::uint32_t value, const VarIntDefinition& definition) {
  const int before = definition.PartsBefore(value);
  const bool ends = before < definition.PartsWithPrefix();
  return before + (ends ? 1 : 0) + definition.sums_[before];
}

int WriteVarInt(OutBitStream& stream, std::uint32_t value, const VarIntDefinition& definition) {
  const int before = definition.PartsBefore(value);
  for (int part = 0; part < before; ++part) stream.WriteBits(1, 1);
  if (before < definition.PartsWithPrefix()) stream.WriteBits(0, 1);
  if (const int bits = definition.sums_[before]; bits > 0) stream.WriteBits(value, bits);
  return WriteVarIntSize(value, definition);
}

std::uint32_t ReadVarInt(InBitStream& stream, const VarIntDefinition& definition) {
  int before = 0;
  while (before < definition.PartsWithPrefix() && stream.ReadBits(1) == 1) ++before;
  // Reached only with fullyCompressMaxValue_: otherwise the loop stops at count_ - 1 at the
  // latest.
  if (before == definition.count_) return definition.MaxValue(before - 1);
  const int bits = definition.sums_[before];
  return bits > 0 ? stream.ReadBits(bits) : 0;
}

void WriteShortVarInt(OutBitStream& stream, std::uint16_t value) {
  WriteVarInt(stream, value, kShort);
}

std::uint16_t ReadShortVarInt(InBitStream& stream) {
  return static_cast<std::uint16_t>(ReadVarInt(stream, kShort));
}

void WriteShortVarIntSigned(OutBitStream& stream, std::int16_t value) {
  stream.WriteBits(value < 0 ? 1 : 0, 1);
  // Negated as an int, so -32768 becomes 32768, which still fits in 16 unsigned bits.
  WriteShortVarInt(stream, static_cast<std::uint16_t>(value < 0 ? -value : value));
}

std::int16_t ReadShortVarIntSigned(InBitStream& stream) {
  const bool negative = stream.ReadBits(1) == 1;
  const int magnitude = ReadShortVarInt(stream);
  return static_cast<std::int16_t>(negative ? -magnitude : magnitude);
}

}  // namespace quellin::wire
