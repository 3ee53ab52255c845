/*
 * Checks a command line against the list of options and throws at the first misfit; it hands back
 * no values. CheckOptions() walks the arguments once: Find() gives the option for a name, the loop
 * takes the value from behind "=" or from the next argument, and CheckValue() judges it. A family
 * is only recognised: its values and repeats go unchecked.
 */
#include "engine/platform/Options.h"

#include <algorithm>
#include <optional>
#include <set>

#include "engine/text/Numbers.h"

namespace engine {
namespace {

bool IsFamily(const Option& option) {
  return option.name.ends_with('-');
}

const Option& Find(const std::string& name, const std::vector<Option>& options) {
  const auto found = std::ranges::find_if(options, [&](const Option& option) {
    return IsFamily(option) ? name.starts_with(option.name) : name == option.name;
  });
  // The first entry that fits wins, so an option listed after a family that covers its name is
  // never reached.
  if (found != options.end()) return *found;
  throw UsageError("There is no option " + name + "; --help tells those that there are.");
}

void CheckValue(const Option& option, const std::optional<std::string>& value) {
  const std::string name(option.name), takes(option.takes);
  if (takes.empty()) {
    if (value) throw UsageError(name + " takes no value.");
  } else if (!value || value->empty()) {
    throw UsageError(name + " needs " + takes + '.');
  } else if (option.isMeant && !option.isMeant(*value)) {
    throw UsageError(name + " needs " + takes + ", not \"" + *value + "\".");
  }
}

}  // namespace

std::function<bool(const std::string&)> Option::WholeNumber(int least, int most) {
  return [=](const std::string& text) {
    const auto number = ParseNumber<int>(text);
    return number && *number >= least && *number <= most;
  };
}

void CheckOptions(const std::vector<std::string>& arguments, const std::vector<Option>& options) {
  std::set<std::string> seen;
  for (auto next = arguments.begin(); next != arguments.end();) {
    const std::string& argument = *next++;
    const auto sign = argument.find('=');
    const std::string name = argument.substr(0, sign);
    const Option& option = Find(name, options);

    std::optional<std::string> value;
    if (sign != argument.npos) {
      value = argument.substr(sign + 1);
    } else if (IsFamily(option) || !option.takes.empty()) {
      // "--seconds 5" takes the 5, and -5 would do too. In "--seconds --mute" nothing is taken,
      // and CheckValue() objects. A value that begins with "--" has to come behind "=".
      if (next != arguments.end() && !next->starts_with("--")) value = *next++;
    }
    if (IsFamily(option)) continue;
    CheckValue(option, value);
    // Only a switch gets here without a value, so it may be repeated.
    if (!seen.insert(name).second && value) throw UsageError(name + " is given twice.");
  }
}

}  // namespace engine
