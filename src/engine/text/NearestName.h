#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The name that somebody meant who wrote another: it differs in case or a few letters, or goes on
/// after what was written. Empty when none is like it, and for a file's later mistakes.
std::string NearestName(std::string_view written, const std::vector<std::string>& names);
/// Another file begins.
void GuessAnew();

/// " (did you mean Bell?)", or else all names if they are few: " (there are Lamp, Drum)".
std::string DidYouMean(std::string_view written, const std::vector<std::string>& names);

}  // namespace engine
