#pragma once
#include "content/AddressableSceneLoader.h"

namespace zevrin::content {

/// Hands on what any scene loader tells, for the scene to wire.
class AddressableSceneLoaderEventsListener : public engine::Component {
 public:
  engine::Event<std::string> OnStartLoading;
  engine::Event<std::string> OnSizeDiscovered;
  engine::Event<float> OnProgressUpdate;
  engine::Event<std::string> OnProgressInfo;
  engine::Event<std::string> OnLoadFailure;  // also after a cancel
  engine::Event<std::string> OnUnavailable;  // not after a cancel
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
                       OnLoadFailure, OnUnavailable, OnDownloadFinished, OnLoadSuccess))

}  // namespace zevrin::content
