/*
 * Lets a visitor of the whole program meet Ann, a second client, and follows them through spaces,
 * voices, cameras, chat, muting and lost connections. The fixture's helpers look her up by name in
 * the room at each call, so the tests wait on them again after a change of scene, when she and the
 * room's objects may be new. Later tests bring further clients into rooms to fill them, or put a
 * silent socket where the relay for voices should be. Where something must not happen, a bounded
 * wait must run out.
 */
#include <chrono>
#include <set>

#include "app/PlayerAvatar.h"
#include "app/Presence.h"
#include "app/tests/Outage.h"
#include "app/tests/ProgramTest.h"
#include "assistant/world/ListeningAssistant.h"
#include "engine/animation/Animator.h"
#include "engine/media/VideoDevices.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/HostSocket.h"
#include "engine/scene/Building.h"
#include "engine/ui/Button.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/View.h"
#include "engine/web/DatagramSocket.h"
#include "local/voice/VoiceRelay.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/wire/TransportConditioner.h"
#include "rooms/QuellinRoomControl.h"
#include "rooms/ZevChatGui.h"
#include "voice/AgoraSpatialSpeaker.h"
#include "voice/VideoSurface.h"
#include "voice/ZevAgoraManager.h"
#include "voice/ZevAgoraRemoteClient.h"

namespace zevrin::app {
namespace {

using engine::Scenes;
using rooms::QuellinPawn, rooms::ZevChatGui;
using testing::Contains;

/// A guest in a world of his own, with the visitor that comes along: a real second client.
struct MeetingTest : ProgramTest {
  MeetingTest() {
    Start();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  }

  /// How this client sees Ann; none if it doesn't.
  static const QuellinPawn* Ann() {
    // While a scene gives way to another there may be no Presence, so callers must expect none
    // here, too.
    if (!Presence::Instance) return nullptr;
    const auto* people = Presence::Instance->Owner().Get<rooms::QuellinRoomControl>();
    for (const auto& person : people->RoomClientInfos()) {
      if (person.pawn && person.pawn->playerName == "Ann") return person.pawn.Get();
    }
    return nullptr;
  }
  static bool HearsAnn() {
    // Her speaker's number serves both as text and as number for the search. Without her it is 0,
    // and HearsAnn is false if no client is found for that.
    const std::uint32_t uid = Ann() ? Ann()->Owner().Get<voice::AgoraSpatialSpeaker>()->UID : 0;
    const auto* client = voice::ZevAgoraRemoteClient::Find(std::to_string(uid), uid);
    return client && client->waveformAnalyzer->VoiceDetected();
  }
  bool MeetsAnnIn(const std::string& space) {
    return Until([&] { return Scenes::Active().Name() == space && Ann(); });
  }
};

TEST_F(MeetingTest, TwoPeopleMeetTalkAndChangeTheSpaceTogether) {
  ASSERT_TRUE(MeetsAnnIn("Wardrobe"));
  EXPECT_EQ(Ann()->Owner().GetDownwards<engine::Label>()->text, "Ann");
  // Her first place is copied, since it is measured against where she stands later; she is looked
  // up again at each try because she may be gone for a moment.
  const engine::Vector3 before = Ann()->GetTransform().Position();
  EXPECT_TRUE(Until([&] {
    return Ann() && engine::Distance(Ann()->GetTransform().Position(), before) > 1;
  })) << "she walks about";

  const auto& dress = *Ann()->GetTransform().Find("Zev Character Model/Body");
  EXPECT_TRUE(Until([&] {
    return dress.Owner().Get<engine::Renderer>()->sharedMaterials.at(1)->name == "Amber";
  })) << "she wears clothes of her own";

  const std::string self = PlayerAvatar::Current->Avatar()->playerName;
  ZevChatGui::OnUserMessageSent.Raise("Hello Ann");
  // The answer must hold his own name, so it shows that she got the sentence together with its
  // sender, which a fixed greeting would not.
  EXPECT_TRUE(Until([&] {
    return std::ranges::count(ZevChatGui::messages, "Ann: Hello, " + self + "!") > 0;
  })) << "she has heard it, and answers";

  EXPECT_TRUE(Until(HearsAnn)) << "she speaks, too";

  EXPECT_TRUE(IsSeen("MicrophoneOff"));
  Press("Microphone");
  EXPECT_FALSE(IsSeen("MicrophoneOff"));

  const engine::Picture seen = engine::View::TakePicture();
  // A picture of one colour would give a single shade here, so more than 100 different values of
  // green need a scene that was really drawn.
  std::set<int> shades;
  for (const auto& pixel : seen.pixels) shades.insert(pixel.g);
  EXPECT_GT(shades.size(), 100u) << "the picture is not empty";

  PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(
      Scenes::FindObject("To the rooftop")->GetTransform().Position());
  EXPECT_TRUE(MeetsAnnIn("Rooftop"));
  EXPECT_TRUE(Until(HearsAnn));
}

TEST_F(MeetingTest, SheComesAlongIntoASpacesSecondScene) {
  ASSERT_TRUE(MeetsAnnIn("Wardrobe"));
  // The space and its scene are given as one path, while the active scene bears only the last
  // part: Festival/Backstage becomes Backstage.
  Scenes::Deliver({"ZevConfigBridge", "SetSceneName", "Festival/Backstage"});
  EXPECT_TRUE(MeetsAnnIn("Backstage"));
}

TEST_F(MeetingTest, WhoSwitchesHisCameraOnIsSeenAboveHisAvatarInThatSpace) {
  engine::VideoDevices::AddStandIn("Camera", ASSETS "/pictures/Rooftop.jpg");
  const auto isSeen = [] {
    auto* avatar = PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
    auto* surface = avatar ? avatar->Owner().GetDownwards<voice::VideoSurface>() : nullptr;
    return surface && surface->Owner().Get<engine::MeshRenderer>()->IsEnabled();
  };
  ASSERT_TRUE(MeetsAnnIn("Wardrobe"));
  EXPECT_FALSE(isSeen());
  Click("BeSeen");
  EXPECT_TRUE(Until(isSeen));
  PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(
      Scenes::FindObject("To the rooftop")->GetTransform().Position());
  EXPECT_TRUE(MeetsAnnIn("Rooftop"));
  EXPECT_FALSE(Until(isSeen, 200))
      << "he is not seen by those whom he meets there, unless he wants";
  Click("BeSeen");
  EXPECT_TRUE(Until(isSeen));
  // Some seconds of the game's time, which follows the room's.
  EXPECT_TRUE(
      Until([] { return Scenes::FindObject("BeSeen")->Get<engine::Button>()->IsInteractable(); }));
  Click("BeSeen");
  EXPECT_TRUE(Until([&] { return !isSeen(); }));
}

TEST_F(MeetingTest, WhoIsNoLongerInARoomIsNeitherHeardNorSeenThere) {
  using voice::AgoraMainBehaviour;
  engine::VideoDevices::AddStandIn("Camera", ASSETS "/pictures/Rooftop.jpg");
  ASSERT_TRUE(MeetsAnnIn("Wardrobe"));
  // The manager belongs to an object that goes with the scene, so it is looked up at each use; a
  // kept pointer would outlive it on the way to the map.
  const auto streams = [] {
    return AgoraMainBehaviour::instance->Owner().Get<voice::ZevAgoraManager>();
  };
  const auto room = [&] { return streams()->roomInstanceChannel; };
  streams()->StreamToRoomInstance();
  // Sound and picture must both be going out first, or the checks for silence further down would
  // prove nothing.
  ASSERT_TRUE(Until([&] { return room()->IsPublishingAudio() && room()->IsPublishingVideo(); }));

  engine::OpenScene("scenes/ZevMap");
  EXPECT_TRUE(Until([] { return Scenes::Active().Name() == "ZevMap"; }));
  EXPECT_FALSE(AgoraMainBehaviour::instance);
  EXPECT_FALSE(AgoraMainBehaviour::IsConnectedToAnyChannel());
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());

  Presence::Return();
  ASSERT_TRUE(Until([&] { return Presence::Instance && room()->InChannel(); }));
  EXPECT_TRUE(AgoraMainBehaviour::instance->IsLocalAudioMuted());
  // He sent both before he left, so coming back must not take that up again by itself.
  EXPECT_FALSE(Until([&] { return room()->IsPublishing(); }, 200));

  // As a moderator's kick and the end of a meetup do.
  Presence::Instance->Owner().Get<rooms::QuellinRoomLauncher>()->Disconnect();
  // Streaming is asked for after he has left the room, and three seconds give a mistaken join the
  // time to show.
  streams()->StreamToRoomInstance();
  world.Seconds(3);
  EXPECT_FALSE(room()->InChannel());
  EXPECT_FALSE(streams()->globalSceneChannel->InChannel());
}

TEST_F(MeetingTest, TheAssistantKnowsWhoIsHereAndLetsTheAvatarWave) {
  const auto ask = [&](const std::string& sentence) {
    Type("Sentence", sentence);
    devices->keyboard.Press(engine::Key::Enter);
    world.Frames();
    devices->keyboard.Release(engine::Key::Enter);
  };
  const auto hears = [&](const std::string& answer) {
    // The whole conversation is searched, so the answer may stand anywhere in it, but an earlier
    // equal one would count as well.
    return Until([&] {
      return Scenes::FindObject("Conversation")->Get<engine::Label>()->text.find(answer) !=
             std::string::npos;
    });
  };
  ASSERT_TRUE(MeetsAnnIn("Wardrobe"));
  Click("AskAssistant");
  ASSERT_TRUE(Until([] { return !IsSeen("Away"); })) << "the assistant can be reached";
  ask("Who is here?");
  EXPECT_TRUE(hears("Ann is here"));
  EXPECT_FALSE(IsSeen("Line")) << "Enter was not meant for the chat";
  EXPECT_TRUE(Until([] { return IsSeen("Silence"); })) << "it speaks";
  Click("Silence");
  EXPECT_TRUE(Until([] { return !IsSeen("Silence"); }));

  const auto* body = PlayerAvatar::Current->Avatar()->Owner().GetDownwards<engine::Animator>();
  ask("Please wave!");
  EXPECT_TRUE(Until([&] { return body->CurrentClip() == "Wave"; }));
  EXPECT_TRUE(hears("Done."));
}

TEST_F(MeetingTest, AListenerAnswersWhoeverSpeaks) {
  ASSERT_TRUE(MeetsAnnIn("Wardrobe"));
  const auto& listener = engine::Copy(*engine::Template("templates/Listener"));
  const auto* assistant = listener.Get<assistant::world::ListeningAssistant>();
  EXPECT_TRUE(Until([&] { return assistant->isAISpeaking(); }));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(MeetingTest, WhoeverIsMutedOrPutOutIsToldAndCanComeBack) {
  ASSERT_TRUE(MeetsAnnIn("Wardrobe"));
  auto& self = *PlayerAvatar::Current->Avatar();
  for (const bool isMuted : {true, false}) {
    // The event takes the old state before the new one: false and true for muting, then true and
    // false.
    self.InvokeMuteStateChanged(!isMuted, isMuted);
    world.Frames(2);
    EXPECT_EQ(IsSeen("Muted"), isMuted);
  }
  Presence::Instance->Owner().Get<rooms::QuellinRoomLauncher>()->Disconnect();
  QuellinPawn::OnRemoved.Raise();
  // Ann must be gone before the next wait, which would otherwise find her at once and take that
  // for a return.
  ASSERT_TRUE(Until([] { return IsSeen("Removed") && !Ann(); }));
  EXPECT_FALSE(Until(Ann, 300)) << "only if he wants to";
  Press("ComeBack");
  EXPECT_TRUE(MeetsAnnIn("Wardrobe"));
  EXPECT_FALSE(IsSeen("Removed"));
}

TEST_F(MeetingTest, AModeratorMutesSomebodyAndLetsHerSpeakAgain) {
  ASSERT_TRUE(MeetsAnnIn("Wardrobe"));
  PlayerAvatar::Current->Avatar()->SetModeratorRights(true);
  Find("PeopleMenu")->SetActive(true);
  Find("PeopleList")->SetActive(true);
  ASSERT_TRUE(Until([] { return IsSeen("PersonMute"); }));
  const auto offers = [] {
    return FindBelow(*Scenes::FindObject("PersonMute"), "Text")->Get<engine::Label>()->text;
  };
  for (const bool isMuted : {true, false}) {
    using Steady = std::chrono::steady_clock;
    // The first press is due at once, and another only after three seconds without the wanted
    // state. A press in each frame would switch her back and forth, for the same button does both.
    auto next = Steady::now();
    EXPECT_TRUE(Until([&] {
      const bool isDone = Ann()->isMuted == isMuted;
      if (isDone || Steady::now() < next) return isDone;
      Press("PersonMute");
      next = Steady::now() + std::chrono::seconds(3);  // she may not know yet that he may
      return false;
    }));
    world.Frames(2);
    EXPECT_EQ(offers(), isMuted ? "Unmute" : "Mute");
  }
  for (const bool isMuted : {true, false}) {
    const char* button = isMuted ? "MuteAll" : "UnmuteAll";
    const auto isOffered = [&] { return Find(button)->Need<engine::Button>().interactable; };
    ASSERT_TRUE(Until(isOffered));
    Press(button);
    // Beside Ann's state the button itself must go out of use, as nobody is left whom it could
    // change.
    EXPECT_TRUE(Until([&] { return Ann()->isMuted == isMuted && !isOffered(); }));
    EXPECT_TRUE(IsSeen(button)) << "or what stands below it moves under the pointer";
  }
}

TEST_F(MeetingTest, WhoeverIsCutOffComesBackWithoutHelp) {
  ASSERT_TRUE(MeetsAnnIn("Wardrobe"));
  // She must vanish while the servers are away, or finding her afterwards would not show that he
  // came back.
  WithoutServers(*this, [&] { EXPECT_TRUE(Until([] { return !Ann(); })); });
  EXPECT_TRUE(MeetsAnnIn("Wardrobe"));
}

struct ChosenRoomTest : ProgramTest {
  using Launcher = rooms::QuellinRoomLauncher;

  /// Somebody else, whom nothing takes away from there.
  void PutInto(const quellin::cloud::RoomData& room) {
    // The other client gets a scene of its own, and the former one is made active again
    // afterwards, because the checks of the space read the active scene.
    const auto active = Scenes::Active();
    Scenes::SetActive(Scenes::Make("Other"));
    engine::Building building;
    const auto objects = engine::BuildObjects(engine::ParseJson(R"({"objects": [{
        "name": "OtherNetwork",
        "components": [
          {"type": "QuellinBridge", "controlTimeScale": false},
          {"type": "QuellinRoomLauncher", "useReplicationServer": true}
        ]}]})"),
                                              "OtherNetwork");
    building.Finish();
    Scenes::SetActive(active);
    auto& other = *objects.at(0)->Get<Launcher>();
    other.JoinRoom(room);
    EXPECT_TRUE(Until([&] { return other.isConnectedToRoom(); }));
  }
};

TEST_F(ChosenRoomTest, IsWhereHeComesBackAfterAnOutageAndNoRefusalPutsHimOut) {
  engine::CommandLine::Set({"test", "--alone"});
  Start();
  // Three fit into a usual room: here he and two others. When he has left it, one more of them
  // fills it again.
  Launcher::usualRoomLimit = 3;
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(ComesTo("Wardrobe") && Until([] { return !Room().empty(); }));
  auto& launcher = *Launcher::Instance;
  const auto usual = launcher.currentRoomData();
  for (int i = 0; i < 2; ++i) PutInto(usual);
  launcher.CreateAndJoinRoom("Wardrobe_ours", false);
  ASSERT_TRUE(Until([] { return Room() == "Wardrobe_ours"; }));

  launcher.CreateRoom(std::string(9000, 'x'), false);
  EXPECT_FALSE(Until([] { return Room() != "Wardrobe_ours"; }, 1500));

  // Both rates of 1 lose everything, so the connection dies with no farewell. The default
  // condition then lets him return, and it must be to ours, not the usual room.
  launcher.bridge->Client()->DebugSetNetworkCondition({.sendDropRate = 1, .receiveDropRate = 1});
  ASSERT_TRUE(Until([] { return Room().empty(); }));
  launcher.bridge->Client()->DebugSetNetworkCondition({});
  ASSERT_TRUE(Until([] { return !Room().empty(); }));
  EXPECT_EQ(Room(), "Wardrobe_ours");

  // One that he chooses is full, which his list doesn't say yet, and a third has more people.
  launcher.CreateRoom("Wardrobe_third", false);
  ASSERT_TRUE(Until([&] {
    launcher.RefreshRoomsLocal();
    return launcher.allRooms().size() == 3;
  }));
  for (const auto& room : launcher.allRooms()) {
    // The third room gets two people while he is alone in ours, so a choice by number of people
    // would lead him to the wrong one.
    for (int i = 0; room.RoomName() == "Wardrobe_third" && i < 2; ++i) PutInto(room);
  }
  PutInto(usual);
  launcher.JoinRoom(usual);
  // Leaving shows at once, so the next wait cannot mistake the old room for the one he returns to.
  EXPECT_EQ(Room(), "");
  ASSERT_TRUE(Until([] { return !Room().empty(); }));
  EXPECT_EQ(Room(), "Wardrobe_ours");
}

TEST_F(ProgramTest, WhereOnlyVoicesAreBlockedARemarkSaysSoUntilTheyGetThrough) {
  const auto isTold = [] { return IsSeen("Unheard"); };
  engine::CommandLine::Set({"test", "--alone"});
  // This socket takes what is sent to the voice port and answers nothing, while the other ports
  // stay those of the local servers.
  std::optional<engine::DatagramSocket> wall(std::in_place, [](const auto&, auto) {});
  auto ports = local::WorldPorts();
  Start([&] {
    ports = local->Ports();
    ports.voice = wall->Port();
    WorldAddress{.ports = ports}.Use();
  });
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(ComesTo("Wardrobe"));
  EXPECT_TRUE(Until(isTold));

  Scenes::Deliver({"ZevConfigBridge", "SetSceneName", "Rooftop"});
  ASSERT_TRUE(ComesTo("Rooftop"));
  ASSERT_TRUE(Until([] { return !Room().empty(); }));
  EXPECT_TRUE(world.Until(isTold, 1)) << "he knows it already";
  // The socket must be gone before the relay can take over the same port.
  wall.reset();
  const local::VoiceRelay relay(ports.voice);
  EXPECT_TRUE(Until([&] { return !isTold(); }));
}

}  // namespace
}  // namespace zevrin::app
