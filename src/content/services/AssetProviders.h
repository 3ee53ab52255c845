#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "content/services/Systems.h"
#include "engine/content/ContentOperation.h"

namespace zevrin::content::services {

/// Gives a feature the assets and templates that it names, wherever they come from.
class IAssetProvider : public IInitializable {
 public:
  /// None when it is no T. A template is a SceneObject.
  template <class T>
  engine::Task<engine::Ref<T>> Load(std::string path) {
    const auto loading = LoadObject(path);
    const engine::Ref<engine::Object> loaded = co_await loading;
    co_return dynamic_cast<T*>(loaded.Get());
  }
  /// Lets go of what it holds. It can be used again.
  virtual void CleanUp() = 0;

 protected:
  virtual engine::Task<engine::Ref<engine::Object>> LoadObject(const std::string& path) = 0;
};

/// From the content's catalogs, each address once. A load that fails says why; after that its
/// address gives none, until CleanUp().
class AddressablesAssetProvider : public IAssetProvider {
 public:
  bool IsInitialized() const override { return state_->isInitialized; }
  engine::Task<> Initialize() override;
  /// Loads that are under way end as cancelled.
  void CleanUp() override;

 protected:
  engine::Task<engine::Ref<engine::Object>> LoadObject(const std::string& address) override;

 private:
  using Handle = engine::ContentLoad<engine::Ref<engine::Object>>;
  /// Loads may outlive the provider.
  struct State {
    bool isInitialized = false;
    std::map<std::string, Handle> completedCache;
    std::vector<Handle> handles;
  };

  static engine::Task<engine::Ref<engine::Object>> RunWithCacheOnComplete(
      std::shared_ptr<State> state, std::string address);

  std::shared_ptr<State> state_ = std::make_shared<State>();
};

/// From the program's own assets, within the call. What isn't there gives none.
class ResourcesAssetProvider : public IAssetProvider {
 public:
  bool IsInitialized() const override { return isInitialized_; }
  engine::Task<> Initialize() override;
  /// It holds nothing: the program's assets are everybody's, and nobody counts who uses one.
  void CleanUp() override {}

 protected:
  engine::Task<engine::Ref<engine::Object>> LoadObject(const std::string& path) override;

 private:
  bool isInitialized_ = false;
};

}  // namespace zevrin::content::services
