/*
 * Checks a networked object by itself: its name, its settings, the bindings that tie members of
 * Badge to the network, the events it raises and how it finds its bridge. NetworkedWorld supplies
 * guests, either made here with AddGuest or received through world.client.Create, and collects
 * what is logged in world.lines. The function given to AddGuest changes the sync before the object
 * joins, which is the moment when settings and bindings are checked. A failure in one binding or
 * listener is expected to be logged and not to stop the others.
 */
#include "quellin/bridge/tests/NetworkedWorld.h"
#include "quellin/sync/ComponentActions.h"

namespace quellin::bridge {
namespace {

using sync::QuellinSync;
using testing::ElementsAre, testing::HasSubstr;

TEST(QuellinSync, ShowsByItsNameThatOthersDecide) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({7}, world.Guest("Ben"));
  // A reference, so the checks below see each new name without another look at the object.
  const std::string& name = world.Find({7})->Owner().name;
  EXPECT_EQ(name, "[network] Guest");
  // Authority over input is not authority over state, so the mark stays until Full arrives.
  world.client.Give({7}, AuthorityType::Input);
  EXPECT_EQ(name, "[network] Guest");
  world.client.Give({7}, AuthorityType::Full);
  EXPECT_EQ(name, "Guest");
}

TEST(QuellinSync, PutsSettingsRightThatCantWork) {
  NetworkedWorld world;
  world.client.Enter();
  // An object that outlives its owner needs somebody able to take it over, so these two settings
  // contradict each other. The transfer setting gives way, and a line in the log says so.
  Badge& lasting = world.AddGuest("Ann", [](QuellinSync& sync) {
    sync.lifetimeType = sync::LifetimeType::Persistent;
    sync.authorityTransferConfig = sync::AuthorityTransferConfig::NotTransferable;
  });
  EXPECT_EQ(lasting.Sync().authorityTransferConfig, sync::AuthorityTransferConfig::Stealing);
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("Forcing to Stealing")));
}

TEST(QuellinSync, ReplicatesWhatItCanOfATemplateThatDoesNotFitItsTable) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Take();
  // One of the two bindings has no entry in the baked table. It is dropped with a message, while
  // the name beside it still goes out with the object.
  Badge& guest = world.AddGuest("Ann", [](QuellinSync& sync) {
    sync.bindings = {{.engineComponent = &sync, .guid = "lost"},
                     {.engineComponent = &sync, .guid = "name"}};
  });
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("No Baked Binding 'lost' for 'Guest'")));
  EXPECT_EQ(guest.Sync().Bindings().size(), 1u);
  world.Frames();
  EXPECT_THAT(world.client.Take(), ElementsAre(HasSubstr("create"), "update 32768: Badge(Ann)"));

  // Here the whole table is missing, not just one entry, and that too ends in a message rather
  // than an exception.
  world.AddGuest("Ben", [](QuellinSync& sync) { sync.bakedScriptType = "Nobody's"; });
  EXPECT_THAT(world.lines.Texts().back(), HasSubstr("Type not found: Nobody's"));
}

TEST(QuellinSync, TakesFromAFileWhatOtherToolsCallItsSettings) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Take();
  // The file's keys differ from the members they set: unsyncedNetworkEntityPriority fills
  // unsyncedEntityPriority, and setOnRemote and resetOnAuthority fill enableOnRemote and
  // disableOnAuthority. Enumerators are given by name.
  const auto file = engine::ParseJson(R"({"objects": [
    {"template": "templates/Guest", "components": [
      {"type": "QuellinSync", "isGlobal": true, "assetVersion": "7",
       "unsyncedNetworkEntityPriority": "UniqueId", "RigidbodyUpdateMode": "Manual"},
      {"type": "KinematicRigidbodyComponentAction",
       "setOnRemote": false, "resetOnAuthority": false},
      {"type": "KinematicRigidbody2DComponentAction",
       "setOnRemote": false, "resetOnAuthority": false}]}]})");
  // Building starts before the objects are made and is finished after, and only then is it checked
  // what they sent and logged.
  engine::Building scene;
  const auto* guest = engine::BuildObjects(file, "Elsewhere").at(0);
  scene.Finish();
  EXPECT_THAT(world.lines.Texts(), testing::IsEmpty());
  EXPECT_THAT(world.client.Take(), ElementsAre(HasSubstr("Global()")));
  const auto& sync = *guest->Get<QuellinSync>();
  EXPECT_EQ(sync.unsyncedEntityPriority, sync::UnsyncedNetworkEntityPriority::UniqueId);
  EXPECT_EQ(sync.rigidbodyUpdateMode, sync::RigidbodyMode::Manual);
  for (const auto* action : guest->GetAll<sync::KinematicRigidbodyComponentAction>()) {
    EXPECT_FALSE(action->enableOnRemote || action->disableOnAuthority);
  }
}

TEST(QuellinSync, FindsItsBindings) {
  NetworkedWorld world;
  Badge& guest = world.AddGuest();
  const QuellinSync& sync = guest.Sync();
  const bindings::Binding* size = sync.TryGetBindingByGuid("size");
  ASSERT_TRUE(size);
  EXPECT_EQ(sync.TryGetBinding(typeid(Badge), "size"), size);
  // The type has to match as well as the name.
  EXPECT_FALSE(sync.TryGetBinding(typeid(engine::Component), "size"));
  EXPECT_EQ(sync.GetBakedValueBinding<bindings::ValueBinding<int>>("mood"),
            sync.TryGetBindingByGuid("mood"));
  // A binding is found only as the type of value it has: the name is text, so asking for an int
  // gives null.
  EXPECT_FALSE(sync.GetBakedValueBinding<bindings::ValueBinding<int>>("name"));
  EXPECT_EQ(sync.GetBindingForDescriptor(bindings::Field<&Badge::size>("size"), guest), size);
  // The descriptor's name exists but points to another member, so there is no match.
  EXPECT_FALSE(sync.GetBindingForDescriptor(bindings::Field<&Badge::mood>("size"), guest));
  // Only the badge goes. The sync on the same object lives on and must no longer offer a binding
  // to the destroyed component.
  engine::DestroyNow(&guest);
  EXPECT_FALSE(sync.TryGetBindingByGuid("size"));
}

TEST(QuellinSync, SendsAMemberAsLongAsItHasABinding) {
  NetworkedWorld world;
  world.client.Enter();
  Badge& guest = world.AddGuest();
  QuellinSync& sync = guest.Sync();
  // Takes twice: the first drops what was sent earlier, the second returns what four frames have
  // sent.
  const auto told = [&] {
    world.client.Take();
    world.Frames(4);
    return world.client.Take();
  };
  told();
  const auto size = bindings::Field<&Badge::size>("size");
  // Adding a binding that is there and removing one that is not both return false and change
  // nothing.
  EXPECT_FALSE(sync.AddBinding(guest, size));
  EXPECT_TRUE(sync.RemoveBinding(guest, size));
  EXPECT_FALSE(sync.RemoveBinding(guest, size));
  // Changed while nothing is bound to it. The 5 goes out later, when the binding is back, although
  // the member is not set again.
  guest.size = 5;
  sync.Updater()->ManuallySendAllChanges(true);
  EXPECT_THAT(told(), testing::IsEmpty());
  EXPECT_TRUE(sync.AddBinding(guest, size));
  EXPECT_THAT(told(), ElementsAre("update 32768: Badge(5)"));

  // A binding can be added only if the baked table knows it.
  EXPECT_FALSE(sync.AddBinding(guest, bindings::Field<&Badge::isTorn>("isTorn")));
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("No Baked Binding 'isTorn'")));
}

// Goes through four arrivals, with and without authority, early or late in a frame. In each the
// command that came along with the entity has to be heard once, and a later change of authority
// must not repeat it.
TEST(QuellinSync, TellsItsScriptOnceWhatAnObjectCameWith) {
  struct Doorbell : engine::Component {
    std::function<void()> ring;
    void EachFrameLate() override {
      // The function is swapped for an empty one before it runs, so it rings in one frame only.
      std::exchange(ring, [] {})();
    }
  };
  NetworkedWorld world;
  world.client.Enter();
  auto& bell = world.Add<Doorbell>();
  std::uint32_t number = 7;
  for (const auto authority : {AuthorityType::None, AuthorityType::Full}) {
    for (const bool comesLate : {false, true}) {
      const Entity entity{number++};
      // Takes the entity by value, because the bell keeps a copy of this function and calls it
      // later.
      const auto arrive = [&, entity] {
        auto records = world.Guest("Ben");
        records.back() = world.schema.New(
            world.kBadge, {world.Text("Ben"), std::int32_t{1}, world.Text("Chess")});
        world.client.Create(entity, records, authority);
      };
      comesLate ? void(bell.ring = arrive) : arrive();
      world.Frames(3);
      world.client.Give(entity, AuthorityType::Input);
      world.Frames(3);
      EXPECT_THAT(world.Find(entity)->heard, ElementsAre("joins Chess"));
    }
  }
}

TEST(QuellinSync, BearsAMemberThatRemovesABindingWhenItIsSet) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({7}, world.Guest("Ben"));
  Badge& ben = *world.Find({7});
  world.Frames();
  // Runs in the middle of applying an update and takes away both the binding being set and another
  // one. Whoever walks through the bindings must survive that.
  ben.whenMoodChanges = [&] {
    ben.Owner().SetActive(false);
    ben.Sync().RemoveBinding(ben, bindings::Property<&Badge::Mood, &Badge::SetMood>("mood"));
    ben.Sync().RemoveBinding(ben, bindings::Field<&Badge::size>("size"));
  };
  world.client.Update({7}, {world.schema.New(world.kMood, {std::int32_t{5}})});
  // No frame passes before the checks, so the mood has to be set within these two calls.
  world.client.Give({7}, AuthorityType::Full);
  EXPECT_EQ(ben.mood, 5);
  EXPECT_FALSE(ben.Sync().TryGetBindingByGuid("size"));
}

TEST(QuellinSync, LooksForTheBridgeOfItsSceneUnlessSomebodyChooses) {
  NetworkedWorld world;
  const auto other = engine::Scenes::Make("Other");
  // Guests are now made in a scene without a bridge, so the first one finds none and stays
  // disabled.
  engine::Scenes::SetActive(other);
  EXPECT_FALSE(world.AddGuest().Sync().IsEnabled());

  QuellinSync::BridgeResolve = [&](QuellinSync&) { return &world.bridge; };
  EXPECT_EQ(world.AddGuest().Sync().QuellinBridge(), &world.bridge);
  // Emptied, so that the next guest gets its bridge from the store's function and not from this
  // one.
  QuellinSync::BridgeResolve = {};
  sync::QuellinBridgeStore::SetBridgeResolve([&](engine::Component&) { return &world.bridge; });
  EXPECT_EQ(world.AddGuest().Sync().QuellinBridge(), &world.bridge);
}

TEST(QuellinSync, TellsItsListenersInOrderAndBearsOneThatFails) {
  struct Listener : engine::Component {
    std::string heard;
    void Before() { heard += "before "; }
    void Joined() {
      heard += "joined ";
      throw std::runtime_error("tired");
    }
    void Decides() { heard += "decides "; }
  };
  NetworkedWorld world;
  // The listeners are added while there is no connection yet; entering raises all three events in
  // turn. The second listener throws, and the third must still be called.
  auto& listener = world.Add<Listener>();
  QuellinSync& sync = world.AddGuest().Sync();
  sync.OnBeforeNetworkedInstantiation.Add(&listener, &Listener::Before);
  sync.OnNetworkedInstantiation.Add(&listener, &Listener::Joined);
  sync.OnStateAuthority.Add(&listener, &Listener::Decides);
  world.client.Enter();
  EXPECT_EQ(listener.heard, "before joined decides ");
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("tired")));
}

}  // namespace
}  // namespace quellin::bridge
