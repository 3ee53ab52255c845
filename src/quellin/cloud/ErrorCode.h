#pragma once
#include <string>
#include <string_view>

namespace quellin::cloud {

/// Why the cloud refused something.
enum class ErrorCode {
#define CODE(name, number, wireName, text) name = number,
#include "quellin/cloud/ErrorCodes.inc"
#undef CODE
};

/// Reads "ERR_TOO_MANY_REQUESTS", or a number. Unknown for anything else.
ErrorCode ParseErrorCode(std::string_view text);

/// Its name, or its number if it has none.
std::string ToText(ErrorCode code);

/// What it says to people; empty for many.
std::string MessageOf(ErrorCode code);

}  // namespace quellin::cloud
