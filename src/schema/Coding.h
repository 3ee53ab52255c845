#pragma once
#include <cstdint>
#include <string>

#include "quellin/interpolation/ValueKinds.h"

namespace quellin::wire {
class InProtocolBitStream;
class OutProtocolBitStream;
}  // namespace quellin::wire

namespace zevrin::schema {

using Value = quellin::interpolation::UntypedValue;

/// How a value stands in a packet.
struct Coding {
  enum class Kind : std::uint8_t {
    Bool,
    Int,
    UInt,
    Float,
    Vector3,
    Quaternion,
    Text,
    Bytes,
    Entity,
  };

  Kind kind;
  int bits = 32;  // of a number, or of each that the value consists of
  // Whole numbers are held within these, and written as what they lie above the minimum.
  std::int64_t min = 0;
  std::int64_t max = 0;

  Value Initial() const;
  /// Throws std::bad_variant_access for a value of another kind.
  void Write(const Value& value, quellin::wire::OutProtocolBitStream& out) const;
  Value Read(quellin::wire::InProtocolBitStream& in) const;
};

/// A value for people to read. Octets read as the text that they are, if they are one.
std::string TextOfValue(const Value& value);

}  // namespace zevrin::schema
