#pragma once
#include <optional>
#include <string_view>

#include "engine/math/Color.h"

namespace engine {

/// Tells which colour a document means by a text that begins with "@"; none if there is none.
using ColorFinder = std::optional<Color> (*)(std::string_view reference);
void SetColorFinder(ColorFinder finder);

}  // namespace engine
