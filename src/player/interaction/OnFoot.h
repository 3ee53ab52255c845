#pragma once
#include <algorithm>

#include "engine/scene/Listed.h"

namespace zevrin::player::interaction {

/// Something for which every step of the player counts. While it does, he can't teleport.
class OnFoot : public engine::Listed<OnFoot> {
 public:
  virtual bool MustWalk() const = 0;

  static bool MustAnyWalk() { return std::ranges::any_of(All(), &OnFoot::MustWalk); }
};

}  // namespace zevrin::player::interaction
