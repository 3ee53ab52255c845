#pragma once
#include <string>
#include <string_view>

#include "engine/text/Enumeration.h"

namespace quellin {

enum class LogLevel { Trace, Debug, Info, Warning, Error };
BOOST_DESCRIBE_ENUM(LogLevel, Trace, Debug, Info, Warning, Error)

namespace log {

/// The messages that recur. A log line names its message as "logId".
enum class Error {
#define MESSAGE(name, text) name,
#include "quellin/foundation/LogErrors.inc"
#undef MESSAGE
};

enum class Warning {
#define MESSAGE(name, text) name,
#include "quellin/foundation/LogWarnings.inc"
#undef MESSAGE
};

/// What a message says; many say nothing but their name. Throws for an id that does not exist.
std::string_view GetText(Error id);
std::string_view GetText(Warning id);

/// Its name, or its number if it does not exist.
std::string ToText(Error id);
std::string ToText(Warning id);

}  // namespace log
}  // namespace quellin
