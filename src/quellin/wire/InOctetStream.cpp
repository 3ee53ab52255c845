/*
 * Hands out views of a packet and little-endian numbers, which go through ReadOctets too, so that
 * one check guards the position.
 */
#include "quellin/wire/InOctetStream.h"

#include <stdexcept>

#include "quellin/foundation/Text.h"
#include "quellin/wire/EndOfStreamException.h"

namespace quellin::wire {

std::span<const std::uint8_t> InOctetStream::ReadOctets(std::uint32_t count) {
  // Measured against what is left, since position_ + count could wrap around for a huge count.
  if (count > RemainingOctetCount()) {
    throw EndOfStreamException(
        TextOf("Reading too. Pos: ", position_, ", Len: ", Length(), ", Read: ", count));
  }
  const auto octets = octets_.subspan(position_, count);
  position_ += count;
  return octets;
}

std::uint64_t InOctetStream::ReadLittleEndian(std::uint32_t count) {
  const auto octets = ReadOctets(count);
  std::uint64_t value = 0;
  // Octets 34 12 give 0x34 | 0x12 << 8 = 0x1234. Widening comes first, as the shifts reach 56.
  for (std::uint32_t i = 0; i < count; ++i) value |= std::uint64_t{octets[i]} << 8 * i;
  return value;
}

void InOctetStream::ResetAndWrite(std::span<const std::uint8_t> octets) {
  if (!resettable_) throw std::logic_error("Stream is not resettable");
  buffer_.Accomodate(octets);
  octets_ = buffer_.AsSpan();
  position_ = 0;
}

}  // namespace quellin::wire
