#pragma once
#include <string>
#include <string_view>

namespace zevrin::rooms {

/// What somebody else has written, as a single line that can't pretend to be anything else: a blank
/// in place of line breaks, of all that would turn the direction of what follows, and of many
/// blanks, by which a line could go on where the next one begins. Longer than so many UTF-16 units
/// it is cut; empty if nothing of it would be seen. All that others write comes through here before
/// it is shown.
std::string PlainLine(std::string_view text, std::size_t mostUnits = -1);

}  // namespace zevrin::rooms
