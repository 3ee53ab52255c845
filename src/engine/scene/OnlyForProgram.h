#pragma once
#include <cstddef>

namespace engine {

class SceneObject;
class Type;

/// Downloaded files have no component of the types that were registered while one lived. What these
/// do counts for the program, whoever asks them: they sign in, pay, record, say where content comes
/// from.
class OnlyForProgram {
 public:
  OnlyForProgram();
  ~OnlyForProgram();
  OnlyForProgram(const OnlyForProgram&) = delete;
  OnlyForProgram& operator=(const OnlyForProgram&) = delete;

  static bool Is(const Type& type);
  /// From a copy that a stranger gets of a template of the program.
  static void TakeOut(SceneObject& copy);

 private:
  std::size_t first_;
};

}  // namespace engine
