#pragma once
#include <utility>

#include "engine/platform/Pages.h"
#include "engine/scene/Foreign.h"

namespace engine {

/// While one lives, a click or a key of the person is being handled.
class PersonsAct {
 public:
  PersonsAct() : before_(std::exchange(isHandled_, true)) { AllowPage(); }
  ~PersonsAct() { isHandled_ = before_; }
  PersonsAct(const PersonsAct&) = delete;
  PersonsAct& operator=(const PersonsAct&) = delete;

  static bool IsHandled() { return isHandled_; }
  /// What others have copied is none of a downloaded space's business, unless the person asks it
  /// to.
  static bool AllowsClipboard(const Component& asking) {
    return isHandled_ || !Foreign::Is(asking);
  }

 private:
  static inline bool isHandled_ = false;
  bool before_;
};

}  // namespace engine
