/*
 * Runs several clients of the same space inside one process and checks that what one person does
 * to a shared object is what the others see. A test opens a space once per person with Enter,
 * which builds the scene, joins the room and returns the scene that stands for that person. It
 * then acts in one scene, lets simulated time run with meeting.Pass or meeting.Until, and looks at
 * the object of the same name in the other scenes. Who decides over an object (its state
 * authority) matters throughout, and at the start it tends to be whoever entered first, so the
 * order of the Enter calls is part of a test. Outages are made by dropping a client's messages and
 * then waiting until it notices. The parameterized fixtures further down repeat this for added
 * scenes, for objects switched off locally and for random sequences of actions.
 */
#include <gmock/gmock.h>

#include <array>
#include <map>
#include <random>
#include <set>

#include "content/PersonsWay.h"
#include "content/objects/ObjectsTypes.h"
#include "content/objects/Spawners.h"
#include "engine/content/Content.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Opening.h"
#include "engine/scene/Reading.h"
#include "engine/text/Texts.h"
#include "engine/ui/InputField.h"
#include "engine/view/Renderer.h"
#include "player/building/AvatarObjectsPlacer.h"
#include "player/building/BuildingTypes.h"
#include "player/building/PlaceableObject.h"
#include "player/interaction/InteractionTypes.h"
#include "player/interaction/InteractiveObject.h"
#include "quellin/sync/QuellinBridgeStore.h"
#include "quellin/wire/TransportConditioner.h"
#include "rooms/QuellinExt.h"
#include "rooms/meetups/MeetupTypes.h"
#include "rooms/tests/Meeting.h"
#include "ui/transforms/TransformsTypes.h"
#include "world/simulation/SimulationTypes.h"

namespace zevrin::rooms::meetups {
namespace {

using engine::SceneObject;
using testing::HasSubstr, testing::Not;

/// People in a space whose file brings what all of them share.
struct SharedThingsTest : testing::Test {
  // The folders and types have to be known before a test body opens a space, because Build turns
  // the JSON of a scene into components of these types.
  SharedThingsTest() {
    engine::Assets::AddFolder(TEST_ASSETS);
    engine::Foreign::AddFolder(TEST_ASSETS);
    Meeting::RegisterTypes();
    player::building::RegisterBuildingTypes();
    player::interaction::RegisterInteractionTypes();
    ui::transforms::RegisterTransformsTypes();
    world::simulation::RegisterSimulationTypes();
    content::objects::RegisterObjectsTypes();
    RegisterMeetupTypes();
    engine::Content::Start();
  }

  /// Into a room that nobody else is in.
  void EnterNewRoom(engine::Scene scene) {
    // The old connection gets a second to end before the new one starts. A call adds a room of its
    // own although the name repeats, so two people who both call this are still apart afterwards.
    auto& bridge = *quellin::bridge::QuellinBridge::Find(scene);
    bridge.Disconnect();
    meeting.Pass(1);
    bridge.Connect(meeting.server->AddRoom({.name = "Another"}));
    EXPECT_TRUE(meeting.Until([&] { return bridge.IsConnected(); }));
    meeting.Pass(1);
  }

  /// The active scene as it is downloaded: a stranger has written it.
  static void Build() {
    // Works on whatever scene is active, so the scene to be filled must be active when this is
    // called. Enter calls it straight after opening one, and Add calls it from within the loading.
    const std::string key = engine::KeyOf(engine::Scenes::Active());
    // Stays in scope until the end of the function, so that both the building of the objects and
    // Finish happen while the stranger counts as the author. An unnamed temporary would end on
    // this line already.
    const engine::Reading reading(engine::Actor::Stranger, key);
    engine::Building building;
    engine::BuildObjects(engine::Assets::ReadJson(engine::Assets::FindFile(key, ".json")), key);
    building.Finish();
  }

  /// All are in one world here: a boat of one client would push that of another.
  engine::Scene Enter(const std::string& space, bool hasSolidBoat = true) {
    // The objects are built before the client joins, so they stand when the room's state arrives.
    // The collider has to go in between, or the new boat would already push the others while the
    // client connects.
    const auto client = meeting.Open(space);
    Build();
    if (!hasSolidBoat) Find(client.scene, "Ferry")->Get<engine::Collider>()->SetEnabled(false);
    meeting.Join(client);
    meeting.Pass(1);
    return client.scene;
  }

  /// A scene that the space adds to the open one, for whoever opens it. It is held for a while.
  engine::Scene Add(const std::string& name, engine::Scene space) {
    // The lambda refers to the parameters of this function. That holds because the function
    // doesn't return before the scene has been activated and given time to run.
    auto loading = engine::Scenes::Load(
        "scenes/" + name,
        [&] {
          auto& bridge = *quellin::bridge::QuellinBridge::Find(space);
          // The added scene has no bridge of its own and shares that of the space it is added to.
          // It is registered before Build, so that the objects can find it when they are made.
          quellin::sync::QuellinBridgeStore::RegisterBridge(bridge, engine::Scenes::Active(),
                                                            false);
          Build();
        },
        engine::LoadMode::Additive, false);
    // The last argument of Load holds the activation back. This short wait leaves the scene loaded
    // but not yet activated, as happens to a real visitor, before Activate lets it go on.
    meeting.Pass(0.1);
    loading.Activate();
    meeting.Pass(0.1);
    EXPECT_TRUE(engine::Scenes::SetActive(loading.GetScene()));
    meeting.Pass(1);
    return loading.GetScene();
  }

  /// Also one that is not active. The copies of others' objects are named "[network] Note".
  static SceneObject* Find(engine::Scene scene, const std::string& name) {
    // Compares the end of the name, so "Thing" finds a person's own "Thing" as well as "[network]
    // Thing", while "[network] Thing" finds a copy alone. The first match counts, root by root.
    // The result is null if there is none, and many callers use it unchecked, so there the object
    // must exist.
    for (const auto* root : scene.Roots()) {
      for (const auto* each : root->GetAllDownwards<engine::Transform>(engine::Seen::All)) {
        if (each->Owner().name.ends_with(name)) return &each->Owner();
      }
    }
    return nullptr;
  }
  static SceneObject* OthersAvatar(engine::Scene scene) {
    // Looks at the roots alone: an avatar that hangs on something else isn't found. With more than
    // one other person in the scene, the first in the order of the roots is returned.
    for (const auto* root : scene.Roots()) {
      auto* pawn = root->Get<QuellinPawn>();
      if (pawn && !pawn->sync().HasStateAuthority()) return &pawn->Owner();
    }
    return nullptr;
  }
  // The part may be a path such as "Helm/Reach", and it may be inactive. The object itself has to
  // exist, since the result of Find is used unchecked.
  static SceneObject& Part(engine::Scene scene, const std::string& name, const std::string& part) {
    return engine::Ref(Find(scene, name)->GetTransform().Find(part))->Owner();
  }
  // The half second lets the press travel to whoever decides and the result travel back. Tests
  // that need two presses in the same moment call Interact themselves instead.
  void Use(engine::Scene scene, const std::string& thing) {
    Find(scene, thing)->Get<player::interaction::InteractiveObject>()->Interact();
    meeting.Pass(0.5);
  }

  // Loses whatever is sent in both directions, but doesn't tell the client. For a while it still
  // believes that it is connected, and some tests act in just that time; CutOff waits until it has
  // noticed.
  static void BreakLine(engine::Scene scene) {
    quellin::bridge::QuellinBridge::Find(scene)->Client()->DebugSetNetworkCondition(
        {.sendDropRate = 1, .receiveDropRate = 1});
  }
  // May also be called when the line is broken already; then the twelve seconds are added to the
  // time that has passed since.
  void CutOff(engine::Scene scene) {
    BreakLine(scene);
    meeting.Pass(12);
    EXPECT_FALSE(quellin::bridge::QuellinBridge::Find(scene)->IsConnected());
  }
  // The line is mended first, as a reconnection over a line that loses everything could not
  // succeed. With andPass at 0 the caller can act in the first moment in which the bridge counts
  // as connected.
  void ComeBack(engine::Scene scene, double andPass = 2) {
    auto& bridge = *quellin::bridge::QuellinBridge::Find(scene);
    bridge.Client()->DebugSetNetworkCondition({});
    bridge.Reconnect();
    EXPECT_TRUE(meeting.Until([&] { return bridge.IsConnected(); }));
    meeting.Pass(andPass);
  }

  // Holds the server, the clock and the scenes of the clients. Functions given to its eachFrame
  // run while time passes, and those here refer to local variables of the tests.
  Meeting meeting;
};

// Three presses on a dark lamp make it lit, dark and lit, so Eve, who enters last, must find it
// lit. Ben presses twice in a row to show that the second press of the same person counts as well.
TEST_F(SharedThingsTest, ALampIsLitForAllWhoeverPressesAndForWhoeverComesLater) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  for (const auto& presser : {ann, ben, ben}) {
    const bool wasLit = Part(ann, "Lamp", "Lit").IsActive();
    Use(presser, "Lamp");
    EXPECT_EQ(Part(ann, "Lamp", "Lit").IsActive(), !wasLit);
    EXPECT_EQ(Part(ben, "Lamp", "Lit").IsActive(), !wasLit);
  }
  const auto eve = Enter("Hall");
  EXPECT_TRUE(Part(eve, "Lamp", "Lit").IsActive());
}

/// Ann's laptop is closed, and it is she who decides over the lamp.
TEST_F(SharedThingsTest, APullThatNobodyHearsCountsOnce) {
  const auto ann = Enter("Hall"), ben = Enter("Hall"), eve = Enter("Hall");
  const auto isLit = [](engine::Scene scene) { return Part(scene, "Lamp", "Lit").IsActive(); };
  // Ann has entered first and so decides. With her line broken, presses that are meant for her get
  // no answer until the room gives her up.
  auto& line = *quellin::bridge::QuellinBridge::Find(ann)->Client();
  line.DebugSetNetworkCondition({.sendDropRate = 1, .receiveDropRate = 1});
  for (const auto& presser : {ben, eve, ben}) Use(presser, "Lamp");
  meeting.Pass(3);
  Use(ben, "Lamp");
  // Four presses after about five seconds, and still dark: the lamp doesn't change at the one who
  // presses before somebody who decides has agreed.
  EXPECT_FALSE(isLit(ben));
  // As soon as another client decides in Ann's place, the waiting presses take effect as one wish
  // to have the lamp lit. If the four were counted one by one, they would cancel out and leave it
  // dark.
  EXPECT_TRUE(meeting.Until([&] { return isLit(ben) && isLit(eve); }));
  // Ten more seconds, so that a press that is delivered late or a second time would show as a lamp
  // gone dark.
  meeting.Pass(10);
  EXPECT_TRUE(isLit(ben) && isLit(eve)) << "all have wished the same";
  // Now there is somebody to answer, so presses count singly again: lit, then dark, lit and dark.
  Use(eve, "Lamp");
  Use(ben, "Lamp");
  Use(eve, "Lamp");
  EXPECT_FALSE(isLit(ben) || isLit(eve));
}

// No time passes between the two presses, so both are on their way to Ann together. Two pulls
// leave a dark lamp dark, and the fourteen seconds of looking would show a press that is sent once
// more later on.
TEST_F(SharedThingsTest, OfTwoWhoPressAtOnceNobodyPressesAgainLater) {
  const auto ann = Enter("Hall"), ben = Enter("Hall"), eve = Enter("Hall");
  for (const auto& presser : {ben, eve}) {
    Find(presser, "Lamp")->Get<player::interaction::InteractiveObject>()->Interact();
  }
  for (int second = 0; second < 14; ++second) {
    meeting.Pass(1);
    EXPECT_FALSE(Part(ann, "Lamp", "Lit").IsActive()) << "after " << second;
  }
}

// Three hundred frames are five seconds. In that time Ann and Ben press 25 times each, in frames
// 0, 12, 24 and 5, 17, 29 and so on, never in the same frame, while Eve's client sends 1500
// commands.
TEST_F(SharedThingsTest, ALampRestsAsSoonAsNobodyPressesHoweverOftenTheyDid) {
  const auto ann = Enter("Hall"), ben = Enter("Hall"), eve = Enter("Hall");
  const auto press = [](engine::Scene scene) {
    Find(scene, "Lamp")->Get<player::interaction::InteractiveObject>()->Interact();
  };
  // Eve's client sends the command itself, past the InteractiveObject and whatever that does to
  // limit or repeat a press.
  auto& stranger = *Find(eve, "Lamp")->Get<QuellinVoidCommand>();
  for (int frame = 0; frame < 300; ++frame) {
    if (frame % 12 == 0) press(ann);
    if (frame % 12 == 5) press(ben);
    for (int i = 0; i < 5; ++i) {
      stranger.sync->commands.SendCommand(
          &QuellinVoidCommand::ExecuteCommand,
          {.target = quellin::MessageTarget::StateAuthorityOnly, .receiver = &stranger});
    }
    meeting.Pass(1 / 60.0);
  }
  meeting.Pass(1);
  // How many of the commands are carried out isn't fixed, so the state reached is taken as it is.
  // What is tested is that it then stays the same for ten seconds in all three scenes.
  const bool isLit = Part(ann, "Lamp", "Lit").IsActive();
  for (int i = 0; i < 100; ++i) {
    meeting.Pass(0.1);
    for (const auto& scene : {ann, ben, eve}) {
      ASSERT_EQ(Part(scene, "Lamp", "Lit").IsActive(), isLit) << "after " << i;
    }
  }
  // The flood must not have left the lamp deaf: a single ordinary press still turns it.
  Use(ben, "Lamp");
  EXPECT_EQ(Part(ann, "Lamp", "Lit").IsActive(), !isLit);
}

/// Ann decides over the lever, and it leads her on as soon as she sees it pulled.
TEST_F(SharedThingsTest, ALeverThatLeadsWhoeverDecidesOverItAwayIsPulledForAll) {
  // Four rounds: the one who decides pulls the lever herself or somebody else does, with a perfect
  // line and with one that loses 30 percent of what Ann sends.
  for (const bool isPulledByAnn : {true, false}) {
    for (const float lost : {0.0f, 0.3f}) {
      SCOPED_TRACE(std::to_string(isPulledByAnn) + " " + std::to_string(lost));
      const auto ann = Enter("Hall"), ben = Enter("Hall"), eve = Enter("Hall");
      quellin::bridge::QuellinBridge::Find(ann)->Client()->DebugSetNetworkCondition(
          {.sendDropRate = lost});
      bool isLed = false;
      meeting.eachFrame = [&] {
        // The flag is asked first for two reasons: Ann must be led away once, not again in each
        // frame in which the lever is still pulled, and after her scene is unloaded Part would
        // find no lever to look at.
        if (isLed || !Part(ann, "Lamp", "Lit").IsActive()) return;
        isLed = true;
        // She leaves when WhenTold is done and not at once. If she were gone before the others had
        // heard of the pull, nobody who knows of it would remain.
        content::PersonsWay::WhenTold().WhenDone([&] { engine::Scenes::Unload(ann).Forget(); });
      };
      Find(isPulledByAnn ? ann : ben, "Lamp")
          ->Get<player::interaction::InteractiveObject>()
          ->Interact();
      EXPECT_TRUE(meeting.Until([&] { return !ann.IsLoaded(); }));
      meeting.Pass(2);
      EXPECT_TRUE(Part(ben, "Lamp", "Lit").IsActive());
      EXPECT_TRUE(Part(eve, "Lamp", "Lit").IsActive());
      for (const auto& scene : {ben, eve}) engine::Scenes::Unload(scene).Forget();
      // The old function refers to variables of this round, so it is replaced before they go out
      // of scope and more time passes.
      meeting.eachFrame = [] {};
      // The next round enters the same space and needs a dark lamp: a room that still remembered
      // the pull would lead Ann away before anybody has pressed.
      meeting.Pass(70);  // the room ends
    }
  }
}

// With 0.3 seconds of delay the press is still under way when Ben sets out. His scene must stay
// until it has been sent, while Ann, who decides, has to carry it out after he is gone.
TEST_F(SharedThingsTest, WhoeverPressesAndLeavesIsHeardByWhoeverDecides) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  quellin::bridge::QuellinBridge::Find(ben)->Client()->DebugSetNetworkCondition(
      {.sendDelaySec = 0.3f});
  Find(ben, "Lamp")->Get<player::interaction::InteractiveObject>()->Interact();
  content::PersonsWay::WhenTold().WhenDone([&] { engine::Scenes::Unload(ben).Forget(); });
  EXPECT_TRUE(meeting.Until([&] { return !ben.IsLoaded(); }));
  meeting.Pass(1);
  EXPECT_TRUE(Part(ann, "Lamp", "Lit").IsActive());
}

TEST_F(SharedThingsTest, OneClientRunsWhatMustNotRunTwiceAndAnotherTakesItOver) {
  // The part "Guide" is on at one client at a time, and Ann has it because she was first. When she
  // disconnects, Ben's client has to switch on its own.
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  const auto runs = [](engine::Scene scene) { return Part(scene, "Host", "Guide").IsActive(); };
  EXPECT_TRUE(runs(ann));
  EXPECT_FALSE(runs(ben));
  quellin::bridge::QuellinBridge::Find(ann)->Disconnect();
  EXPECT_TRUE(meeting.Until([&] { return runs(ben); }));
}

// Ben takes along the state that he last saw into a room where nobody can tell it to him: the lamp
// lit and the crate at x = 7. He also has to decide there over things that were Ann's before.
TEST_F(SharedThingsTest, WhatASpaceSharesStaysWhoeverGoes) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  Use(ann, "Lamp");
  Find(ann, "Crate")->GetTransform().SetPosition({7, 0, 0});
  meeting.Pass(0.5);
  EnterNewRoom(ben);
  EXPECT_TRUE(Part(ben, "Lamp", "Lit").IsActive());
  EXPECT_EQ(Find(ben, "Crate")->GetTransform().Position(), engine::Vector3(7, 0, 0));
  for (const char* thing : {"Lamp", "Crate", "Ferry"}) {
    EXPECT_TRUE(Find(ben, thing)->IsActiveInHierarchy()) << thing;
  }
  // While another client decides over the boat, its copy is kinematic and merely follows. Alone in
  // the room, Ben has to simulate it himself.
  EXPECT_FALSE(Find(ben, "Ferry")->Get<engine::Rigidbody>()->isKinematic) << "it floats";
  EXPECT_TRUE(Part(ben, "Host", "Guide").IsActive());

  // There it is like in any other room.
  Use(ben, "Lamp");
  EXPECT_FALSE(Part(ben, "Lamp", "Lit").IsActive());
  EXPECT_TRUE(Part(ann, "Lamp", "Lit").IsActive());
  // Ann is alone first, so that she comes to decide over a lit lamp of her own. Then she joins
  // Ben's room, where it is dark, and the state of the room has to win over the one that she
  // brings.
  EnterNewRoom(ann);
  auto& bridge = *quellin::bridge::QuellinBridge::Find(ann);
  bridge.Disconnect();
  // The endpoint that Ben's client used last leads Ann into the very room that he is in.
  bridge.Connect(quellin::bridge::QuellinBridge::Find(ben)->Client()->LastEndpointData());
  EXPECT_TRUE(meeting.Until([&] { return !Part(ann, "Lamp", "Lit").IsActive(); }));
  Use(ann, "Lamp");
  EXPECT_TRUE(Part(ben, "Lamp", "Lit").IsActive());
}

// Both take a turn, so the second has to get the crate from the first. The expected x is 2 for Ben
// and 3 for Ann.
TEST_F(SharedThingsTest, WhatSomebodyCarriesAwayStandsThereForAll) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  float x = 1;
  for (const auto& [carrier, other] : {std::pair(ben, ann), std::pair(ann, ben)}) {
    auto& crate = *Find(carrier, "Crate")->Get<player::building::PlaceableObject>();
    x += 1;
    for (int i = 0; i < 30; ++i) {
      // A carried thing is moved anew in each frame, here for half a second, and Accommodate ends
      // it. The quarter turn about the vertical makes its forward direction point along x, which
      // is checked at the other's copy.
      crate.Relocate({x, 0, 0}, engine::Quaternion::AngleAxis(90, engine::Vector3::up), 0);
      meeting.Pass(1 / 60.0);
    }
    crate.Accommodate();
    meeting.Pass(0.5);
    const auto& seen = Find(other, "Crate")->GetTransform();
    // The copy is compared with where the carrier's crate really ended up, and not with the
    // position that was asked for.
    EXPECT_TRUE(Same(seen.Position(), crate.GetTransform().Position())) << x;
    EXPECT_TRUE(Same(seen.Forward(), engine::Vector3{1, 0, 0}));
  }
}

/// The shelf is twice as large as they are, and the jug and the light stay on it.
TEST_F(SharedThingsTest, WhatSomebodyHasTakenOffAnotherThingHangsThereForNobody) {
  // The vase hangs on the shelf in the scene file. Once it is taken off, it must neither move nor
  // change its size with the shelf at anybody's, also not for those who read the file again later.
  std::vector people = {Enter("Attic"), Enter("Attic")};
  const auto place = [](engine::Scene scene, const char* thing) -> engine::Transform& {
    return Find(scene, thing)->GetTransform();
  };
  // Raises what a real hand raises when it starts to move a thing, by which the thing becomes that
  // person's. The half second lets this happen before the caller sets the position.
  const auto take = [&](engine::Scene scene, const char* thing) {
    Find(scene, thing)->Get<player::building::PlaceableObject>()->OnStartMoving.Raise();
    meeting.Pass(0.5);
  };
  // Read while the vase still hangs on the larger shelf, so the later comparisons show that taking
  // it off has left its size as it was.
  const engine::Vector3 size = place(people[0], "Vase").Scale();
  engine::Vector3 vase{1, 0, 0}, shelf{5, 0, 0};
  // Reads vase and shelf by reference, so it expects the latest places. Parents are compared
  // within the same person's scene, as each person has a shelf object of his own.
  const auto expectForAll = [&](const std::string& when) {
    for (std::size_t i = 0; i < people.size(); ++i) {
      SCOPED_TRACE(when + ", at " + std::to_string(i));
      EXPECT_EQ(place(people[i], "Vase").Parent(), nullptr);
      EXPECT_TRUE(Same(place(people[i], "Vase").Position(), vase));
      EXPECT_TRUE(Same(place(people[i], "Vase").Scale(), size));
      EXPECT_TRUE(Same(place(people[i], "Shelf").Position(), shelf));
      for (const char* other : {"Jug", "Light"}) {
        EXPECT_EQ(place(people[i], other).Parent(), &place(people[i], "Shelf")) << other;
      }
      EXPECT_TRUE(Same(place(people[i], "Jug").LocalPosition(), engine::Vector3(1, 1, 0)));
      EXPECT_TRUE(Same(place(people[i], "Light").LocalPosition(), engine::Vector3(0, 2, 0)));
    }
  };
  take(people[1], "Vase");
  place(people[1], "Vase").SetParent(nullptr);
  place(people[1], "Vase").SetPosition(vase);
  meeting.Pass(1);
  expectForAll("Ben has taken it");

  people.push_back(Enter("Attic"));
  expectForAll("Eve comes");
  // Each of the three takes both things in turn, which moves them one further along z each time,
  // so both end at z = 3. The steps expect the new place and move the thing there in a single
  // expression.
  for (const auto& each : people) {
    take(each, "Shelf");
    place(each, "Shelf").SetPosition(shelf += {0, 0, 1});
    meeting.Pass(1);
    expectForAll("the shelf is moved");
    take(each, "Vase");
    place(each, "Vase").SetPosition(vase += {0, 0, 1});
    meeting.Pass(1);
    expectForAll("the vase is moved");
  }
  // One at a time goes away, so two others remain who know where everything is.
  for (const auto& each : people) {
    CutOff(each);
    ComeBack(each);
    expectForAll("after an outage");
  }
  // Here nobody remains connected who could keep the state. The lines break together and share one
  // wait, and with a pause of 0 the people return close after one another; what they remember
  // themselves has to be enough.
  for (const auto& each : people) BreakLine(each);
  meeting.Pass(12);
  for (const auto& each : people) ComeBack(each, 0);
  meeting.Pass(2);
  expectForAll("all were cut off");

  for (const auto& each : people) quellin::bridge::QuellinBridge::Find(each)->Disconnect();
  // The newcomer is opened and built but doesn't join, so for him the vase is still on the shelf
  // as in the file. When all four connect in the same moment, what the other three remember has to
  // win over that.
  people.push_back(meeting.Open("Attic").scene);
  Build();
  meeting.Pass(1);
  const auto room = meeting.server->AddRoom({.name = "Another"});
  for (const auto& each : people) quellin::bridge::QuellinBridge::Find(each)->Connect(room);
  meeting.Pass(5);
  expectForAll("all enter another room at once, one for the first time");
}

TEST_F(SharedThingsTest, WhatSomebodyHasMadeAndHasOffWorksForTheOthersAndEndsWithHim) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  // Copies are made in the active scene, so this decides whose things they are.
  engine::Scenes::SetActive(ann);
  const engine::Ref lamp = &engine::Copy(*engine::Template("templates/shared/Switch"));
  const engine::Ref crate = &engine::Copy(*engine::Template("templates/shared/Thing"));
  meeting.Pass(1);
  // Ann has her things off merely for herself. She still decides over them, so the lamp must still
  // answer Ben's press although it is inactive at hers.
  for (const auto& each : {lamp, crate}) each->SetActive(false);
  meeting.Pass(1);

  auto& light = Part(ben, "[network] Switch", "Lit");
  const bool wasLit = light.IsActive();
  Use(ben, "[network] Switch");
  EXPECT_EQ(light.IsActive(), !wasLit);
  const engine::Ref copy = Find(ben, "[network] Thing");
  // By taking the crate in hand, Ben becomes the one who decides over it. That is why its new
  // place reaches Ann's inactive object, and why Ben may throw it away below.
  copy->Get<player::building::PlaceableObject>()->OnStartMoving.Raise();
  meeting.Pass(0.5);
  copy->GetTransform().SetPosition({7, 0, 0});
  meeting.Pass(0.5);
  EXPECT_EQ(crate->GetTransform().Position(), engine::Vector3(7, 0, 0));

  // Each thing is destroyed by the one who decides over it then: the lamp by Ann, the crate by
  // Ben. Both must vanish for the other and not come back for Eve, who enters later.
  engine::Destroy(lamp.Get());
  engine::Destroy(copy.Get());
  meeting.Pass(1);
  EXPECT_FALSE(Find(ben, "Switch"));
  EXPECT_FALSE(crate) << "it was Ben's by then";
  const auto eve = Enter("Hall");
  EXPECT_FALSE(Find(eve, "Switch") || Find(eve, "Thing"));
}

/// Ben's client looks after Ann's things while her line is broken.
TEST_F(SharedThingsTest, WhatSomebodyHasMadeIsStillHisAfterAnOutage) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  // Makes a crate at Ann's and cuts her off until Ben's client decides over it. The result is an
  // empty reference if the crate has been destroyed on the way.
  const auto makeAndLose = [&](const std::string& when = "") {
    engine::Scenes::SetActive(ann);
    const engine::Ref crate = &engine::Copy(*engine::Template("templates/shared/Thing"));
    meeting.Pass(1);
    crate->SetActive(when != "off");
    BreakLine(ann);
    // The line is broken just before this, so the news of it cannot get out, but Ann's client
    // still believes that it is connected.
    if (when == "before anybody knows") engine::Destroy(crate.Get());
    CutOff(ann);
    EXPECT_TRUE(Find(ben, "Thing")->Get<quellin::sync::QuellinSync>()->HasStateAuthority());
    return crate;
  };
  // The cases differ in when Ann throws the crate away: in the unnoticed outage, in the noticed
  // one, in the one before a return of a single frame, and four times after her return. It must be
  // gone for both, though Ben's client has kept it in the meantime.
  for (const std::string when : {"before anybody knows", "before she is back", "for a moment only",
                                 "at once", "later", "after another outage", "off"}) {
    const auto crate = makeAndLose(when);
    if (when == "before she is back" || when == "for a moment only") engine::Destroy(crate.Get());
    if (when == "for a moment only") {
      ComeBack(ann, 1 / 60.0);
      CutOff(ann);
    }
    ComeBack(ann, when == "at once" ? 0 : 2);
    if (when == "after another outage") {
      CutOff(ann);
      ComeBack(ann);
    }
    // Reached with a crate in the four cases "at once", "later", "after another outage" and "off".
    // In the first three it is destroyed already.
    if (crate) engine::Destroy(crate.Get());
    meeting.Pass(2);
    EXPECT_FALSE(Find(ann, "Thing") || Find(ben, "Thing")) << "thrown away " << when;
  }

  // The counterpart: Ben has really taken the crate in hand and not just kept it for her. Then
  // Ann's return doesn't give it back to her, and destroying her object doesn't take his away.
  const auto crate = makeAndLose();
  const engine::Ref inHand = Find(ben, "Thing");
  inHand->Get<player::building::PlaceableObject>()->OnStartMoving.Raise();
  ComeBack(ann);
  EXPECT_TRUE(inHand->Get<quellin::sync::QuellinSync>()->HasStateAuthority());
  engine::Destroy(crate.Get());
  meeting.Pass(2);
  EXPECT_TRUE(inHand) << "nobody takes it out of his hand";
}

TEST_F(SharedThingsTest, WhoeverTakesInHandWhatSomebodyHasMadeHasItFromThenOn) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  // Ben, until the last case puts a newcomer in his place.
  auto taker = ben;
  const auto carry = [&] {
    Find(taker, "Thing")
        ->Get<player::building::PlaceableObject>()
        ->Relocate({7, 0, 0}, engine::Quaternion::identity, 0);
    meeting.Pass(1);
  };
  for (const std::string when : {"before anybody knows that she is away", "while she is away",
                                 "as she is back", "as he has come"}) {
    SCOPED_TRACE(when);
    engine::Scenes::SetActive(ann);
    engine::Copy(*engine::Template("templates/shared/Thing"));
    meeting.Pass(1);
    if (when == "as he has come") {
      // Opened without joining, so that the test can act in the very moment in which the crate
      // appears at the newcomer's and not a second later.
      taker = meeting.Open("Hall").scene;
      Build();
      quellin::bridge::QuellinBridge::Find(taker)->Connect(
          quellin::bridge::QuellinBridge::Find(ann)->Client()->LastEndpointData());
      ASSERT_TRUE(meeting.Until([&] { return Find(taker, "Thing"); }));
    } else {
      BreakLine(ann);
      // After six seconds the line has been dead for a while, but Ann still counts as present.
      // What is carried now has to be settled between the two when she has been away and returns.
      meeting.Pass(6);
      if (when == "before anybody knows that she is away") carry();
      CutOff(ann);
      // Runs in both cases in which the crate is taken before her return. In "as she is back" it
      // is left alone until the common carry below.
      if (when != "as she is back") carry();
      // A second of delay each way stretches the return, so that claims of both sides to the crate
      // can cross. Six seconds instead of ten bring the last carry closer to that.
      quellin::bridge::QuellinBridge::Find(ann)->Client()->DebugSetNetworkCondition(
          {.sendDelaySec = 1, .receiveDelaySec = 1});
      quellin::bridge::QuellinBridge::Find(ann)->Reconnect();
      meeting.Pass(when == "as she is back" ? 6 : 10);
    }
    carry();
    meeting.Pass(4);
    EXPECT_TRUE(Find(taker, "Thing")->Get<quellin::sync::QuellinSync>()->HasStateAuthority());
    EXPECT_EQ(Find(ann, "Thing")->GetTransform().Position().x, 7);
    // The crate must be gone everywhere before the next case, as Find would otherwise return the
    // old one.
    engine::Destroy(Find(taker, "Thing"));
    meeting.Pass(4);
    ASSERT_FALSE(Find(ann, "Thing"));
    quellin::bridge::QuellinBridge::Find(ann)->Client()->DebugSetNetworkCondition({});
  }
}

/// Ben asks for the lamp, presses it before it is his, and gives it back.
TEST_F(SharedThingsTest, APressCountsOnceWhileTheLampChangesHands) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  const auto lamp = [](engine::Scene scene) {
    return Find(scene, "Lamp")->Get<quellin::sync::QuellinSync>();
  };
  // Sweeps the gap between asking and pressing from one to nine frames, so that the press falls at
  // different points of the handover. Ann asks for the lamp back right after, which makes it
  // change hands a second time.
  for (int frames = 1; frames < 10; ++frames) {
    const bool wasLit = Part(ann, "Lamp", "Lit").IsActive();
    lamp(ben)->RequestAuthority(quellin::AuthorityType::Full);
    meeting.Pass(frames / 60.0);
    Use(ben, "Lamp");
    lamp(ann)->RequestAuthority(quellin::AuthorityType::Full);
    meeting.Pass(1);
    ASSERT_TRUE(lamp(ann)->HasStateAuthority());
    EXPECT_EQ(Part(ann, "Lamp", "Lit").IsActive(), !wasLit) << frames;
    EXPECT_EQ(Part(ben, "Lamp", "Lit").IsActive(), !wasLit) << frames;
  }
}

TEST_F(SharedThingsTest, APressCountsOnceWhoeverAsksForTheLampInThatMoment) {
  // Counts how often the command is carried out. The one bell hears the lamps of all three
  // clients, so a press that two of them carry out would ring twice, even if the lamps looked
  // right afterwards.
  struct Bell : engine::Component {
    int rung = 0;
    void Ring() { ++rung; }
  };
  const std::array people = {Enter("Hall"), Enter("Hall"), Enter("Hall")};
  const auto find = [&](unsigned person) { return Find(people.at(person), "Lamp"); };
  auto& bell = find(0)->Add<Bell>();
  for (unsigned person = 0; person < 3; ++person) {
    find(person)->Get<QuellinVoidCommand>()->onCommandExecuted.Add(&bell, &Bell::Ring);
  }
  // A fixed seed gives the same sequence in each run, so a failure in some round can be repeated.
  std::mt19937 random(1);
  for (int round = 0; round < 60; ++round) {
    // Within eight frames one person presses and up to two ask for the lamp, at moments drawn at
    // random. The same person may be drawn more than once.
    const unsigned presser = random() % 3, pressedAt = random() % 8;
    std::array<unsigned, 2> askers, askedAt;
    for (unsigned i = 0; i < 2; ++i) askers[i] = random() % 3, askedAt[i] = random() % 8;
    for (unsigned frame = 0; frame < 8; ++frame) {
      for (unsigned i = 0; i < 2; ++i) {
        auto& lamp = *find(askers[i])->Get<quellin::sync::QuellinSync>();
        // Whoever decides already doesn't ask again, so in some rounds nobody asks and the press
        // is an ordinary one.
        const bool asks = askedAt[i] == frame && !lamp.HasStateAuthority();
        if (asks) lamp.RequestAuthority(quellin::AuthorityType::Full);
      }
      if (pressedAt == frame)
        find(presser)->Get<player::interaction::InteractiveObject>()->Interact();
      meeting.Pass(1 / 60.0);
    }
    meeting.Pass(1);
    // One press per round and one ring per press: after round 0 the count is 1. The lamp starts
    // dark, so it is lit after the even rounds.
    ASSERT_EQ(bell.rung, round + 1);
    for (const auto& person : people) {
      EXPECT_EQ(Part(person, "Lamp", "Lit").IsActive(), round % 2 == 0) << round;
    }
  }
}

TEST_F(SharedThingsTest, ABoatIsForAllWhereWhoSitsAtItsHelmTakesIt) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  for (const auto& client : {ann, ben}) {  // both are in one world here
    Find(client, "Ferry")->Get<engine::Collider>()->SetEnabled(false);
  }
  float x = 0;
  for (const auto& [steersman, other] : {std::pair(ben, ann), std::pair(ann, ben)}) {
    Part(steersman, "Ferry", "Helm/Reach")
        .Get<player::interaction::InteractiveObject>()
        ->Interact();
    // Gives the authority time to move to the steersman. After that his body is simulated and the
    // other's is kinematic, the opposite of the other half of the loop.
    meeting.Pass(0.5);
    auto& own = *Find(steersman, "Ferry")->Get<engine::Rigidbody>();
    auto& copy = *Find(other, "Ferry")->Get<engine::Rigidbody>();
    EXPECT_TRUE(copy.isKinematic && !own.isKinematic);
    x += 5;
    // The boat is put down and stopped, so that it doesn't drift away from the expected x of 5 and
    // then 10 before the copy is compared.
    own.SetPosition({x, 0, 50});
    own.SetVelocity({});
    meeting.Pass(0.5);
    EXPECT_NEAR(copy.Position().x, x, 0.1);
  }
}

TEST_F(SharedThingsTest, WhoSitsAtTheHelmSteersAgainAfterAnOutage) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  for (const auto& client : {ann, ben}) {  // both are in one world here
    Find(client, "Ferry")->Get<engine::Collider>()->SetEnabled(false);
  }
  engine::Scenes::SetActive(ann);
  auto& avatar = engine::Copy(*engine::Template("templates/SittingAvatar"));
  // The hands tell the helm who sits there. The avatar stays seated during the outage, which is
  // how the helm can know later that it is hers again.
  auto& hands = avatar.Add<player::interaction::InteractionManager>();
  Part(ann, "Ferry", "Helm/Reach").Get<player::interaction::InteractiveObject>()->Interact(&hands);
  meeting.Pass(1);
  const auto steers = [&](engine::Scene scene) {
    return !Find(scene, "Ferry")->Get<engine::Rigidbody>()->isKinematic;
  };
  ASSERT_TRUE(steers(ann) && !steers(ben));
  auto& bridge = *quellin::bridge::QuellinBridge::Find(ann);
  bridge.Client()->DebugSetNetworkCondition({.sendDropRate = 1, .receiveDropRate = 1});
  meeting.Pass(12);
  ASSERT_FALSE(bridge.IsConnected());
  EXPECT_TRUE(steers(ben)) << "it is left to those who are there";
  bridge.Client()->DebugSetNetworkCondition({});
  bridge.Reconnect();
  ASSERT_TRUE(meeting.Until([&] { return bridge.IsConnected(); }));
  meeting.Pass(2);
  // Ann hasn't touched the helm again. That she still sits there has to be enough to take the boat
  // back from Ben's client.
  EXPECT_TRUE(steers(ann) && !steers(ben));
}

TEST_F(SharedThingsTest, WhoStandsOnABoatIsSeenAtHisPlaceHoweverFastItGoes) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  // Ann simulates the boat and Ben stands on his copy of it. Each of them sees the other's part
  // with a delay, which is what makes this hard.
  const auto& deck = Find(ben, "Ferry")->GetTransform();
  auto& boat = *Find(ann, "Ferry")->Get<engine::Rigidbody>();
  Find(ann, "Ferry")->Get<engine::Collider>()->SetEnabled(false);  // both are in one world here
  boat.useGravity = false;                                         // there is no water
  boat.SetVelocity({});
  meeting.Pass(0.5);
  engine::Scenes::SetActive(ben);
  const engine::Vector3 place{0.5f, 0.2f, -1.5f};
  auto& passenger = engine::Copy(*engine::Template("templates/SittingAvatar"),
                                 deck.ToWorldPoint(place), engine::Quaternion::identity)
                        .GetTransform();
  meeting.Pass(1);
  // Ann's copy of Ben's avatar. The reference is kept while the boat speeds up, reverses and
  // stops.
  const engine::Ref seen = OthersAvatar(ann);
  for (const float speed : {10.f, 10.f, -5.f, 0.f}) {
    for (int i = 0; i < 60; ++i) {
      // Set anew in each frame, so that nothing slows the boat down. Four seconds at 10, 10, -5
      // and 0 carry it about 15 forward in the end.
      boat.SetVelocity({0, 0, speed});
      meeting.Pass(1 / 60.0);
    }
    // Compared as places on the deck, his own on his copy and the seen one on Ann's boat. In world
    // coordinates a delay of a tenth of a second at speed 10 would already make a difference of 1,
    // ten times the limit.
    const auto own = deck.ToLocalPoint(passenger.Position());
    const auto others = boat.GetTransform().ToLocalPoint(seen->GetTransform().Position());
    EXPECT_LT(Distance(own, others), 0.1f) << speed;
    EXPECT_LT(Distance(own, place), 1) << speed;
  }

  // The boat stands still by now, so for Eve world positions can be compared directly. Her own
  // boat isn't solid, or it would push the one that Ben stands on.
  const engine::Ref seenLater = OthersAvatar(Enter("Hall", false));
  EXPECT_LT(Distance(passenger.Position(), seenLater->GetTransform().Position()), 0.1f);
  passenger.SetPosition({0, 50, 0});  // he jumps ashore, say
  // The wide limit of 5 leaves room for the fact that he may still be moving. What matters is that
  // the copies have let go of the boat.
  meeting.Pass(1);
  for (const auto& copy : {seen, seenLater}) {
    EXPECT_LT(Distance(passenger.Position(), copy->GetTransform().Position()), 5);
    EXPECT_FALSE(copy->GetTransform().Parent()) << "what hangs on a boat becomes a part of it";
  }
}

TEST_F(SharedThingsTest, AMessageOnTheDeskIsReadByAll) {
  const auto ann = Enter("Hall"), ben = Enter("Hall");
  // Goes the way of a person: the desk opens the form, the field is filled and submitted, and
  // submitting closes the form again. OnSubmit gets the text as well, since setting the text
  // doesn't submit it.
  const auto write = [&](engine::Scene scene, const std::string& text) {
    Use(scene, "Desk");
    auto& form = Part(scene, "Notes", "Note/Writing");
    EXPECT_TRUE(form.IsActive()) << "it waits for the message";
    auto& field = *form.GetDownwards<engine::InputField>(engine::Seen::All);
    field.SetText(text);
    field.OnSubmit.Raise(text);
    EXPECT_FALSE(form.IsActive());
    meeting.Pass(0.5);
  };
  const auto read = [](engine::Scene scene, const std::string& note) {
    return Part(scene, note, "Face/Text").Get<engine::Label>()->text;
  };
  write(ann, "Hello");
  EXPECT_EQ(read(ben, "[network] Note"), "Hello");
  // The form is for the one who writes and must not open on the copies that others see.
  EXPECT_FALSE(Part(ben, "[network] Note", "Writing").IsActive());
  write(ann, "Hello all");
  EXPECT_EQ(read(ben, "[network] Note"), "Hello all");
  write(ben, "Hello Ann");
  EXPECT_EQ(read(ann, "[network] Note"), "Hello Ann");
  // Ben's note is compared with Ann's own as both are in her scene.
  EXPECT_GT(engine::Distance(Find(ann, "[network] Note")->GetTransform().Position(),
                             Part(ann, "Notes", "Note").GetTransform().Position()),
            0.5f)
      << "the two don't cover each other";
}

/// Some decide over it then, others don't, and who has taken it may have left. Its id is a GUID, as
/// authors may choose one.
TEST_F(SharedThingsTest, ATreasureIsThereAgainInEachRoundWhoeverHasTakenIt) {
  std::vector people = {Enter("Hunt"), Enter("Hunt"), Enter("Hunt"), Enter("Hunt")};
  const auto expectForAll = [&](const std::string& when) {
    for (const auto& each : people) {
      const auto* treasure = Find(each, "Treasure");
      EXPECT_TRUE(treasure && treasure->IsActiveInHierarchy()) << when;
    }
  };
  // The first press starts a round. Later ones come in pairs, which take the switch through its
  // other state and back, so that a new round begins.
  Use(people[0], "Round");
  for (int round = 0; round < 8; ++round) {
    expectForAll("in round " + std::to_string(round));
    // Each of the four takes the treasure twice in the eight rounds, so it is destroyed by people
    // who decide over it and by people who don't.
    engine::Destroy(Find(people.at(round % 4), "Treasure"));
    meeting.Pass(1);
    for (int i = 0; i < 2; ++i) Use(people[0], "Round");
    meeting.Pass(1);
  }
  // The outages may also leave the treasure with somebody else, which is why the loop below looks
  // for its owner instead of assuming one.
  for (const auto& each : people) {
    CutOff(each);
    ComeBack(each);
    expectForAll("after an outage");
  }
  while (people.size() > 1) {
    const auto owner = std::ranges::find_if(people, [](engine::Scene scene) {
      return Find(scene, "Treasure")->Get<quellin::sync::QuellinSync>()->HasStateAuthority();
    });
    ASSERT_NE(owner, people.end());
    // Who decides over the treasure takes it and goes, so those who stay have to bring it back
    // without him. This repeats with three, two and one person left.
    engine::Destroy(Find(*owner, "Treasure"));
    meeting.Pass(1);
    quellin::bridge::QuellinBridge::Find(*owner)->Disconnect();
    // Erasing ends the validity of the iterator, so it comes after its last use. From here on
    // people[0] is somebody who is still connected.
    people.erase(owner);
    meeting.Pass(1);
    for (int i = 0; i < 2; ++i) Use(people[0], "Round");
    meeting.Pass(1);
    expectForAll("with " + std::to_string(people.size()) + " left");
  }
}

/// As the page for authors says, also when two take it at once.
TEST_F(SharedThingsTest, ATreasureThatASwitchTakesAwayIsGoneForAllAndForWhoeverComesLater) {
  // Two people open the chest before either hears of the other. Unlike two pulls of the lamp,
  // these must not cancel out: the crown stays away, also for the one who enters fifteen seconds
  // later.
  std::vector people = {Enter("Hunt"), Enter("Hunt"), Enter("Hunt")};
  EXPECT_TRUE(Find(people[0], "Crown")->IsActiveInHierarchy());
  for (const auto& taker : {people[1], people[2]}) {
    Find(taker, "Chest")->Get<player::interaction::InteractiveObject>()->Interact();
  }
  meeting.Pass(15);
  people.push_back(Enter("Hunt"));
  for (const auto& each : people) EXPECT_FALSE(Find(each, "Crown")->IsActiveInHierarchy());
}

// The treasure is carried to x = 7, and then each of three people has it spawned anew three times.
// After each of the nine times it must be there for everybody, at the place where it was left and
// not where the prefab puts it.
TEST_F(SharedThingsTest, WhatIsLoadedAnewIsAsAllHaveLeftIt) {
  const std::array people = {Enter("Hunt"), Enter("Hunt"), Enter("Hunt")};
  Use(people[0], "Round");
  Find(people[1], "Treasure")
      ->Get<player::building::PlaceableObject>()
      ->Relocate({7, 0, 0}, engine::Quaternion::identity, 0);
  meeting.Pass(1);
  for (const auto& presser : people) {
    for (int presses = 1; presses < 4; ++presses) {
      Find(presser, "Hiding place")->Get<content::objects::AddressablePrefab>()->Spawn();
      meeting.Pass(1);
      for (const auto& each : people) {
        ASSERT_TRUE(Find(each, "Treasure")) << presses;
        EXPECT_TRUE(Find(each, "Treasure")->IsActiveInHierarchy());
        EXPECT_EQ(Find(each, "Treasure")->GetTransform().Position().x, 7);
      }
    }
  }
}

/// Ann leaves with a crate that she has just made; or Ben has taken it out of her hand before.
TEST_F(SharedThingsTest, WhoeverLeavesWithANewThingInHandTakesItAlong) {
  // Ben stays through all six cases, while Ann enters anew in each. He is the one who can tell
  // whether the crate went with her.
  const auto ben = Enter("Hall");
  for (const std::string how : {"by a door", "to another room", "for good", "without it",
                                "after an outage", "with empty hands"}) {
    SCOPED_TRACE(how);
    const auto ann = Enter("Hall");
    auto& hand = SceneObject::Make("Hand").Add<player::building::AvatarObjectsPlacer>();
    hand.GrabNewObject(engine::Copy(*engine::Template("templates/shared/Thing"))
                           .Get<player::building::PlaceableObject>());
    meeting.Pass(1);
    ASSERT_TRUE(Find(ben, "Thing"));
    // Putting the crate down is what separates "without it" from the cases in which she goes with
    // it in hand.
    if (how == "without it") hand.PutDown();
    if (how == "after an outage") {
      CutOff(ann);
      ComeBack(ann);
    }
    if (how == "with empty hands") {
      // Ben takes the crate and it becomes his, although Ann's hand was never told to put it down.
      // Her leaving must not take it from him.
      Find(ben, "Thing")->Get<player::building::PlaceableObject>()->OnStartMoving.Raise();
      meeting.Pass(1);
    }
    // Ann's scene may be unloaded next, so another one becomes active first.
    engine::Scenes::SetActive(ben);
    if (how == "by a door") {
      engine::Scenes::Unload(ann).Forget();
    } else if (how == "to another room") {
      EnterNewRoom(ann);
      EXPECT_TRUE(Find(ann, "Thing")) << "she has it there";
    } else {
      quellin::bridge::QuellinBridge::Find(ann)->Disconnect();
    }
    meeting.Pass(5);
    // The crate stays with Ben if Ann has put it down or if he has taken it over. In the other
    // four cases it goes with her. What stays is destroyed, or the next case would find it.
    const bool stays = how == "without it" || how == "with empty hands";
    EXPECT_EQ(Find(ben, "Thing") != nullptr, stays);
    if (stays) engine::Destroy(Find(ben, "Thing"));
    meeting.Pass(1);
  }
}

/// In a space that has a lever of its own, and in one that hasn't.
struct AddedSceneTest : SharedThingsTest, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(In, AddedSceneTest, testing::Values("Hall", "Yard"));

/// Ann opens the cellar first, Ben later, and Eve comes when all has been used.
TEST_P(AddedSceneTest, SharesItsThingsAmongAllWhoOpenIt) {
  // Only the order counts here: Ann's space opens first and gets the cellar first, while Ben is in
  // the same room without having it.
  const auto annsSpace = Enter(GetParam()), bensSpace = Enter(GetParam());
  std::vector cellars = {Add("Cellar", annsSpace)};
  // What is expected at everybody's, kept up to date by use. Tests that press a thing past use
  // have to correct it by hand.
  std::map<std::string, bool> lit = {{"Lever", false}, {"Lantern", false}, {"Bow light", false}};
  float barrel = 0;
  const auto expectForAll = [&](const std::string& when) {
    for (std::size_t i = 0; i < cellars.size(); ++i) {
      SCOPED_TRACE(when + ", at " + std::to_string(i));
      for (const auto& [thing, isLit] : lit) {
        ASSERT_TRUE(Find(cellars[i], thing)) << thing;
        EXPECT_EQ(Part(cellars[i], thing, "Lit").IsActive(), isLit) << thing;
        EXPECT_TRUE(Find(cellars[i], thing)->IsActive()) << thing;
      }
      // The lantern hangs in the part of the lever that is on when the lever is pulled. It can
      // therefore be on by itself and still not be there.
      EXPECT_EQ(Find(cellars[i], "Lantern")->IsActiveInHierarchy(), lit["Lever"]);
      ASSERT_TRUE(Find(cellars[i], "Barrel"));
      EXPECT_TRUE(Find(cellars[i], "Barrel")->IsActiveInHierarchy());
      EXPECT_EQ(Find(cellars[i], "Barrel")->GetTransform().Position().x, barrel);
    }
  };
  // Besides the things named, it moves the barrel by one each time, so that x tells how many uses
  // have arrived.
  const auto use = [&](engine::Scene cellar, std::initializer_list<const char*> things) {
    for (const char* thing : things) {
      Use(cellar, thing);
      lit[thing] = !lit[thing];
    }
    Find(cellar, "Barrel")->Get<player::building::PlaceableObject>()->OnStartMoving.Raise();
    meeting.Pass(0.5);
    Find(cellar, "Barrel")->GetTransform().SetPosition({++barrel, 0, 0});
    meeting.Pass(0.5);
  };
  // The lever comes first, as the lantern cannot be reached while the lever is off.
  use(cellars[0], {"Lever", "Lantern", "Bow light"});
  Use(cellars[0], "Guest book");
  engine::Copy(*engine::Template("templates/shared/Thing"),
               &Find(cellars[0], "Barge")->GetTransform())
      .GetTransform()
      .SetLocalPosition({0, 2, 0});
  meeting.Pass(0.5);
  expectForAll("Ann is the first");
  // Either Ben's client shows no switch for a lever that it hasn't loaded, or one that cannot be
  // used. Both are right.
  const SceneObject* lever = Find(bensSpace, "[network] Switch");
  EXPECT_FALSE(lever && lever->Get<player::interaction::InteractiveObject>()->canBeUsed)
      << "Ben has nothing of what it moves";
  int seen = 0;
  for (const auto* each : bensSpace.Roots()) {
    const auto* surface = each->name == "[network] Thing" ? each->Get<engine::Renderer>() : nullptr;
    seen += surface && surface->IsEnabled();
  }
  EXPECT_EQ(seen, 0) << "nor sees he a crate for each barrel and barge";

  cellars.push_back(Add("Cellar", bensSpace));
  expectForAll("Ben opens it, too");
  EXPECT_TRUE(Find(bensSpace, "[network] Note")) << "what is made there, too";
  EXPECT_EQ(Part(cellars[1], "Barge", "[network] Thing").GetTransform().LocalPosition(),
            engine::Vector3(0, 2, 0));
  // Three uses in a row by Ben, Eve and Ann switch these two off, on and off again, with the
  // barrel at 2, 3 and 4. The last happens while Ben is cut off, so he has to catch up when he
  // returns.
  use(cellars[1], {"Lantern", "Bow light"});
  expectForAll("Ben has used it");

  cellars.push_back(Add("Cellar", Enter(GetParam())));
  expectForAll("Eve comes");
  use(cellars[2], {"Lantern", "Bow light"});
  expectForAll("Eve has used it");

  auto& bridge = *quellin::bridge::QuellinBridge::Find(bensSpace);
  bridge.Client()->DebugSetNetworkCondition({.sendDropRate = 1, .receiveDropRate = 1});
  meeting.Pass(12);
  ASSERT_FALSE(bridge.IsConnected());
  use(cellars[0], {"Lantern", "Bow light"});
  bridge.Client()->DebugSetNetworkCondition({});
  bridge.Reconnect();
  ASSERT_TRUE(meeting.Until([&] { return bridge.IsConnected(); }));
  meeting.Pass(2);
  expectForAll("Ben was cut off for a while");

  // What hangs in another's lit part goes and comes with that, whoever decides over either.
  for (int round = 0; round < 2; ++round) {
    for (const auto& cellar : cellars) {
      // The lever is on when a turn begins. It is switched off and checked, then on again without
      // waiting, so that the lantern can be used in the first moment in which it appears.
      use(cellar, {"Lever"});
      expectForAll("the lever is pulled");
      if (lit["Lever"]) continue;
      Find(cellar, "Lever")->Get<player::interaction::InteractiveObject>()->Interact();
      const auto& lantern = *Find(cellar, "Lantern");
      ASSERT_TRUE(meeting.Until([&] { return lantern.IsActiveInHierarchy(); }));
      lit["Lever"] = true;
      use(cellar, {"Lantern"});
      expectForAll("the lantern is used as soon as it's there");
    }
  }
  for (const auto& cellar : cellars) {
    for (const char* thing : {"Lantern", "Lever"}) {
      Find(cellar, thing)->Get<player::interaction::InteractiveObject>()->Interact();
    }
    meeting.Pass(1);
    // The two presses above went past use, so the expected state is set by hand. The lever was on
    // and has been pulled once; the use that follows switches it on again, which brings the
    // lantern back into sight.
    lit["Lever"] = false;
    use(cellar, {"Lever"});
    // Whether the lantern's press counts isn't fixed when the lever takes the lantern away in the
    // same moment. What Ann sees is taken as the result, and the others must agree with her.
    lit["Lantern"] = Part(cellars[0], "Lantern", "Lit").IsActive();
    expectForAll("both are pulled at once");
  }
  EXPECT_THAT(meeting.world.lines.Texts(), testing::Each(Not(HasSubstr("parent"))));
}

/// What somebody has off for himself, and what happens until he has it on again.
struct OffTest : SharedThingsTest, testing::WithParamInterface<const char*> {
  /// All that is shared, as it is in somebody's scene.
  static std::string SharedIn(engine::Scene scene) {
    // One line for each synced object, inactive ones included, so that two scenes can be compared
    // as text and a difference can be read in the failure message.
    std::vector<std::string> all;
    for (const auto* root : scene.Roots()) {
      for (const auto* each :
           root->GetAllDownwards<quellin::sync::QuellinSync>(engine::Seen::All)) {
        const SceneObject& object = each->Owner();
        // The prefix "[network] " has ten characters and is cut off, so that a thing and its copy
        // at another person's give the same line.
        const std::string name = object.name.substr(object.name.starts_with("[network] ") ? 10 : 0);
        std::string line = name;
        if (!object.Get<engine::Rigidbody>()) {  // one that drifts takes along what hangs on it
          line += " at " + engine::ToText(object.GetTransform().LocalPosition());
        }
        line += object.IsActiveInHierarchy() ? "" : ", off";
        for (const char* part : {"Lit", "Writing"}) {
          const auto* found = object.GetTransform().Find(part);
          line += found && found->Owner().IsActive() ? std::string(", ") + part : "";
        }
        const auto* text = object.GetTransform().Find("Face/Text");
        if (text) line += ": " + text->Owner().Get<engine::Label>()->text;
        all.push_back(line);
      }
    }
    // The order of the roots can differ between scenes, so the lines are sorted before they are
    // joined.
    std::ranges::sort(all);
    return "\n" + engine::Join(all, "\n");
  }
};
INSTANTIATE_TEST_SUITE_P(And, OffTest,
                         testing::Values("for a frame", "for a while", "the other, too", "cut off",
                                         "the other is cut off"));

TEST_P(OffTest, OnAgainAllIsAsItWas) {
  const std::string meanwhile = GetParam();
  const auto ann = Enter("Inn"), ben = Enter("Inn");
  // A note and a crate on the raft are made first, so that the comparison also covers things that
  // aren't in the scene file.
  Use(ann, "Desk");
  auto& field = *Part(ann, "Note", "Writing").GetDownwards<engine::InputField>(engine::Seen::All);
  field.SetText("Hello");
  field.OnSubmit.Raise("Hello");
  engine::Scenes::SetActive(ann);
  engine::Copy(*engine::Template("templates/shared/Thing"), &Find(ann, "Raft")->GetTransform())
      .GetTransform()
      .SetLocalPosition({0, 2, 0});
  meeting.Pass(1);
  // Taken once for all fourteen turns: seven things, off at Ann's and at Ben's. A change that one
  // turn leaves behind makes that turn fail and not a later one.
  const std::string before = SharedIn(ann);
  ASSERT_EQ(SharedIn(ben), before);
  for (const auto& [one, other] : {std::pair(ann, ben), std::pair(ben, ann)}) {
    for (const char* thing : {"Lamp", "Chest", "Raft", "Mast light", "Thing", "Hatch", "Desk"}) {
      SCOPED_TRACE(std::string(thing) + (one == ann ? ", by Ann" : ", by Ben"));
      // Looks for the thing anew each time, as an outage can have replaced the object since the
      // last call.
      const auto set = [&](engine::Scene scene, bool isOn) {
        if (auto* found = Find(scene, thing)) found->SetActive(isOn);
      };
      set(one, false);
      meeting.Pass(meanwhile == "for a frame" ? 1 / 60.0 : 1);
      if (meanwhile == "the other, too") {
        set(other, false);
        meeting.Pass(1);
        set(other, true);
        meeting.Pass(1);
      }
      const bool isCutOff = meanwhile == "cut off", isOther = meanwhile == "the other is cut off";
      if (isCutOff || isOther) {
        CutOff(isCutOff ? one : other);
        ComeBack(isCutOff ? one : other);
      }
      // After an outage of his own, Ben gets a new copy of Ann's crate, and a new copy is on. In
      // the other cases the thing must still be off at the one who switched it off.
      const bool comesAnew = isCutOff && one == ben && thing == std::string("Thing");  // it's Ann's
      EXPECT_EQ(Find(one, thing) && Find(one, thing)->IsActive(), comesAnew) << "he has it off";
      set(one, true);
      meeting.Pass(2);
      ASSERT_EQ(SharedIn(ann), before);
      ASSERT_EQ(SharedIn(ben), before);
    }
  }
  // Looking the same isn't enough: the lamps must still react to both people, at both people's.
  for (const auto& person : {ann, ben}) {
    for (const char* thing : {"Lamp", "Mast light"}) {
      const bool wasLit = Part(ann, thing, "Lit").IsActive();
      Use(person, thing);
      EXPECT_EQ(Part(ann, thing, "Lit").IsActive(), !wasLit) << thing;
      EXPECT_EQ(Part(ben, thing, "Lit").IsActive(), !wasLit) << thing;
    }
  }
}

/// To search for faults, widen the range of seeds.
struct BusyCellarTest : SharedThingsTest, testing::WithParamInterface<unsigned> {
  // Gives 0 to limit - 1, so limit must be above 0. Each call draws from the same generator:
  // adding or leaving out a call in a test changes what a given seed does from there on.
  int Below(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }
  std::mt19937 random{GetParam()};
};
// The end of the range is excluded: the seeds are 3, 4 and 5.
INSTANTIATE_TEST_SUITE_P(Seed, BusyCellarTest, testing::Range(3u, 6u));

TEST_P(BusyCellarTest, IsTheSameForAllInTheEnd) {
  struct Person {
    engine::Ref<quellin::bridge::QuellinBridge> bridge;
    engine::Scene cellar;
  };
  std::vector<Person> people;
  for (int i = 0; i < 3; ++i) {
    const auto space = Enter("Hall");
    people.push_back({quellin::bridge::QuellinBridge::Find(space), Add("Cellar", space)});
  }
  const auto setLine = [](const Person& person, bool isThere) {
    const float lost = isThere ? 0 : 1;
    person.bridge->Client()->DebugSetNetworkCondition(
        {.sendDropRate = lost, .receiveDropRate = lost});
  };
  // Runs in each frame, also while a line is still broken, so a client is back soon after its line
  // is mended.
  meeting.eachFrame = [&] {  // each tries to come back
    for (const Person& person : people) {
      if (person.bridge->Client()->IsDisconnected()) person.bridge->Reconnect();
    }
  };
  for (int step = 0; step < 60; ++step) {
    const Person& person = people[Below(3)];
    const char* thing = std::array{"Lever", "Lantern", "Bow light", "Barrel", "Barge"}[Below(5)];
    SceneObject& object = *Find(person.cellar, thing);
    // One step in ten sets a line to working or broken, whichever it was before. Of the others a
    // fifth switch a thing on or off for that person, and the rest use or move it.
    if (Below(10) == 0) {
      setLine(person, Below(2) == 0);
    } else if (Below(5) == 0) {
      object.SetActive(!object.IsActive());  // for himself
    } else if (auto* offer = object.Get<player::interaction::InteractiveObject>()) {
      if (object.IsActiveInHierarchy()) offer->Interact();
    } else if (auto* barrel = object.Get<player::building::PlaceableObject>();
               barrel && object.IsActive()) {
      barrel->OnStartMoving.Raise();
      // The number of the step serves as x, so no two moves lead to the same place and a lost one
      // shows.
      object.GetTransform().SetPosition({static_cast<float>(step), 0, 0});
    }
    meeting.Pass(Below(100) / 100.0);
  }
  for (const Person& person : people) setLine(person, true);
  for (const Person& person : people) {
    ASSERT_TRUE(meeting.Until([&] { return person.bridge->IsConnected(); }));
    // What a person has off is his own affair and differs by design. It has to be on again at
    // everybody's before the scenes can be compared.
    for (const char* thing : {"Lever", "Lantern", "Bow light", "Barrel", "Barge"}) {
      Find(person.cellar, thing)->SetActive(true);
    }
  }
  meeting.Pass(15);
  // The lantern hangs in the lit part of the lever and is used below, so the lever must be on,
  // whatever the random steps have left.
  if (!Part(people[0].cellar, "Lever", "Lit").IsActive()) Use(people[0].cellar, "Lever");
  meeting.Pass(2);
  // Sums up a cellar as text, for instance "lit dark lit 12.000000", with "gone" for a thing that
  // isn't there. Equal texts mean the same lamps and the same x of the barrel.
  const auto seen = [](engine::Scene cellar) {
    std::string all;
    for (const char* thing : {"Lever", "Lantern", "Bow light"}) {
      const auto* object = Find(cellar, thing);
      all += object ? Part(cellar, thing, "Lit").IsActive() ? "lit " : "dark " : "gone ";
    }
    const auto* barrel = Find(cellar, "Barrel");
    return all + (barrel ? std::to_string(barrel->GetTransform().Position().x) : "gone");
  };
  for (const Person& person : people) {
    EXPECT_EQ(seen(person.cellar), seen(people[0].cellar));
    EXPECT_FALSE(Find(person.cellar, "[network] Switch"));
  }
  for (const char* thing : {"Lantern", "Bow light"}) {
    for (const Person& person : people) {
      // Agreement could also mean that nothing works any more, so each person presses each of the
      // two lamps, and that must change what is seen and change it alike for all.
      const std::string before = seen(people[0].cellar);
      Use(person.cellar, thing);
      meeting.Pass(1);
      EXPECT_NE(seen(people[0].cellar), before) << thing;
      for (const Person& other : people) EXPECT_EQ(seen(other.cellar), seen(people[0].cellar));
    }
  }
}

TEST_P(BusyCellarTest, WhatPeopleMakeAndThrowAwayIsTheSameForAll) {
  struct Person {
    engine::Scene scene;
    engine::Ref<quellin::bridge::QuellinBridge> bridge;
    bool isAway = false;

    // Finds a person's own crates and the copies of others' alike, as both names end with "Thing".
    // Crates that hang on something else are left out.
    std::vector<quellin::sync::QuellinSync*> Things() const {
      std::vector<quellin::sync::QuellinSync*> all;
      for (const auto* root : scene.Roots()) {
        auto* found =
            root->name.ends_with("Thing") ? root->Get<quellin::sync::QuellinSync>() : nullptr;
        if (found) all.push_back(found);
      }
      return all;
    }
    // The id is the same for a thing and its copies, so these maps can be compared between people
    // where names and the order of roots could not.
    std::map<std::string, float> Seen() const {
      std::map<std::string, float> all;
      for (auto* each : Things()) all[each->quellinUUID] = each->GetTransform().Position().x;
      return all;
    }
    void SetAway(bool isNowAway) {
      isAway = isNowAway;
      const float lost = isAway ? 1 : 0;
      bridge->Client()->DebugSetNetworkCondition({.sendDropRate = lost, .receiveDropRate = lost});
    }
  };
  std::array<Person, 3> people;
  for (Person& each : people) {
    each.scene = Enter("Hall");
    each.bridge = quellin::bridge::QuellinBridge::Find(each.scene);
  }
  meeting.eachFrame = [&] {
    for (const Person& each : people) {
      if (each.bridge->Client()->IsDisconnected()) each.bridge->Reconnect();
    }
  };
  // Ids of crates that were thrown away with full right. None of them may turn up again, not even
  // from somebody who was away at the time.
  std::set<std::string> thrownAway;
  for (int step = 1; step < 60; ++step) {
    Person& person = people.at(Below(3));
    const auto things = person.Things();
    // Of ten values two make a crate, two break or mend a line, five move a crate and one throws
    // it away.
    const int what = Below(10);
    if (what < 2) {
      engine::Scenes::SetActive(person.scene);
      // A person who sees four crates makes no more, which keeps their number small enough that
      // the steps often meet the same one.
      if (things.size() < 4) engine::Copy(*engine::Template("templates/shared/Thing"));
    } else if (what < 4) {
      if (&person != &people[0]) person.SetAway(!person.isAway);  // or the room would end
    } else if (!things.empty()) {
      auto& thing = *things[Below(static_cast<int>(things.size()))];
      if (what < 9) {
        thing.Owner().Get<player::building::PlaceableObject>()->OnStartMoving.Raise();
        thing.GetTransform().SetPosition({static_cast<float>(step), 0, 0});
      } else if (thing.HasStateAuthority() && !person.isAway && person.bridge->IsConnected()) {
        // The id is kept before the object is destroyed, as it cannot be read afterwards.
        thrownAway.insert(thing.quellinUUID);
        engine::Destroy(&thing.Owner());
      }
    }
    // A quarter of the steps last eight seconds, so that some outages become long enough to be
    // noticed. The others last less than two, so that actions also overlap.
    meeting.Pass(Below(4) == 0 ? 8 : Below(200) / 100.0);
  }
  for (Person& each : people) each.SetAway(false);
  for (const Person& each : people) {
    ASSERT_TRUE(meeting.Until([&] { return each.bridge->IsConnected(); }));
  }
  meeting.Pass(20);
  for (const Person& each : people) {
    EXPECT_EQ(each.Seen(), people[0].Seen());
    // Equal maps alone could hide a crate that has come back for everybody, so the ids are checked
    // as well.
    for (const auto& [id, x] : each.Seen()) EXPECT_FALSE(thrownAway.contains(id));
  }
}

TEST_F(SharedThingsTest, ASpaceBringsTemplatesOfItsOwnForItselfAlone) {
  const auto launch = [](engine::Scene scene) {
    // Has to come before Template, since the rocket is looked up among what the active scene
    // brings and the copy is made in that scene.
    engine::Scenes::SetActive(scene);
    engine::Copy(*engine::Template("templates/Rocket"), {1, 2, 3}, {});
  };
  const auto ben = Enter("Hall"), ann = Enter("Hall");
  launch(ann);
  meeting.Pass(0.5);
  ASSERT_TRUE(Find(ben, "[network] Rocket"));
  EXPECT_EQ(Find(ben, "[network] Rocket")->GetTransform().Position(), engine::Vector3(1, 2, 3));
  EXPECT_TRUE(Part(ann, "Rocket", "Fins").IsActive());
  EXPECT_TRUE(Part(ben, "[network] Rocket", "Fins").IsActive())
      << "it does there what it does here";
  EXPECT_THAT(meeting.world.lines.Texts(), testing::Each(Not(HasSubstr("Can't find Sync Config"))));

  // These two scenes share the name "Yard" with the one below but lie in another folder. The
  // rocket of one must not be mixed up with what the other has.
  const auto ida = Enter("bundled/Yard"), max = Enter("bundled/Yard");
  launch(ida);
  meeting.Pass(0.5);
  EXPECT_TRUE(Find(max, "[network] Rocket")) << "another scene has that name, too";

  const auto eve = Enter("Yard"), ron = Enter("Yard");
  launch(ron);
  meeting.Pass(0.5);
  // Ron has the template at his own side and can launch, but at Eve's no copy is made.
  EXPECT_FALSE(Find(eve, "Rocket")) << "a space has only what it names";
}

}  // namespace
}  // namespace zevrin::rooms::meetups
