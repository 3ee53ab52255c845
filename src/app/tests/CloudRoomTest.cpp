#include "app/tests/ProgramTest.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/cloud/QuellinCloudLogin.h"
#include "rooms/QuellinRoomLauncher.h"

namespace zevrin::app {
namespace {

/// Somebody in a scene of his own, who joins the room that the cloud has for it.
rooms::QuellinRoomLauncher& Enter(const std::string& guest) {
  engine::Scenes::SetActive(engine::Scenes::Make("Rooftop"));
  auto& network = engine::SceneObject::Make("Network");
  network.SetActive(false);
  network.Add<quellin::bridge::QuellinBridge>().controlTimeScale = false;
  network.Add<quellin::cloud::QuellinCloudLogin>().username = guest;
  auto& launcher = network.Add<rooms::QuellinRoomLauncher>();
  launcher.onRoomsUpdated.Add(&launcher, &rooms::QuellinRoomLauncher::CreateOrJoinCurrentSceneRoom);
  network.SetActive(true);
  return launcher;
}

TEST_F(ProgramTest, TwoPeopleMeetInARoomOfTheCloud) {
  Start();
  const auto& ada = Enter("ada");
  ASSERT_TRUE(Until([&] { return ada.isConnectedToRoom(); }));
  const auto& bob = Enter("bob");
  ASSERT_TRUE(Until([&] { return bob.isConnectedToRoom(); }));
  EXPECT_EQ(bob.currentRoomName(), ada.currentRoomName());
  EXPECT_TRUE(Until([&] { return ada.bridge->ClientConnections()->GetOther().size() == 1; }));
}

}  // namespace
}  // namespace zevrin::app
