#pragma once
#include <string_view>

namespace quellin {

enum class LogLevel { Trace, Debug, Info, Warning, Error };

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

/// Empty for an id that does not exist.
std::string_view NameOf(Error id);
std::string_view NameOf(Warning id);

}  // namespace log
}  // namespace quellin
