#pragma once
#include <functional>
#include <string>
#include <vector>

#include "content/AddressableCatalogLoader.h"
#include "engine/scene/Types.h"

namespace zevrin::content {

/// For screens that work with catalogs themselves: loads them, lists their scenes and keeps them up
/// to date.
class LoadAddressableCatalog : public engine::Component {
 public:
  using Locator = AddressableCatalogLoader::Locator;

  engine::Event<std::string> OnCatalogLoadingProgress;
  engine::Event<std::string> OnLoadPathRootChanged;
  engine::Event<bool> OnCatalogLoadingCompleted;  // true also after a failure
  engine::Event<std::string> OnSceneKeyDiscovered;
  bool initializeOnAwake = true;
  bool simplifyKeysNames = true;  // without their folders
  bool debugLogCatalogContent = false;
  std::vector<std::string> assetKeysDiscovered;  // these are not reported any more

  std::string GetConfigLoadPath() const;
  std::string GetConfigBaseURLPath() const;
  void SetBaseURL(const std::string& newBaseURL);
  /// For relative paths that are loaded from now on.
  void OverrideLoadPathRoot(const std::string& overridePath);
  std::string loadPath() const;

  void LoadFrom(const std::string& url);
  void LoadFromRelativePath(const std::string& localPath);
  engine::Task<> LoadFromRelativePathAsync(std::string localPath);
  void LoadFromAbsolutePath(const std::string& path) { LoadFromAbsolutePathAsync(path).Forget(); }
  engine::Task<> LoadFromAbsolutePathAsync(std::string path);

  /// Reports the scenes that come with the program.
  void DiscoverScenesDefault();
  void FindScenesInLocator(const Locator& locator,
                           const std::function<void(const std::string&)>& callback = {});
  static std::vector<std::string> ExtractScenesFromLocator(const Locator& locator);

  void LogLocationKeys();
  void ClearResourceLocators();
  void CheckForCatalogUpdates();
  void UpdateCatalogs();

 protected:
  void WhenCreated() override;

 private:
  void TakeCatalog(const std::string& path, const Locator& locator);
  void DiscoverNewScenes(const std::string& path, const Locator& locator);
  void Report(const std::string& sceneKey);

  std::string loadPathRootOverride_;
};
BOOST_DESCRIBE_STRUCT(LoadAddressableCatalog, (),
                      (OnCatalogLoadingProgress, OnLoadPathRootChanged, OnCatalogLoadingCompleted,
                       OnSceneKeyDiscovered, initializeOnAwake, simplifyKeysNames,
                       debugLogCatalogContent, assetKeysDiscovered, SetBaseURL,
                       OverrideLoadPathRoot, LoadFrom, LoadFromRelativePath, LoadFromAbsolutePath,
                       DiscoverScenesDefault, LogLocationKeys, ClearResourceLocators,
                       CheckForCatalogUpdates, UpdateCatalogs))

}  // namespace zevrin::content
