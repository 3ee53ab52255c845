#pragma once
#include <optional>
#include <string>
#include <string_view>

// Octets as texts and back. Strings of octets may hold anything.

namespace engine {

/// Keeps A-Z a-z 0-9 - . _ ~ and writes every other octet as %C3.
std::string PercentEncode(std::string_view text);
/// Leaves a % alone that no two hexadecimal digits follow.
std::string PercentDecode(std::string_view text);

std::string ToBase64(std::string_view octets);
/// White space does not matter. None for a text that is no Base64.
std::optional<std::string> FromBase64(std::string_view text);

/// Two lower-case digits for each octet.
std::string ToHex(std::string_view octets);

}  // namespace engine
