#pragma once
#include <functional>

#include "session/IAllCatalogs.h"

namespace zevrin::session {

class ZevConfig;

/// Takes the messages of whoever embeds or steers the program, by the name of its object. What is
/// meant for the session waits until there is one; scenes wait until all spaces are known.
class ZevConfigBridge : public engine::Component {
 public:
  engine::Ref<IAllCatalogs> loadAllCatalogsBehaviour;
  engine::Event<> OnBeforeCatalogsLoadingRequested;

  void SetToken(const std::string& token);
  void SetNetworkRoomName(const std::string& name);
  void SetParcelId(int id);
  void SetDevConfig();
  void SetProdConfig();
  void SetBaseURL(const std::string& url);  // has no effect any more

  /// Go to a scene.
  void SetSceneName(const std::string& name);
  void SetNextSceneName(const std::string& name) { SetSceneName(name); }
  void LoadNextScene();
  void LoadDefaultScene();
  void SetBaseURLDefault();

 protected:
  void WhenDisabled() override;

 private:
  using Action = std::function<void(ZevConfig&)>;

  void WithSession(Action action) { StartRoutine(WaitForSession(std::move(action))); }
  engine::Routine WaitForSession(Action action);
  void WhenAllIsLoaded(Action action);
  void ListenToLoader();
  void OnAllLocationsLoaded();

  Action deferredAction_;  // the last one that was asked for
  bool isListening_ = false;
};
BOOST_DESCRIBE_STRUCT(ZevConfigBridge, (),
                      (loadAllCatalogsBehaviour, OnBeforeCatalogsLoadingRequested, SetToken,
                       SetNetworkRoomName, SetParcelId, SetDevConfig, SetProdConfig, SetBaseURL,
                       SetSceneName, SetNextSceneName, LoadNextScene, LoadDefaultScene,
                       SetBaseURLDefault))

}  // namespace zevrin::session
