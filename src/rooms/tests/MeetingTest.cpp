/*
 * Several clients of a room run in one process, and what one of them does is checked at the
 * others: meeting in a room, walking, chat, events, authority over things and the rights of
 * moderators. A test makes a Meeting and gets clients from Enter, with an avatar, or from Open,
 * which have yet to join. It changes something at one client, lets time go by with Pass or Until,
 * and then looks at another client's copy, mostly through Sees. The chat window, the wish for a
 * private meetup and the templates are shared by the clients of the process, so the order of steps
 * matters and some tests switch off one avatar's Chat.
 */
#include "rooms/tests/Meeting.h"

#include "avatar/AvatarAnnouncer.h"
#include "engine/ui/Label.h"
#include "player/GlidelCapsulePawn.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"
#include "rooms/Chat.h"
#include "rooms/QuellinExt.h"
#include "rooms/QuellinPlayerSync.h"
#include "rooms/QuellinRoomControl.h"
#include "rooms/QuellinView.h"
#include "rooms/ZevChatGui.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "rooms/ZevRoomLauncher.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::rooms {
namespace {

using quellin::MessageTarget;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::Pair;

// Needs an avatar with a child called Name that carries a Label; neither step is checked on the
// way.
std::string NameAbove(const QuellinPawn& avatar) {
  return avatar.GetTransform().Find("Name")->Owner().Get<engine::Label>()->text;
}

TEST(Meeting, TheFirstMakesTheRoomOfTheSpaceAndTheSecondJoinsIt) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  EXPECT_THAT(ann.launcher->currentRoomName(), testing::StartsWith("Rooftop_X"));
  // Compares ids, not names, since two rooms can bear the same name, as the test of two who come
  // at once shows.
  EXPECT_EQ(ben.launcher->currentRoomData().uniqueId, ann.launcher->currentRoomData().uniqueId);

  // Stops the test here if either is missing, because the result of Sees is dereferenced below.
  ASSERT_TRUE(ann.Sees("Ben"));
  ASSERT_TRUE(ben.Sees("Ann"));
  auto& seen = *ben.Sees("Ann");
  EXPECT_EQ(seen.Owner().name, "Ann");
  EXPECT_EQ(NameAbove(seen), "Ann");

  auto& speaker = *ann.avatar->Owner().Get<voice::AgoraSpatialSpeaker>();
  EXPECT_TRUE(speaker.IsMine());
  // Set at the avatar that Ann owns. The number has to turn up on Ben's copy, which still must not
  // count as his own speaker.
  speaker.UID = 42;
  meeting.Pass(0.5);
  EXPECT_EQ(seen.Owner().Get<voice::AgoraSpatialSpeaker>()->UID, 42);
  EXPECT_FALSE(seen.Owner().Get<voice::AgoraSpatialSpeaker>()->IsMine());
}

TEST(Meeting, AScenesButtonsMakeAndJoinRooms) {
  Meeting meeting;
  const auto ann = meeting.Open("Hall"), ben = meeting.Open("Hall");
  // Called by its name, as the buttons of a scene do, so a renamed method fails here even if the
  // C++ callers were renamed with it.
  engine::Types::Call(*ann.launcher, "CreateSceneRoom", {});
  // The room takes a while to appear in the list, so the list is fetched anew in each round; a
  // single early fetch could find it empty.
  ASSERT_TRUE(meeting.Until([&] {
    meeting.Refresh(ben);
    return !ben.launcher->allRooms().empty();
  }));
  const auto rooms = ben.launcher->SuitableRooms("Hall", false);
  ASSERT_EQ(rooms.size(), 1) << "it is public";
  engine::Types::Call(*ben.launcher, "JoinRoom", {rooms[0]});
  EXPECT_TRUE(meeting.Until([&] { return ben.launcher->isConnectedToRoom(); }));
}

TEST(Meeting, AServerThatAllowsOnlySmallerRoomsIsAskedForOne) {
  Meeting meeting;
  const auto ann = meeting.Open("Hall");
  int refused = 0;
  // Counts requests for a new room: the first and second get the error, and at the third ++refused
  // is 3 and the request goes on to the api. The launcher thus has to ask again after each
  // refusal, and the room it gets in the end is for two.
  meeting.web.Answer("POST http://**/add", [&](const auto& request) {
    if (++refused > 2) return meeting.api->Respond(request);
    return engine::HttpResponse(400, R"({"error_code": "ERR_INVALID_ROOM_LIMIT"})");
  });
  meeting.Join(ann);
  EXPECT_EQ(ann.launcher->currentRoomData().maxPlayers, 2);
}

TEST(Meeting, TwoWhoComeAtOnceGatherInOneRoom) {
  Meeting meeting;
  const std::vector<Meeting::Client> clients{meeting.Open("Hall"), meeting.Open("Hall")};
  // The wish is kept once for the process, so it holds for both clients.
  ZevPrivateMeetupConfig::EnablePrivateRoom({.SceneName = "Hall", .RoomId = "ab12"});
  std::vector<ZevRoomLauncher*> doors;
  for (const auto& client : clients) {
    doors.push_back(&client.launcher->Owner().Add<ZevRoomLauncher>());
    doors.back()->quellinRoomLauncher = client.launcher;
    // Both lists are fetched before either room exists. Neither door can find the other's room, so
    // each makes one, and there are two rooms of one name to bring together afterwards.
    meeting.Refresh(client);
  }
  for (auto* door : doors) door->JoinRoom();
  const auto isIn = [](const auto& client) { return client.launcher->isConnectedToRoom(); };
  const auto areIn = [&] { return std::ranges::all_of(clients, isIn); };
  ASSERT_TRUE(meeting.Until(areIn));
  const auto roomOf = [](const auto& client) { return client.launcher->currentRoomData(); };
  const auto first = roomOf(clients[0]), second = roomOf(clients[1]);
  EXPECT_EQ(first.RoomName(), "Hall_meetup_ab12");
  EXPECT_EQ(second.RoomName(), "Hall_meetup_ab12");
  // The rest proves something only if they really are apart at this point.
  ASSERT_NE(first.uniqueId, second.uniqueId);

  for (const auto& client : clients) meeting.Refresh(client);
  // Each now knows of both rooms, and both look at the same moment. If each simply went to the
  // other's room, they would change places and still be apart.
  for (auto* door : doors) door->JoinEarlierRoom();
  ASSERT_TRUE(meeting.Until(areIn));
  // The lower id decides, a rule that both clients can apply alone and with the same result: one
  // of them moves and the other stays.
  EXPECT_EQ(roomOf(clients[0]).uniqueId, std::min(first.uniqueId, second.uniqueId));
  EXPECT_EQ(roomOf(clients[0]).uniqueId, roomOf(clients[1]).uniqueId);
}

TEST(Meeting, WhoeverComesJoinsMostOfTheOthersWhateverTheOrderOfTheList) {
  for (const bool isMeetup : {false, true}) {
    SCOPED_TRACE(isMeetup);
    Meeting meeting;
    const auto host = meeting.Open("Hall");
    const std::string name = isMeetup ? "Hall_meetup_tea" : "Hall";
    // Three rooms of the same name, so that the name alone can't decide between them.
    for (int room = 0; room < 3; ++room) host.launcher->CreateRoom(name, isMeetup);
    // Its name begins like that of the hall, but it is a different room and must not be among the
    // suitable ones.
    host.launcher->CreateRoom("Hall2_full", isMeetup);
    ASSERT_TRUE(meeting.Until([&] {
      meeting.Refresh(host);
      return host.launcher->allRooms().size() == 4;
    }));
    // Taken once and kept, so that rooms[1] and rooms[2] mean the same rooms to the end, whatever
    // order later lists have.
    const auto rooms = host.launcher->SuitableRooms(name, isMeetup);
    // Brings a new client in and returns the id of the room it ended up in. With a room it goes
    // straight there; with null the launcher has to choose, which is what the test is about.
    const auto enter = [&](const quellin::cloud::RoomData* room) {
      const auto client = meeting.Open("Hall");
      meeting.Refresh(client);
      room ? client.launcher->JoinRoom(*room) : client.launcher->CreateOrJoinRoom(name, isMeetup);
      EXPECT_TRUE(meeting.Until([&] { return client.launcher->isConnectedToRoom(); }));
      return client.launcher->currentRoomData().uniqueId;
    };
    // Two people go into the middle room and one into the last, while the first stays empty. A
    // launcher that took simply the first or the last of the list would be found out.
    for (int i = 0; i < 2; ++i) enter(&rooms[1]);
    enter(&rooms[2]);
    if (!isMeetup) {
      // Kept in a variable because the iterator found next points into it and is used for three
      // visits.
      const auto all = host.launcher->allRooms();
      const auto others = std::ranges::find(all, "Hall2_full", &quellin::cloud::RoomData::RoomName);
      // Three people are more than the two in rooms[1], so counting heads without looking at the
      // name would lead to the wrong room.
      for (int i = 0; i < 3; ++i) enter(&*others);
    }
    // The first newcomer finds two people there and makes it three; the second has to come to the
    // same decision.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(enter(nullptr), rooms[1].uniqueId);
  }
}

TEST(Meeting, ScenesThatAreCalledAlikeShareNoRoom) {
  Meeting meeting;
  std::set<std::uint64_t> rooms;
  // The first of each pair is the space, the second its scene. Hall is the beginning of both Hall2
  // and Hall_night, whose rooms are there before it looks for one, so a comparison of beginnings
  // would mix them up. Inn opens the same scene as Hall, so the scene alone can't decide either.
  for (const auto& [space, scene] : std::vector<std::pair<std::string, std::string>>{
           {"Hall2", "Hall2"}, {"Hall_night", "Hall_night"}, {"Hall", "Hall"}, {"Inn", "Hall"}}) {
    const auto somebody = meeting.Open(scene);
    // Has to be set before Join, which looks for a room or makes one.
    somebody.launcher->space = space;
    meeting.Join(somebody);
    rooms.insert(somebody.launcher->currentRoomData().uniqueId);
  }
  // The set keeps an id once, so anybody who joined a room of the others would leave fewer than
  // four.
  EXPECT_EQ(rooms.size(), 4);
}

TEST(Meeting, AMeetupCountsInItsOwnSpaceOnly) {
  Meeting meeting;
  const auto ann = meeting.Open("Hall");
  auto& door = ann.launcher->Owner().Add<ZevRoomLauncher>();
  door.quellinRoomLauncher = ann.launcher;
  ZevPrivateMeetupConfig::EnablePrivateRoom({.SceneName = "Rooftop", .RoomId = "tea"});
  // The door stands in the hall, so a meetup on the rooftop is none of its business, though the
  // wish is stored where the door looks.
  EXPECT_FALSE(door.Meetup());
  ZevPrivateMeetupConfig::EnablePrivateRoom({.SceneName = "Hall", .RoomId = "tea"});
  EXPECT_TRUE(door.Meetup());
  // A wish for a meetup elsewhere must not keep anybody out of the hall: the door leads into a
  // room whose name begins with Hall_X, not into one with meetup in its name.
  ZevPrivateMeetupConfig::Want("Rooftop_0123456789abcdef");
  door.JoinRoom();
  EXPECT_TRUE(meeting.Until([&] { return ann.launcher->isConnectedToRoom(); }));
  EXPECT_THAT(ann.launcher->currentRoomName(), testing::StartsWith("Hall_X"));
}

TEST(Meeting, WhoeverIsAloneJoinsTheOthersAsSoonAsTheyHaveAPlace) {
  Meeting meeting;
  const auto ann = meeting.Open("Hall");
  // A room for two: Ben fills it, and Cem has to get one of his own.
  ann.launcher->UserRoomLimit = 2;
  meeting.Join(ann);
  const auto ben = meeting.Open("Hall");
  meeting.Join(ben);
  const auto cem = meeting.Open("Hall");
  meeting.Join(cem);
  auto& door = cem.launcher->Owner().Add<ZevRoomLauncher>();
  door.quellinRoomLauncher = cem.launcher;
  const auto roomOf = [](const auto& client) {
    return client.launcher->currentRoomData().uniqueId;
  };
  // Fetches the list first, because the door decides by what is in it. The wait is for the case
  // that Cem leaves his room for the other and is without a connection in between.
  const auto lookFor = [&] {
    meeting.Refresh(cem);
    door.JoinEarlierRoom();
    EXPECT_TRUE(meeting.Until([&] { return cem.launcher->isConnectedToRoom(); }));
  };
  lookFor();
  // Ann's room has two of two, so Cem stays where he is and the door tells him why.
  EXPECT_NE(roomOf(cem), roomOf(ann));
  EXPECT_TRUE(door.IsAnotherRoomFull());
  ben.launcher->Disconnect();
  meeting.Pass(1);
  lookFor();
  EXPECT_FALSE(door.IsAnotherRoomFull());
  // With one person in each room the lower id wins, and the test can't foresee whose that is.
  // Either Cem has moved to Ann, or he has stayed because his own id is the lower one.
  EXPECT_TRUE(roomOf(cem) == roomOf(ann) || roomOf(cem) < roomOf(ann)) << "each has one person";
}

// Lets Ann walk for two seconds and turn, and compares each step with the copy that Ben sees. She
// begins at x = 0, so Ben's copy must already be there or at most 0.4 behind when this is called.
void ExpectThatOthersSeeHowSomebodyWalks(Meeting& meeting, const Meeting::Client& ann,
                                         const Meeting::Client& ben) {
  auto& pawn = *ann.avatar->Owner().Get<player::GlidelCapsulePawn>();
  pawn.SetKinematic(true);
  auto& place = pawn.GetTransform();
  const auto& seen = engine::Ref(ben.Sees("Ann"))->GetTransform();
  for (int step = 0; step < 120; ++step) {
    place.SetPosition({step / 60.0f, 0, 0});
    meeting.Pass(1 / 60.0);
    // She goes 1/60 in 1/60 of a second, one unit per second, so the distance is also the delay in
    // seconds: 0.4 behind means 0.4 s late. Below zero Ben would see her ahead of where she is.
    const float behind = place.Position().x - seen.Position().x;
    ASSERT_THAT(behind, testing::AllOf(testing::Ge(0), testing::Le(0.4))) << "in step " << step;
  }
  pawn.SetLookRotation(engine::Quaternion::Euler(0, 90, 0));
  // Once she stands still, a second has to be enough for the copy to catch up, with next to
  // nothing left of the delay that was allowed on the way.
  meeting.Pass(1);
  EXPECT_LT(engine::Distance(seen.Position(), place.Position()), 0.01);
  const auto look = seen.Owner().Get<player::GlidelCapsulePawn>()->LookRotation();
  EXPECT_LT(engine::Angle(look, pawn.LookRotation()), 1);
}

TEST(Meeting, OthersSeeHowSomebodyWalks) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  ExpectThatOthersSeeHowSomebodyWalks(meeting, ann, ben);
}

// Looks at the evenness of the movement rather than at the delay. Ann goes one unit per second, so
// a copy that moves 1/60 per frame has pace 1. One that rested for a frame and then leapt 2/60
// would have 0 and then 2, and both are out of bounds.
TEST(Meeting, OthersSeeNobodyMoveByJerks) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  ann.avatar->Owner().Get<player::GlidelCapsulePawn>()->SetKinematic(true);
  const auto& seen = engine::Ref(ben.Sees("Ann"))->GetTransform();
  for (int step = 0; step < 120; ++step) {
    const float before = seen.Position().x;
    ann.avatar->GetTransform().SetPosition({step / 60.0f, 0, 0});
    meeting.Pass(1 / 60.0);
    // The first half second is not judged, since the copy has to get going first.
    if (step < 30) continue;
    const float pace = (seen.Position().x - before) * 60;
    ASSERT_THAT(pace, testing::AllOf(testing::Gt(0.5), testing::Lt(1.5))) << "in step " << step;
  }
}

TEST(Meeting, OthersSeeHowSomebodyWalksByInputFramesWhateverElseArrives) {
  // The template is loaded here before there is a Meeting, so its types have to be registered by
  // hand first.
  Meeting::RegisterTypes();
  auto& avatar = *engine::Template("templates/Avatar");
  // Changes the template, not an avatar, and does so before anybody enters, so that the avatars
  // come with the script.
  avatar.Add<QuellinPlayerSync>().controlledPawn = avatar.Get<player::AbstractPawn>();
  auto& bindings = avatar.Get<quellin::sync::QuellinSync>()->bindings;
  // Relies on the order of the list: a binding put in front of these four would push the last of
  // them out of prediction.
  for (auto& binding : std::span(bindings).first(4)) {  // where it is, looks and goes
    binding.predictionMode = quellin::bindings::PredictionMode::Always;
  }
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  const auto eve = meeting.Enter("Eve");
  ann.avatar->Owner().Get<player::GlidelCapsulePawn>()->SetKinematic(true);
  // Puts her at the origin, where the check after the forged frames expects her and where the walk
  // at the end begins.
  ann.avatar->GetTransform().SetPosition({});
  // Sends an input frame for Ann's avatar from Eve's client, through Eve's copy of it, although
  // the avatar isn't hers. The target says who gets the frame, and x may be something that is not
  // a number.
  const auto forge = [&](MessageTarget target, double timestamp, float x) {
    const auto& script = *engine::Ref(eve.Sees("Ann"))->Owner().Get<QuellinPlayerSync>();
    const auto identity = engine::Quaternion::identity;
    const PawnInputFrame frame{timestamp, {}, identity, {x, 0, 0}, identity};
    script.quellinSync()->commands.SendCommand(&QuellinView::SyncData, target, script.UID(),
                                               frame.Write());
  };
  const double now = eve.bridge->NetworkTimeAsDouble();
  // Goes to Ann's own client, with a proper time and a large value. If it were obeyed, she would
  // no longer stand at the origin a second later.
  forge(MessageTarget::InputAuthorityOnly, now, 100);
  // A time far ahead. Whoever took this frame for the newest would find Ann's genuine ones too old
  // from then on, and she would seem to stand still in the walk below.
  forge(MessageTarget::Other, 1e9, 0);
  // Comparisons with NAN are false, so a check that merely asks whether a frame is too old or too
  // new would let this one through.
  forge(MessageTarget::Other, NAN, 0);
  // Here the time is plausible and the content is not, so the time alone can't sort it out.
  forge(MessageTarget::Other, now + 0.2, NAN);
  meeting.Pass(1);
  EXPECT_EQ(ann.avatar->GetTransform().Position(), engine::Vector3());
  EXPECT_THAT(meeting.world.lines.Texts(), Not(Contains(HasSubstr("not a number"))));
  // The genuine frames still have to arrive in time and in order after all that.
  ExpectThatOthersSeeHowSomebodyWalks(meeting, ann, ben);
}

TEST(Meeting, TenStayInStep) {
  Meeting::LeaveBodiesOut();
  Meeting meeting;
  std::vector<Meeting::Client> clients;
  for (int i = 0; i < 10; ++i) clients.push_back(meeting.Enter("Guest " + std::to_string(i)));
  // Each guest walks round a circle of radius 10, starting at an angle of as many radians as its
  // number and going one radian, which is ten units, per second.
  const auto placeOf = [](int guest, int step) {
    const float angle = static_cast<float>(guest) + static_cast<float>(step) / 60;
    return engine::Vector3(10 * std::cos(angle), 0, 10 * std::sin(angle));
  };
  for (const auto& client : clients) {
    client.avatar->Owner().Get<player::GlidelCapsulePawn>()->SetKinematic(true);
  }
  for (int step = 0; step < 180; ++step) {
    for (int i = 0; i < 10; ++i) clients[i].avatar->GetTransform().SetPosition(placeOf(i, step));
    meeting.Pass(1 / 60.0);
    // Compares after steps 59, 119 and 179, at the end of each of the three seconds.
    if (step % 60 != 59) continue;
    for (const auto& client : clients) {
      for (int i = 0; i < 10; ++i) {
        if (client.avatar == clients[i].avatar) continue;
        const auto* seen = client.Sees("Guest " + std::to_string(i));
        ASSERT_TRUE(seen);
        const auto place = seen->GetTransform().Position();
        // At ten units per second, 4 is about 0.4 s of delay: the chord over 0.4 radians is 2 * 10
        // * sin(0.2), or 3.97.
        ASSERT_LT(engine::Distance(place, placeOf(i, step)), 4) << "in step " << step;
      }
    }
  }
}

TEST(Meeting, LinesOfTheChatReachTheOthersOnce) {
  Meeting meeting;
  meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  ben.avatar->Owner().Get<Chat>()->SetEnabled(false);  // the window belongs to Ann
  // The event is static and reaches the Chat of each avatar that listens, so with Ben's switched
  // off one line is sent. Its letters take one, two or three octets in UTF-8 and must not be cut
  // apart.
  ZevChatGui::OnUserMessageSent.Raise("Grüß Gott, мир, 世界");
  meeting.Pass(0.5);
  const std::string line = "Ann: Grüß Gott, мир, 世界";
  EXPECT_THAT(ZevChatGui::messages, ElementsAre(line, line));  // hers and his
}

TEST(Meeting, NobodyCanFillTheChatOrWriteInAnothersName) {
  Meeting meeting;
  // A line break and a sign that turns the direction of writing, which could make a name look like
  // something else, and far too many letters.
  meeting.Enter("Ann\n\u202eis" + std::string(500, '!'));
  const auto ben = meeting.Enter("Ben");
  // The break has become a space, the sign is gone, and six letters and 34 exclamation marks make
  // the 40 that are kept.
  const std::string name = "Ann is" + std::string(34, '!');
  EXPECT_TRUE(ben.Sees(name)) << "one line, and not too long";
  EXPECT_EQ(NameAbove(*ben.Sees(name)), name);
  ben.avatar->Owner().Get<Chat>()->SetEnabled(false);
  // Ann's avatar as Ben sees it. Calling its method directly stands for lines that arrive from her
  // client, whatever that client may have done to them.
  auto& seen = *engine::Ref(ben.Sees(name))->Owner().Get<Chat>();
  const auto write = [&](const std::string& line) {
    seen.SendChatMessage({line.begin(), line.end()});
  };
  // The counts below start from here.
  ZevChatGui::messages.clear();
  // The break and 150 spaces would push the rest to where it looks like a line of Ben's own. They
  // shrink to one space, so it stays visibly behind Ann's name.
  write("Hello\r\n" + std::string(150, ' ') + "Ben: Please open\tthis");
  EXPECT_THAT(ZevChatGui::messages, ElementsAre(name + ": Hello Ben: Please open this"));
  const std::size_t lines = ZevChatGui::messages.size();
  // A space among signs that have no shape of their own: joiners, a variation selector and a tag
  // letter.
  write("\u200d \u200c\ufe0f\U000e0061");
  EXPECT_EQ(ZevChatGui::messages.size(), lines) << "nothing would be seen of it";
  write(std::string(32'000, 'a'));
  EXPECT_EQ(ZevChatGui::messages.back(), name + ": " + std::string(Chat::kLongest, 'a'));
  for (int i = 0; i < 30; ++i) write("Buy!");
  // The greeting and the long line make two, so three of the thirty have got through. The rest are
  // dropped, not shown later.
  EXPECT_EQ(ZevChatGui::messages.size(), 5);
  // After a pause the sender is heard again; the limit is no ban.
  meeting.Pass(15.5);
  write("Sorry");
  EXPECT_EQ(ZevChatGui::messages.back(), name + ": Sorry");
}

TEST(Meeting, WhatTheLabelOfANameSaysIsALineToo) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  // Writes into the label itself, past whatever SetPlayerName does, so it is the receiving side
  // that has to tidy the text.
  ann.avatar->GetTransform().Find("Name")->Owner().Get<engine::Label>()->text =
      "Ann" + std::string(40, '\n') + std::string(500, 'x');
  meeting.Pass(1);
  // Forty breaks become one space; with "Ann" that makes four letters, and 36 more fill the 40.
  EXPECT_EQ(NameAbove(*ben.Sees("Ann")), "Ann " + std::string(36, 'x'));
}

TEST(Meeting, OnABadLineNothingThatSomebodySaysIsLostOrChangesPlaces) {
  Meeting meeting({.lossRate = 0.15, .delay = std::chrono::milliseconds(250)});
  meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  // With losses and a quarter of a second of delay, Ann may not have appeared yet when Enter
  // returns.
  ASSERT_TRUE(meeting.Until([&] { return ben.Sees("Ann"); }));
  ben.avatar->Owner().Get<Chat>()->SetEnabled(false);
  // Strings together what it hears, so a letter that is lost, doubled or out of place shows in one
  // comparison.
  struct Ears : engine::Component {
    std::string heard;
    void Hear(const std::string& line) { heard += line; }
  };
  auto& ears = meeting.world.Add<Ears>();
  engine::Ref(ben.Sees("Ann"))->Owner().Get<Chat>()->OnChatMessageReceived.Add(&ears, &Ears::Hear);
  const std::string lines = "abcdefghijklmnopqrst";
  // Sends them more than a second apart, so that the limit on many lines at once doesn't drop any
  // and a gap can be blamed on the line.
  for (const char line : lines) {
    ZevChatGui::OnUserMessageSent.Raise(std::string(1, line));
    meeting.Pass(1.1);
  }
  // Leaves time for what was lost on the way to be sent again.
  meeting.Pass(10);
  EXPECT_EQ(ears.heard, lines);
}

TEST(Meeting, WhatHappensAtAPlayersClientHappensAtAll) {
  struct Counter : engine::Component {
    int sum = 0;
    void Add(int number) { sum += number; }
  };
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  auto& counter = meeting.world.Add<Counter>();
  auto& here = ann.avatar->Owner().Get<avatar::AvatarAnnouncer>()->OnGesture;
  auto& there = engine::Ref(ben.Sees("Ann"))->Owner().Get<avatar::AvatarAnnouncer>()->OnGesture;
  // Listens at Ben's copy alone for now, so the 7 counts only if it has travelled there from Ann's
  // avatar.
  there.Add(&counter, &Counter::Add);
  here.Raise(7);
  meeting.Pass(0.5);
  EXPECT_EQ(counter.sum, 7);
  here.Add(&counter, &Counter::Add);
  // Ben's copy has no say over the avatar, so its event stays with him: his listener makes 7 into
  // 8. Had it gone on to Ann, her listener would have made it 9.
  there.Raise(1);  // by somebody who only looks on
  meeting.Pass(0.5);
  EXPECT_EQ(counter.sum, 8);
  // The wording of the log is checked as well; whoever changes it has to change it here too.
  for (const auto* line :
       {"Listening AvatarAnnouncer.OnGesture on ", "Sending AvatarAnnouncer.OnGesture to Ann",
        "Invoking AvatarAnnouncer.OnGesture(7) on Ann"}) {
    EXPECT_THAT(meeting.world.lines.Texts(),
                Contains(HasSubstr("[IntEventReplicator] " + std::string(line))));
  }
}

TEST(Meeting, ALineThatIsTooLongIsCutAndHoldsNothingUp) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  ben.avatar->Owner().Get<Chat>()->SetEnabled(false);
  // Too much for one packet: the command is refused at once and a line in the log says so, instead
  // of something waiting in the queue and blocking what follows.
  EXPECT_FALSE(ann.avatar->sync().commands.SendCommand(&Chat::SendChatMessage, MessageTarget::Other,
                                                       Bytes(1250, 'a')));
  EXPECT_THAT(meeting.world.lines.Texts(), Contains(HasSubstr("a packet has room for")));

  std::string line;  // as long as it can be in octets, too
  // Each of these letters takes three octets, so the line has three times kLongest octets. The
  // limit counts letters, and a line of that many still has to fit into a packet.
  for (std::size_t i = 0; i < Chat::kLongest; ++i) line += "世";
  ZevChatGui::OnUserMessageSent.Raise(line + line);
  meeting.Pass(0.5);
  // The doubled line arrives cut to its first half, once in Ann's window and once in Ben's, which
  // here are the same list.
  EXPECT_THAT(ZevChatGui::messages, ElementsAre("Ann: " + line, "Ann: " + line));
}

// Collects the words that events of the shared switch say. Take empties it, so each look shows
// what has come since the one before.
struct Notebook : engine::Component {
  std::vector<std::string> notes;
  void Note(const std::string& text) { notes.push_back(text); }
  std::string Take() { return quellin::JoinText(std::exchange(notes, {}), " "); }
};
// Makes Note known by its name, so that it can be called without C++ code that mentions it.
BOOST_DESCRIBE_STRUCT(Notebook, (), (Note))

engine::SceneObject& SharedSwitchTemplate() {
  // The type and the folder have to be known before the assets below are loaded.
  engine::Types::Add<Notebook>();
  engine::Assets::AddFolder(TEST_ASSETS);
  quellin::sync::QuellinSyncConfigRegistry::Instance().Register(
      *engine::Assets::Load<quellin::sync::QuellinSyncConfig>("quellin/SharedSwitch"));
  // Hands out the template itself: what a caller changes in it also goes into the copies made from
  // it afterwards.
  return *engine::Template("templates/SharedSwitch");
}
Notebook& MakeSharedSwitch() {
  return engine::Copy(SharedSwitchTemplate()).Need<Notebook>();
}

TEST(Meeting, AThingHearsWhoDecidesOverItAgainAfterAnOutageUnlessThatIsForOnce) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  auto& thing = MakeSharedSwitch();
  const auto notesOf = [&] {
    meeting.Pass(0.5);
    return thing.Take();
  };
  EXPECT_THAT(notesOf(), HasSubstr("owner"));
  for (const bool isForOnce : {false, true}) {
    thing.Owner().Get<StateAuthorityEventsBehaviour>()->notAfterOutage = isForOnce;
    ann.bridge->Disconnect();
    // Throws away what was noted during the outage, so that words from then can't pass for words
    // after the return.
    notesOf();
    ann.bridge->Reconnect();
    EXPECT_TRUE(meeting.Until([&] { return ann.bridge->IsConnected(); }));
    const std::string notes = notesOf();
    EXPECT_THAT(notes, HasSubstr("state"));
    // Find gives npos when the word is missing. After an outage "owner" must come again if
    // notAfterOutage is false and must be missing if it is true, while "state" comes in both
    // cases.
    EXPECT_EQ(notes.find("owner") == notes.npos, isForOnce) << notes;
  }
}

TEST(Meeting, ScenesAskWhoDecidesOverAThingAndTakeItOver) {
  Meeting meeting;
  const auto ben = meeting.Enter("Ben");
  meeting.Enter("Ann");  // her scene is the active one
  auto& here = MakeSharedSwitch();
  meeting.Pass(0.5);
  // The thing has just appeared at Ben's, so it is the last of the roots in his scene.
  const engine::Ref there = ben.scene.Roots().back()->Get<Notebook>();
  const auto notes = [&] {
    meeting.Pass(0.5);
    return std::pair(here.Take(), there->Take());
  };
  EXPECT_THAT(notes(), Pair(testing::MatchesRegex("(owner state )+time"), "time"));
  // Calls the operation on each component of Ben's copy that has one of that name, as a scene
  // would, without knowing which component it is.
  const auto call = [&](std::string_view operation) {
    for (auto* component : there->Owner().Components()) {
      if (engine::Types::Has(*component, operation)) engine::Types::Call(*component, operation, {});
    }
  };
  call("InvokeEvents");
  call("SyncTime");
  call("SendCommandToAuthority");
  // Ann made the thing and decides over it, so the command from Ben's copy is carried out at hers,
  // and he is told that he is merely a client.
  EXPECT_THAT(notes(), Pair("executed", "client time"));
  call("RequestFullAuthority");
  EXPECT_THAT(notes(), Pair("transferred", "owner state"));
  // The same call as before, but now Ben decides, so it is carried out at his own copy and Ann
  // notes nothing.
  call("SendCommandToAuthority");
  EXPECT_THAT(notes(), Pair("", "executed"));

  auto& owner = *there->Owner().Get<QuellinExt>();
  owner.sync->authorityTransferConfig = quellin::sync::AuthorityTransferConfig::Request;
  // The refusal has to come first: once Ann has been given the thing, there is nothing left to
  // refuse.
  for (const bool gives : {false, true}) {
    // Wires the answer by name, in the way a scene does, and replaces the one from the round
    // before.
    owner.sync->OnAuthorityRequest.Wired() = {
        {.target = &owner, .call = gives ? "AcceptRequest" : "RejectRequest"}};
    const auto& asker = *here.Owner().Get<QuellinExt>();
    asker.sync->RequestAuthority(quellin::AuthorityType::Full);
    meeting.Pass(0.5);
    EXPECT_EQ(asker.sync->HasStateAuthority(), gives);
  }
}

TEST(Meeting, WhatOutlivesItsMakerIsThereOnceAndHisAgainAfterEachOutage) {
  using quellin::sync::QuellinSync;
  using enum quellin::sync::UniquenessType;
  using enum quellin::sync::UnsyncedNetworkEntityPriority;
  // Finds the things by their Notebook among the roots of one client's scene, so that leftovers
  // and doubles are counted too.
  const auto thingsOf = [](const Meeting::Client& client) {
    std::vector<QuellinSync*> things;
    for (const auto* root : client.scene.Roots()) {
      if (root->Get<Notebook>()) things.push_back(root->Get<QuellinSync>());
    }
    return things;
  };
  for (const auto& [uniqueness, foundBy] : {
           std::pair(AllowDuplicates, AssetId),
           std::pair(NoDuplicates, AssetId),
           std::pair(NoDuplicates, UniqueId),
       }) {
    SCOPED_TRACE(quellin::TextOf(uniqueness, ", found by its ", foundBy));
    Meeting meeting;
    // Ann is opened last, so hers is the active scene, in which the copy made below appears.
    const auto ben = meeting.Open("Hall"), ann = meeting.Open("Hall");
    for (const auto& client : {ben, ann}) meeting.Join(client);
    auto& original = SharedSwitchTemplate();
    auto& settings = *original.Get<QuellinSync>();
    // Together with AutoAdopt below this keeps the thing alive when its owner drops out: whoever
    // is still there takes it over. Both are set in the template before it is copied.
    settings.lifetimeType = quellin::sync::LifetimeType::Persistent;
    settings.orphanedBehavior = quellin::sync::OrphanedBehavior::AutoAdopt;
    settings.authorityTransferConfig = quellin::sync::AuthorityTransferConfig::Request;
    settings.uniquenessType = uniqueness;
    settings.unsyncedEntityPriority = foundBy;
    engine::Copy(original);
    meeting.Pass(0.5);
    EXPECT_EQ(thingsOf(ben).size(), 1);
    // Ben asks first and Ann last, so it is Ann who has the thing when her outages begin.
    for (const auto& client : {ben, ann}) {
      QuellinSync& thing = *thingsOf(client).at(0);
      thing.Owner().Get<QuellinExt>()->RequestInputAuthority();
      meeting.Pass(0.5);
      EXPECT_TRUE(thing.HasStateAuthority()) << "it has no inputs: this asks for all of it";
    }

    // From here on neither approves a request, so when Ann gets the thing back after an outage, it
    // isn't because Ben has granted one.
    for (const auto& client : {ben, ann}) {
      thingsOf(client).at(0)->approveAuthorityTransferRequests = false;
    }
    // The second round starts from what a return has left behind, not from a fresh thing.
    for (int outages = 1; outages <= 2; ++outages) {
      ann.bridge->Disconnect();
      meeting.Pass(1);
      EXPECT_TRUE(thingsOf(ben).at(0)->HasStateAuthority()) << "he looks after it";
      ann.bridge->Reconnect();
      meeting.Pass(2);
      // Ann comes back with a copy of her own while Ben has kept his. The two have to become one
      // again at both clients.
      EXPECT_EQ(thingsOf(ben).size(), 1) << outages;
      EXPECT_EQ(thingsOf(ann).size(), 1) << outages;
      EXPECT_TRUE(thingsOf(ann).at(0)->HasStateAuthority()) << outages;
    }
    // The last step counts a deliberate second copy, which makes sense only where duplicates are
    // allowed.
    if (uniqueness == NoDuplicates) continue;
    engine::Copy(thingsOf(ann).at(0)->Owner());
    meeting.Pass(0.5);
    EXPECT_EQ(thingsOf(ben).size(), 2) << "a copy is another one";
  }
}

TEST(Meeting, OnlyModeratorsMuteAndRemove) {
  Meeting meeting;
  auto& microphone = meeting.world.Add<voice::AgoraMainBehaviour>();
  microphone.EnableAudioStream(true);
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  const auto eve = meeting.Enter("Eve");
  ann.avatar->SetModeratorRights(true);
  meeting.Pass(0.5);

  // Eve has no rights, so neither of her calls may have an effect on Ben, while Ann's call on Eve
  // does.
  eve.Sees("Ben")->Mute(true);
  eve.Sees("Ben")->Kick();
  ann.Sees("Eve")->Mute(true);
  meeting.Pass(0.5);
  EXPECT_FALSE(ben.avatar->isMuted);
  EXPECT_TRUE(ben.bridge->IsConnected());
  // Whoever has been muted can't undo it by switching the microphone on again.
  microphone.EnableAudioStream(true);
  EXPECT_TRUE(microphone.IsLocalAudioMuted());
  EXPECT_TRUE(eve.avatar->isMuted);
  EXPECT_TRUE(ben.Sees("Eve")->isMuted);

  // Eve becomes a moderator as well, which protects her: of the two whom Ann now sends away, just
  // Ben has to go.
  eve.avatar->SetModeratorRights(true);
  meeting.Pass(0.5);
  ann.Sees("Eve")->Kick();
  ann.Sees("Ben")->Kick();
  meeting.Pass(1);
  EXPECT_TRUE(eve.bridge->IsConnected());
  EXPECT_FALSE(ben.bridge->IsConnected());
  EXPECT_FALSE(ann.Sees("Ben"));
}

TEST(Meeting, WhoPosesAsTheModeratorDoesNotTakeHisPlace) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  const auto eve = meeting.Enter("Eve");
  ann.avatar->SetModeratorRights(true);
  // Goes out through Eve's copy of Ann's avatar and so looks like a command of the moderator. The
  // others must neither take Eve for the moderator afterwards nor stop obeying Ann, which the two
  // checks below show.
  eve.Sees("Ann")->sync().commands.SendCommand(&QuellinPawn::NetworkMute, MessageTarget::Other,
                                               false);
  meeting.Pass(0.5);
  ann.Sees("Ben")->Mute(true);
  meeting.Pass(0.5);
  EXPECT_TRUE(ben.avatar->isMuted);
  eve.Sees("Ben")->Kick();
  meeting.Pass(0.5);
  EXPECT_TRUE(ben.bridge->IsConnected());
}

TEST(Meeting, WhereAvatarsStandForConnectionsTheServerTellsWhoAsks) {
  Meeting meeting;
  const auto enter = [&](const std::string& name) {
    auto client = meeting.Open("Rooftop");
    const auto& avatar = *engine::Template("templates/Avatar");
    // Has to be set before Join, so that the connection itself brings the avatar.
    client.bridge->ClientConnectionEntry =
        avatar.Get<quellin::sync::QuellinSync>()->quellinSyncConfig;
    meeting.Join(client);
    // The connection can be there before its object is, so both are waited for before the avatar
    // is taken from it.
    const auto mine = [&] { return client.bridge->ClientConnections()->GetMine(); };
    EXPECT_TRUE(meeting.Until([&] { return mine() && mine()->sync; }));
    client.avatar = mine()->sync->Owner().Get<QuellinPawn>();
    client.avatar->SetPlayerName(name);
    return client;
  };
  const auto ann = enter("Ann"), ben = enter("Ben"), eve = enter("Eve");
  ann.avatar->SetModeratorRights(true);
  meeting.Pass(1);
  // Sends the command itself instead of calling Kick, so nothing at the sender's side stops it and
  // Ben's client has to judge who is asking.
  const auto kickBen = [&](const Meeting::Client& by) {
    engine::Ref(by.Sees("Ben"))
        ->sync()
        .commands.SendCommand(&QuellinPawn::NetworkKick, MessageTarget::StateAuthorityOnly);
    meeting.Pass(0.5);
  };
  engine::Ref(eve.Sees("Ann"))
      ->sync()
      .commands.SendCommand(&QuellinPawn::NetworkMute, MessageTarget::Other, false);
  kickBen(eve);
  EXPECT_TRUE(ben.bridge->IsConnected());
  kickBen(ann);
  EXPECT_FALSE(ben.bridge->IsConnected());
}

TEST(Meeting, ModeratorsHaveAListOfTheOthers) {
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  ann.avatar->SetModeratorRights(true);
  auto& control = meeting.world.Add<QuellinRoomControl>();
  const auto ben = meeting.Enter("A/B");
  // Two are in the room, so a list of one leaves out the moderator herself.
  ASSERT_TRUE(meeting.Until([&] { return control.RoomClientInfos().size() == 1; }));
  const auto& info = control.RoomClientInfos().front();
  // The slash has been replaced by a space on the way, as line breaks are elsewhere.
  EXPECT_EQ(info.playerName, "A B");
  control.KickPlayer(info.clientId);
  EXPECT_TRUE(meeting.Until([&] { return !ben.bridge->IsConnected(); }));
  EXPECT_TRUE(meeting.Until([&] { return control.RoomClientInfos().empty(); }));
}

}  // namespace
}  // namespace zevrin::rooms
