#pragma once
#include <memory>

#include "avatar/ScriptableSettings.h"
#include "content/services/AssetProviders.h"
#include "ui/Extensions.h"

namespace zevrin::avatar::wardrobe {

class IAvatarFactory {
 public:
  virtual ~IAvatarFactory() = default;

  /// A gender of 0 is a woman.
  virtual engine::Task<engine::Ref<engine::SceneObject>> CreateAvatar(
      engine::Ref<ScriptableCharacterSet> characterSet, int gender, ui::SpawnInfo spawnInfo) = 0;
};

/// Copies one of two finished avatars of the content, whatever the character set says.
class VirevaraAvatarFactory : public IAvatarFactory {
 public:
  static constexpr const char* manAddress = "VirevaraZevPawnMan";
  static constexpr const char* womanAddress = "VirevaraZevPawnWoman";

  explicit VirevaraAvatarFactory(std::shared_ptr<content::services::IAssetProvider> assetProvider)
      : assetProvider_(std::move(assetProvider)) {}

  engine::Task<engine::Ref<engine::SceneObject>> CreateAvatar(
      engine::Ref<ScriptableCharacterSet> characterSet, int gender,
      ui::SpawnInfo spawnInfo) override;

 private:
  std::shared_ptr<content::services::IAssetProvider> assetProvider_;
};

/// Can't make avatars of a character set yet: it throws std::logic_error.
class CustomizedAvatarFactory : public IAvatarFactory {
 public:
  engine::Task<engine::Ref<engine::SceneObject>> CreateAvatar(
      engine::Ref<ScriptableCharacterSet> characterSet, int gender,
      ui::SpawnInfo spawnInfo) override;
};

}  // namespace zevrin::avatar::wardrobe
