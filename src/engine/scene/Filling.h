#pragma once
#include <string_view>

namespace engine {

class Object;
class Type;

/// While one lives, a property of an object is set. What a setter does at once in the run is no
/// business of a component that hasn't begun: the others may lack their fields, and so may it. So
/// it isn't active yet, and no wired listener is called.
class Filling {
 public:
  explicit Filling(const Object& object);
  ~Filling() { isUnderWay_ = before_; }
  Filling(const Filling&) = delete;
  Filling& operator=(const Filling&) = delete;

  static bool IsUnderWay() { return isUnderWay_; }

 private:
  static inline bool isUnderWay_ = false;
  bool before_;
};

/// Whoever sets several members begins with the lowest, as a setter may need what the others say:
/// fields, then properties as they are registered, "enabled" last.
int TurnOf(const Type& type, std::string_view member);

}  // namespace engine
