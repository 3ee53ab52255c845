#pragma once
#include <algorithm>
#include <vector>

#include "engine/scene/Listed.h"

namespace zevrin::player::interaction {

/// Something that the player can steer in place of his avatar, which doesn't walk meanwhile.
class Steerable : public engine::Listed<Steerable> {
 public:
  virtual bool IsSteered() const = 0;

  static bool IsAnySteered() { return std::ranges::any_of(All(), &Steerable::IsSteered); }

  /// One step back towards his avatar, as by Escape. Answers whether there was one.
  virtual bool GoBack() { return false; }
  static bool GoBackFromAny() {
    const std::vector<engine::Ref<Steerable>> all(All().begin(), All().end());
    return std::ranges::any_of(all, [](const auto& each) { return each && each->GoBack(); });
  }
};

}  // namespace zevrin::player::interaction
