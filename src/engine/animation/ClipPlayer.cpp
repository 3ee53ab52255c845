#include "engine/animation/ClipPlayer.h"

#include "engine/loop/Clock.h"

namespace engine {

void ClipPlayer::WhenEnabled() {
  if (playOnEnable) Play();
}

void ClipPlayer::Play() {
  if (!clip) return;
  if (!clip->loop && time_ >= clip->Seconds()) time_ = 0;
  playing_ = true;
}

void ClipPlayer::Stop() {
  playing_ = false;
  time_ = 0;
}

void ClipPlayer::EachFrame() {
  if (!playing_ || !clip) return;
  if (bound_ != clip.Id()) {
    skeleton_.Bind(GetTransform());
    skeleton_.Prepare(*clip);
    bound_ = clip.Id();
  }
  const float before = time_;
  time_ += static_cast<float>(Clock::Delta()) * speed;
  const float length = clip->Seconds();
  playing_ = clip->loop || time_ < length;

  skeleton_.BeginPose();
  skeleton_.Add(*clip, clip->SecondAt(time_ / length), 1);
  skeleton_.EndLayer();
  skeleton_.ApplyPose();
  clip->SendEvents(Owner(), before / length, time_ / length);
}

}  // namespace engine
