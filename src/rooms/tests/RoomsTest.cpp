/*
 * Runs the room components in a simulated world and checks what a player would notice of them:
 * delivery to scripts, launcher settings, chat and the lobby list. The tests build their objects
 * by hand, wire the public fields, then call methods or let the world's time pass, and read the
 * outcome from labels, events and active flags. The chat's messages and some of its events belong
 * to the class ZevChatGui and not to a window, so lines can be fed in without one.
 */
#include "rooms/QuellinView.h"

#include <gmock/gmock.h>

#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "quellin/bridge/BridgeTypes.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "rooms/Chat.h"
#include "rooms/QuellinBehaviour.h"
#include "rooms/QuellinConfig.h"
#include "rooms/QuellinRoomLauncher.h"
#include "rooms/RoomsTypes.h"
#include "rooms/ZevChatGui.h"
#include "rooms/ZevRoomPointerHandler.h"
#include "ui/widgets/Fades.h"

namespace zevrin::rooms {
namespace {

using testing::ElementsAre;

struct Script : QuellinBehaviour {
  int received = 0;
  void OnDeserialize(const Bytes&) override { ++received; }
};

struct RoomsTest : testing::Test {
  // googletest makes a new fixture for each test, so the settings are set afresh and these
  // registrations run again in the same process each time.
  RoomsTest() {
    quellin::RuntimeSettings::SetInstance({});
    quellin::bridge::RegisterBridgeTypes();
    RegisterRoomsTypes();
    engine::Types::Add<Script>().Requires<QuellinView>();
  }
  engine::TestWorld world;
};

// The expected numbers are written out because clients compute identities independently. A changed
// hash would still agree with itself, but fail here.
TEST(IdentityHash, IsTheSameForEveryClient) {
  EXPECT_EQ(IdentityHash(""), 371857150);
  EXPECT_EQ(IdentityHash("abc"), 1099313834);
}

TEST_F(RoomsTest, AScriptWithATakenIdentityLeavesTheFirstOneAlone) {
  auto& player = engine::SceneObject::Make("Player");
  player.Add<quellin::sync::QuellinSync>();
  auto& view = player.Add<QuellinView>();
  auto& first = engine::SceneObject::Make("Hand", &player.GetTransform()).Add<Script>();
  auto& second = engine::SceneObject::Make("Head", &player.GetTransform()).Add<Script>();
  // The children are named differently and still get one identity, so a child's own name is no
  // part of it. Switching off the second one below must not take the identity away from the first.
  ASSERT_EQ(first.UID(), IdentityHash("Player/2"));
  ASSERT_EQ(second.UID(), first.UID());
  second.SetEnabled(false);
  view.SyncData(first.UID(), {});
  EXPECT_EQ(first.received, 1);
  EXPECT_EQ(second.received, 0);
}

TEST_F(RoomsTest, AConfigurationChangesOnlyWhatItNames) {
  auto& launcher = world.Add<QuellinRoomLauncher>();
  auto& config = launcher.Owner().Add<QuellinConfig>();
  // A port alone changes nothing: 64002 stays until ServerURL is named as well, as in the next
  // call with port 5.
  config.ApplyConfigJSON(R"({"ServerPort": 5})");
  EXPECT_EQ(launcher.UserRoomLimit, 10);
  EXPECT_EQ(launcher.replicationServerRoomsAPIPort, 64002);
  config.ApplyConfigJSON(R"({"UserRoomLimit": 20, "ServerURL": "10.0.0.1", "ServerPort": 5})");
  EXPECT_EQ(launcher.UserRoomLimit, 20);
  EXPECT_EQ(launcher.replicationServerAddress, "10.0.0.1");
  EXPECT_EQ(launcher.replicationServerRoomsAPIPort, 5);

  config.ApplyConfigJSON(R"({"UserRoomLimit": 0})");
  auto& next = world.Add<QuellinRoomLauncher>();
  EXPECT_EQ(next.UserRoomLimit, 20) << "in the next space";
  EXPECT_EQ(next.replicationServerAddress, "127.0.0.1");
}

TEST_F(RoomsTest, TypedLinesAreSaidOrDoSomethingHere) {
  struct Notes : engine::Component {
    std::vector<std::string> lines;
    void Say(const std::string& line) { lines.push_back(line); }
    void Emote(int number) { lines.push_back("emote " + std::to_string(number)); }
    void Menu() { lines.push_back("menu"); }
  };
  auto& notes = world.Add<Notes>();
  auto& window = world.Add<ZevChatGui>();
  ZevChatGui::OnUserMessageSent.Add(&notes, &Notes::Say);
  window.chatActionID.Add(&notes, &Notes::Emote);
  window.modAction.Add(&notes, &Notes::Menu);
  // Three of these seven lines have an effect: plain text is said, /emote needs a number, and
  // /moderatormenu ignores what follows it. An unknown command and an empty line are dropped, not
  // said.
  for (const auto* line :
       {"hello", "/emote 5", "/emote five", "/emote", "/moderatormenu now", "/foo", ""}) {
    window.SendChatMessage(line);
  }
  window.Block(true);
  window.SendChatMessage("unheard");
  EXPECT_THAT(notes.lines, ElementsAre("hello", "emote 5", "menu"));

  // Eleven lines are kept, so the twelfth pushes out the first and "Ann: 2" leads.
  for (int i = 1; i <= 12; ++i) ZevChatGui::AddMessageFromOther("Ann", std::to_string(i));
  EXPECT_EQ(ZevChatGui::messages.size(), 11);
  EXPECT_EQ(ZevChatGui::messages.front(), "Ann: 2");
  // The name is set between U+2068 and U+2069, which isolate its direction. Otherwise its
  // right-to-left letters could move the 12 that follows to the wrong side.
  ZevChatGui::AddMessageFromOther("נועה", "12 ab");
  EXPECT_EQ(ZevChatGui::messages.back(), "\u2068נועה\u2069: 12 ab")
      << "her name turns nothing round";
}

TEST_F(RoomsTest, OneWithManyAvatarsCantKeepTheOthersFromBeingRead) {
  const auto comeIn = [](const std::string& name) {
    auto& avatar = engine::SceneObject::Make(name);
    avatar.Add<quellin::sync::QuellinSync>();
    auto& chat = avatar.Add<Chat>();
    chat.SetPlayerName(name);
    return &chat;
  };
  const auto say = [](Chat* chat, const std::string& line) {
    chat->SendChatMessage({line.begin(), line.end()});
  };
  struct Counter : engine::Component {
    int lines = 0;
    void Count(const std::string&, const std::string&) { ++lines; }
  };
  auto& counter = world.Add<Counter>();
  ZevChatGui::OnMessageReceived.Add(&counter, &Counter::Count);
  std::vector<Chat*> crowd;
  // Sixty senders with a line a second for 20 seconds make 1200 lines, of which at most 100 may
  // come through. Ann's single line must still show up soon after, so what the crowd has sent
  // mustn't hold hers back.
  for (int i = 0; i < 60; ++i) crowd.push_back(comeIn("Eve"));
  auto* ann = comeIn("Ann");
  for (int second = 0; second < 20; ++second) {
    for (auto* chat : crowd) say(chat, "Buy!");
    world.Seconds(1);
  }
  EXPECT_LE(counter.lines, 100);
  say(ann, "Hello");
  EXPECT_TRUE(world.Until([] { return ZevChatGui::messages.back() == "Ann: Hello"; }, 5));
}

TEST_F(RoomsTest, OldLinesAreSeenOnlyWhileSomebodyWrites) {
  auto& window = world.Add<ZevChatGui>();
  window.StateText = &world.Add<engine::Label>();
  const auto& lines = *(window.CurrentChannelText = &world.Add<engine::Label>());
  auto& place = engine::SceneObject::Make("Writing");
  place.SetActive(false);
  window.InputFieldChat =
      &engine::SceneObject::Make("Line", &place.GetTransform()).Add<engine::InputField>();
  // Ann's line comes at 0 and Ben's at 15 seconds. At 25 Ann's is past its 20 seconds while Ben's
  // is 10 old; at 40 Ben's is 25 old and gone too.
  window.lineSeconds = 20;
  ZevChatGui::AddMessageFromOther("Ann", "Hello");
  world.Seconds(15);
  ZevChatGui::AddMessageFromOther("Ben", "Hi");
  EXPECT_EQ(lines.text, "Ann: Hello\nBen: Hi\n");
  world.Seconds(10);
  EXPECT_EQ(lines.text, "Ben: Hi\n");
  world.Seconds(15);
  EXPECT_EQ(lines.text, "");
  window.EnableInputField();
  world.Frames(2);
  EXPECT_EQ(lines.text, "Ann: Hello\nBen: Hi\n");
  // The two lines take 11 and 8 characters with their line breaks, 19 together. That is over 15,
  // so the older one goes as a whole instead of being cut.
  window.mostCharacters = 15;
  world.Frames();
  EXPECT_EQ(lines.text, "Ben: Hi\n");
}

TEST_F(RoomsTest, AChatFieldWithoutAFrameComesAndGoesByItself) {
  auto& window = world.Add<ZevChatGui>();
  window.InputFieldChat = &world.Add<engine::InputField>("Line");
  const auto& line = window.InputFieldChat->Owner();
  window.DisableInputField();
  EXPECT_FALSE(line.IsActive());
  window.EnableInputField();
  EXPECT_TRUE(line.IsActive());
}

TEST_F(RoomsTest, TheLobbyPointsAtTheFirstRoomWithAFreePlaceAndFadesFullOnes) {
  auto& lobby = world.Add<ZevRoomPointerHandler>();
  lobby._lobbyContentPanel = &lobby.GetTransform();
  lobby._joinButton = &world.Add<engine::Button>();
  lobby._roomlistPointer = &engine::SceneObject::Make("Pointer");
  lobby._loading = &engine::SceneObject::Make("Loading");
  lobby._loading->SetActive(false);
  std::vector<RoomListEntry*> entries;
  for (const std::uint8_t people : {10, 4, 2}) {
    auto& row = engine::SceneObject::Make("Row", &lobby.GetTransform());
    auto& entry = *entries.emplace_back(&row.Add<RoomListEntry>());
    entry.RoomNameText = &world.Add<engine::Label>();
    entry.RoomPlayersText = &world.Add<engine::Label>();
    entry.JoinRoomButton = &world.Add<engine::Button>();
    entry.Initialize("Hall", people, 10);
    auto& fading = row.Add<ui::widgets::CanvasGroupAlphaHandler>();
    fading.canvasGroup = &row.Add<engine::CanvasGroup>();
    fading.alphaToggleValueFrom = 0.9f;
    fading.alphaToggleValueTo = 0.1f;
    // The height equals the number of people, so the pointer's y tells which row it chose: 4 is
    // the second row, the first that isn't full.
    row.GetTransform().SetPosition({0, static_cast<float>(people), 0});
  }
  lobby.FadeFullRooms();
  EXPECT_EQ(entries[0]->Owner().Get<engine::CanvasGroup>()->alpha, 0.1f);
  EXPECT_EQ(entries[1]->Owner().Get<engine::CanvasGroup>()->alpha, 0.9f);
  EXPECT_FALSE(entries[0]->JoinRoomButton->interactable);

  lobby.PointAtDefaultRoom();
  EXPECT_EQ(lobby._roomlistPointer->GetTransform().Position().y, 4);
  lobby._joinButton->OnSubmit();
  EXPECT_TRUE(lobby._loading->IsActive());
  for (auto* entry : entries) entry->Initialize("Hall", 10, 10);
  lobby.PointAtDefaultRoom();
  EXPECT_FALSE(lobby._roomlistPointer->IsActive());
}

}  // namespace
}  // namespace zevrin::rooms
