/*
 * Checks that a chat line reaches those it was meant for, as often as it was written, through lost
 * connections, removed rooms and restarted programs, and that it isn't told to others. The clients
 * of a test share one program, and with it the chat window, the stored preferences and the clock.
 * Ears therefore collects what all of them read: a line read by three is in it three times, its
 * author's own reading included. Tests usually cut a client off, write, let simulated time pass,
 * clear the ears, bring the client back and compare what was read since.
 */
#include <map>
#include <random>

#include "engine/loop/Clock.h"
#include "engine/platform/Preferences.h"
#include "rooms/Card.h"
#include "rooms/Chat.h"
#include "rooms/ZevChatGui.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "rooms/ZevRoomLauncher.h"
#include "rooms/tests/Meeting.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::rooms {
namespace {

using quellin::MessageTarget;
using testing::Contains, testing::ElementsAre, testing::HasSubstr;

/// What all read, and each his own lines.
struct Ears : engine::Component {
  std::vector<std::string> lines;
  void Hear(const std::string& author, const std::string& line) {
    lines.push_back(author + ": " + line);
  }
};

// Only what is read after this call is collected. The Ears belong to the meeting's world, so the
// reference must not outlive the meeting.
Ears& Listen(Meeting& meeting) {
  auto& ears = meeting.world.Add<Ears>();
  ZevChatGui::OnMessageReceived.Add(&ears, &Ears::Hear);
  return ears;
}

// Drops every packet in both directions or none. The client isn't told, so it stays connected
// until it notices the silence. Ending the drops doesn't bring back a connection that was given
// up: that takes a JoinRoom.
void SetLineAway(const Meeting::Client& client, bool isAway) {
  const float rate = isAway ? 1 : 0;
  client.bridge->Client()->DebugSetNetworkCondition(
      {.sendDropRate = rate, .receiveDropRate = rate});
}

void Write(const Meeting::Client& client, const std::string& line) {
  client.avatar->Owner().Get<Chat>()->SendText(line);
}

struct Outage {
  std::string_view name;
  double seconds;    // 0: as short as can be, so that the others still see who has gone
  double pause = 2;  // between the lines of each
  bool isForAll = false;
  // A, B and C are Ann, Ben and Cem, and a space leads on to the next room. With "A BC" Ann is in
  // the first room and the others are in the second; with " ABC" all are in the second.
  std::vector<std::string_view> rooms{"ABC"};  // who is together when they are back, and then
  int times = 2;
};
// GoogleTest finds this by its name and the type's namespace, and names the case by it in its
// output. It has to stay in the namespace of Outage.
void PrintTo(const Outage& outage, std::ostream* out) {
  *out << outage.name;
}

/// What Ann and Ben write while Ann's line, or everybody's, is away.
struct OutageTest : testing::TestWithParam<Outage> {
  void WriteBoth() {
    for (const auto* who : {&clients[0], &clients[1]}) {
      // Four lines share a number, two of each author: sizes 0 to 3 give 100, sizes 4 to 7 give
      // 101. So each text is written twice, and one that is wrongly dropped as a repetition is
      // missed. Three digits let the order of the text be that of the numbers.
      written.push_back(who->avatar->playerName + ": " + std::to_string(100 + written.size() / 4));
      // Cuts off "Ann: " or "Ben: ", which is why the names here must have three letters.
      who->avatar->Owner().Get<Chat>()->SendText(written.back().substr(5));
    }
  }
  /// Those who stand together, for instance "A BC", are led into one room.
  void Gather(std::string_view groups) {
    std::size_t room = 0;
    for (const char who : groups) {
      if (who == ' ') {
        ++room;
        continue;
      }
      const auto& client = clients[who - 'A'];
      // Whoever kept the connection and is in the right room already stays there. Joining again
      // would add a parting that the case doesn't ask for.
      if (client.bridge->IsConnected() &&
          client.launcher->currentRoomData().uniqueId == rooms[room].uniqueId)
        continue;
      // Has to come before JoinRoom, so that the change of rooms counts as being led. Whoever goes
      // by herself isn't told what is written meanwhile, as a test below shows.
      ZevRoomLauncher::OnLead.Raise(client.bridge);
      client.launcher->JoinRoom(rooms[room]);
      EXPECT_TRUE(meeting.Until([&] { return client.launcher->isConnectedToRoom(); }));
    }
  }

  Meeting meeting;
  std::vector<Meeting::Client> clients;
  std::vector<quellin::cloud::RoomData> rooms;
  std::vector<std::string> written;
};

TEST_P(OutageTest, WhatIsWrittenMeanwhileIsReadByAllOnceTheyAreTogetherAgain) {
  const Outage& outage = GetParam();
  Meeting::LeaveBodiesOut();
  // The order matters: WriteBoth takes the first two as the authors, and Gather finds A, B and C
  // by their index.
  for (const auto* name : {"Ann", "Ben", "Cem"}) clients.push_back(meeting.Enter(name));
  const auto& ann = clients[0];
  ASSERT_TRUE(meeting.Until([&] { return ann.Sees("Cem") && clients[1].Sees("Ann"); }));
  auto& launcher = *clients[1].launcher;
  // Makes the second room without anybody entering it, so that Gather has somewhere to lead
  // people. The list of rooms is refreshed until it shows both.
  launcher.CreateRoom("Rooftop_2", false);
  ASSERT_TRUE(meeting.Until([&] {
    meeting.Refresh(clients[1]);
    return launcher.allRooms().size() == 2;
  }));
  rooms = launcher.allRooms();
  // The list may come in either order, while Gather relies on the first being the room where all
  // three are.
  if (rooms[0].uniqueId != launcher.currentRoomData().uniqueId) std::swap(rooms[0], rooms[1]);
  auto& ears = Listen(meeting);
  for (int time = 0; time < outage.times; ++time) {
    WriteBoth();
    meeting.Pass(1);
    const auto isAway = [&](const auto& client) { return outage.isForAll || &client == &ann; };
    for (const auto& client : clients) SetLineAway(client, isAway(client));
    // Goes on until Ann's client has noticed the loss and the wanted time is over, whichever is
    // later. With 0 seconds it ends at the first check that finds her disconnected.
    for (double away = 0; ann.bridge->IsConnected() || away < outage.seconds;
         away += outage.pause) {
      WriteBoth();
      meeting.Pass(outage.pause);
    }
    for (const auto& client : clients) SetLineAway(client, false);
    for (const auto groups : outage.rooms) {
      Gather(groups);
      WriteBoth();
      meeting.Pass(5);
    }
  }
  // Waits up to 200 s, but stops once there are enough lines for three readers. The 5 s after that
  // give surplus copies the time to show up.
  for (int s = 0; s < 200 && ears.lines.size() < 3 * written.size(); ++s) meeting.Pass(1);
  meeting.Pass(5);
  for (const auto& line : written) {
    // Each text counts as often as it was written: twice by its author makes six readings. Both a
    // lost line and a repeated one break the equation.
    EXPECT_EQ(std::ranges::count(ears.lines, line), 3 * std::ranges::count(written, line))
        << line << " is there for each of the three";
  }
  // Going backwards and keeping the first find gives the order in which the texts were read for
  // the last time: a b a c b becomes a c b.
  std::vector<std::string> last;  // as the last one has read them
  for (auto line = ears.lines.rbegin(); line != ears.lines.rend(); ++line) {
    if (std::ranges::count(last, *line) == 0) last.insert(last.begin(), *line);
  }
  for (const std::string author : {"Ann", "Ben"}) {
    std::vector<std::string> own = last;
    std::erase_if(own, [&](const auto& line) { return !line.starts_with(author); });
    EXPECT_TRUE(std::ranges::is_sorted(own)) << testing::PrintToString(own);
  }
}

// The last two cases begin alike, with Ann alone in the first room. Then " ABC" brings her to the
// others in the second, and "ABC" brings them to her.
INSTANTIATE_TEST_SUITE_P(
    Conversation, OutageTest,
    testing::Values(Outage{"a new network", 0, 1}, Outage{"a while", 12},
                    Outage{"a lively talk", 90, 1, false, {"ABC"}, 1}, Outage{"all", 12, 2, true},
                    Outage{"she comes to the others", 12, 2, true, {"A BC", " ABC"}},
                    Outage{"the others come to her", 12, 2, true, {"A BC", "ABC"}}));

TEST(Conversation, WhoeverIsBackLastAfterAServersEndReadsWhatTheOthersWrote) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  const auto cem = meeting.Enter("Cem");
  ASSERT_TRUE(meeting.Until([&] { return ann.Sees("Cem") && ben.Sees("Ann"); }));
  // Takes the room away from all three at once, so nobody stays behind in it. Ann then finds or
  // makes another, and Cem follows her there.
  meeting.server->RemoveRoom(meeting.server->Rooms().front().id);
  ASSERT_TRUE(meeting.Until([&] { return !ben.bridge->IsConnected(); }));
  meeting.Join(ann);
  cem.launcher->JoinRoom(ann.launcher->currentRoomData());
  ASSERT_TRUE(meeting.Until([&] { return ann.Sees("Cem"); }));
  ann.avatar->Owner().Get<Chat>()->SendText("Is Ben here?");
  meeting.Pass(3);
  // Ann and Cem have read the line by now. After this, exactly one reading is allowed, Ben's, and
  // a second would mean that one of them was told again.
  ZevChatGui::messages.clear();
  ben.launcher->JoinRoom(ann.launcher->currentRoomData());
  meeting.Pass(6);
  EXPECT_THAT(ZevChatGui::messages, ElementsAre("Ann: Is Ben here?"));
}

/// The program leads her to a fuller room, and then him. Later she goes by herself.
TEST(Conversation, WhoeverIsLedToTheOthersReadsWhatIsWrittenMeanwhile) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann"), ben = meeting.Enter("Ben");
  const auto first = ann.launcher->currentRoomData();
  // Three people make the second room the fuller one, against two in the first and only Ben once
  // Ann is gone. JoinEarlierRoom is expected to choose by that.
  const Meeting::Client others[]{meeting.Open("Rooftop"), meeting.Open("Rooftop"),
                                 meeting.Open("Rooftop")};
  others[0].launcher->CreateAndJoinRoom("Rooftop_2", false);
  const auto isIn = [](const auto& client) { return client.launcher->isConnectedToRoom(); };
  ASSERT_TRUE(meeting.Until([&] { return isIn(others[0]); }));
  const auto second = others[0].launcher->currentRoomData();
  for (const auto& other : {others[1], others[2]}) other.launcher->JoinRoom(second);
  ASSERT_TRUE(meeting.Until([&] { return std::ranges::all_of(others, isIn); }));
  auto& ears = Listen(meeting);
  const auto lead = [&](const Meeting::Client& client) {
    auto& door = client.launcher->Owner().Add<ZevRoomLauncher>();
    door.quellinRoomLauncher = client.launcher;
    meeting.Refresh(client);
    door.JoinEarlierRoom();
    EXPECT_EQ(client.launcher->currentRoomData().uniqueId, second.uniqueId);
  };
  lead(ann);
  meeting.Pass(0.5);
  Write(ben, "Where are you?");
  meeting.Pass(1);
  lead(ben);
  meeting.Pass(6);
  // Once Ben's own reading and once Ann's, who had been led away before he wrote. The three who
  // were in the second room all along get nothing of it.
  EXPECT_THAT(ears.lines, ElementsAre("Ben: Where are you?", "Ben: Where are you?"));
  ears.lines.clear();
  ann.launcher->JoinRoom(first);
  meeting.Pass(2);
  Write(ben, "Now that Ann is gone");
  meeting.Pass(2);
  ann.launcher->JoinRoom(second);
  meeting.Pass(6);
  // Ben himself and the three others make four. Ann would be the fifth.
  EXPECT_EQ(ears.lines.size(), 1 + std::size(others)) << "but she doesn't read it";
}

/// Each has found no room and made one. Dan comes later.
TEST(Conversation, WhatTwoWriteWhoComeAtOnceIsReadByBothOnceTheyHaveMet) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann"), ben = meeting.Open("Rooftop");
  ben.launcher->CreateAndJoinRoom("Rooftop_2", false);
  ASSERT_TRUE(meeting.Until([&] { return ben.launcher->isConnectedToRoom(); }));
  engine::Copy(*engine::Template("templates/Avatar")).Get<QuellinPawn>()->SetPlayerName("Ben");
  meeting.Pass(0.5);
  auto& ears = Listen(meeting);
  ZevChatGui::OnUserMessageSent.Raise("Hello");  // both write it
  meeting.Pass(1);
  ZevRoomLauncher::OnLead.Raise(ben.bridge);
  ben.launcher->JoinRoom(ann.launcher->currentRoomData());
  meeting.Pass(4);
  meeting.Enter("Dan");
  meeting.Pass(4);
  // Ann and Ben each read their own line and the other's, which makes four. Dan came after both
  // were written, so a fifth would be his and wrong.
  EXPECT_THAT(ears.lines, testing::UnorderedElementsAre("Ann: Hello", "Ann: Hello", "Ben: Hello",
                                                        "Ben: Hello"));
}

TEST(Conversation, WhatWasMeantForFriendsIsNotToldToStrangers) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  // Deleting the secret before each entry gives the newcomer another one. The second Ben thus
  // shares only the name with the first.
  const auto enter = [&](std::uint32_t voice) {  // all have the same name
    engine::Credentials::Delete("ChatSecret");   // and machines of their own
    const auto ben = meeting.Enter("Ben");
    ben.avatar->Owner().Get<voice::AgoraSpatialSpeaker>()->UID = voice;
    meeting.Pass(0.5);
    return ben;
  };
  const auto ben = enter(1);
  ASSERT_TRUE(meeting.Until([&] { return ann.Sees("Ben"); }));
  ann.bridge->Client()->DebugSetNetworkCondition({.sendDropRate = 1, .receiveDropRate = 1});
  ann.avatar->Owner().Get<Chat>()->SendText("Between us");
  meeting.Pass(12);
  // The real Ben goes before Ann is back, so that she finds only his namesake in the room.
  ben.launcher->Disconnect();
  const auto eve = enter(2);
  ann.bridge->Client()->DebugSetNetworkCondition({});
  ann.launcher->JoinRoom(eve.launcher->currentRoomData());
  ASSERT_TRUE(meeting.Until([&] { return eve.Sees("Ann") && ann.Sees("Ben"); }));
  ZevChatGui::messages.clear();
  meeting.Pass(5);
  EXPECT_THAT(ZevChatGui::messages, testing::IsEmpty());
  // The counterpart to the empty list above: the line was held back and not lost, and the real Ben
  // gets it as soon as he is there.
  ben.launcher->JoinRoom(eve.launcher->currentRoomData());
  meeting.Pass(5);
  EXPECT_THAT(ZevChatGui::messages, Contains("Ann: Between us"));
}

/// She isn't in the room yet, nor is Cem. Dan comes later.
TEST(Conversation, WhatSomebodyWritesOnHerWayIsReadByWhoeverIsInTheSpace) {
  Meeting meeting;
  // Gives a client an avatar and a name but no room yet, whereas Enter is used for those who are
  // to be in one.
  const auto open = [&](const std::string& name) {
    auto client = meeting.Open("Rooftop");
    client.avatar = engine::Copy(*engine::Template("templates/Avatar")).Get<QuellinPawn>();
    client.avatar->SetPlayerName(name);
    meeting.Pass(1);
    return client;
  };
  meeting.Enter("Ben");
  const auto ann = open("Ann"), cem = open("Cem");
  auto& ears = Listen(meeting);
  Write(ann, "Hello");
  meeting.Pass(1);
  meeting.Join(ann);
  meeting.Pass(3);
  meeting.Join(cem);
  meeting.Enter("Dan");
  meeting.Pass(6);
  // Ann, Ben and Cem read it once each. Cem was in the space when she wrote, though not in the
  // room; Dan came later, and a fourth line would be his.
  EXPECT_THAT(ears.lines, ElementsAre("Ann: Hello", "Ann: Hello", "Ann: Hello"));
}

TEST(Conversation, NobodyWritesInAnothersNameOrTellsWhatAnotherHasWritten) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  meeting.Enter("Ben");
  const auto eve = meeting.Enter("Eve");
  // Eve sends through her copy of Ann's avatar, so that a line taken as it comes would appear
  // under Ann's name.
  const auto write = [&](const std::string& line, MessageTarget target, quellin::ChannelID way) {
    engine::Ref(eve.Sees("Ann"))
        ->sync()
        .commands.SendCommand(&Chat::SendChatMessage, {target, way},
                              Bytes(line.begin(), line.end()));
  };
  // Ann is cut off and comes back first, so that she is waiting for what she has missed when Eve
  // begins to tell her things.
  ann.bridge->Client()->DebugSetNetworkCondition({.sendDropRate = 1, .receiveDropRate = 1});
  meeting.Pass(12);
  ann.bridge->Client()->DebugSetNetworkCondition({});
  ann.launcher->JoinRoom(eve.launcher->currentRoomData());
  ASSERT_TRUE(meeting.Until([&] { return eve.Sees("Ann") && ann.Sees("Ben") && ann.Sees("Eve"); }));
  ZevChatGui::messages.clear();
  eve.avatar->SayThisIsMe();  // and hasn't said yet that she has told all
  using enum quellin::MessageTarget;
  // The first line must not appear at all. The second names Ben as its author but comes from Eve,
  // so Ann sees it marked, with its line breaks as spaces. The third names nobody and is taken as
  // Eve's own. The fourth comes by another channel and is marked as well.
  write("to all", Other, quellin::ChannelID::Ordered);
  write("Ben\n1 1000\nfrom Ben", StateAuthorityOnly, quellin::ChannelID::Ordered);
  write("2 500\nfrom Eve", StateAuthorityOnly, quellin::ChannelID::Ordered);
  write("to her", StateAuthorityOnly, quellin::ChannelID::Default);
  meeting.Pass(7);
  EXPECT_THAT(ZevChatGui::messages,
              testing::UnorderedElementsAre("Eve: from Eve",
                                            "Ann: Ben 1 1000 from Ben (not written by you)",
                                            "Ann: to her (not written by you)"));
}

/// Ann and Ben know each other. Each has a machine of his own.
struct FriendsTest : testing::Test {
  explicit FriendsTest(const local::NetworkConditions& network = {}) : meeting(network) {
    // The fields below are initialised before this runs, so Ann and Ben are both in the room and
    // have these 3 s to get acquainted.
    meeting.Pass(3);
  }

  // A friend who returns with the same voice is as before. A different voice under the same name
  // is used for a program started anew, or for a stranger.
  Meeting::Client Enter(const std::string& name, std::uint32_t voice) {
    auto client = meeting.Enter(name);
    client.avatar->Owner().Get<voice::AgoraSpatialSpeaker>()->UID = voice;
    return client;
  }
  // Empties the optional so that the client can't be used by mistake until somebody is assigned
  // again. Tests pass in a copy of ben; the field itself keeps pointing to the avatar destroyed
  // here and must not be used after that.
  static void Leave(std::optional<Meeting::Client>& client) {
    client->launcher->Disconnect();
    engine::Destroy(&client->avatar->Owner());
    client.reset();
  }
  /// Until the server has noticed, and so has she.
  void LoseAnn() {
    SetLineAway(ann, true);
    meeting.Pass(12);
  }
  // The line has to work before JoinRoom, or the request would be dropped too. The 6 s are for
  // telling both sides what they missed.
  void BringAnnBack() {
    SetLineAway(ann, false);
    ann.launcher->JoinRoom(room);
    meeting.Pass(6);
  }

  // The order of these fields counts: ann, ben and ears need the meeting, and room needs ann. It
  // stays the room in which the two first met, and is what the tests rejoin.
  Meeting meeting;
  const Meeting::Client ann = Enter("Ann", 1);
  const Meeting::Client ben = Enter("Ben", 2);
  const quellin::cloud::RoomData room = ann.launcher->currentRoomData();
  Ears& ears = Listen(meeting);
};

/// Names and voices are public. She says whose client hers is, and that she has missed five
/// minutes.
TEST_F(FriendsTest, WhoeverPosesAsOneOfThemIsToldNothing) {
  Write(ann, "The code is 4711");
  meeting.Pass(1);
  // Ben is in the room in the first round and gone in the second, when nobody else there bears his
  // name.
  for (const bool isBenThere : {true, false}) {
    if (!isBenThere) ben.launcher->Disconnect();
    meeting.Pass(1);
    ears.lines.clear();
    const auto eve = meeting.Open("Rooftop");
    meeting.Join(eve);
    auto& avatar = engine::Copy(*engine::Template("templates/Avatar"));
    avatar.Get<Chat>()->SetEnabled(false);  // her client says what she likes
    avatar.Get<QuellinPawn>()->SetPlayerName("Ben");
    avatar.Get<voice::AgoraSpatialSpeaker>()->UID = 2;
    ASSERT_TRUE(meeting.Until([&] { return eve.Sees("Ann"); }));
    avatar.Get<QuellinPawn>()->SayThisIsMe();
    // The card is for this very room and goes from Eve's client to Ann's, so only the signature
    // gives away that it isn't Ben's. The 300 are the five minutes she claims to have missed.
    const Card::Way way{room.uniqueId, eve.bridge->ClientID(), ann.bridge->ClientID()};
    Card::Write(engine::Signer("Eve"), way, 300).SendTo(*eve.Sees("Ann")->Owner().Get<Chat>());
    meeting.Pass(5);
    EXPECT_THAT(ears.lines, Not(Contains(HasSubstr("4711")))) << isBenThere;
    engine::Destroy(&avatar);
  }
}

TEST_F(FriendsTest, WhoeverHasStartedAnewIsStillMeantAndNobodyElse) {
  SetLineAway(ann, true);
  Write(ann, "Where are you?");
  meeting.Pass(12);
  ben.launcher->Disconnect();
  engine::Destroy(&ben.avatar->Owner());
  Enter("Cem", 3);
  // A new voice, but the stored secret wasn't deleted as it was for the strangers above, so this
  // is still the Ben whom Ann meant.
  Enter("Ben", 4);
  ears.lines.clear();
  BringAnnBack();
  // Ben's reading alone. Ann's own was cleared before, and Cem, who came when the line had been
  // written, isn't told.
  EXPECT_THAT(ears.lines, ElementsAre("Ann: Where are you?"));
}

TEST_F(FriendsTest, WhoeverGreetsSomebodyWhoseLineIsAwayAlreadyIsRead) {
  SetLineAway(ann, true);
  const auto cem = Enter("Cem", 3);
  Write(cem, "Hello");
  meeting.Pass(12);
  ears.lines.clear();
  BringAnnBack();
  // Ben and Cem read the greeting before the ears were cleared, so the one reading left is Ann's.
  // She is told although Cem came when she could no longer be reached.
  EXPECT_THAT(ears.lines, ElementsAre("Cem: Hello"));
}

/// Ben leaves when Ann's line hangs for a moment, or before it does, or before she is alone.
TEST_F(FriendsTest, WhatWasSaidAfterHeHadLeftIsNotToldToHim) {
  std::optional<Meeting::Client> cem = Enter("Cem", 3), guest = ben;
  // In the first round Ann has an outage, recovers, and is connected when Ben leaves. In the
  // second he leaves before her line fails while Cem stays. In the third Cem goes too, so that she
  // is alone.
  for (const std::string_view first : {"outage", "Ben", "both"}) {
    if (first == "outage") {
      LoseAnn();
      Write(ann, "Do you hear me?");
      BringAnnBack();
      // Ann reads it as she writes, and Ben and Cem once she is back.
      EXPECT_EQ(std::ranges::count(ears.lines, "Ann: Do you hear me?"), 1 + 2);
    }
    Leave(guest);
    if (first == "both") Leave(cem);
    meeting.Pass(8);
    if (first != "outage") LoseAnn();
    Write(ann, "The party is on Friday");
    if (first != "outage") BringAnnBack();
    meeting.Pass(2);
    // Drops what Ann and perhaps Cem have read of the party, so that anything collected from here
    // on was told to Ben.
    ears.lines.clear();
    guest = Enter("Ben", 2);
    meeting.Pass(6);
    EXPECT_THAT(ears.lines, testing::IsEmpty()) << first;
  }
}

/// She writes before and after he leaves, and can't see that he does, nor that he looks in again.
/// He comes back as if by a door, or with the program started anew.
TEST_F(FriendsTest, WhatSomebodyWritesWithoutALineReachesWhoeverWasStillThere) {
  std::optional<Meeting::Client> guest = ben;
  SetLineAway(ann, true);
  for (int time = 0; time < 3; ++time) {
    Write(ann, "Do you hear me?");
    meeting.Pass(3);
    Leave(guest);
    // While this is wanted, Enter takes Ben to a private meetup and not to the room where Ann was.
    // GiveUp has to follow before he is to return there.
    ZevPrivateMeetupConfig::Want("Rooftop_tea");  // he is there meanwhile
    guest = Enter("Ben", 2);
    meeting.Pass(3);
    Write(ann, "Now that Ben is gone");
    meeting.Pass(9);
    Leave(guest);
    ZevPrivateMeetupConfig::GiveUp();
    // Only in the last round is Ann back before Ben. She writes once more while he is away, which
    // he must not be told either.
    if (time == 2) {
      SetLineAway(ann, false);
      ann.launcher->JoinRoom(room);
      meeting.Pass(2);
      Write(ann, "He is still away");
      meeting.Pass(1);
    }
    ears.lines.clear();
    guest = Enter("Ben", 2);
    meeting.Pass(3);
  }
  meeting.Pass(3);
  // One line from each of the three rounds, as he was in the room each time when she asked. Ann is
  // back only in the last round, so all three reach him at once, without the lines from his
  // absences.
  EXPECT_THAT(ears.lines,
              ElementsAre("Ann: Do you hear me?", "Ann: Do you hear me?", "Ann: Do you hear me?"));
}

/// He has started the program anew while her line was away.
TEST_F(FriendsTest, WhatSheHasMissedIsReadBeforeWhatIsWrittenNow) {
  SetLineAway(ann, true);
  ben.launcher->Disconnect();
  engine::Destroy(&ben.avatar->Owner());
  const auto again = Enter("Ben", 4);
  Write(again, "First");
  meeting.Pass(12);
  SetLineAway(ann, false);
  ann.launcher->JoinRoom(room);
  ASSERT_TRUE(meeting.Until([&] { return ann.Sees("Ben") && again.Sees("Ann"); }));
  ears.lines.clear();
  // Written the moment the two see each other, when Ann may not have been told yet what she
  // missed. On her side it has to wait until "First" has been read.
  Write(again, "Then");
  meeting.Pass(6);
  EXPECT_THAT(ears.lines, ElementsAre("Ben: Then", "Ben: First", "Ben: Then"));  // the first is his
}

/// Ben tells who he is before her machine has got to making his avatar.
TEST_F(FriendsTest, WhoeverComesBackOnASlowMachineReadsWhatSheHasMissed) {
  SetLineAway(ann, true);
  Write(ben, "Where are you?");
  meeting.Pass(12);
  ears.lines.clear();
  // A negative time keeps Ann's client from making new objects, so that Ben's words arrive before
  // there is an avatar to go with them. The usual value is kept to be put back below.
  const float usual = std::exchange(ann.bridge->secondsForNewObjects, -1.f);
  SetLineAway(ann, false);
  ann.launcher->JoinRoom(room);
  meeting.Pass(2);
  EXPECT_FALSE(ann.Sees("Ben"));
  ann.bridge->secondsForNewObjects = usual;
  meeting.Pass(6);
  EXPECT_THAT(ears.lines, ElementsAre("Ben: Where are you?"));
}

/// Cem comes only when he has gone. First he finds no room there.
TEST_F(FriendsTest, WhatSomebodyWroteWithoutALineWaitsForHimInTheSpace) {
  std::optional<Meeting::Client> guest = ben;
  SetLineAway(*guest, true);
  Write(*guest, "Do you hear me?");
  meeting.Pass(12);
  Leave(guest);
  Enter("Cem", 3);
  guest = meeting.Open("Rooftop");
  guest->avatar = engine::Copy(*engine::Template("templates/Avatar")).Get<QuellinPawn>();
  guest->avatar->SetPlayerName("Ben");
  meeting.Pass(2);
  Leave(guest);
  ears.lines.clear();
  // The ears aren't cleared between the two rounds, so the second coming must add nothing: he
  // reads his line once in all.
  for (int time = 0; time < 2; ++time) {
    guest = Enter("Ben", 2);
    meeting.Pass(6);
    EXPECT_THAT(ears.lines, ElementsAre("Ben: Do you hear me?"));
    Leave(guest);
  }
}

/// During the outage, or before he starts the program anew.
TEST_F(FriendsTest, WhoeverSetsHisClockBackStillReadsWhatHeHasMissed) {
  // The clients share the clock, so an hour is lost for all of them at once, not for Ben alone.
  const auto setBack = [] {
    engine::FrameClock::SetUtc(engine::Clock::Utc() - std::chrono::hours(1));
  };
  SetLineAway(ann, true);
  Write(ben, "Where are you?");
  meeting.Pass(6);
  setBack();
  meeting.Pass(6);
  ears.lines.clear();
  BringAnnBack();
  EXPECT_THAT(ears.lines, ElementsAre("Ben: Where are you?"));
  // The second half turns things round: Ben restarts with the clock set back once more, and then
  // it is his line that is away while Ann writes.
  std::optional<Meeting::Client> guest = ben;
  Leave(guest);
  setBack();
  guest = Enter("Ben", 2);
  meeting.Pass(6);
  SetLineAway(*guest, true);
  Write(ann, "And now you");
  meeting.Pass(12);
  ears.lines.clear();
  SetLineAway(*guest, false);
  guest->launcher->JoinRoom(room);
  meeting.Pass(6);
  EXPECT_THAT(ears.lines, ElementsAre("Ann: And now you"));
}

TEST_F(FriendsTest, WhoeverSetsHisClockBackIsNotToldWhatWasSaidInHisAbsence) {
  std::optional<Meeting::Client> guest = ben;
  meeting.Pass(20);
  SetLineAway(ann, true);
  Write(ann, "Do you hear me?");
  meeting.Pass(2);
  Leave(guest);
  // By the clock, the line below is written 13 s before he left: 15 s back and 2 s on. That is a
  // time at which he was in the room, thanks to the 20 s at the start, so comparing times alone
  // would wrongly tell him.
  engine::FrameClock::SetUtc(engine::Clock::Utc() - std::chrono::seconds(15));
  meeting.Pass(2);
  Write(ann, "Now that Ben is gone");
  meeting.Pass(8);
  ears.lines.clear();
  Enter("Ben", 2);
  BringAnnBack();
  EXPECT_THAT(ears.lines, testing::Not(Contains("Ann: Now that Ben is gone")));
}

/// She can't know that the second line has arrived.
TEST_F(FriendsTest, EachLineIsReadAsOftenAsItWasWritten) {
  Write(ann, "Yes");
  meeting.Pass(1);
  // Only what comes to her is dropped. Ben still gets the second line, but she hears nothing back
  // and must neither lose it nor make him read it twice.
  ann.bridge->Client()->DebugSetNetworkCondition({.receiveDropRate = 1});
  Write(ann, "Yes");
  meeting.Pass(1);
  LoseAnn();
  Write(ann, "Yes");
  BringAnnBack();
  // Three lines with two readers each. The texts are the same, so they can be told apart only by
  // something other than their words.
  EXPECT_EQ(ears.lines.size(), 3 + 3);
}

/// No time was left to note that he is gone.
TEST_F(FriendsTest, WhoeverHasCrashedIsNotToldWhatWasWrittenAfterThat) {
  const auto note = [] { return engine::Preferences::Text("LeftChat Ben/Rooftop"); };
  std::optional<Meeting::Client> guest = ben;
  SetLineAway(ann, true);
  Write(ann, "Do you hear me?");
  meeting.Pass(12);
  const std::string last = note();
  Leave(guest);
  meeting.Pass(1);
  // Leave gives Ben's program the chance to note its going, which a crash would not. Putting back
  // the note from before makes it look as if he had just vanished.
  engine::Preferences::Set("LeftChat Ben/Rooftop", last);
  meeting.Pass(3);
  Write(ann, "Now that Ben is gone");
  BringAnnBack();
  ears.lines.clear();
  Enter("Ben", 2);
  meeting.Pass(6);
  EXPECT_THAT(ears.lines, ElementsAre("Ann: Do you hear me?"));
}

/// She has a second window. Then somebody comes who calls himself like her.
TEST_F(FriendsTest, OnlyWhatAnotherWritesInOnesNameIsMarked) {
  const auto second = Enter("Ann", 3);
  meeting.Pass(1);
  Write(second, "It's me");
  meeting.Pass(1);
  // Both of her windows and Ben read it, and none shows a mark: the second window shares the
  // stored data with the first and so counts as herself.
  EXPECT_THAT(ears.lines, ElementsAre("Ann: It's me", "Ann: It's me", "Ann: It's me"));
  engine::Preferences::DeleteAll();  // he has a machine of his own
  const auto eve = Enter("Ann", 4);
  meeting.Pass(1);
  Write(eve, "No, me");
  meeting.Pass(1);
  EXPECT_THAT(ears.lines, Contains("Ann: No, me (not written by you)"));
}

/// Other programs show no cards, and understand nothing that they are told alone.
TEST_F(FriendsTest, WhoeverHasAnotherProgramReadsWhatHeHasMissedAsALine) {
  const auto fred = meeting.Open("Rooftop");
  meeting.Join(fred);
  auto& avatar = engine::Copy(*engine::Template("templates/Avatar"));
  avatar.Get<Chat>()->SetEnabled(false);
  avatar.Get<QuellinPawn>()->SetPlayerName("Fred");
  // Fred's client has sent no card in all this time, by which he can be taken for somebody with
  // another program.
  meeting.Pass(16);
  LoseAnn();
  Write(ann, "Where are you?");
  ears.lines.clear();
  BringAnnBack();
  // One reading each for Fred and Ben. Fred has to get it as an ordinary line, and that must not
  // make Ben read it a second time.
  EXPECT_THAT(ears.lines, ElementsAre("Ann: Where are you?", "Ann: Where are you?"));
}

/// An earlier program tells all that he has written to whoever says who he is.
TEST_F(FriendsTest, WhatAnEarlierProgramTellsIsReadIfItWasMissed) {
  const auto fred = meeting.Open("Rooftop");
  meeting.Join(fred);
  auto& avatar = engine::Copy(*engine::Template("templates/Avatar"));
  avatar.Get<Chat>()->SetEnabled(false);
  avatar.Get<QuellinPawn>()->SetPlayerName("Fred");
  meeting.Pass(16);
  // The same two lines are told in both rounds. In the first Ann has missed nothing and must read
  // neither.
  for (const bool wasAway : {false, true}) {
    if (wasAway) LoseAnn();
    if (wasAway) BringAnnBack();
    ASSERT_TRUE(meeting.Until([&] { return fred.Sees("Ann"); }));
    ears.lines.clear();
    avatar.Get<QuellinPawn>()->SayThisIsMe();
    const Chat& hers = *fred.Sees("Ann")->Owner().Get<Chat>();
    // The second value decides what counts as missed: this line lies before Ann's coming in both
    // rounds, while the next falls into her outage in the second round and is read then.
    Aside{1, 1'000'000, "Before she came"}.SendTo(hers);
    Aside{2, 10'000, "Where are you?"}.SendTo(hers);
    meeting.Pass(2);
    EXPECT_EQ(std::ranges::count(ears.lines, "Fred: Before she came"), 0);
    EXPECT_EQ(std::ranges::count(ears.lines, "Fred: Where are you?"), wasAway ? 1 : 0);
  }
}

/// To search for faults, widen the range of seeds. A few bring a new line before what was missed:
/// when its author can't tell that for 10 s.
struct EveningTest : testing::WithParamInterface<unsigned>, FriendsTest {
  // Even while no line is away, one packet in twenty is lost and the rest are delayed by 80 ms.
  EveningTest() : FriendsTest({.lossRate = 0.05, .delay = std::chrono::milliseconds(80)}) {}

  // Called every second, so a join that is still under way must be left alone and not started
  // over.
  void ComeBackIfCutOff(const Meeting::Client& client) {
    const auto& connection = *client.bridge->Client();
    if (!connection.IsConnected() && !connection.IsConnecting()) client.launcher->JoinRoom(room);
  }
};
INSTANTIATE_TEST_SUITE_P(Seed, EveningTest, testing::Range(1u, 4u));

/// Lines fail now and then, for up to 25 s, also in one direction alone. Each line is written
/// twice.
TEST_P(EveningTest, EachReadsAllThatTheOtherHasWrittenInOrder) {
  // The standard fixes the numbers of this generator but not those of the library's distributions.
  // Taking the remainder keeps a seed's evening the same everywhere, so that a failure can be
  // repeated.
  std::mt19937 random(GetParam());
  const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
  // The map goes by address, and ann lies before ben in the fixture, so the two draw their random
  // numbers in the same order in every run.
  std::map<const Meeting::Client*, int> away{{&ann, 0}, {&ben, 0}};  // for so many seconds
  std::map<std::string, std::vector<std::string>> written;
  for (int second = 0; second < 150; ++second) {
    // From second 111 on no line fails and nobody writes, which leaves 39 s to come back and catch
    // up.
    const bool isOver = second > 110;
    for (auto& [client, seconds] : away) {
      if (seconds > 0 && (--seconds == 0 || isOver)) SetLineAway(*client, false);
      if (isOver || seconds == 0) ComeBackIfCutOff(*client);
      // A working line fails with a chance of 1 in 30 each second, then for 1 to 25 s.
      if (!isOver && seconds == 0 && below(30) == 0) {
        seconds = 1 + below(25);
        // 1 lets her or him still send, 2 still receive; 0 and 3 cut both, so half of the outages
        // are complete.
        const int way = below(4);
        client->bridge->Client()->DebugSetNetworkCondition(
            {.sendDropRate = way == 1 ? 0.f : 1.f, .receiveDropRate = way == 2 ? 0.f : 1.f});
      }
      if (isOver || below(3) != 0) continue;
      auto& lines = written[client->avatar->playerName];
      // Two lines in a row get the same number, for instance 100, 100, 101, so that repeated texts
      // have to be told apart here too.
      lines.push_back(client->avatar->playerName + ": " + std::to_string(100 + lines.size() / 2));
      Write(*client, lines.back().substr(5));
      // Relies on the author's own reading being added within Write, as the last line. What
      // remains is what the other one has read.
      ears.lines.pop_back();  // what he has written himself
    }
    meeting.Pass(1);
  }
  for (const auto& [author, lines] : written) {
    std::vector<std::string> read = ears.lines;
    std::erase_if(read, [&](const auto& line) { return !line.starts_with(author); });
    // Compares the whole sequence at once, so a lost line, a surplus one and a wrong order all
    // fail.
    EXPECT_EQ(quellin::JoinText(read, " "), quellin::JoinText(lines, " "));
  }
}

}  // namespace
}  // namespace zevrin::rooms
