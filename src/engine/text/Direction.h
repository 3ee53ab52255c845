#pragma once
#include <string>
#include <string_view>

namespace engine {

/// A text for a place within another, whose words and signs keep their order whichever way this one
/// is read.
std::string WithOwnDirection(std::string_view text);

}  // namespace engine
