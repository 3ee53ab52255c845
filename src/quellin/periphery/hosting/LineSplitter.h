#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quellin::periphery::hosting {

/// Makes lines of output that comes in pieces. A line ends with a line feed, a carriage return or
/// both; a piece may end anywhere, also within those two or within a character.
class LineSplitter {
 public:
  /// The lines that are complete now, as valid UTF-8. The next call uses the list again.
  const std::vector<std::string>& Append(std::string_view piece);
  /// Takes what there is of an unfinished line.
  std::string Flush();

 private:
  std::string unfinished_;
  std::vector<std::string> lines_;
  bool lastCarriageReturn_ = false;
};

}  // namespace quellin::periphery::hosting
