/*
 * Lets the wiring of a scene drive films and sounds, and passes a film's loops and errors on as
 * events that can be wired.
 */
#include "content/scripting/MediaVerbs.h"

namespace zevrin::content::scripting {

void VideoPlayerUrlByEnvironment::WhenStarted() {
  SetUrl();
  videoPlayer->Play();
}

void VideoPlayerRunner::WhenCreated() {
  videoPlayer->OnLoopPoint.Add(this, &VideoPlayerRunner::TellLoop);
  videoPlayer->OnError.Add(this, &VideoPlayerRunner::TellError);
}

void VideoPlayerRunner::Play() {
  videoPlayer->aspect = aspectRatio;
  videoPlayer->Play();
  onPlay.Raise();
}

void VideoPlayerRunner::Stop() {
  videoPlayer->Stop();
  onStop.Raise();
}

void VideoPlayerRunner::SwitchMode(bool playing) {
  // Set before the call, so that a listener of onPlay or onStop already reads the new state. Play
  // and Stop called directly leave it as it was.
  isPlaying_ = playing;
  playing ? Play() : Stop();
}

void AudioSourceHelper::PlayWithCheck() {
  if (!source->IsPlaying()) source->Play();
}

}  // namespace zevrin::content::scripting
