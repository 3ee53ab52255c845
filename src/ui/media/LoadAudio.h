#pragma once
#include <boost/describe/class.hpp>
#include <memory>
#include <string>

#include "engine/media/AudioSource.h"
#include "engine/web/WebRequest.h"
#include "ui/media/OwnedAsset.h"

namespace zevrin::ui::media {

using OwnedClip = OwnedAsset<engine::AudioClip>;

/// What a request brings, which has been sent; empty if that is no sound. The clip is released also
/// when nobody waits for it any more.
engine::Task<std::shared_ptr<OwnedClip>> ReadOwnedClip(engine::WebRequest request);

/// Fetches a sound into an audio source each time it is enabled, and plays it. A clip that the
/// source holds already plays meanwhile. What kind of file it is shows in the file itself.
class LoadAudio : public engine::Component {
 public:
  std::string url;
  std::string loadedUrl;                         // of the last success
  engine::Ref<engine::AudioSource> audioSource;  // none: that of its object
  engine::Event<> onDownloaded;
  engine::Event<> onStartPlaying;
  engine::Event<> onPlayFinished;  // the clip's length later, also if it has been stopped
  bool playWhenDownloaded = true;
  bool downloadComplete = false;  // with or without success

  void PlayWithEvents();
  /// Now, or when the download has succeeded.
  void PlayWhenReady();

 protected:
  void WhenEnabled() override;

 private:
  engine::Routine DownloadAudio(std::string address);
  void OnPlayFinished();

  std::shared_ptr<OwnedClip> clip_;
};
BOOST_DESCRIBE_STRUCT(LoadAudio, (),
                      (url, loadedUrl, audioSource, onDownloaded, onStartPlaying, onPlayFinished,
                       playWhenDownloaded, downloadComplete, PlayWithEvents, PlayWhenReady))

/// Plays a sound on a copy of its object, which goes when the sound has ended.
class AudioSourceExt : public engine::Component {
 public:
  void PlayOneShotInstance(engine::Ref<engine::AudioClip> clip);
};
BOOST_DESCRIBE_STRUCT(AudioSourceExt, (), (PlayOneShotInstance))

}  // namespace zevrin::ui::media
