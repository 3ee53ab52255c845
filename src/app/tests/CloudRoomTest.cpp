/*
 * Puts two visitors with different logins into separate scenes of one name and checks that the
 * cloud brings them into the same room, where the first one sees exactly one other client.
 */
#include "app/tests/ProgramTest.h"
#include "engine/scene/Building.h"
#include "quellin/bridge/QuellinBridge.h"
#include "rooms/QuellinRoomLauncher.h"

namespace zevrin::app {
namespace {

/// Somebody in a scene of his own, who joins the room that the cloud has for it.
rooms::QuellinRoomLauncher& Enter(const std::string& components) {
  // The launcher joins the room of the current scene, so the new scene has to be active before the
  // objects are built.
  engine::Scenes::SetActive(engine::Scenes::Make("Rooftop"));
  engine::Building building;
  const auto objects = engine::BuildObjects(
      engine::ParseJson(R"({"objects": [{"name": "Network", "components": [)" + components + R"(,
        {"type": "QuellinRoomLauncher",
         "onRoomsUpdated": [{"to": ".", "call": "CreateOrJoinCurrentSceneRoom"}]}]}]})"),
      "Network");
  building.Finish();
  return *objects.at(0)->Get<rooms::QuellinRoomLauncher>();
}

TEST_F(ProgramTest, TwoPeopleMeetInARoomOfTheCloud) {
  Start();
  const auto& ada = Enter(R"({"type": "QuellinBridge", "controlTimeScale": false},
                             {"type": "QuellinCloudLogin", "username": "ada"})");
  ASSERT_TRUE(Until([&] { return ada.isConnectedToRoom(); }));
  const auto& bob = Enter(
      R"({"type": "QuellinBridge", "controlTimeScale": false, "playerAccount": "AutoLoginAsGuest"})");
  ASSERT_TRUE(Until([&] { return bob.isConnectedToRoom(); }));
  EXPECT_EQ(bob.currentRoomName(), ada.currentRoomName());
  // Being in the room isn't enough: word of the second visitor reaches the first one later, hence
  // the wait.
  EXPECT_TRUE(Until([&] { return ada.bridge->ClientConnections()->GetOther().size() == 1; }));
}

}  // namespace
}  // namespace zevrin::app
