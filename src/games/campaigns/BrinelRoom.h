#pragma once
#include <string>
#include <vector>

#include "engine/media/AudioSource.h"
#include "engine/media/VideoPlayer.h"
#include "engine/scene/SharedVariable.h"
#include "games/campaigns/BrinelRequests.h"
#include "player/interaction/InteractionManager.h"

// A room in which advertisements play, and who stays collects a coin a minute.

namespace zevrin::games::campaigns {

/// Plays a list of films, each on a new copy of a screen.
class VideoStreamControllerBrinel : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> triggerSwitch;   // comes on after the last, unless it loops
  engine::Ref<engine::SceneObject> screenTemplate;  // with a video player
  std::vector<std::string> urls;
  engine::Ref<engine::VideoPlayer> videoPlayer;  // of the present screen
  int index = 0;
  bool IsLoop = true;
  bool IsStartOnStart = true;
  engine::Ref<engine::SharedFloat> streamVolume;  // read for each new screen

  void SetURLs(const std::vector<std::string>& list);
  void StartFirstVideo();
  /// It takes the place of the present one.
  void SpawnScreen(const std::string& url);
  void DestroyVideoPlayer();

 protected:
  void WhenStarted() override;

 private:
  void SpawnPresent();
  void EndClip();
  engine::Routine PlayNext();
};
BOOST_DESCRIBE_STRUCT(VideoStreamControllerBrinel, (),
                      (triggerSwitch, screenTemplate, urls, index, IsLoop, IsStartOnStart,
                       streamVolume, SetURLs, StartFirstVideo, SpawnScreen, DestroyVideoPlayer))

/// Fetches the list of films: {"stringArray": ["https://...", ...]}.
class BrinelConfigLoader : public engine::Component {
 public:
  std::string brinelConfigJsonUrl;
  engine::Ref<VideoStreamControllerBrinel> controller;

  void SendRequest(const std::string& url) { StartRoutine(Load(url)); }
  /// Logs the controller's list in that form.
  void DumpCurrentArrayAsJson();

 protected:
  void WhenStarted() override;

 private:
  engine::Routine Load(std::string url);
};
BOOST_DESCRIBE_STRUCT(BrinelConfigLoader, (),
                      (brinelConfigJsonUrl, controller, SendRequest, DumpCurrentArrayAsJson))

/// Puts out coins, never two in a row at the same point.
class BrinelCoinsManager : public engine::Component {
 public:
  engine::Ref<VideoStreamControllerBrinel> videoStreamController;
  engine::Ref<BrinelPost> brinelPost;
  engine::Ref<engine::SceneObject> coinTemplate;  // with a BrinelCoin
  /// The last is never used; with fewer than three, only the first is.
  std::vector<engine::Ref<engine::Transform>> points;
  engine::Ref<engine::SceneObject> coin;  // the newest
  int randPoint = 0, prevPoint = 0;

  void CreateCoin();
  void DestroyCoin();
  void SetVideoStreamController(engine::Ref<VideoStreamControllerBrinel> controller) {
    videoStreamController = controller;
  }

 private:
  int AnotherPoint() const;
};
BOOST_DESCRIBE_STRUCT(BrinelCoinsManager, (),
                      (coinTemplate, points, randPoint, prevPoint, CreateCoin, DestroyCoin,
                       SetVideoStreamController))

/// Grows for a minute; then its MoverUpDownRotate comes on, and it can be collected.
class BrinelCoin : public engine::Component {
 public:
  // From the manager that makes it.
  engine::Ref<VideoStreamControllerBrinel> videoStreamController;
  engine::Ref<BrinelCoinsManager> coinsManager;
  engine::Ref<BrinelPost> brinelPost;

  engine::Ref<engine::AudioSource> audioSource;
  engine::Ref<engine::AudioClip> audioClip;
  engine::Ref<engine::SceneObject> Triger;  // calls GetCoin(); inactive until the coin is grown

  /// Counts once, for the film that is playing.
  void GetCoin();

 protected:
  void WhenStarted() override;

 private:
  void Ripen();

  bool isCollected_ = false;
};
BOOST_DESCRIBE_STRUCT(BrinelCoin, (), (Triger, GetCoin))

/// Takes who uses it to another place of the room.
class BrinelPortal : public engine::Component {
 public:
  engine::Ref<engine::Transform> targetPos;

  void ChangePos(engine::Ref<player::interaction::InteractionManager> manager) {
    manager->GetTransform().SetPosition(targetPos->Position());
  }
};
BOOST_DESCRIBE_STRUCT(BrinelPortal, (), (targetPos, ChangePos))

/// Lets two texts fade into each other, back and forth. The second begins with a clear colour.
class BrinelTextChanging : public engine::Component {
 public:
  engine::Ref<engine::Label> Text_1, Text_2;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(BrinelTextChanging, (), (Text_1, Text_2))

}  // namespace zevrin::games::campaigns
