#pragma once
#include "engine/text/Enumeration.h"
#include "quellin/interpolation/ValueKinds.h"

namespace quellin::bindings {

/// What a replicated value is to the schema. Tools know these by number.
enum class SchemaType {
  Unknown,
  Int,
  Int64,
  Bool,
  Float,
  String,
  Vector2,
  Vector3,
  Quaternion,
  Entity,
  Bytes,
  Color,
  UInt,
  UInt64,
  Float64,
  Int8,
  UInt8,
  Int16,
  UInt16,
  Char,
  Enum,
  ClientID,
};
BOOST_DESCRIBE_ENUM(SchemaType, Unknown, Int, Int64, Bool, Float, String, Vector2, Vector3,
                    Quaternion, Entity, Bytes, Color, UInt, UInt64, Float64, Int8, UInt8, Int16,
                    UInt16, Char, Enum, ClientID)

/// The type of a value. Those of enumerations travel as Int.
inline SchemaType GetSchemaType(const interpolation::UntypedValue& value) {
  using enum SchemaType;
  static constexpr SchemaType kTypes[] = {
      Bool,  Char,    Int8,    UInt8,   Int16,      UInt16, Int,    UInt,  Int64,  UInt64,
      Float, Float64, Vector2, Vector3, Quaternion, Color,  String, Bytes, Entity, ClientID};
  static_assert(std::size(kTypes) == std::variant_size_v<interpolation::UntypedValue>);
  return kTypes[value.index()];
}

}  // namespace quellin::bindings
