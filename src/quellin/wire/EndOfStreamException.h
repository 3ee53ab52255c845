#pragma once
#include <stdexcept>

#include "quellin/foundation/Text.h"

namespace quellin::wire {

/// A packet ends before what should be read from it.
class EndOfStreamException : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
  EndOfStreamException(std::int64_t requested, std::int64_t remaining)
      : std::runtime_error(TextOf("requested:", requested, " remaining:", remaining)) {}
};

}  // namespace quellin::wire
