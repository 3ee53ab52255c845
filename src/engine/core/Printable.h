#pragma once
#include <string>
#include <string_view>

namespace engine {

/// A text that can't steer the terminal, whoever wrote it: control characters become blanks, but
/// for tabs and line feeds, behind which the text is indented so that it can't pose as a new line.
std::string Printable(std::string_view text);

}  // namespace engine
