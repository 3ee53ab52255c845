#pragma once
#include <optional>
#include <string>

#include "quellin/foundation/LogMessages.h"

namespace quellin {

/// A level by its name in any letter case, or by its number; none for another text.
std::optional<LogLevel> ParseLogLevel(const std::string& text);

}  // namespace quellin
