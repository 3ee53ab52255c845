/*
 * Tracks how much of one packet may still be written, by weighing the bit stream's position and
 * remaining room against the bits reserved for end markers. A writer notes where an item starts,
 * writes it, and lets KeepOrRewind() judge the result, so reservations must be in place before
 * that call.
 */
#include "quellin/wire/SerializerContext.h"

#include <limits>

namespace quellin::wire {

SerializerContext::SerializerContext(OutBitStream& stream, const Logger& logger,
                                     std::uint32_t protocolVersion)
    : bitStream(stream),
      logger(logger),
      protocolVersion(protocolVersion),
      preferredMaxBitCount(stream.Position() + stream.RemainingBitCount()) {}

void SerializerContext::StartSection(std::string_view name) {
  section = name;
  SetEntity(Entity::InvalidRelative);
}

void SerializerContext::SetEntity(const Entity& entity) {
  entityId = entity;
  componentId = NoComponent;
}

SerializerContext::ReservationScope SerializerContext::NewReservationScope(std::uint32_t count) {
  return {*this, count};
}

std::uint32_t SerializerContext::RemainingBitCount() const {
  const std::uint32_t remaining = bitStream.RemainingBitCount();
  return remaining > reservedBits_ ? remaining - reservedBits_ : 0;
}

bool SerializerContext::IsStreamFull() const {
  return bitStream.IsFull() || bitStream.RemainingBitCount() < reservedBits_;
}

bool SerializerContext::PassedPreferredMaxBitCount() const {
  return preferredMaxBitCount < bitStream.Position() + reservedBits_;
}

// The first item may pass the preferred size, but not the stream's room. With a preference of 910,
// position 900 and 20 reserved bits, 920 is too long, so a later item is taken back.
bool SerializerContext::KeepOrRewind(std::uint32_t start) {
  if (IsStreamFull() || (PassedPreferredMaxBitCount() && hasSerializedChanges)) {
    bitStream.Seek(start);
    return false;
  }
  hasSerializedChanges = true;
  return true;
}

void SerializerContext::SetBitsRemainingInEmptyPacket() {
  if (!bitsRemainingInEmptyPacket_) bitsRemainingInEmptyPacket_ = bitStream.RemainingBitCount();
}

// Signed, so that reservations larger than the room give a negative number instead of wrapping
// around.
std::int64_t SerializerContext::FreeBitsInEmptyPacket() const {
  if (!bitsRemainingInEmptyPacket_) return std::numeric_limits<std::int64_t>::max();
  return std::int64_t{*bitsRemainingInEmptyPacket_} - reservedBits_;
}

}  // namespace quellin::wire
