#pragma once
#include <stdexcept>
#include <string>

namespace quellin::wire {

/// A packet ends before what should be read from it.
class EndOfStreamException : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
  EndOfStreamException(int requested, int remaining)
      : std::runtime_error("requested:" + std::to_string(requested) +
                           " remaining:" + std::to_string(remaining)) {}
};

}  // namespace quellin::wire
