#pragma once
#include "engine/media/VideoPlayer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SharedWatcher.h"
#include "world/media/Fetching.h"

namespace zevrin::world::media {

/// Puts a copy of a screen, which has a video player, at and below a place, and starts a film on
/// it.
engine::VideoPlayer& PlayOnNewScreen(const engine::SceneObject& screenTemplate,
                                     engine::Transform& place, const std::string& url,
                                     float volume);

/// Plays a list of films round and round, each on a new copy of a screen.
class VideoStreamController : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> screenTemplate;  // with a video player
  std::vector<std::string> urls;
  engine::Ref<engine::VideoPlayer> videoPlayer;  // of the present screen
  int index = 0;
  engine::Ref<engine::SharedFloat> streamVolume;                        // read for each new screen
  engine::Ref<engine::SharedFloatWatcher> floatEventReferenceListener;  // the scene wires it

  int indexSynch() const { return index; }
  /// Another one replaces the screen.
  void SetIndexSynch(int value);
  void AddIndex();
  void SpawnScreen(const std::string& url);

 protected:
  void WhenEnabled() override;
  void WhenStarted() override;

 private:
  void BeginReplacing();
  engine::Routine ReplaceScreen();
  void SpawnPresent();

  bool hasStarted_ = false;
  bool isReplacing_ = false;
};
BOOST_DESCRIBE_STRUCT(VideoStreamController, (),
                      (screenTemplate, urls, index, streamVolume, floatEventReferenceListener,
                       AddIndex, SpawnScreen))

/// Stands between a volume control and a screen's video player, and scales what it says.
class ScreenVideoStream : public engine::Component {
 public:
  engine::Ref<engine::VideoPlayer> videoPlayer;
  float modificator = 1;
  float volume = 1;

  float Volume() const { return volume; }
  void SetVolume(float value);

 protected:
  void WhenStarted() override { SetVolume(volume); }
};
BOOST_DESCRIBE_STRUCT(ScreenVideoStream, (), (videoPlayer, modificator, volume))

/// Hangs up to four pictures, whose addresses it fetches first.
class PictureUpload : public engine::Component {
 public:
  struct Data {
    std::string paint0, paint1, paint2, paint3;
    BOOST_DESCRIBE_CLASS(Data, (), (paint0, paint1, paint2, paint3), (), ())
  };

  std::vector<engine::Ref<engine::SceneObject>> painting;  // each with a renderer
  std::string url;

  /// Takes its pictures from another list.
  void SetIconURL(const std::string& address) { StartRoutine(Load(address)); }

 protected:
  void WhenStarted() override { SetIconURL(url); }

 private:
  engine::Routine Load(std::string address);

  std::array<PictureFrame, 4> frames_;
};
BOOST_DESCRIBE_STRUCT(PictureUpload, (), (painting, url, SetIconURL))

/// Shows a picture and, when asked, a film on a surface that rises above it. Of a group of stands
/// one plays at a time.
class NFTstand : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> video;  // with a video player
  engine::Ref<engine::SceneObject> image;  // with a renderer
  std::string urlVideo, urlImage;
  engine::Ref<engine::SceneObject> StreamingVideoQuad;  // while active, the film can't be switched
  std::vector<engine::Ref<NFTstand>> NFTstands;
  bool isPlaying = false;

  /// Or stops it, if it plays.
  void PlayVideo();
  void StopVideo();
  void StopVideosOnAllNFTStands();
  void UploadDataFromURL(const std::string& url);
  /// Pause and continue every ScreenVideoStream there is.
  void StopAllVideoStreams();
  void PlayAllVideoStreams();

 protected:
  void WhenCreated() override;
  void WhenStarted() override { UploadDataFromURL(urlImage); }

 private:
  void Rise();
  void StartOver();

  engine::Ref<engine::VideoPlayer> videoPlayer_;
  engine::Vector3 startVideoPosition_;
  PictureFrame frame_;
};
BOOST_DESCRIBE_STRUCT(NFTstand, (),
                      (video, image, urlVideo, urlImage, StreamingVideoQuad, NFTstands, PlayVideo,
                       StopVideo, StopVideosOnAllNFTStands, UploadDataFromURL, StopAllVideoStreams,
                       PlayAllVideoStreams))

}  // namespace zevrin::world::media
