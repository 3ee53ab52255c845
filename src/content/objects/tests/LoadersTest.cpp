/*
 * Tests the components that fetch templates and place copies of them, against a fake web that
 * serves the space "Shop". Each test builds objects, lets some frames pass so that requests can be
 * answered, and then looks at the scene, at the logged complaints and at what a shared Ear has
 * collected from events. The order of the collected objects and texts is part of what is checked.
 * Keys such as "nothing", which the catalog lacks, stand for failures.
 */
#include "content/objects/AddressableGameObjectLoader.h"
#include "content/objects/AddressableResources.h"
#include "content/objects/Spawners.h"
#include "content/objects/tests/ObjectsTest.h"

namespace zevrin::content::objects {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

// Collects what events bring, in order of arrival, so that tests can count calls as well as see
// their values.
class Ear : public Component {
 public:
  std::vector<Ref<SceneObject>> objects;
  std::vector<std::string> texts;
  void Take(Ref<SceneObject> object) { objects.push_back(object); }
  void Hear(std::string text) { texts.push_back(std::move(text)); }
  void Done() { Hear("done"); }
};

struct Loaders : ObjectsTest {
  // Each call adds another loader, but they all report to the same ear, so their answers form one
  // list.
  AddressableGameObjectLoader& Loader(const char* key) {
    auto& loader = world.Add<AddressableGameObjectLoader>();
    loader.assetReference = ContentReference(key);
    loader.onInstantiated.Add(&ear, &Ear::Take);
    loader.onPreloaded.Add(&ear, &Ear::Take);
    loader.onSizeDiscovered.Add(&ear, &Ear::Hear);
    return loader;
  }

  Ear& ear = world.Add<Ear>();
};

// The scale of 3 differs from the Lamp's own 2, which shows whether a copy keeps its local scale.
constexpr char kSpawner[] = R"({"name": "Corner", "position": [5, 0, 0], "scale": [3, 3, 3],
    "components": [{"type": "AddressablePrefab", "assetReference": "spaces/Shop/templates/Lamp"}]})";

TEST_F(Loaders, ASpawnerKeepsOneCopyOfItsPresentTemplate) {
  auto& spawner = *Build(kSpawner).Get<AddressablePrefab>();
  spawner.onSpawned.Add(&ear, &Ear::Take);
  // Enabling leads to UpdateSpawnedObject, and the frames give a request time to end.
  const auto enableAnew = [&] {
    for (bool enabled : {false, true}) spawner.SetEnabled(enabled);
    world.Frames(3);
  };
  // Build has already enabled the spawner, so its first request is still on its way and this one
  // must be ignored. Enabling twice more must not add a copy either.
  spawner.Spawn();
  enableAnew();
  enableAnew();
  ASSERT_EQ(ear.objects.size(), 1);
  EXPECT_EQ(ear.objects[0]->GetTransform().Position(), (Vector3{5, 0, 0}));
  EXPECT_EQ(ear.objects[0]->GetTransform().LocalScale(), (Vector3{2, 2, 2}));

  // Dust was not made by the spawner and still has to go, since Spawn ends every child. With
  // reparent off the Guest lies outside the spawner, so the list of children ends up empty.
  SceneObject::Make("Dust", &spawner.GetTransform());
  spawner.assetReference = ContentReference(kGuest);
  spawner.reparent = false;
  enableAnew();
  EXPECT_TRUE(spawner.GetTransform().Children().empty());
  EXPECT_EQ(spawner.spawnedObject->GetTransform().LocalPosition(), (Vector3{5, 0, 0}));

  spawner.assetReference = ContentReference("nothing");
  enableAnew();
  EXPECT_THAT(Complaints(), ElementsAre(HasSubstr("nothing"), "Spawned object is null."));
  EXPECT_TRUE(spawner.needsUpdate());
}

TEST_F(Loaders, NothingIsLeftOfWhatASpawnerThatHasGoneAskedFor) {
  // The spawner ends while its Lamp is on the way; five frames give a stray copy time to show up.
  DestroyNow(&Build(kSpawner));
  world.Frames(5);
  EXPECT_EQ(AtTheTop("Lamp"), 0);
}

TEST_F(Loaders, APlaceholderGivesWayToItsLastCopy) {
  auto& shelf = Build(R"({"name": "Shelf", "position": [5, 0, 0], "children": [
      {"name": "Soon", "position": [9, 9, 9], "components": [{"type": "AddressablePrefabLoader"}]}]})");
  const Ref loader = shelf.GetDownwards<AddressablePrefabLoader>();
  // The failure must leave the placeholder in place, even after a frame, for it is used again
  // below.
  EXPECT_THROW(loader->InstantiateByLabel("nothing").Result(), std::runtime_error);
  world.Frames();

  const auto guest = loader->Instantiate(kGuest);
  ASSERT_TRUE(guest);
  // The Guest's arrival has already asked for the end of the placeholder, but no frame has been
  // run since, so it can bring a second copy, which replaces the first.
  const auto lamp = loader->InstantiateByLabel(kLamp).Result();
  world.Frames();
  EXPECT_FALSE(guest || loader);
  EXPECT_THAT(shelf.GetTransform().Children(), ElementsAre(&lamp->GetTransform()));
  // The Shelf's 5 and the Lamp's own height of 1; the placeholder's (9, 9, 9) plays no part.
  EXPECT_EQ(lamp->GetTransform().Position(), (Vector3{5, 1, 0}));
}

TEST_F(Loaders, AWireWaitsForNoServer) {
  const Ref loader = &world.Add<AddressablePrefabLoader>();
  web.paused = true;
  // Called by name, Instantiate must return at once. If it waited as the direct call does, it
  // would hang here, since the web is paused.
  Types::Call(*loader, "Instantiate", {std::string(kLamp)});
  world.Frames(3);
  EXPECT_EQ(AtTheTop("Lamp"), 0);
  web.paused = false;
  EXPECT_TRUE(world.Until([] { return AtTheTop("Lamp") == 1; }));
}

TEST_F(Loaders, WhoArrivesMayStandWhereNobodyElseDoes) {
  Build(R"({"name": "Hall", "children": [{"name": "A", "tag": "SpawnPoint", "position": [1, 0, 0]},
      {"name": "B", "tag": "SpawnPoint", "position": [2, 0, 0]}]})");
  // The choice is random, hence the repetition. A is 0.1 from the first person, below the 0.5
  // needed, while B is 0.9 from him and 3 from the other.
  for (int round = 0; round < 20; ++round) {
    EXPECT_EQ(AnySpawnPoint({{1.1f, 0, 0}, {5, 0, 0}})->Owner().name, "B");
  }
  EXPECT_EQ(AnySpawnPoint({{1, 0, 0}, {2, 0, 0}}), nullptr);
}

TEST_F(Loaders, ThereIsOnePlayerAndHeStandsOnAnActiveSpawnPoint) {
  Build(R"({"name": "Hall", "children": [{"name": "A", "tag": "SpawnPoint", "position": [1, 2, 3]},
      {"name": "B", "tag": "SpawnPoint", "active": false}]})");
  auto& spawner = world.Add<PlayerSpawner>();
  spawner.onPlayerSpawned.Add(&ear, &Ear::Take);
  spawner.Owner().Send("SetPrefab", {kGuest});
  // The second call must drop the placement the first has begun, or two Guests would arrive. Five
  // rounds also make it unlikely that the inactive B escapes notice if it could be chosen.
  for (int round = 0; round < 5; ++round) {
    spawner.SpawnPlayer();
    spawner.SpawnPlayer();
    world.Frames(3);
    EXPECT_EQ(AtTheTop("Guest"), 1);
    EXPECT_TRUE(ear.objects.at(ear.objects.size() - 1)->IsActive());
    EXPECT_EQ(ear.objects.back()->GetTransform().Position(), (Vector3{1, 2, 3}));
  }
  spawner.SetPrefab("nothing");
  spawner.SpawnPlayer();
  EXPECT_THAT(Complaints(), ElementsAre(HasSubstr("nothing"), HasSubstr("no player")));
}

TEST_F(Loaders, ASharedCopyIsHandedOutForAsLongAsItIsThere) {
  auto& first = Loader(kLamp);
  first.isSingleton = true;
  first.GetTransform().SetPosition({5, 0, 0});
  first.Instantiate();
  world.Frames(3);
  // This loader is not marked as a singleton itself and still gets the shared copy of the first.
  Loader(kLamp).Instantiate();
  ASSERT_EQ(ear.objects.size(), 2);
  EXPECT_EQ(ear.objects[0], ear.objects[1]);
  EXPECT_EQ(ear.objects[0]->GetTransform().LocalPosition(), (Vector3{5, 1, 0}));

  // Once the shared copy has gone, the next request has to make a new one instead of handing out a
  // dead reference.
  DestroyNow(ear.objects[0].Get());
  first.Instantiate();
  EXPECT_EQ(AtTheTop("Lamp"), 1);
  EXPECT_THAT(ear.texts, ElementsAre(EndsWith("B"), "CACHE"));
}

TEST_F(Loaders, APreloadIsAlwaysAnsweredAndAFailedPlacementNever) {
  Loader("nothing").Instantiate();
  Loader("nothing").Preload();
  Loader(kLamp).Preload();
  world.Frames(3);
  // Three requests give two answers: the failed placement is silent, the failed preload reports an
  // empty reference, and the good one reports the template itself, not a copy.
  ASSERT_EQ(ear.objects.size(), 2);
  EXPECT_FALSE(ear.objects[0]);
  EXPECT_TRUE(ear.objects[1]->IsTemplate());
}

TEST_F(Loaders, TemplatesAreFetchedInTurnAndCountedByName) {
  auto& resources = *Build(R"({"name": "Stock", "components": [{"type": "AddressableResources",
      "resources": ["spaces/Shop/templates/Lamp", "spaces/Shop/templates/Guest"]}]})")
                         .Get<AddressableResources>();
  resources.onProgress.Add(&ear, &Ear::Hear);
  resources.onAllLoaded.Add(&ear, &Ear::Done);
  EXPECT_FALSE(resources.IsAllLoaded());
  world.Frames(5);
  EXPECT_TRUE(resources.IsAllLoaded());
  EXPECT_THAT(ear.texts, ElementsAre(testing::StartsWith("100% ("), "100% (0B)", "done", "done"));
  EXPECT_EQ(AddressableResources::GetResource("Guest").name, "Guest");

  Build(R"({"name": "More", "components": [{"type": "AddressableResources",
      "resources": ["spaces/Shop/templates/Lamp", "nothing", ""]}]})");
  EXPECT_THAT(Complaints(), ElementsAre(HasSubstr("already registered"), HasSubstr("nothing"),
                                        HasSubstr("invalid"), EndsWith("was loaded! 2 / 3")));
  // A second collection does not take the place of the first.
  EXPECT_EQ(AddressableResources::Instance, &resources);
}

}  // namespace
}  // namespace zevrin::content::objects
