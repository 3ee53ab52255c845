#pragma once
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The program was started in a way that can't be meant. Says why, in a sentence.
struct UsageError : std::runtime_error {
  using std::runtime_error::runtime_error;
  static constexpr int kExitStatus = 2;
};

/// Something that a program understands on its command line.
struct Option {
  /// "--seconds". One that ends with "-" stands for all that begin so, with a value or without.
  std::string_view name;
  std::string_view takes = {};                           // "a number of seconds"; none for a switch
  std::function<bool(const std::string&)> isMeant = {};  // none: any text

  /// For `isMeant`.
  static std::function<bool(const std::string&)> WholeNumber(int least, int most);
};

/// Throws UsageError at the first argument that doesn't fit. The program's path is none of them.
void CheckOptions(const std::vector<std::string>& arguments, const std::vector<Option>& options);

}  // namespace engine
