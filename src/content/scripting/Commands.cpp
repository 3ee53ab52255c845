/*
 * Turns the text of a host's command into an on/off value and words the complaints about commands;
 * ReadSwitch logs its own warning, while NoSuchObject hands its text back for the caller to log.
 */
#include "content/scripting/Commands.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::content::scripting {

std::optional<bool> ReadSwitch(std::string_view api, std::string_view text, Quote quote) {
  const auto number = engine::ParseNumber<int>(text);
  // Text such as "abc" ends here in silence, so a caller that wants a line in the log has to write
  // one.
  if (!number) return std::nullopt;
  if (*number == 0 || *number == 1) return *number == 1;
  engine::LogWarning(
      engine::Format(R"({0}: "{1}" variable not supported! Use "0" or "1" instead!)", api,
                     quote == Quote::Text ? std::string(text) : engine::ToText(*number)));
  return std::nullopt;
}

std::string NoSuchObject(std::string_view api, std::string_view name) {
  return engine::Format("{0}: Object with name '{1}' don't exists!", api, name);
}

}  // namespace zevrin::content::scripting
