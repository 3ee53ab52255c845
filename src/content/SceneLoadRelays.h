#pragma once
#include "content/AddressableSceneLoader.h"

// Small things that scenes use around the loading of scenes.

namespace zevrin::content {

/// Hands on what any scene loader tells, for the scene to wire.
class AddressableSceneLoaderEventsListener : public engine::Component {
 public:
  engine::Event<std::string> OnStartLoading;
  engine::Event<std::string> OnSizeDiscovered;
  engine::Event<float> OnProgressUpdate;
  engine::Event<std::string> OnProgressInfo;
  engine::Event<std::string> OnLoadFailure;
  engine::Event<std::string> OnDownloadFinished;
  engine::Event<engine::SceneLoading> OnLoadSuccess;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  template <auto event, class Argument>
  void Relay(Argument argument) {
    (this->*event).Raise(argument);
  }
  template <class Use>
  static void ForEachRelay(Use use);
};
BOOST_DESCRIBE_STRUCT(AddressableSceneLoaderEventsListener, (),
                      (OnStartLoading, OnSizeDiscovered, OnProgressUpdate, OnProgressInfo,
                       OnLoadFailure, OnDownloadFinished, OnLoadSuccess))

/// Opens a scene that some catalog knows already, and tells nobody.
class AddressableSceneLoaderSimple : public engine::Component {
 public:
  void LoadSceneAsync(const std::string& sceneName) { engine::Content::LoadScene(sceneName); }
};
BOOST_DESCRIBE_STRUCT(AddressableSceneLoaderSimple, (), (LoadSceneAsync))

/// Opens a scene that comes with the program, unless it is open.
class LoadSceneAsyncBehaviour : public engine::Component {
 public:
  std::string sceneName;
  engine::LoadMode mode = engine::LoadMode::Additive;
  engine::Event<> onLoaded;
  engine::Event<float> onLoadingProgress;

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void Finish();
  std::optional<engine::SceneLoading> handler_;
};
BOOST_DESCRIBE_STRUCT(LoadSceneAsyncBehaviour, (), (sceneName, mode, onLoaded, onLoadingProgress))

class SceneNameData : public engine::Component {
 public:
  std::string SceneName() const;  // of the scene that it is in
};
BOOST_DESCRIBE_STRUCT(SceneNameData, (), ())

/// So many frames a second, from when it is enabled.
class FPSLimit : public engine::Component {
 public:
  int targetFrameRate = 60;

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(FPSLimit, (), (targetFrameRate))

/// The room that the player is in, for whoever shows it.
class CurrentRoomData : public engine::Component {
 public:
  inline static std::string RoomName;
  inline static int PlayerCount = 0;
};
BOOST_DESCRIBE_STRUCT(CurrentRoomData, (), ())

/// Stands in older scenes and does nothing.
class ContentCatalogCheckOperation : public engine::Component {};
BOOST_DESCRIBE_STRUCT(ContentCatalogCheckOperation, (), ())

}  // namespace zevrin::content
