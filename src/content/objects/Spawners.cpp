/*
 * Brings copies of templates into scenes: for a place that keeps one, for a placeholder that gives
 * way to one, and for a player on a spawn point. Each asks Place for a copy by its key and
 * finishes in the callback given to WhenPlaced, which gets null when there is no copy. A second
 * request can come before the first is answered, and the three deal with it differently: the first
 * ignores it, the second keeps the last copy to arrive, the third drops the earlier placement.
 */
#include "content/objects/Spawners.h"

#include "content/objects/PrefabOverrides.h"
#include "engine/core/Console.h"
#include "engine/math/Random.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"

namespace zevrin::content::objects {

using namespace engine;

namespace {

std::vector<const Transform*> SpawnPoints() {
  auto scenes = Scenes::All();
  scenes.push_back(Scenes::Kept());
  std::vector<const Transform*> points;
  for (const Scene& scene : scenes) {
    for (const SceneObject* root : scene.Roots()) {
      for (const Transform* each : root->GetAllDownwards<Transform>()) {
        if (each->Owner().tag == "SpawnPoint") points.push_back(each);
      }
    }
  }
  return points;
}

}  // namespace

bool AddressablePrefab::needsUpdate() const {
  // While a copy is on its way this says no even if the reference has changed; the change is
  // noticed at the first call after the answer. A failure leaves spawnedObject empty, so the next
  // enabling tries again.
  if (inProgress_ || !assetReference.IsSet()) return false;
  return !spawnedObject || spawnedAssetGUID_ != assetReference.Key();
}

void AddressablePrefab::UpdateSpawnedObject() {
  if (!needsUpdate()) return;
  spawnedAssetGUID_ = assetReference.Key();
  Spawn();
}

void AddressablePrefab::Spawn() {
  if (inProgress_) return;
  for (Transform* child : GetTransform().Children()) Destroy(&child->Owner());
  SpawnAddressableAsset();
}

void AddressablePrefab::SpawnAddressableAsset() {
  inProgress_ = true;
  // The copy may be arranged after this component has gone, hence a Ref that is tested and not a
  // bare pointer.
  const auto arrange = [self = Ref(this)](SceneObject& instance) {
    if (self) self->Arrange(instance);
  };
  const auto placement = Place(*this, assetReference.Key(), nullptr, arrange);
  WhenPlaced(placement, *this, [this](SceneObject* instance) {
    // Cleared on failure too; otherwise needsUpdate and Spawn would refuse later requests.
    inProgress_ = false;
    spawnedObject = instance;
    if (!instance) return LogWarning("Spawned object is null.", this);
    onSpawned.Raise(instance);
  });
}

void AddressablePrefab::Arrange(SceneObject& instance) {
  instance.name = Replace(instance.name, "(Clone)", "");
  Transform& transform = instance.GetTransform();
  if (reparent) {
    transform.SetParent(&GetTransform(), false);
    transform.SetLocalPosition({});
    transform.SetLocalRotation(Quaternion::identity);
  } else {
    transform.SetPositionAndRotation(GetTransform().Position(), GetTransform().Rotation());
  }
  // Comes last, so that a recorded position, rotation or name wins over what was set above.
  if (applyOverrides) ApplyOverridesTo(instance);
}

void AddressablePrefab::ApplyOverrides() {
  if (!spawnedObject) return LogWarning("No spawned object to apply overrides to.", this);
  LogInfo("[AddressablePrefab] " + Owner().name + " Applying overrides to spawned object " +
              spawnedObject->name,
          spawnedObject.Get());
  ApplyOverridesTo(*spawnedObject);
}

void AddressablePrefab::ApplyOverridesTo(SceneObject& instance) {
  if (const auto* overrides = Owner().Get<PrefabOverrides>()) overrides->ApplyOverrides(instance);
}

void AddressablePrefabLoader::WhenEnabled() {
  if (defaultAssetReference.IsSet()) Spawn(defaultAssetReference);
}

Placement AddressablePrefabLoader::Begin(const std::string& key) {
  const Placement placement = Place(*this, key);
  WhenPlaced(placement, *this, [this](SceneObject* instance) { AfterSpawn(instance); });
  return placement;
}

void AddressablePrefabLoader::Spawn(const std::string& assetLabel) {
  Begin(assetLabel);
}

Ref<SceneObject> AddressablePrefabLoader::Instantiate(const std::string& assetLabel) {
  Placement placement = Begin(assetLabel);
  placement.Await();
  return placement.Status() == TaskStatus::Succeeded ? placement.Result() : Instance();
}

// The label is taken by value because the coroutine can outlive the caller's string. Completion is
// only waited for; Result then hands a failure on to whoever awaits this task.
Task<Ref<SceneObject>> AddressablePrefabLoader::InstantiateByLabel(std::string assetLabel) {
  const Placement placement = Begin(assetLabel);
  const auto end = placement.Completion();
  co_await end;
  co_return placement.Result();
}

void AddressablePrefabLoader::AfterSpawn(SceneObject* instance) {
  if (!instance) return;
  // If another copy arrives before this object has ended, the earlier one goes and the last one
  // stays.
  Destroy(std::exchange(spawnedObject_, instance).Get());
  Transform& transform = instance->GetTransform();
  // Read before the change of parent and written back as local values: a template at (0, 1, 0)
  // below an unturned, unscaled parent at (5, 0, 0) ends at (5, 1, 0), wherever the placeholder
  // stood.
  const Vector3 position = transform.Position();
  const Quaternion rotation = transform.Rotation();
  transform.SetParent(GetTransform().Parent());
  transform.SetLocalPosition(position);
  transform.SetLocalRotation(rotation);
  Destroy(&Owner());
}

const Transform* AnySpawnPoint(const std::vector<Vector3>& people) {
  constexpr float kRoom = 0.5f;  // metres
  auto points = SpawnPoints();
  // Only a distance below kRoom counts as taken, so a point exactly 0.5 away stays free.
  std::erase_if(points, [&](const Transform* point) {
    return std::ranges::any_of(
        people, [&](const Vector3& person) { return Distance(person, point->Position()) < kRoom; });
  });
  return points.empty() ? nullptr : points[Random::Range(0, static_cast<int>(points.size()))];
}

void PlayerSpawner::SpawnPlayer() {
  DespawnPlayer();
  placement_ = Place(*this, playerPrefab.Key());
  WhenPlaced(placement_, *this, [this](SceneObject* player) { OnPlayerInstantiated(player); });
}

void PlayerSpawner::DespawnPlayer() {
  placement_.Release();
  Destroy(std::exchange(spawnedPlayer_, nullptr).Get());
}

const PlayerSpawner* PlayerSpawner::Of(const SceneObject& player) {
  // A spawner without a player yields null here, which cannot equal the address of an existing
  // object.
  const auto found = std::ranges::find(
      All(), &player, [](const PlayerSpawner* each) { return each->spawnedPlayer_.Get(); });
  return found == All().end() ? nullptr : *found;
}

void PlayerSpawner::OnPlayerInstantiated(SceneObject* player) {
  if (!player) return LogWarning("There is no player to spawn", this);
  // Stored before onPlayerSpawned is raised, so a listener that asks Of already finds this
  // spawner.
  spawnedPlayer_ = player;
  Transform& transform = player->GetTransform();
  if (const Transform* point = AnySpawnPoint()) {
    transform.SetPositionAndRotation(point->Position(), point->Rotation());
  }
  LogInfo(Format("Player Instantiated {0} at {1}, {2}", player->name, transform.Position(),
                 transform.Angles()),
          player);
  player->SetActive(true);
  onPlayerSpawned.Raise(player);
}

}  // namespace zevrin::content::objects
