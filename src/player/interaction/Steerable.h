#pragma once
#include <algorithm>

#include "engine/scene/Listed.h"

namespace zevrin::player::interaction {

/// Something that the player can steer in place of his avatar, which doesn't walk meanwhile.
class Steerable : public engine::Listed<Steerable> {
 public:
  virtual bool IsSteered() const = 0;

  static bool IsAnySteered() { return std::ranges::any_of(All(), &Steerable::IsSteered); }
};

}  // namespace zevrin::player::interaction
