#pragma once
#include "engine/animation/Spline.h"

namespace engine {

/// Takes its object along a path at an even speed, again and again or once.
class SplineAnimate : public Component {
 public:
  Ref<SplineContainer> container;
  float speed = 1;        // metres a second
  float startOffset = 0;  // a share of the path; from its end it goes on at the beginning
  bool loop = true;
  bool playOnEnable = true;  // enabling puts it back to its start in any case

  void Play() { isPlaying_ = true; }
  void Pause() { isPlaying_ = false; }

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  bool isPlaying_ = false;
  float travelled_ = 0;  // a share of the path
};
BOOST_DESCRIBE_STRUCT(SplineAnimate, (),
                      (container, speed, startOffset, loop, playOnEnable, Play, Pause))

}  // namespace engine
