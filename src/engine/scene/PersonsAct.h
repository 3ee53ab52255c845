#pragma once
#include <cstdint>
#include <utility>

#include "engine/platform/Pages.h"
#include "engine/scene/Component.h"
#include "engine/scene/Foreign.h"

namespace engine {

/// While one lives, a click or a key of the person is being handled.
class PersonsAct {
 public:
  enum class Kind : std::uint8_t { None, Hold, Key, Click };

  explicit PersonsAct(Kind kind = Kind::Click) : before_(std::exchange(kind_, kind)) {
    if (kind != Kind::Hold) AllowPage();  // else one in each frame
  }
  ~PersonsAct() { kind_ = before_; }
  PersonsAct(const PersonsAct&) = delete;
  PersonsAct& operator=(const PersonsAct&) = delete;

  static bool IsHandled() { return kind_ > Kind::Hold; }
  /// Or he holds something, such as a slider that he drags.
  static bool IsChoice() { return kind_ != Kind::None; }
  /// Not just a key, which he may press to walk.
  static bool IsClick() { return kind_ == Kind::Click; }
  /// What others have copied is none of a downloaded space's business, unless the person asks it
  /// to.
  static bool AllowsClipboard(const Component& asking) {
    return IsHandled() || !Foreign::Is(asking);
  }

 private:
  static inline Kind kind_ = Kind::None;
  Kind before_;
};

}  // namespace engine
