#pragma once
#include "engine/animation/Skeleton.h"
#include "engine/scene/Component.h"

namespace engine {

/// Plays one clip on what lies below its object, where no controller is needed.
class ClipPlayer : public Component {
 public:
  Ref<AnimationClip> clip;
  bool playOnEnable = false;
  float speed = 1;

  /// Goes on from where it is; from the start when it has come to the end.
  void Play();
  void Pause() { playing_ = false; }
  void Stop();
  bool IsPlaying() const { return playing_; }

  float Time() const { return time_; }  // in seconds
  void SetTime(float seconds) { time_ = seconds; }

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  Skeleton skeleton_;
  ObjectId bound_;  // the clip that the skeleton knows
  bool playing_ = false;
  float time_ = 0;
};
BOOST_DESCRIBE_STRUCT(ClipPlayer, (), (clip, playOnEnable, speed, Play, Pause, Stop))

}  // namespace engine
