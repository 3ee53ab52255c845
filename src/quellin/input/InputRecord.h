#pragma once
#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>
#include <string>
#include <vector>

#include "quellin/interpolation/ValueKinds.h"

namespace quellin::input {

/// One thing that a player can do to a networked object.
struct Field {
  enum class Type { Axis2D, Button, Axis, String, Axis3D, Rotation, Integer };
  BOOST_DESCRIBE_NESTED_ENUM(Type, Axis2D, Button, Axis, String, Axis3D, Rotation, Integer)

  std::string name;
  Type type = Type::Axis2D;

  /// Its value while he does nothing.
  interpolation::UntypedValue Rest() const;
};
BOOST_DESCRIBE_STRUCT(Field, (), (name, type))

/// What he does in one frame: a value for each field, in their order. Those left out are at rest.
struct InputRecord {
  std::vector<interpolation::UntypedValue> values;

  bool operator==(const InputRecord& other) const;
  std::string ToString() const;
};

}  // namespace quellin::input
