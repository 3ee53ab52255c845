#pragma once
#include <utility>

namespace engine {

class SceneObject;

/// Downloaded files have components only of the types that are registered while one lives. These
/// act on nothing but what the scene hands to them. What the others do counts for the program,
/// whoever asks them: they sign in, pay, record, press its buttons.
class ForSpaces {
 public:
  ForSpaces() : before_(std::exchange(isMeant_, true)) {}
  ~ForSpaces() { isMeant_ = before_; }
  ForSpaces(const ForSpaces&) = delete;
  ForSpaces& operator=(const ForSpaces&) = delete;

  static bool IsMeant() { return isMeant_; }
  /// Takes the others out of a copy that a stranger gets of something of the program.
  static void TakeOutOthers(SceneObject& copy);

 private:
  static inline bool isMeant_ = false;
  bool before_;
};

}  // namespace engine
