#pragma once
#include <string>
#include <vector>

#include "engine/content/Content.h"
#include "engine/scene/Types.h"
#include "engine/ui/Gui.h"

namespace zevrin::content {

/// Shows a developer in a window what is being fetched and for what. From there he can look into
/// what has come and place its templates in the world.
class AddressableAssetDownloader : public engine::Component {
 public:
  bool dontDestroyOnLoad = false;
  engine::GuiStyle guiStyle{.alignment = engine::Alignment::MiddleCenter};

  AddressableAssetDownloader();

  /// Places a template below this object.
  void LoadAssetAsync(const std::string& assetLabel);
  void LoadSceneAsync(const std::string& sceneLabel);

  /// Lists an operation from now on.
  void AddOperationDependencies(const engine::ContentOperation& operation);

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void DrawWindow();
  void DrawNode(const engine::ContentOperation& operation, int level);
  void DrawBundle(const engine::Content::Catalog& bundle, int level);
  void Select(const engine::Content::Catalog& bundle);

  std::vector<engine::ContentOperation> asyncOperationsList_;
  engine::Rect windowRect_;
  engine::Content::Catalog selectedBundle_;
  float scrollPosition_ = 0;
};
BOOST_DESCRIBE_STRUCT(AddressableAssetDownloader, (),
                      (dontDestroyOnLoad, guiStyle, LoadAssetAsync, LoadSceneAsync))

}  // namespace zevrin::content
