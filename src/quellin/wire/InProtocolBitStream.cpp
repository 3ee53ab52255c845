/*
 * Rebuilds protocol values from the bits of an InBitStream, some with widths that
 * OutProtocolBitStream names, so that reader and writer agree. The caller must ask for the fields
 * in the order of writing, with the same bit counts and the same FloatMeta. Vectors of floats and
 * colours are built from ReadFloat, and texts and byte lists share ReadOctets.
 */
#include "quellin/wire/InProtocolBitStream.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

#include "engine/text/Texts.h"
#include "quellin/wire/EndOfStreamException.h"
#include "quellin/wire/OutProtocolBitStream.h"

namespace quellin::wire {

int InProtocolBitStream::ReadEnum() {
  return static_cast<int>(stream_.ReadBits(OutProtocolBitStream::EnumLengthBits));
}

std::int32_t InProtocolBitStream::ReadIntegerRange(int bitCount, std::int32_t offset) {
  // The sum is made unsigned, where wrapping is defined: offset -10 is 0xFFFFFFF6, and a 3 from
  // the stream makes it 0xFFFFFFF9, which is -7.
  return static_cast<std::int32_t>(ReadUIntegerRange(bitCount, static_cast<std::uint32_t>(offset)));
}

std::uint32_t InProtocolBitStream::ReadUIntegerRange(int bitCount, std::uint32_t offset) {
  return stream_.ReadBits(bitCount) + offset;
}

double InProtocolBitStream::ReadDouble() {
  return std::bit_cast<double>(stream_.ReadUint64());
}

float InProtocolBitStream::ReadFloat(const FloatMeta& meta) {
  switch (meta.compression) {
    case FloatCompression::None:
      return std::bit_cast<float>(stream_.ReadUint32());
    case FloatCompression::Truncated:
      // The bits read go back to the top of the float and the rest becomes zero: with 16 bits,
      // 0x3F80 turns into 0x3F800000, which is 1.0f. A bitCount of 0 would shift by 32, which is
      // undefined.
      return std::bit_cast<float>(stream_.ReadBits(meta.bitCount) << (32 - meta.bitCount));
    case FloatCompression::FixedPoint: {
      const FixedPoint steps(meta.minimum, meta.maximum, meta.precision);
      return static_cast<float>(steps.Value(stream_.ReadBits(steps.BitCount())));
    }
  }
  throw std::out_of_range("Unsupported compression type");
}

// Braces read from left to right.
engine::Vector2 InProtocolBitStream::ReadVector2(const FloatMeta& meta) {
  return {ReadFloat(meta), ReadFloat(meta)};
}

engine::Vector3 InProtocolBitStream::ReadVector3(const FloatMeta& meta) {
  return {ReadFloat(meta), ReadFloat(meta), ReadFloat(meta)};
}

engine::Vector4 InProtocolBitStream::ReadVector4(const FloatMeta& meta) {
  return {ReadFloat(meta), ReadFloat(meta), ReadFloat(meta), ReadFloat(meta)};
}

engine::Color InProtocolBitStream::ReadColor(const FloatMeta& meta) {
  return {ReadFloat(meta), ReadFloat(meta), ReadFloat(meta), ReadFloat(meta)};
}

Vector3d InProtocolBitStream::ReadVector3d() {
  return {ReadDouble(), ReadDouble(), ReadDouble()};
}

engine::Quaternion InProtocolBitStream::ReadQuaternion(int bitsPerComponent) {
  const auto cursor = [&] {
    const int unused = 32 - bitsPerComponent;  // the highest bit of the cursor is its sign
    // Shifting up and back copies the sign bit down: with 10 bits, 0x3FF becomes 0xFFC00000 and
    // then -1.
    return static_cast<std::int32_t>(stream_.ReadBits(bitsPerComponent) << unused) >> unused;
  };
  return UncompressQuaternion({cursor(), cursor(), cursor(), ReadBool()}, bitsPerComponent);
}

template <class Container>
void InProtocolBitStream::ReadOctets(Container& octets) {
  const auto count = ReadVarInt(stream_, OutProtocolBitStream::BytesLenVarIntDefinition);
  // In 64 bits, because a count of 0x20000000 times 8 would be 0 in 32.
  const std::uint64_t bits = 8 * std::uint64_t{count};
  const int remaining = stream_.RemainingBits();
  if (bits > static_cast<std::uint64_t>(remaining)) throw EndOfStreamException(bits, remaining);
  octets.resize(count);
  stream_.ReadBytesUnaligned({reinterpret_cast<std::uint8_t*>(octets.data()), count},
                             static_cast<int>(bits));
}

// ReadBytes() in the header calls this template from other files, which can't see its body.
template void InProtocolBitStream::ReadOctets(std::vector<std::uint8_t>&);

void InProtocolBitStream::ReadString(std::string& text) {
  ReadOctets(text);
  const bool isAscii = std::ranges::all_of(text, [](unsigned char c) { return c < 0x80; });
  // Plain ASCII is valid UTF-8 already and skips the conversion, which replaces the text.
  if (!isAscii) text = engine::ToValidUtf8(text);
}

std::string InProtocolBitStream::ReadString() {
  std::string text;
  ReadString(text);
  return text;
}

std::vector<std::uint8_t> InProtocolBitStream::ReadBytes() {
  std::vector<std::uint8_t> bytes;
  ReadBytes(bytes);
  return bytes;
}

Entity InProtocolBitStream::ReadEntity() {
  const std::uint32_t index = stream_.ReadBits(Entity::NumIndexBits);
  return {index, static_cast<std::uint8_t>(stream_.ReadBits(Entity::NumVersionBits)),
          Entity::Relative};
}

std::uint8_t InProtocolBitStream::ReadFieldSimFrameDelta() {
  return static_cast<std::uint8_t>(
      ReadVarInt(stream_, OutProtocolBitStream::SimFrameDeltaVarIntDefinition));
}

}  // namespace quellin::wire
