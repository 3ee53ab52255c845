#pragma once
#include <optional>
#include <string>
#include <string_view>

// How the texts are read with which a host steers a scene.

namespace zevrin::content::scripting {

/// What "Lamp,1" says.
struct APIRequest {
  std::string Id;
  std::string Values;
};

/// How a warning repeats a value: " +2" as it came, or as 2.
enum class Quote { Text, Number };

/// "0" is off and "1" is on. None for all else; for another whole number with a warning in the name
/// of `api`.
std::optional<bool> ReadSwitch(std::string_view api, std::string_view text, Quote quote);

/// The line that says that `api` knows nothing of that name.
std::string NoSuchObject(std::string_view api, std::string_view name);

}  // namespace zevrin::content::scripting
