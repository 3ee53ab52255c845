#pragma once
#include "engine/media/VideoPlayer.h"
#include "engine/ui/Label.h"
#include "session/UrlLinkResponse.h"
#include "ui/media/LoadAudio.h"
#include "world/OneForTheRun.h"

namespace zevrin::world::media {

/// Plays the track that a link record names, as loud as that says. Its object has an audio source
/// and a VolumeMod.
class LoadMusic : public engine::Component {
 public:
  bool PlayOnStart = true;

  /// Takes a UrlLinkResponse as JSON. Throws for one that can't be read, before anything changes.
  void GetLink(const std::string& data);
  engine::Routine DownloadAudio(std::string url);

 private:
  std::shared_ptr<ui::media::OwnedClip> clip_;
};
BOOST_DESCRIBE_STRUCT(LoadMusic, (), (PlayOnStart, GetLink))

/// Plays a sound for any scene.
class SoundManager : public OneForTheRun<SoundManager> {
 public:
  engine::Ref<engine::AudioSource> audioSource;
  engine::Ref<engine::AudioClip> clip;

  void PlaySound() { audioSource->PlayOneShot(clip); }
};
BOOST_DESCRIBE_STRUCT(SoundManager, (), (audioSource, clip, PlaySound))

struct TimeVideoEvent {
  engine::Event<> Event;
  double seconds = 0;
};
BOOST_DESCRIBE_STRUCT(TimeVideoEvent, (), (Event, seconds))

/// Raises events as a film passes their times: one in a frame, and each once, also if it starts
/// over.
class VideoTimecodeEvents : public engine::Component {
 public:
  engine::Ref<engine::VideoPlayer> videoPlayer;
  std::vector<TimeVideoEvent> TimeVideoEvents;  // the earliest first
  int index = 0;                                // of the next

  void TestingOpenAll();

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(VideoTimecodeEvents, (), (TimeVideoEvents, index, TestingOpenAll))

/// Counts down on a label, in minutes and seconds.
class SmUnTimer : public engine::Component {
 public:
  float TimerLeft = 0;  // seconds
  engine::Ref<engine::Label> text;
  engine::Event<> TimerEnd;  // in each frame, until TimerLeft is set anew or this is disabled

  void UpdateTimer(float currTime);  // only writes that time on the label

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(SmUnTimer, (), (TimerLeft, text, TimerEnd, UpdateTimer))

}  // namespace zevrin::world::media
