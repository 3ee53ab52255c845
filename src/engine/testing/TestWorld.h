#pragma once
#include <string>

#include "engine/core/CaughtLines.h"
#include "engine/platform/TestPlatform.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// A world for a test: an empty scene, a clock that only the test moves, the console's lines, and
/// folders and pages of its own.
class TestWorld {
 public:
  TestWorld();
  ~TestWorld();

  /// Lives some frames of a 60th of a second, or of another length.
  void Frames(int count = 1, double seconds = 1.0 / 60);
  /// Lives frames of a 60th until that much time has passed.
  void Seconds(double seconds);
  /// Lives up to that many seconds, until the condition holds. Answers whether it did.
  template <class Condition>
  bool Until(Condition condition, double atMost = 10) {
    for (double passed = 0; !condition(); passed += 1.0 / 60) {
      if (passed > atMost) return false;
      Frames();
    }
    return true;
  }

  /// An active object with a component.
  template <class T>
  T& Add(std::string name = "Object") {
    return SceneObject::Make(std::move(name)).Add<T>();
  }

  const CaughtLines lines;
  const TestPlatform platform;
};

}  // namespace engine
