#pragma once
#include <optional>
#include <string>

#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::content {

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

}  // namespace zevrin::content
