#pragma once
#include <string>
#include <string_view>

namespace engine {

/// A text that can't steer the terminal, whoever wrote it: control characters become blanks, but
/// for tabs and line feeds.
std::string Printable(std::string_view text);

}  // namespace engine
