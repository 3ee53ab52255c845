#include "quellin/periphery/hosting/LineSplitter.h"

#include <utility>

#include "engine/text/Texts.h"

namespace quellin::periphery::hosting {

const std::vector<std::string>& LineSplitter::Append(std::string_view piece) {
  lines_.clear();
  for (const char c : piece) {
    if (c != '\r' && c != '\n') {
      unfinished_ += c;
    } else if (c == '\r' || !lastCarriageReturn_) {
      lines_.push_back(Flush());
    }
    lastCarriageReturn_ = c == '\r';
  }
  return lines_;
}

std::string LineSplitter::Flush() {
  lastCarriageReturn_ = false;
  return engine::ToValidUtf8(std::exchange(unfinished_, {}));
}

}  // namespace quellin::periphery::hosting
