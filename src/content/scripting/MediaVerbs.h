#pragma once
#include <string>

#include "engine/media/AudioSource.h"
#include "engine/media/VideoPlayer.h"

// Small things that a scene's wiring does with films and sounds.

namespace zevrin::content::scripting {

/// Plays a film that comes with the program, from the start of the scene.
class VideoPlayerUrlByEnvironment : public engine::Component {
 public:
  engine::Ref<engine::VideoPlayer> videoPlayer;
  std::string fileUrl = "/?path=velquin_video.MP4";  // behind "streaming" among the assets

  void SetUrl() { videoPlayer->SetUrl("streaming" + fileUrl); }

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(VideoPlayerUrlByEnvironment, (), (videoPlayer, fileUrl, SetUrl))

/// Starts and stops a film, and tells how it goes.
class VideoPlayerRunner : public engine::Component {
 public:
  engine::Ref<engine::VideoPlayer> videoPlayer;
  engine::VideoAspect aspectRatio = engine::VideoAspect::None;
  engine::Event<> onPlay;
  engine::Event<> onStop;
  engine::Event<> onLoop;
  engine::Event<std::string> onError;

  void Play();
  void Stop();
  /// One of the two; isPlaying() tells which was asked for in this way.
  void SwitchMode(bool playing);
  bool isPlaying() const { return isPlaying_; }

 protected:
  void WhenCreated() override;

 private:
  void TellLoop() { onLoop.Raise(); }
  void TellError(std::string message) { onError.Raise(std::move(message)); }

  bool isPlaying_ = false;
};
BOOST_DESCRIBE_STRUCT(VideoPlayerRunner, (),
                      (videoPlayer, aspectRatio, onPlay, onStop, onLoop, onError, Play, Stop,
                       SwitchMode))

class AudioSourceHelper : public engine::Component {
 public:
  engine::Ref<engine::AudioSource> source;

  void Play() { source->Play(); }
  /// Lets a sound that is playing go on.
  void PlayWithCheck();
};
BOOST_DESCRIBE_STRUCT(AudioSourceHelper, (), (source, Play, PlayWithCheck))

}  // namespace zevrin::content::scripting
