/*
 * Follows a template from the config that names it to the object that stands for an entity, and on
 * to what becomes of that object when the entity ends. The tests play the server by hand: they
 * enter with the client, create, update and destroy entities through it, and look with Find for
 * what the bridge has made of them. Many first put a provider or an instantiator of their own into
 * the shared guest config, which must happen before the entity is created. Problems show up as
 * texts in world.lines, so several tests compare those as well.
 */
#include "engine/content/Content.h"
#include "engine/platform/Application.h"
#include "quellin/bridge/tests/NetworkedWorld.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/sync/NetworkPool.h"
#include "quellin/sync/QuellinSyncInstantiator.h"
#include "quellin/sync/TemplateProviders.h"

namespace quellin::bridge {
namespace {

using sync::QuellinSync, sync::QuellinSyncConfig;
using testing::ElementsAre, testing::IsEmpty, testing::HasSubstr;

// The lookup is dereferenced unchecked, so "guest" has to be registered by now; the tests call
// this only once their NetworkedWorld stands. The reference leads to the registered config itself,
// so what is assigned to it counts for the next guest that is created.
QuellinSyncConfig& Config() {
  return *sync::QuellinSyncConfigRegistry::Instance().TryGetFromAssetId("guest");
}

// Both tests that load scenes/Fair add this type beforehand.
struct Stall : engine::Component {
  std::string sells;
};
BOOST_DESCRIBE_STRUCT(Stall, (), (sells))

TEST(Templates, OfASpaceAreKnownThereAndNowhereElse) {
  NetworkedWorld world;
  engine::Types::Add<Stall>();
  engine::Content::Start();
  world.client.Enter();
  auto records = world.Guest("Ben");
  const auto& balloon = *engine::Assets::Load<QuellinSyncConfig>("quellin/Balloon");
  // The second record names the config, as in ToyWorld::ReceiveToy, so this entity becomes a
  // balloon while the other records stay those of a guest.
  records[1] = world.schema.New(16, {balloon.GetNetworkAssetId(), false});
  // Nobody waits for the task, so the ten frames below give the load time to end before the entity
  // comes.
  world.bridge.SceneManager()->LoadSceneAdditive("scenes/Fair", true).Forget();
  world.Frames(10);
  world.client.Create({6}, records);
  EXPECT_TRUE(world.Find({6})) << "its objects have moved into the bridge's scene";

  // Makes a new scene by that name, has objects instantiated there, and tells whether the entity
  // got one. The entities are not destroyed in between, so each call needs an id of its own.
  const auto isSeenIn = [&](const std::string& space, Entity entity) {
    world.bridge.SetInstantiationScene(engine::Scenes::Make("scenes/" + space));
    world.client.Create(entity, records);
    return world.Find(entity) != nullptr;
  };
  EXPECT_TRUE(isSeenIn("Fair", {7})) << "its file names what names the config";
  // This is the one creation that fails, and it accounts for the single line expected below. The
  // third call then shows that a failure in one space does not spoil the config for another.
  EXPECT_FALSE(isSeenIn("Empty", {8}));
  EXPECT_TRUE(isSeenIn("Fair", {9})) << "the second time";
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("Can't find Sync Config")));
}

/// Whether the bridge is kept when other scenes replace its own.
struct MergedScene : testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(Keeping, MergedScene, testing::Bool());

TEST_P(MergedScene, ShowsWhatOthersHaveMadeOfItsTemplatesBeforeAndMakeLater) {
  // The chained assignment gives both flags the parameter's value, so the two runs are true with
  // true and false with false.
  NetworkedWorld world([](QuellinBridge& bridge) {
    bridge.mainBridge = bridge.enableClientConnections = GetParam();
  });
  engine::Types::Add<Stall>();
  world.client.Enter();
  auto records = world.Guest("Ben");
  const auto& balloon = *engine::Assets::Load<QuellinSyncConfig>("quellin/Balloon");
  records[1] = world.schema.New(16, {balloon.GetNetworkAssetId(), false});
  // Entity 7 comes before the scene is loaded and entity 8 after it. Both are looked up only at
  // the end, so nothing is claimed about 7 in the meantime, just that it has its object once the
  // scene is there.
  world.client.Create({7}, records);
  world.Frames();
  world.bridge.SceneManager()->LoadSceneAdditive("scenes/Fair", true).Forget();
  world.Frames(10);
  world.client.Create({8}, records);
  EXPECT_TRUE(world.Find({7}));
  EXPECT_TRUE(world.Find({8}));
  const auto* stall = engine::Scenes::FindObject("Stall");
  ASSERT_TRUE(stall);
  EXPECT_EQ(stall->GetScene(), engine::Scenes::Active());
}

/// A template whose load the test ends.
struct SlowProvider : sync::INetworkObjectProvider {
  // Every load gets its task from this one source, whatever id it asks for, so a single Arrive
  // ends all loads that were begun since the source was last replaced.
  engine::TaskSource<engine::Ref<QuellinSync>> source;
  engine::Task<engine::Ref<QuellinSync>> LoadAsset(std::string) override { return source.Get(); }
  void Arrive() { source.Succeed(engine::Template("templates/Guest")->Get<QuellinSync>()); }
};

TEST(Templates, ThatTakeTheirTimeToLoadAreNotUsedForWhatHasEndedMeanwhile) {
  NetworkedWorld world;
  world.client.Enter();
  const auto slow = std::shared_ptr<SlowProvider>(new SlowProvider, engine::Expiring());
  Config().objectProvider = slow;
  world.client.Create({7}, world.Guest("Ben"));
  world.client.Create({8}, world.Guest("Carl"));
  // Both entities are still waiting for the template here. The object that finally appears must
  // show the newest state, Charles and not Carl, and the entity that is destroyed next must get
  // none at all.
  world.client.Update({8}, {world.schema.New(NetworkedWorld::kBadge, {world.Text("Charles")})});
  world.client.Destroy({7});
  slow->Arrive();
  EXPECT_FALSE(world.Find({7}));
  ASSERT_TRUE(world.Find({8}));
  EXPECT_EQ(world.Find({8})->name, "Charles");

  // The old source has already succeeded, so a load from it would be over at once and could not
  // come too late.
  slow->source = {};
  world.client.Create({9}, world.Guest("Dan"));
  world.client.Leave();
  world.client.Enter();
  // The same id stands for a new entity after the client has entered again, this time without
  // records. The load begun for the earlier one must not provide it with an object.
  world.client.Create({9}, {});
  slow->Arrive();
  EXPECT_FALSE(world.Find({9}));
}

TEST(Templates, ThatAreMissingLeaveTheirEntityWithoutAnObject) {
  NetworkedWorld world;
  world.client.Enter();
  // The working provider is kept to be put back below. The one that replaces it has been given no
  // template to refer to.
  const auto provider = std::exchange(Config().objectProvider, nullptr);
  Config().objectProvider.reset(new sync::DirectReferenceProvider, engine::Expiring());
  world.client.Create({7}, world.Guest("Ben"));
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("a missing template")));

  // The next object of that template is this client's own.
  Config().objectProvider = provider;
  // If the failed entity were still waiting for an object, this one could be mistaken for it and
  // would lack authority.
  EXPECT_TRUE(world.AddGuest().Sync().HasStateAuthority());
}

TEST(Templates, AndTheirConfigsMayNameEachOther) {
  NetworkedWorld world;
  // The first round loads the config before the template, the second lets the template bring its
  // config along.
  for (const bool isConfigFirst : {true, false}) {
    if (isConfigFirst) engine::Assets::Load("quellin/Note");
    const auto& note = *engine::Template("templates/Note")->Get<QuellinSync>();
    EXPECT_EQ(note.quellinSyncConfig.Get(), engine::Assets::Load("quellin/Note"));
    EXPECT_EQ(note.quellinSyncConfig->objectProvider->LoadAsset("note").Result(), &note);
    // Without letting go of both, the second round would find them loaded and the order would make
    // no difference.
    engine::Assets::ReleaseBelow("quellin");
    engine::ReleaseTemplatesBelow("templates");
  }
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST(Templates, MayLeaveTheirObjectsInPlaceWhenTheEntitiesEnd) {
  NetworkedWorld world;
  world.client.Enter();
  // The config owns the instantiator from the next line on; the plain pointer only serves to
  // change its setting between the rounds.
  auto* instantiator = new sync::QuellinSyncInstantiator;
  Config().objectInstantiator.reset(instantiator, engine::Expiring());
  for (const bool keepsComponent : {false, true}) {
    instantiator->onDestroyBehaviour = keepsComponent;
    world.client.Create({7}, world.Guest("Ben"));
    const engine::Ref<Badge> badge = world.Find({7});
    const engine::Ref<QuellinSync> sync = &badge->Sync();
    world.client.Destroy({7});
    world.Frames(2);
    EXPECT_TRUE(badge && badge->IsActiveAndEnabled());
    // With false the component goes and the object stays; with true the component stays too, but
    // disabled and without an entity, as the next line checks.
    EXPECT_EQ(static_cast<bool>(sync), keepsComponent);
    EXPECT_FALSE(sync && (sync->IsEnabled() || sync->EntityState()));
  }
}

TEST(Templates, OfTheContentAreHeldWhileTheyHaveObjects) {
  NetworkedWorld world;
  world.client.Enter();
  auto* provider = new sync::AddressablesProvider;
  Config().objectProvider.reset(provider, engine::Expiring());
  engine::Content::Start();
  world.client.Create({6}, world.Guest("Ann"));
  ASSERT_TRUE(world.Until([&] { return !world.lines.Texts().empty(); })) << "its id is no key";
  world.Frames(2);
  EXPECT_THAT(world.lines.Texts(),
              testing::Contains(HasSubstr("failed to load from Addressables")));

  provider->assetReference = engine::ContentReference("templates/Guest");
  // Two entities share one reference, so its load has two users.
  for (const std::uint32_t entity : {7, 8}) world.client.Create({entity}, world.Guest("Ben"));
  ASSERT_TRUE(world.Until([&] { return world.Find({7}) && world.Find({8}); }));
  for (const std::uint32_t entity : {7, 8}) {
    // Asked before each end: first with both objects there, then with only entity 8's left. The
    // load may go only after the second, as checked below the loop.
    EXPECT_TRUE(provider->assetReference.HasLoad());
    world.client.Destroy({entity});
    world.Frames(2);
  }
  EXPECT_FALSE(provider->assetReference.HasLoad());
}

TEST(Templates, GiveTheApplicationObjectsOfItsOwn) {
  NetworkedWorld world;
  world.client.Enter();
  // The result is read without a frame in between, so the instance has to be ready at once.
  const auto guest = Config().GetInstance(engine::Scenes::Active(), {1, 2, 3}).Result();
  ASSERT_TRUE(guest);
  EXPECT_EQ(guest->GetTransform().Position(), engine::Vector3(1, 2, 3));
  EXPECT_TRUE(guest->EntityState());
  Config().ReleaseInstance(*guest);
  world.Frames();
  EXPECT_FALSE(guest);
}

TEST(Templates, AreLetGoWhenTheProgramQuitsAndAllBridgesHaveLeft) {
  struct Provider : SlowProvider {
    // Counts instead of noting a flag, so that being told twice fails as well.
    int quits = 0;
    void OnApplicationQuit() override { ++quits; }
  };
  // One that has come along from another scene has left nothing there.
  NetworkedWorld world(
      [](QuellinBridge& bridge) { bridge.mainBridge = bridge.enableClientConnections = true; });
  const auto provider = std::shared_ptr<Provider>(new Provider, engine::Expiring());
  Config().objectProvider = provider;
  world.client.Enter();
  const engine::Hold memory(&world.bridge);
  engine::Application::End();
  EXPECT_FALSE(world.client.IsConnected());
  EXPECT_EQ(provider->quits, 1);
}

TEST(Pool, KeepsObjectsForTheirNextEntity) {
  NetworkedWorld world;
  const auto& pooled = *engine::Assets::Load<sync::QuellinSyncConfig>("quellin/Pooled");
  // The cast gives null if the file names another kind of instantiator. The pool then goes to the
  // guest config, so that the guests below come out of it.
  const auto pool = std::dynamic_pointer_cast<sync::NetworkPool>(pooled.objectInstantiator);
  ASSERT_TRUE(pool) << "a file can name one";
  Config().objectInstantiator = pool;
  world.Frames();  // the bridge starts
  EXPECT_EQ(pool->CountInactive(), 2);

  world.client.Enter();
  // Two objects lie ready for three entities, so the third has to be made anew.
  for (const std::uint32_t entity : {7, 8, 9}) world.client.Create({entity}, world.Guest("Ben"));
  EXPECT_EQ(pool->CountInactive(), 0);
  const engine::Ref<Badge> first = world.Find({7});
  ASSERT_TRUE(first);
  EXPECT_EQ(first->Owner().GetScene(), engine::Scenes::Active());
  EXPECT_EQ(first->GetTransform().Position(), engine::Vector3(1, 2, 3));

  for (const std::uint32_t entity : {7, 8, 9}) world.client.Destroy({entity});
  world.Frames(2);
  // Three come back and only two are kept. The object of entity 7 must be among them, as the lines
  // below go on using it.
  EXPECT_EQ(pool->CountInactive(), 2);
  // It lies in the pool already, and giving it back a second time would let two entities have the
  // same object.
  EXPECT_THROW(pool->Destroy(first->Sync()), std::logic_error);
  first->Owner().SetActive(true);
  EXPECT_FALSE(first->Sync().EntityState()) << "it would come back for all";
  world.client.Create({10}, world.Guest("Dan"));
  EXPECT_EQ(pool->CountInactive(), 1);
  // The object was Ben's before, so a name left over from him would show here.
  EXPECT_EQ(world.Find({10})->name, "Dan");
  EXPECT_THAT(world.lines.Texts(), IsEmpty());

  const engine::Ref<Badge> hat = &world.AddGuest("Hat", [&](QuellinSync& sync) {
    sync.GetTransform().SetParent(&world.Find({10})->GetTransform());
  });
  world.client.Destroy({10});
  world.Frames(2);
  EXPECT_FALSE(hat) << "the next one would have it on";
}

TEST(Pool, HasRoomForAllThatComesAgainUnderItsOldId) {
  NetworkedWorld world;
  const auto pool = std::shared_ptr<sync::NetworkPool>(new sync::NetworkPool, engine::Expiring());
  // Three guests besides the door come in each round, one more than the pool may keep.
  pool->maxSize = 2;
  Config().objectInstantiator = pool;
  engine::Template("templates/Guest")->Get<QuellinSync>()->uniquenessType =
      sync::UniquenessType::NoDuplicates;
  auto& hall = engine::SceneObject::Make("Hall");
  const Badge& door = world.AddGuest("Door", [&](QuellinSync& sync) {
    sync.GetTransform().SetParent(&hall.GetTransform());
    // The entity that brings the same unique id must take over this object instead of getting one
    // from the pool.
    sync.quellinUUID = "door";
  });
  std::uint32_t entity = 7;
  for (const std::string when : {"at first", "after the line was lost"}) {
    world.client.Enter();
    for (const std::string name : {"Ann", "door", "Ben", "Carl"}) {
      auto records = world.Guest(name);
      records.push_back(world.schema.New(BuiltIn::UniqueID, {world.Text(name)}));
      // Counted up before use, so the first round has the entities 8 to 11 and the second 12 to
      // 15: new entities under the old unique ids.
      world.client.Create({++entity}, records);
      const Badge* found = world.Find({entity});
      ASSERT_TRUE(found) << name << " " << when;
      EXPECT_EQ(found->name, name);
      EXPECT_TRUE(found->Owner().IsActiveInHierarchy()) << name << " " << when;
      EXPECT_EQ(found == &door, name == "door");
    }
    world.client.Leave();
  }
  // The end of its entity must not have put the door away with the pool's objects.
  EXPECT_EQ(door.GetTransform().Parent(), &hall.GetTransform());
}

TEST(Pool, WithoutRoomIsRefused) {
  const auto pool = std::shared_ptr<sync::NetworkPool>(new sync::NetworkPool, engine::Expiring());
  pool->maxSize = 0;
  NetworkedWorld world;
  Config().objectInstantiator = pool;
  // The refusal comes when the bridge starts and is a line to read, not an exception that reaches
  // the test.
  world.Frames();
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("Max Size must be greater than 0")));
}

}  // namespace
}  // namespace quellin::bridge
