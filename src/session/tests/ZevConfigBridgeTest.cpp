/*
 * Checks the components between a host page, the scene's buttons and the session: the bridge that
 * keeps early messages, the ways back to a scene, the list of scenes, and the two gates that
 * depend on the profile. ZevConfig holds much of its state in static members, so the tests set and
 * read it without going through an object. A listener gathers what the events say, and its lines
 * are compared in order.
 */
#include "session/ZevConfigBridge.h"

#include "engine/platform/Application.h"
#include "engine/scene/SceneList.h"
#include "engine/scene/SharedVariable.h"
#include "session/HostActions.h"
#include "session/ProfileGates.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Counts how often the catalogs are asked for and loads nothing. The test raises
// OnAllLocationsLoaded itself and so decides when the spaces are there.
class FakeCatalogs : public engine::Component, public IAllCatalogs {
 public:
  int asked = 0;
  void RequestCatalogsInfo() override { ++asked; }
};

class GateHeard : public Heard {
 public:
  void Yes() { Hear("yes"); }
  void No() { Hear("no"); }
};

struct BridgeTest : SessionTest {
  GateHeard& heard = world.Add<GateHeard>();
};

TEST_F(BridgeTest, MessagesWaitForTheSessionAndScenesForTheSpaces) {
  auto& catalogs = world.Add<FakeCatalogs>();
  auto& bridge = world.Add<ZevConfigBridge>();
  bridge.loadAllCatalogsBehaviour = &catalogs;
  bridge.SetNetworkRoomName("Blue");
  bridge.LoadDefaultScene();
  bridge.SetSceneName("Beach");
  world.Frames();
  world.Add<ZevConfig>().OnSceneLoadRequested.Add(&heard, &Heard::Hear);
  // The session exists now, but the bridge hands over what it kept in the next frame and not at
  // the moment the session appears.
  EXPECT_EQ(ZevConfig::networkRoomName, "");
  world.Frames();
  EXPECT_EQ(ZevConfig::networkRoomName, "Blue");
  // Both names are compared in one go: the default scene and the next scene are each "Beach".
  EXPECT_EQ(ZevConfig::defaultSceneName + ZevConfig::nextSceneName, "BeachBeach");
  EXPECT_EQ(catalogs.asked, 2);
  EXPECT_THAT(heard.lines, IsEmpty());

  catalogs.OnAllLocationsLoaded.Raise();
  // Raised a second time to show that the scene is requested once, although the catalogs were
  // asked for twice.
  catalogs.OnAllLocationsLoaded.Raise();
  EXPECT_THAT(heard.lines, ElementsAre("Beach"));
}

TEST_F(BridgeTest, TheWayBackLeadsToTheFirstSceneOrOut) {
  auto& wanted = engine::Assets::Make<engine::SharedText>("Wanted");
  auto& session = world.Add<ZevConfig>();
  session.OnSceneLoadRequested.Wired() = {{&wanted, "Set", {}}};
  auto& buttons = world.Add<ZevWebGLHelper>();
  buttons.ReturnToMap();
  EXPECT_EQ(wanted.Get(), "ZevMap");
  buttons.ReturnToInitialScene();
  EXPECT_EQ(wanted.Get(), "Wardrobe");
  EXPECT_FALSE(engine::Application::IsQuitting());

  // With nobody left to load a scene, the way back to the first scene ends the program instead.
  session.OnSceneLoadRequested.Wired().clear();
  buttons.ReturnToInitialScene();
  EXPECT_TRUE(engine::Application::IsQuitting());
}

TEST_F(BridgeTest, TheProgramsScenesOpenByTheirNumbers) {
  engine::Assets::AddMaker("SceneList", [] {
    auto* list = new engine::SceneList;
    list->scenes = {"First", "Second"};
    return list;
  });
  auto& manager = world.Add<ZevSceneManager>();
  // Two scenes have the numbers 0 and 1, so 2 is the first number past the end.
  EXPECT_THROW(manager.LoadSceneSingleByID(2), std::out_of_range);
  EXPECT_THROW(manager.LoadSceneSingleByID(-1), std::out_of_range);
  manager.LoadSceneSingleByID(1);
  world.Frames(2);
  // The complaint about the file of "Second" is the proof that number 1 chose the right entry.
  EXPECT_THAT(world.lines.Texts(), testing::Contains(testing::HasSubstr("scenes/Second")))
      << "there is no such file here";
}

TEST_F(BridgeTest, RightsGoByTheExactAddress) {
  auto& checker = world.Add<EmailRightsChecker>();
  checker.UserCheck.Add(&heard, &Heard::HearFlag);
  checker.CheckUsers(R"({"data": ["Ada@home.test"]})");  // nobody is signed in
  ZevConfig::SetProfile({.user_id = 1, .email = "ada@home.test"});
  // Five lists bring two answers: the empty text, the text that is no JSON and the object without
  // data raise nothing. "Ada" differs from "ada" by its capital and gives False; the last list
  // holds the exact address and gives True.
  for (const char* list : {"", "no JSON", "{}", R"({"data": ["Ada@home.test"]})",
                           R"({"data": ["bob@home.test", "ada@home.test"]})"}) {
    checker.CheckUsers(list);
  }
  EXPECT_THAT(heard.lines, ElementsAre("False", "True"));
}

TEST_F(BridgeTest, AGateOpensWhenTheProfileComes) {
  auto& gate = engine::SceneObject::Make("Gate");
  // The object stays inactive until the flag and both listeners are in place, so that the check
  // does not start without them.
  gate.SetActive(false);
  auto& check = gate.Add<ZevProfileCheck>();
  check.subscribeToZevConfigEvents = true;
  check.onHasProfile.Add(&heard, &GateHeard::Yes);
  check.onNoProfile.Add(&heard, &GateHeard::No);
  gate.SetActive(true);
  ZevConfig::ZevAuthorizationToken = "token";
  check.CheckIfProfileReceived();
  ZevConfig::SetProfile({.user_id = 1});
  gate.SetActive(false);
  // The gate is inactive by now and no longer listens: losing the profile adds no second "no".
  ZevConfig::SetProfile({});
  EXPECT_THAT(heard.lines, ElementsAre("no", "yes"));
}

}  // namespace
}  // namespace zevrin::session
