#pragma once
#include <string>

#include "content/objects/Placing.h"
#include "engine/scene/Listed.h"

// Stand in a scene for templates that may have to be fetched first. Their catalog must be loaded.

namespace zevrin::content::objects {

/// Keeps one copy of a template in its place, changed as the PrefabOverrides of its object say.
class AddressablePrefab : public engine::Component {
 public:
  engine::ContentReference assetReference;
  bool reparent = true;  // otherwise the copy only takes its place
  bool applyOverrides = true;
  bool spawnInEditor = true;  // for tools
  engine::Ref<engine::SceneObject> spawnedObject;
  engine::Event<engine::Ref<engine::SceneObject>> onSpawned;

  bool inProgress() const { return inProgress_; }
  /// There is no copy of this template, and none on its way.
  bool needsUpdate() const;
  /// Spawns if that is so. Enabling does it, too.
  void UpdateSpawnedObject();
  /// Ends all children of its object, and asks for a new copy.
  void Spawn();
  void SpawnAddressableAsset();
  /// Once more, to the copy that is there.
  void ApplyOverrides();

 protected:
  void WhenEnabled() override { UpdateSpawnedObject(); }

 private:
  void Arrange(engine::SceneObject& instance);
  void ApplyOverridesTo(engine::SceneObject& instance);

  std::string spawnedAssetGUID_;
  bool inProgress_ = false;
};
BOOST_DESCRIBE_STRUCT(AddressablePrefab, (),
                      (assetReference, reparent, applyOverrides, spawnInEditor, spawnedObject,
                       onSpawned, UpdateSpawnedObject, Spawn, SpawnAddressableAsset,
                       ApplyOverrides))

/// Gives way to a copy of a template: that goes below its parent, in the template's own place, and
/// its object ends. After a failure it stays.
class AddressablePrefabLoader : public engine::Component {
 public:
  using Instance = engine::Ref<engine::SceneObject>;

  engine::ContentReference defaultAssetReference;  // asked for when it is enabled

  void Spawn(const std::string& assetLabel);
  void Spawn(const engine::ContentReference& reference) { Spawn(reference.Key()); }

  /// The program stands still until the copy is there. None after a failure.
  Instance Instantiate(const std::string& assetLabel);
  Instance Instantiate(const engine::ContentReference& reference) {
    return Instantiate(reference.Key());
  }

  /// Fail as the content does.
  engine::Task<Instance> InstantiateByLabel(std::string assetLabel);
  engine::Task<Instance> InstantiateByReference(const engine::ContentReference& reference) {
    return InstantiateByLabel(reference.Key());
  }

 protected:
  void WhenEnabled() override;

 private:
  Placement Begin(const std::string& key);
  void AfterSpawn(engine::SceneObject* instance);

  Instance spawnedObject_;
};
BOOST_DESCRIBE_STRUCT(AddressablePrefabLoader, (), (defaultAssetReference))

/// Any of the open scenes' objects with the tag "SpawnPoint" where none of these people stands;
/// none if there is none.
const engine::Transform* AnySpawnPoint(const std::vector<engine::Vector3>& people = {});

/// Makes the player, one at a time, on a spawn point.
class PlayerSpawner : public engine::Listed<PlayerSpawner> {
 public:
  engine::ContentReference playerPrefab;
  engine::Event<engine::Ref<engine::SceneObject>> onPlayerSpawned;

  void SetPrefab(const std::string& prefabKey) { SetPrefab(engine::ContentReference(prefabKey)); }
  void SetPrefab(const engine::ContentReference& reference) { playerPrefab = reference; }
  void SpawnPlayer();
  /// Also one who is still on his way.
  void DespawnPlayer();
  /// The one that has made this player; none if he came otherwise.
  static const PlayerSpawner* Of(const engine::SceneObject& player);

 private:
  void OnPlayerInstantiated(engine::SceneObject* player);

  Placement placement_;
  engine::Ref<engine::SceneObject> spawnedPlayer_;
};
BOOST_DESCRIBE_STRUCT(PlayerSpawner, (),
                      (playerPrefab, onPlayerSpawned, SpawnPlayer, DespawnPlayer))

/// Left in scenes by the tool that records overrides. It does nothing.
class AddressablePrefabConverter : public engine::Component {
 public:
  engine::Ref<engine::Object> AddressableAssetUtility;
};
BOOST_DESCRIBE_STRUCT(AddressablePrefabConverter, (), (AddressableAssetUtility))

}  // namespace zevrin::content::objects
