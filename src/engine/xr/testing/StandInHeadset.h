#pragma once
#include <array>
#include <atomic>
#include <map>
#include <string>

#include "engine/media/Picture.h"
#include "engine/physics/Pose.h"

namespace engine {

/// A headset for tests, which the program finds as it finds any other: by OpenXR's loader. Places
/// are those in the tracked space.
class StandInHeadset {
 public:
  struct Hand {
    bool isTracked = true;
    Pose grip, aim;
    /// By their places below the hand: "input/trigger/value". What isn't there is at rest.
    std::map<std::string, float> buttons;
    Vector2 stick;
    float shaking = 0;  // as it was last told to
    bool isBare = false;
    std::array<Pose, 26> joints;
  };

  /// Connects it. To be called before the program looks for a headset.
  static StandInHeadset& Plug();

  Pose head{{0, 1.7f, 0}};
  bool isFound = true;  // else it doesn't know yet where it is
  Hand left, right;
  static constexpr float kEyesApart = 0.064f;

  bool wantsPictures = true;
  std::atomic<bool> hangs = false;  // it answers no more when the next picture is due
  std::string lacks;                // an extension
  float refreshRate = 72;

  /// What was last shown to the left and to the right eye, and how often.
  std::array<Picture, 2> pictures;
  int shown = 0;

  /// Somebody pulls its cable.
  void Unplug();
};

}  // namespace engine
