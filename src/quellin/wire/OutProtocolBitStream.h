#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"
#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/Entity.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/wire/FloatCompression.h"
#include "quellin/wire/OutBitStream.h"
#include "quellin/wire/VarInt.h"

namespace quellin::wire {

/// Writes the fields of components, commands and inputs, each kind in its own form. A value that
/// does not fit its form throws; a full packet does not, see OutBitStream. Made on the spot.
class OutProtocolBitStream {
 public:
  static constexpr VarIntDefinition StringLenVarIntDefinition{6, 3, 4, 3, 4, 12};
  static constexpr VarIntDefinition BytesLenVarIntDefinition = StringLenVarIntDefinition;
  static constexpr VarIntDefinition SimFrameDeltaVarIntDefinition{0, 2, 2, 4};
  static constexpr int EnumLengthBits = 6;

  explicit OutProtocolBitStream(OutBitStream& stream) : stream_(stream) {}

  OutBitStream& BitStream() { return stream_; }

  void WriteBits(std::uint32_t value, int count) { stream_.WriteBits(value, count); }
  void WriteBool(bool value) { stream_.WriteBits(value, 1); }
  void WriteByte(std::uint8_t value) { stream_.WriteUint8(value); }
  void WriteSByte(std::int8_t value) { WriteByte(static_cast<std::uint8_t>(value)); }
  void WriteShort(std::int16_t value) { WriteUShort(static_cast<std::uint16_t>(value)); }
  void WriteUShort(std::uint16_t value) { stream_.WriteUint16(value); }
  void WriteChar(char16_t value) { WriteUShort(value); }
  void WriteLong(std::int64_t value) { WriteULong(static_cast<std::uint64_t>(value)); }
  void WriteULong(std::uint64_t value) { stream_.WriteUint64(value); }
  void WriteEnum(int value);

  /// What the value lies above the offset.
  void WriteIntegerRange(std::int32_t value, int bitCount, std::int32_t offset);
  void WriteUIntegerRange(std::uint32_t value, int bitCount, std::uint32_t offset);

  /// Whether a field follows; gives the answer back to branch on.
  bool WriteMask(bool mask);
  void WriteMaskBits(std::uint32_t mask, int numBits) { stream_.WriteBits(mask, numBits); }

  void WriteDouble(double value);
  void WriteFloat(float value, const FloatMeta& meta);
  void WriteVector2(const engine::Vector2& v, const FloatMeta& meta);
  void WriteVector3(const engine::Vector3& v, const FloatMeta& meta);
  void WriteVector4(const engine::Vector4& v, const FloatMeta& meta);
  void WriteColor(const engine::Color& color, const FloatMeta& meta);
  void WriteVector3d(const Vector3d& v);
  void WriteQuaternion(const engine::Quaternion& q, int bitsPerComponent);

  void WriteString(std::string_view text);
  void WriteBytes(std::span<const std::uint8_t> data);

  /// Relative ids alone go over a connection; an absolute one throws.
  void WriteEntity(const Entity& entity);
  void WriteClientID(ClientID client) { stream_.WriteUint32(client.id); }

  /// How many frames a field is newer than its entity.
  void WriteFieldSimFrameDelta(std::uint8_t delta);

 private:
  OutBitStream& stream_;
};

}  // namespace quellin::wire
