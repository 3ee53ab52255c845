#pragma once
#include <utility>

namespace engine {

class SceneObject;

/// Downloaded files have no component of the types that are registered while one lives. What these
/// do counts for the program, whoever asks them: they sign in, pay, record, say where content comes
/// from.
class OnlyForProgram {
 public:
  OnlyForProgram() : before_(std::exchange(isMeant_, true)) {}
  ~OnlyForProgram() { isMeant_ = before_; }
  OnlyForProgram(const OnlyForProgram&) = delete;
  OnlyForProgram& operator=(const OnlyForProgram&) = delete;

  static bool IsMeant() { return isMeant_; }
  /// Takes them out of a copy that a stranger gets of something of the program.
  static void TakeOut(SceneObject& copy);

 private:
  static inline bool isMeant_ = false;
  bool before_;
};

}  // namespace engine
