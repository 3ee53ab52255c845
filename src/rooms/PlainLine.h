#pragma once
#include <string>
#include <string_view>

namespace zevrin::rooms {

/// What somebody else has written, as a single line that can't pretend to be anything else: blanks
/// in place of line breaks and of all that would turn the direction of what follows. Longer than so
/// many UTF-16 units it is cut.
std::string PlainLine(std::string_view text, std::size_t mostUnits = -1);

}  // namespace zevrin::rooms
