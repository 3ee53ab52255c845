/*
 * A thin layer of typed reads over an InBitStream. It has no position or buffer of its own, so
 * reads through BitStream() or through another reader on the same stream move this one along too.
 * Signed integers take the bits of their unsigned counterparts and reinterpret them, while the
 * reads that need more work go to the source file.
 */
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"
#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/Entity.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/wire/FloatCompression.h"
#include "quellin/wire/InBitStream.h"

namespace quellin::wire {

/// Reads what an OutProtocolBitStream wrote. Made on the spot. Lengths are measured against what is
/// left of the packet before memory is taken for them.
class InProtocolBitStream {
 public:
  // Keeps a reference, so the stream must outlive the reader.
  explicit InProtocolBitStream(InBitStream& stream) : stream_(stream) {}

  InBitStream& BitStream() { return stream_; }

  std::uint32_t ReadBits(int count) { return stream_.ReadBits(count); }
  bool ReadBool() { return stream_.ReadBits(1) == 1; }
  std::uint8_t ReadByte() { return stream_.ReadUint8(); }
  std::int8_t ReadSByte() { return static_cast<std::int8_t>(ReadByte()); }
  // The bit pattern stays: 0xFFFE becomes -2.
  std::int16_t ReadShort() { return static_cast<std::int16_t>(ReadUShort()); }
  std::uint16_t ReadUShort() { return stream_.ReadUint16(); }
  char16_t ReadChar() { return ReadUShort(); }
  std::int64_t ReadLong() { return static_cast<std::int64_t>(ReadULong()); }
  std::uint64_t ReadULong() { return stream_.ReadUint64(); }
  int ReadEnum();

  std::int32_t ReadIntegerRange(int bitCount, std::int32_t offset);
  std::uint32_t ReadUIntegerRange(int bitCount, std::uint32_t offset);

  // One bit, as with ReadBool(). MessageDeserializer learns from it whether optional fields
  // follow.
  bool ReadMask() { return ReadBool(); }
  std::uint32_t ReadMaskBits(int numBits) { return stream_.ReadBits(numBits); }

  double ReadDouble();
  float ReadFloat(const FloatMeta& meta);
  engine::Vector2 ReadVector2(const FloatMeta& meta);
  engine::Vector3 ReadVector3(const FloatMeta& meta);
  engine::Vector4 ReadVector4(const FloatMeta& meta);
  engine::Color ReadColor(const FloatMeta& meta);
  Vector3d ReadVector3d();
  engine::Quaternion ReadQuaternion(int bitsPerComponent);

  std::string ReadString();
  std::vector<std::uint8_t> ReadBytes();
  // These use the memory that the container has.
  void ReadString(std::string& text);
  // A length beyond the packet throws before the old contents are touched.
  void ReadBytes(std::vector<std::uint8_t>& bytes) { ReadOctets(bytes); }

  Entity ReadEntity();
  ClientID ReadClientID() { return ClientID(stream_.ReadUint32()); }

  std::uint8_t ReadFieldSimFrameDelta();

 private:
  // Works for containers of one-octet elements, since data() is viewed as octets and resize() is
  // given an octet count.
  template <class Container>
  void ReadOctets(Container& octets);

  InBitStream& stream_;
};

}  // namespace quellin::wire
