#pragma once
#include <optional>
#include <string_view>

#include "quellin/interpolation/ValueKinds.h"

namespace quellin::bindings {

/// A number of a value, for those who draw its course: "" of a number itself, "length" of texts and
/// bytes, "X", "Y", "Z" and "magnitude" of vectors, "R", "G", "B" and "A" of colours, "quaternion
/// X", "euler X" and "angle from identity" of rotations. None when it has no such number.
std::optional<float> GetNumber(const interpolation::UntypedValue& value, std::string_view name);

}  // namespace quellin::bindings
