#pragma once
#include "engine/scene/Component.h"

namespace engine {

/// Who is to be called in each frame, and when.
class ComponentSteps {
 public:
  static void Enter(Component& component);
  static void Leave(Component& component);

  static void RunStarts();
  static void Run(unsigned step);  // a Component::Step
  static void RunCalls();          // delayed calls that are due

  /// Its type's order number: lower ones come first.
  static int OrderOf(const Component& component);

  /// The component doesn't override this step: it is called no more.
  static void Skip(Component& component, unsigned step);

 private:
  template <class Call>
  static void CallAll(unsigned step, const char* name, Call call);
  static void Join(Component& component);
  static void Drop(Component& component, unsigned step);
  static void Tidy(unsigned step);
};

}  // namespace engine
