#pragma once
#include <optional>

#include "player/SittingBehaviour.h"

namespace zevrin::app {

/// How high somebody with a headset sees.
///
/// | in the world | in his room       | he sees from        |
/// |--------------|-------------------|---------------------|
/// | stands       | stands            | his own height      |
/// | stands       | sits, or is small | his avatar's height |
/// | sits         | either            | his avatar's height |
///
/// That is chosen when he comes, when he sits down or gets up in the world, when he puts on another
/// model, and once he has been clearly higher or lower in his room for a while. The picture then
/// changes at once. In between, it moves as his head does and not otherwise, whatever his avatar
/// does.
class EyeHeight {
 public:
  /// By how many metres he is lifted, whose eyes are that far above the floor of his room. To be
  /// asked in each frame. Without a mode he stands in the world. His avatar is `size`
  /// times as tall as the built-in ones.
  float Lift(float eyes, std::optional<player::SittingMode> sits, float size, float seconds);

 private:
  struct Choice {
    float eyes;
    std::optional<player::SittingMode> sits;
    float size;
    float lift;
  };

  bool HasChanged(float eyes, float seconds);

  std::optional<Choice> choice_;
  float otherFor_ = 0;   // seconds that he has been higher or lower
  float chosenFor_ = 0;  // since the choice
};

}  // namespace zevrin::app
