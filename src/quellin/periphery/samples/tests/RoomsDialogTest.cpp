/*
 * Drives the sample rooms dialog from the outside, by its toggles, buttons and input fields,
 * against a local replication server with its rooms API and against a scripted cloud. The fixture
 * puts the ports of the local servers into the settings; Open() then publishes these settings and
 * builds the bridge and the dialog. A test that wants other settings must therefore change them
 * before Open(). A FakeClient stands in for the connection, so joining is checked by the endpoint
 * it was given.
 */
#include "local/replication/ReplicationServer.h"
#include "local/replication/RoomsApi.h"
#include "quellin/bridge/BridgeTypes.h"
#include "quellin/cloud/tests/CloudWorld.h"
#include "quellin/periphery/samples/RoomsDialogUI.h"
#include "quellin/periphery/samples/tests/SampleTest.h"
#include "quellin/testing/FakeClient.h"
#include "quellin/testing/TestSchema.h"

namespace quellin::periphery::samples {
namespace {

using ::testing::ElementsAre;

struct RoomsDialogTest : SampleTest {
  RoomsDialogTest() {
    bridge::RegisterBridgeTypes();
    world.settings.apiPort = api.Port();
    world.settings.localRoomsUDPPort = server.Port();
    world.settings.localDevelopmentSecret = "secret";
  }

  // The bridge stays inactive until its options and the fake client are in place, so that
  // activation finds them set. An empty project ID leaves the guest login out.
  void Open() {
    RuntimeSettings::SetInstance(world.settings);
    auto& object = engine::SceneObject::Make("Bridge");
    object.SetActive(false);
    auto& bridge = object.Add<bridge::QuellinBridge>();
    bridge.enableClientConnections = false;
    if (!world.settings.projectID.empty()) {
      bridge.playerAccount = bridge::QuellinBridgePlayerAccount::AutoLoginAsGuest;
    }
    bridge.UseClient(std::make_unique<FakeClient>());
    object.SetActive(true);
    client = dynamic_cast<FakeClient*>(bridge.Client());
    dialog = Make("Dialog").Get<RoomsDialogUI>();
  }
  // The list is filled by answers that come later, so this keeps the world running until the title
  // matches, and tells whether it did.
  bool Lists(const std::string& title) {
    return world.Live([&] { return dialog->joinRoomTitleText->text == title; });
  }
  // Lets a frame pass first, so that the rows are read after the dialog had a chance to update.
  std::vector<std::string> Rows() {
    world.Frames();
    std::vector<std::string> rows;
    for (const auto* row : dialog->Owner().GetAllDownwards<ConnectDialogRoomView>()) {
      rows.push_back(row->roomNameText->text + ' ' + row->roomPlayersText->text +
                     (row->IsSelected() ? " selected" : ""));
    }
    return rows;
  }
  void Create(const std::string& name, const std::string& limit) {
    world.Seconds(1.2);
    dialog->roomNameInputField->SetText(name);
    dialog->roomLimitInputField->SetText(limit);
    dialog->CreateRoom();
  }

  TestSchema schema;
  zevrin::local::ReplicationServer server{schema};
  zevrin::local::RoomsApi api{server};
  cloud::CloudWorld world;
  FakeClient* client = nullptr;
  engine::Ref<RoomsDialogUI> dialog;
};

TEST_F(RoomsDialogTest, MakesListsJoinsAndLeavesRoomsNearby) {
  world.settings.projectID = "";
  Open();
  world.Frames();
  EXPECT_TRUE(dialog->noCloudPlaceholder->IsActive());
  dialog->lanOnlineToggle->SetIsOn(true);
  ASSERT_TRUE(Lists("Rooms (0)"));
  EXPECT_FALSE(dialog->noRSPlaceholder->IsActive() || dialog->joinRoomButton->interactable);
  // The name is one letter over what a row shows: 31 letters become 30 and "...". "many" is no
  // number, and the room ends up with a limit of 10.
  Create(std::string(31, 'z'), "many");
  ASSERT_TRUE(Lists("Rooms (1)"));
  Create("Attic", "4");
  ASSERT_TRUE(Lists("Rooms (2)"));
  EXPECT_THAT(Rows(), ElementsAre("Attic 0/4 selected", std::string(30, 'z') + "... 0/10"));

  // Row 1 is the long name, since "Attic" is listed first although it was made second. On the
  // server that same room is number 0.
  dialog->Owner().GetAllDownwards<ConnectDialogRoomView>().at(1)->selectButton->OnSubmit();
  dialog->joinRoomButton->OnSubmit();
  EXPECT_EQ(client->LastEndpointData().roomId, server.Rooms().at(0).id);
  client->Enter();
  EXPECT_TRUE(dialog->disconnectDialog->IsActive() && !dialog->connectDialog->IsActive());
  dialog->disconnectButton->OnSubmit();
  EXPECT_TRUE(world.Live([&] { return dialog->connectDialog->IsActive(); }));
}

TEST_F(RoomsDialogTest, ListsTheFirstRegionOfTheCloudAndTellsWhatFails) {
  Open();
  ASSERT_TRUE(Lists("Rooms (0)"));
  EXPECT_THAT(dialog->regionDropdown->options, ElementsAre("eu", "us"));
  EXPECT_TRUE(dialog->noRoomsAvailable->IsActive());

  // Only the creation of rooms is made to fail; the listing above has already succeeded.
  world.cloud.Answer("POST /rooms", [](auto&) { return 503; });
  dialog->createAndJoinRoomButton->OnSubmit();
  ASSERT_TRUE(world.Live([&] { return dialog->popupDialog->IsActive(); }));
  EXPECT_EQ(dialog->popupTitleText->text, "Error during room creation");
  dialog->popupDismissButton->OnSubmit();
  EXPECT_FALSE(dialog->popupDialog->IsActive());

  // An answer may come after the dialog has gone.
  dialog->regionDropdown->SetValue(1);
  engine::DestroyNow(&dialog->Owner());
  world.Frames(5);
}

}  // namespace
}  // namespace quellin::periphery::samples
