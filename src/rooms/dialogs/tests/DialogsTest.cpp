/*
 * Runs the dialogs' components against test worlds, a local meeting server and faked web answers.
 * Most tests build a component on an inactive object, fill in the references that a scene would
 * supply, and then activate it, so that it starts with everything in place. After that they let
 * frames pass or wait for a condition, because lists, connections and answers arrive later than
 * the call that asks for them. The tests of the rooms list share a fixture with one client, whose
 * launcher the list uses.
 */
#include "engine/web/FakeWeb.h"
#include "quellin/cloud/QuellinCloudLogin.h"
#include "quellin/cloud/tests/CloudWorld.h"
#include "rooms/dialogs/DialogTypes.h"
#include "rooms/dialogs/MoveToSpaceUI.h"
#include "rooms/dialogs/QuellinRoomsUI.h"
#include "rooms/dialogs/QuellinWorldLauncher.h"
#include "rooms/dialogs/TestGetPost.h"
#include "rooms/tests/Meeting.h"

namespace zevrin::rooms::dialogs {
namespace {

using engine::SceneObject;
using quellin::cloud::RoomData;
using testing::Contains, testing::ElementsAre, testing::HasSubstr;

// Makes a component that doesn't start yet: its object is switched off before the component is
// added, so a test can set the references first and activate the owner afterwards. With a parent
// the object lies below it, as a row's template does in a scene.
template <class T>
T& Hidden(engine::Component* parent = nullptr) {
  auto& object = SceneObject::Make("Hidden", parent ? &parent->GetTransform() : nullptr);
  object.SetActive(false);
  return object.Add<T>();
}

// A room has places for two, so 0 or 1 players leave one free and 2 make it full. The name goes
// into kv, not into a field of its own.
RoomData Room(std::uint64_t id, const std::string& name, int players = 0,
              std::vector<std::string> tags = {}) {
  return {.uniqueId = id,
          .maxPlayers = 2,
          .connectedPlayers = players,
          .kv = {{"name", name}},
          .tags = tags};
}

struct RoomsListTest : testing::Test {
  RoomsListTest() {
    RegisterDialogTypes();
    list.quellinRoomLauncher = ann.launcher;
    list.roomTemplate = &Hidden<QuellinRoomDataUI>(&list);
    list.roomTemplate->Owner().Add<engine::Button>();
    // Comes last, since the list should find its launcher and its template, button included, when
    // it wakes.
    list.Owner().SetActive(true);
  }

  /// The names of the rows, the selected one with a star.
  std::vector<std::string> Rows() {
    meeting.world.Frames();
    std::vector<std::string> names;
    // The template lies below the list as well, but it is inactive, and the rows that the tests
    // expect don't include its name, "Hidden".
    for (auto* row : list.Owner().GetAllDownwards<QuellinRoomDataUI>()) {
      names.push_back(row->Owner().name + (row == list.selectedRoomUI().Get() ? "*" : ""));
    }
    return names;
  }
  std::vector<std::string> RowsFor(const QuellinRoomLauncher::Rooms& rooms) {
    list.DisplayRoomsList(rooms);
    return Rows();
  }

  // The order counts: ann is opened in meeting, so meeting has to be constructed before her and
  // outlive her.
  Meeting meeting;
  Meeting::Client ann = meeting.Open("Rooftop");
  QuellinRoomsUI& list = Hidden<QuellinRoomsUI>();
};

TEST_F(RoomsListTest, ShowsTheScenesRoomsOrThePrivateOne) {
  // The client's scene is "Rooftop". Room 1 fits by name but has the tag "hidden", room 3 belongs
  // to another scene, and room 4 has the scene's name, but not at the start. That leaves 2 and 5,
  // the first of them selected. A private name turns this round: room 1 is shown in spite of its
  // tag, and the others go.
  const std::vector rooms{Room(1, "Rooftop_meetup_7", 0, {"hidden"}), Room(2, "Rooftop_Kim"),
                          Room(3, "Hall_Lee"), Room(4, "_Rooftop"), Room(5, "Rooftop")};
  EXPECT_THAT(RowsFor(rooms), ElementsAre("Rooftop_Kim*", "Rooftop"));
  list.SetPrivateRoomName("Rooftop_meetup_7");
  EXPECT_THAT(RowsFor(rooms), ElementsAre("Rooftop_meetup_7*"));
  list.ClearPrivateRoomName();
  EXPECT_THAT(RowsFor(rooms), ElementsAre("Rooftop_Kim*", "Rooftop"));
}

TEST_F(RoomsListTest, KeepsARoomWithAFreePlaceSelected) {
  RowsFor({Room(1, "Rooftop_a"), Room(2, "Rooftop_b")});
  // A row's object bears the name of its room, which is how the test finds the button to press.
  engine::Scenes::FindObject("Rooftop_b")->Get<engine::Button>()->OnSubmit();
  // With 1 of 2 places taken the choice stays on b, although the rows are laid out anew. With 2 of
  // 2 it moves to a, which has room. When b is alone and full, it is still listed, but nothing is
  // selected.
  EXPECT_THAT(RowsFor({Room(1, "Rooftop_a"), Room(2, "Rooftop_b", 1)}),
              ElementsAre("Rooftop_a", "Rooftop_b*"));
  EXPECT_THAT(RowsFor({Room(1, "Rooftop_a"), Room(2, "Rooftop_b", 2)}),
              ElementsAre("Rooftop_a*", "Rooftop_b"));
  EXPECT_THAT(RowsFor({Room(2, "Rooftop_b", 2)}), ElementsAre("Rooftop_b"));
  EXPECT_FALSE(list.selectedRoomUI());
}

TEST_F(RoomsListTest, FindsANewRoomByItselfAndJoinsIt) {
  auto& menus = meeting.world.Add<QuellinConnectionMenuSelector>();
  menus.roomLauncher = ann.launcher;
  menus.connectToMasterMenu = &SceneObject::Make("No server");
  menus.connectToRoomMenu = &SceneObject::Make("No room");
  menus.spawnPlayerMenu = &SceneObject::Make("In the room");
  const auto& name = meeting.world.Add<RoomNameUI>();
  ann.launcher->Owner().Add<QuellinCreateRoomButton>().Create();
  // Nobody calls DisplayRoomsList here: the list has to learn of the new room by itself and select
  // it.
  ASSERT_TRUE(meeting.Until([&] { return static_cast<bool>(list.selectedRoomUI()); }));
  EXPECT_TRUE(menus.connectToRoomMenu->IsActive());

  list.JoinSelectedRoom();
  ASSERT_TRUE(meeting.Until([&] { return menus.spawnPlayerMenu->IsActive(); }));
  EXPECT_FALSE(menus.connectToRoomMenu->IsActive());
  EXPECT_EQ(name.roomName, "Rooftop");

  // The id and the count are taken while he is in the first room. Two presses 0.3 seconds apart
  // have to lead him into a room with another id, yet add one room to the server, not two.
  const auto found = ann.launcher->currentRoomData().uniqueId;
  const std::size_t before = meeting.server->Rooms().size();
  for (int press = 0; press < 2; ++press) {
    ann.launcher->Owner().Get<QuellinCreateRoomButton>()->Create();
    meeting.Pass(0.3);
  }
  EXPECT_TRUE(meeting.Until([&] {
    return ann.launcher->isConnectedToRoom() && ann.launcher->currentRoomData().uniqueId != found;
  })) << "he is in a room that he hasn't made, and comes along all the same";
  EXPECT_EQ(meeting.server->Rooms().size(), before + 1);
}

TEST_F(RoomsListTest, WithoutALauncherItTakesTheProgramsAsSoonAsThereIsOne) {
  auto& other = Hidden<QuellinRoomsUI>();
  other.roomTemplate = &Hidden<QuellinRoomDataUI>(&other);
  // Emptied before the second list wakes, so that it finds no launcher. When one is put there 0.1
  // seconds later, the list has to pick it up without being told. The fixture's own list was given
  // its launcher directly and plays no part.
  QuellinRoomLauncher::Instance = nullptr;
  other.Owner().SetActive(true);
  meeting.Pass(0.1);
  QuellinRoomLauncher::Instance = ann.launcher;
  ann.launcher->CreateRoom("Rooftop", false);
  EXPECT_TRUE(meeting.Until([&] { return static_cast<bool>(other.selectedRoomUI()); }));
}

TEST(QuellinWorldLauncher, TakesTheFirstWorldOfItsNameAndTriesOneAtATime) {
  quellin::cloud::CloudWorld world;
  Meeting::RegisterTypes();
  world.cloud.SetWorlds(engine::ParseJson(R"([
      {"id": 1, "name": "Lobby-1", "host": {"ip": "127.0.0.2", "udp_port": 9}},
      {"id": 2, "name": "Rooftop-A", "host": {"ip": "127.0.0.2", "udp_port": 9}},
      {"id": 3, "name": "Rooftop-B", "host": {"ip": "127.0.0.2", "udp_port": 9}}])"));
  // The scene's name decides: "Lobby-1" is passed over, and of the two worlds that begin with
  // "Rooftop" the first, A, is taken.
  engine::Scenes::SetActive(engine::Scenes::Make("Rooftop"));
  auto& bridge = Hidden<quellin::bridge::QuellinBridge>();
  bridge.controlTimeScale = false;
  bridge.Owner().Add<quellin::cloud::QuellinCloudLogin>();
  auto& launcher = bridge.Owner().Add<QuellinWorldLauncher>();
  bridge.Owner().SetActive(true);
  // A worldId of 0 stands for no world yet, so this waits until the launcher has chosen one.
  ASSERT_TRUE(world.Live([&] {
    world.Frames(1, 0.1);
    return launcher.currentWorldData().worldId != 0;
  }));
  EXPECT_EQ(launcher.currentWorldData().name, "Rooftop-A");
  launcher.ConnectToFirstWorldWithName("rooftop");
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("to (name starting with 'rooftop')")));
  // "Lobby-1" heads the list, so the check below would notice if this call replaced the world
  // chosen before.
  launcher.ConnectToFirstWorld();
  EXPECT_EQ(launcher.currentWorldData().name, "Rooftop-A");
}

TEST(QuellinWorldLauncher, ConnectsToTheWorldNearbyUntilItIsSwitchedOff) {
  Meeting meeting;
  // This is a copy, so the ports count only once SetInstance has put it back. That has to happen
  // before the launcher is switched on.
  auto settings = quellin::RuntimeSettings::Instance();
  settings.worldsAPIPort = meeting.api->Port();
  settings.localWorldUDPPort = meeting.server->Port();
  quellin::RuntimeSettings::SetInstance(settings);
  const auto ann = meeting.Open("LocalWorld");
  auto& launcher = Hidden<QuellinWorldLauncher>();
  launcher.useLocalServer = true;
  launcher.Owner().SetActive(true);
  ASSERT_TRUE(meeting.Until([&] { return launcher.isConnectedToWorld(); }));
  EXPECT_FALSE(launcher.isConnecting());
  // The launcher sits on an object of its own but connects through ann's bridge. Switching it off
  // has to end that connection at once, as no frame passes before the checks.
  launcher.SetEnabled(false);
  EXPECT_FALSE(ann.bridge->IsConnected());
  EXPECT_FALSE(launcher.isConnectedToWorld());
}

TEST(MoveToSpaceUI, LaysOutTheSpacesThatAreNotHiddenAndThoseThatAreNew) {
  engine::TestWorld world;
  engine::FakeWeb web;
  Meeting::RegisterTypes();
  RegisterDialogTypes();
  web.Answer("GET /api/v1/virtual-space/space-aliases", R"({"data": [
      {"engine_name": "A", "public_name": "Attic", "comment": "Hidden"},
      {"engine_name": "B", "comment": "hidden for now"}, {"engine_name": "C"}, {"engine_name": "D"}]})");
  auto& panel = Hidden<MoveToSpaceUI>();
  panel._getSpaceAliasRequest = &panel.Owner().Add<content::GetSpaceAlias>();
  panel._rowTemplate = &Hidden<MoveToSpaceRow>();
  auto& cell = Hidden<MoveToSpaceLocation>();
  panel._rowTemplate->_locationTemplate = &cell;
  cell._button = &cell.Owner().Add<engine::Button>();
  cell._nameText = &cell.Owner().Add<engine::Label>();
  cell._description = &Hidden<engine::Label>(&cell);
  // The second round shows that reopening the panel doesn't double the rows. "Attic" stays
  // although its comment says "Hidden" with a capital, while B, with "hidden" in small letters, is
  // left out. C and D have no public name and show their engine names. Two cells fill a row, hence
  // the '/' after C.
  for (int i = 0; i < 2; ++i) {
    panel.Owner().SetActive(true);
    world.Frames(3);
    std::string names;
    for (const auto* row : panel.Owner().GetAllDownwards<MoveToSpaceRow>()) {
      for (auto* name : row->Owner().GetAllDownwards<engine::Label>()) names += name->text + " ";
      names += "/ ";
    }
    EXPECT_EQ(names, "Attic C / D / ");
    panel.Owner().SetActive(false);
  }
  // The cached answer keeps all four spaces, B too: leaving one out concerns the panel, not the
  // cache.
  EXPECT_EQ(content::GetSpaceAlias::cachedResponse->data.size(), 4);

  web.Answer("GET /api/v1/virtual-space/space-aliases",
             R"({"data": [{"engine_name": "C", "public_name": "Keller"}]})");
  panel.Owner().SetActive(true);
  world.Frames(3);
  // The template's own text has to stay empty, since the names belong in its copies. "Keller" in
  // the next check shows that a cached answer doesn't keep a newer one out.
  EXPECT_EQ(cell._nameText->text, "");
  EXPECT_EQ(panel.Owner().GetDownwards<engine::Label>()->text, "Keller");
}

TEST(MoveToSpaceLocation, LeadsThereAtOnceAndTheLastOneCountsWhicheverHostIsSlow) {
  engine::TestWorld world;
  engine::FakeWeb web;
  // Holds the answers back, so the load of "Slow" is still under way when "Quick" is clicked.
  web.paused = true;
  Meeting::RegisterTypes();
  RegisterDialogTypes();
  auto& loader = world.Add<content::AddressableSceneLoader>();
  for (const std::string name : {"Slow", "Quick"}) {
    auto& cell = Hidden<MoveToSpaceLocation>();
    cell._addressableSceneLoader = &loader;
    cell._button = &cell.Owner().Add<engine::Button>();
    cell._nameText = &cell.Owner().Add<engine::Label>();
    cell._description = &Hidden<engine::Label>(&cell);
    const std::string catalog = "spaces/" + name + "/catalog.json";
    cell.Setup({.engine_name = name, .module_link = catalog});
    cell._button->OnClick.Raise();
    // Checked before any frame has passed: the click itself has to name the new scene and its
    // catalog, even over a load that hasn't ended.
    EXPECT_EQ(loader.loadingSceneName(), name);
    EXPECT_EQ(loader.customCatalogPath, catalog);
    world.Frames(3);
    EXPECT_TRUE(loader.isLoading());
  }
}

TEST(TestGetPost, ReadsAPersonAndPostsItsRecordToTheSameService) {
  engine::TestWorld world;
  engine::FakeWeb web;
  web.Answer("GET /v1/meet", R"({"FirstName": "Ada", "LastName": "King", "Age": 36})");
  auto& poller = world.Add<TestGetPost>();
  // The order matters for the checks below: the GET is request 0 and the POST is request 1. The
  // POST gets no prepared answer, as the test looks at what was sent.
  poller.SendRequest();
  poller.PostDate();
  world.Frames(3);
  EXPECT_THAT(world.lines.Texts(), testing::IsSupersetOf({"Ada", "King", "36"}));
  EXPECT_EQ(web.Requests().at(1).address, "http://127.0.0.1:8080/v1/saveInfo");
  EXPECT_EQ(web.Requests().at(1).body,
            R"({"isLeft":true,"isRight":false,"Day":465,"isPublic":true})");
}

}  // namespace
}  // namespace zevrin::rooms::dialogs
