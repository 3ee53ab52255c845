/*
 * Puts typed values as runs of bits on an OutBitStream that the caller lends and must keep alive.
 * There is no buffer or position of its own, so bits written straight to that stream fall in
 * between in call order. Vectors and colours go component by component through WriteFloat, where
 * the FloatMeta picks the form, and strings go through WriteBytes. A reader has to ask for the
 * same fields in the same order, with the same bit counts and metas.
 */
#include "quellin/wire/OutProtocolBitStream.h"

#include <bit>
#include <stdexcept>

#include "quellin/foundation/Text.h"

namespace quellin::wire {

void OutProtocolBitStream::WriteEnum(int value) {
  constexpr int kMax = (1 << EnumLengthBits) - 1;
  // Six bits end at 63, so 63 passes and 64 throws before anything is written.
  if (value > kMax) {
    throw std::runtime_error(TextOf("Enum too large. Max enum value: ", kMax, " bytes."));
  }
  stream_.WriteBits(static_cast<std::uint32_t>(value), EnumLengthBits);
}

void OutProtocolBitStream::WriteIntegerRange(std::int32_t value, int bitCount,
                                             std::int32_t offset) {
  // The casts lose nothing, since the subtraction wraps modulo 2^32: value -5 with offset -10
  // becomes 5, as with signed numbers.
  WriteUIntegerRange(static_cast<std::uint32_t>(value), bitCount,
                     static_cast<std::uint32_t>(offset));
}

void OutProtocolBitStream::WriteUIntegerRange(std::uint32_t value, int bitCount,
                                              std::uint32_t offset) {
  stream_.WriteBits(value - offset, bitCount);
}

bool OutProtocolBitStream::WriteMask(bool mask) {
  WriteBool(mask);
  return mask;
}

void OutProtocolBitStream::WriteDouble(double value) {
  stream_.WriteUint64(std::bit_cast<std::uint64_t>(value));
}

void OutProtocolBitStream::WriteFloat(float value, const FloatMeta& meta) {
  switch (meta.compression) {
    case FloatCompression::None:
      return stream_.WriteUint32(std::bit_cast<std::uint32_t>(value));
    case FloatCompression::Truncated:
      return stream_.WriteBits(TruncateFloat(value, meta.bitCount), meta.bitCount);
    case FloatCompression::FixedPoint: {
      const FixedPoint steps(meta.minimum, meta.maximum, meta.precision);
      return stream_.WriteBits(steps.Cursor(value), steps.BitCount());
    }
  }
  throw std::out_of_range("Unsupported compression type");
}

void OutProtocolBitStream::WriteVector2(const engine::Vector2& v, const FloatMeta& meta) {
  for (const float component : {v.x, v.y}) WriteFloat(component, meta);
}

void OutProtocolBitStream::WriteVector3(const engine::Vector3& v, const FloatMeta& meta) {
  for (const float component : {v.x, v.y, v.z}) WriteFloat(component, meta);
}

void OutProtocolBitStream::WriteVector4(const engine::Vector4& v, const FloatMeta& meta) {
  for (const float component : {v.x, v.y, v.z, v.w}) WriteFloat(component, meta);
}

void OutProtocolBitStream::WriteColor(const engine::Color& color, const FloatMeta& meta) {
  WriteVector4({color.r, color.g, color.b, color.a}, meta);
}

void OutProtocolBitStream::WriteVector3d(const Vector3d& v) {
  for (const double component : {v.x, v.y, v.z}) WriteDouble(component);
}

void OutProtocolBitStream::WriteQuaternion(const engine::Quaternion& q, int bitsPerComponent) {
  const auto cursors = CalculateCursorsForQuaternionCompression(q, bitsPerComponent);
  // Cuts a negative cursor to its low bits: with 8 bits, -3 becomes 0xFD. bitsPerComponent must
  // lie between 1 and 32, or the shift is undefined.
  const std::uint32_t mask = ~0u >> (32 - bitsPerComponent);
  for (const std::int32_t cursor : {cursors.x, cursors.y, cursors.z}) {
    stream_.WriteBits(static_cast<std::uint32_t>(cursor) & mask, bitsPerComponent);
  }
  // Of w the sign alone is written: in a unit quaternion the other three components give its size.
  WriteBool(cursors.wIsNegative);
}

void OutProtocolBitStream::WriteString(std::string_view text) {
  WriteBytes({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

void OutProtocolBitStream::WriteBytes(std::span<const std::uint8_t> data) {
  // The length counts bytes, not characters or bits, and goes first, so that a reader knows where
  // the data ends.
  WriteVarInt(stream_, static_cast<std::uint32_t>(data.size()), BytesLenVarIntDefinition);
  stream_.WriteBytesUnaligned(data, static_cast<int>(data.size() * 8));
}

void OutProtocolBitStream::WriteEntity(const Entity& entity) {
  // Checked first, so that an absolute id throws before any of its bits are out.
  entity.AssertRelative();
  stream_.WriteBits(entity.index, Entity::NumIndexBits);
  stream_.WriteBits(entity.version, Entity::NumVersionBits);
}

void OutProtocolBitStream::WriteFieldSimFrameDelta(std::uint8_t delta) {
  WriteVarInt(stream_, delta, SimFrameDeltaVarIntDefinition);
}

}  // namespace quellin::wire
