/*
 * Plays several players against a CloudWorld, whose cloud can be given fixed answers, made to push
 * and told to admit no sockets. A Client is one guest with services of his own; what his watched
 * sessions tell is noted in heard as short texts, in order. LobbiesTest has Ann and Bob, and
 * SharedLobbyTest puts both into Ann's lobby "Den". The tests act through one client, let the
 * world run until the task has ended, and then compare notes, records and the lines in the log.
 */
#include <gmock/gmock.h>

#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/ReadAnswer.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/cloud/tests/CloudWorld.h"
#include "quellin/periphery/lobbies/LobbiesService.h"
#include "quellin/periphery/lobbies/MatchmakerClient.h"

namespace quellin::periphery::lobbies {
namespace {

using cloud::ErrorCode;
using cloud::RequestException;
using cloud::RequestStatus;
using cloud::ResponseDeserializationException;
using engine::HttpRequest;
using enum FilterOperator;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::UnorderedElementsAre;
using Texts = std::vector<std::string>;

/// Somebody who is logged in.
struct Client {
  explicit Client(cloud::CloudWorld& world) : world(world) {
    // Lets requests follow each other without a pause; tests about the throttle set an interval
    // themselves.
    Throttle().requestInterval = 0;
    LogIn();
  }
  void LogIn() {
    EXPECT_TRUE(world.Ended(services->Auth().LoginAsGuest()).Result().HasSucceeded());
  }
  cloud::RequestThrottle& Throttle() { return services->Auth().GetRequestFactory().throttle; }
  LobbiesService& Lobbies() { return services->Get<LobbiesService>(); }
  std::string Id() const { return services->Auth().GetPlayerAccountId().text; }

  /// Notes what a session tells.
  LobbySession::Ptr Watch(LobbySession::Ptr session) {
    // The listeners copy this lambda, which points at the Client, so the Client has to stay where
    // it is for as long as the session can tell anything.
    const auto note = [this](const auto&... words) { heard.push_back(TextOf(words...)); };
    session->OnMessageReceived.Add([=](auto&, auto& sent) { note("message ", sent.messages); });
    session->OnPlayerJoined.Add([=](auto&, auto& who) { note("joined ", who.id); });
    session->OnPlayerLeft.Add([=](auto&, auto& who, auto& why) { note(why, " ", who.id); });
    session->OnLobbyOwnerChanged.Add([=](auto&, auto& who) { note("owner ", who.id); });
    session->OnPlayerAttributesChanged.Add(
        [=](auto&, auto& who, auto& all) { note(all.size(), " of ", who.id); });
    session->OnLobbyAttributesChanged.Add([=](auto&, auto& all) { note(all.size(), " of all"); });
    session->OnLobbyUpdated.Add([=](auto&) { note("updated"); });
    session->OnLobbyDisposed.Add([=](auto&) { note("disposed"); });
    return session;
  }
  /// What was noted since the last call, once all that the cloud has said so far has arrived.
  Texts Heard() {
    // The stats do not matter. Asking for them makes a round trip to the cloud, and what it pushed
    // before its answer is in by then.
    world.Ended(Lobbies().FetchLobbyStatsAsync()).Result();
    return std::exchange(heard, {});
  }

  cloud::CloudWorld& world;
  Texts heard;
  // Declared last and so destroyed first: should a session still tell something at that point,
  // heard is there to take it.
  const cloud::CloudService::Ptr services = cloud::CloudService::ForClient();
};

struct LobbiesTest : testing::Test {
  template <class T>
  T Await(engine::Task<T> task) {
    return world.Ended(task).Result();
  }
  // Gives the code of a RequestException; other exceptions pass through. A task that succeeds is
  // marked as a failure of the test.
  template <class T>
  ErrorCode Refusal(engine::Task<T> task) {
    try {
      Await(task);
    } catch (const RequestException& error) {
      return error.errorCode;
    }
    ADD_FAILURE() << "It was not refused";
    return {};
  }
  LobbySession::Ptr Create(CreateLobbyOptions options = {}) {
    return Await(ann.Lobbies().CreateLobbyAsync(options));
  }
  // Bob does the searching while Ann makes the lobbies, so this shows what an outsider finds, in
  // the order of the answer.
  Texts Found(FindLobbyOptions options = {}) {
    Texts names;
    for (const auto& lobby : Await(bob.Lobbies().FindLobbiesAsync(options))) {
      names.push_back(lobby.name);
    }
    return names;
  }

  // The clients refer to the world, so it has to come before them.
  cloud::CloudWorld world;
  Client ann{world}, bob{world};
};

/// Ann has made a lobby, and Bob has joined it.
struct SharedLobbyTest : LobbiesTest {
  // The order of these members matters, as each uses those above it. Ann is watched before Bob
  // joins, so she hears of it; reading her notes into atJoining leaves heard empty for the test.
  const LobbySession::Ptr hers = ann.Watch(Create({.name = "Den", .region = "eu"}));
  const std::string id = hers->GetLobbyData().id;
  const LobbySession::Ptr his =
      bob.Watch(Await(bob.Lobbies().JoinLobbyAsync(hers->GetLobbyData(), {{"level", 1}})));
  const Texts atJoining = ann.Heard();
};

TEST_F(LobbiesTest, AServiceAloneLogsInByItselfAndOutWithItsLastHolder) {
  const auto hers = Create({.name = "Den"});
  auto alone = cloud::CloudService::Alone<LobbiesService>();
  const auto accounts = [] { return cloud::PlayerAccount::All().size(); };
  // Ann's account, Bob's and the one that the lone service has logged in. After the reset there
  // are two again.
  ASSERT_EQ(accounts(), 3u);
  ASSERT_TRUE(world.Live([] { return cloud::PlayerAccount::All().back()->IsLoggedIn(); }));
  const auto his = Await(alone->JoinLobbyAsync(hers->GetLobbyData()));
  EXPECT_THAT(his->GetLobbyData().players.value(), SizeIs(2));
  // The session is still held by the test, so it is the end of the service that disposes of it.
  alone.reset();
  EXPECT_TRUE(his->IsDisposed());
  EXPECT_EQ(accounts(), 2u);
}

TEST_F(SharedLobbyTest, WhatOneDoesTheOtherHears) {
  EXPECT_THAT(atJoining, ElementsAre("joined " + bob.Id(), "updated"));
  EXPECT_EQ(his->OwnerPlayer().id, ann.Id());
  EXPECT_FALSE(his->LobbyOwnerActions());

  Await(his->SendMessageAsync({"hello", "there"}));
  Await(his->AddOrUpdateMyAttributesAsync({{"team", "red"}, {"level", 2}}));
  // Bob joined with level 1; the request sets level to 2 and adds team, so he has two attributes.
  // A message is not followed by "updated".
  EXPECT_THAT(ann.Heard(), ElementsAre("message hello, there", "2 of " + bob.Id(), "updated"));
  const CloudAttributes merged{{"level", 2}, {"team", "red"}};
  // Bob's record was changed when his request succeeded, Ann's by the push. Both have to come to
  // the same.
  EXPECT_EQ(his->MyPlayer()->attributes, merged);
  EXPECT_EQ(hers->GetLobbyData().FindPlayer(bob.Id())->attributes, merged);

  Await(hers->LobbyOwnerActions()->AddOrUpdateLobbyAttributesAsync({{"map", "dunes"}}));
  EXPECT_THAT(bob.Heard(), ElementsAre("1 of all", "updated"));
  EXPECT_EQ(hers->GetLobbyData().GetAttribute("map")->GetStringValue(), "dunes");
  EXPECT_EQ(his->GetLobbyData(), hers->GetLobbyData());
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(SharedLobbyTest, WhatOneSetsIsInTheSessionsThatRefreshingHasMadeToo) {
  // Gives the service a newer session with a record of its own, while the test still holds the
  // older one.
  Await(hers->RefreshLobbyAsync());
  Await(hers->AddOrUpdateMyAttributesAsync({{"team", "red"}}));
  Await(hers->LobbyOwnerActions()->AddOrUpdateLobbyAttributesAsync({{"map", "dunes"}}));
  const auto newer = ann.Lobbies().GetLobbySessions().at(0);
  EXPECT_NE(newer, hers);
  // The changes were made through the older session, yet both records have them.
  EXPECT_EQ(newer->GetLobbyData(), hers->GetLobbyData());
  EXPECT_EQ(newer->MyPlayer()->attributes, (CloudAttributes{{"team", "red"}}));
}

TEST_F(SharedLobbyTest, WhoComesBackAfterALostConnectionHearsTheLobbyAtOnce) {
  world.cloud.AdmitSockets(false);
  ASSERT_TRUE(world.Live([&] { return !ann.services->IsConnectedToCloud(); }));
  world.cloud.AdmitSockets(true);
  world.Seconds(1.1);
  ASSERT_TRUE(world.Live(
      [&] { return ann.services->IsConnectedToCloud() && bob.services->IsConnectedToCloud(); }));
  Await(his->SendMessageAsync({"hello"}));
  // Looks at heard itself, because Heard would send a request, and the push has to arrive without
  // one.
  EXPECT_TRUE(world.Live([&] { return !ann.heard.empty(); })) << "she has asked nothing";
  EXPECT_THAT(ann.heard, ElementsAre("message hello"));
}

TEST_F(SharedLobbyTest, LeavingEndsAlsoTheSessionsThatRefreshingHasMade) {
  world.Ended(his->RefreshLobbyAsync()).Result();
  const auto newer = Await(bob.Lobbies().GetActiveLobbySessionForLobbyId(id));
  // He leaves by the older session, and the newer one has to end with it.
  Await(his->LeaveLobbyAsync());
  EXPECT_TRUE(newer->IsDisposed());
  EXPECT_THAT(bob.Lobbies().GetLobbySessionIds(), IsEmpty());
}

TEST_F(SharedLobbyTest, TheLobbyPassesOnWhenItsOwnerLeaves) {
  // Taken before she leaves and used afterwards, to show that it is the cloud that refuses a
  // former owner.
  const auto formerRights = *hers->LobbyOwnerActions();
  Await(hers->LeaveLobbyAsync());
  // Her session stopped listening when it ended, so the pushes about her own leaving are not told
  // to her.
  EXPECT_THAT(ann.Heard(), ElementsAre("disposed"));
  EXPECT_THAT(bob.Heard(),
              ElementsAre("left " + ann.Id(), "updated", "owner " + bob.Id(), "updated"));
  EXPECT_TRUE(Await(his->LobbyOwnerActions()->CloseLobbyAsync()));

  EXPECT_THAT(ann.Lobbies().GetLobbySessionIds(), IsEmpty());
  EXPECT_EQ(Refusal(formerRights.AddOrUpdateLobbyAttributesAsync({{"a", 1}})),
            ErrorCode::LobbyActionNotAllowed);
  // The refused attribute has not reached her record, since records are changed only after a
  // success.
  EXPECT_THAT(hers->GetLobbyData().attributes, IsEmpty());
  // The callback form throws at the call; the other form fails in its task.
  EXPECT_THROW(hers->SendMessage({"hi"}, nullptr), RequestException);
  EXPECT_THROW(Await(hers->LeaveLobbyAsync()), RequestException);
}

TEST_F(SharedLobbyTest, WhoIsThrownOutLosesHisSessionFirst) {
  Await(hers->LobbyOwnerActions()->KickPlayerAsync(*his->MyPlayer()));
  // WhenPlayerLeft takes him off the list and ends the session before it raises OnPlayerLeft,
  // hence this order.
  EXPECT_THAT(bob.Heard(), ElementsAre("disposed", "kicked " + bob.Id(), "updated"));
  EXPECT_FALSE(his->MyPlayer());
  EXPECT_FALSE(Await(bob.Lobbies().GetActiveLobbySessionForLobbyId(id)));
}

TEST_F(SharedLobbyTest, LeavingSucceedsAlsoWhenHeIsOutAlready) {
  // An error that does not mean he is out: it is passed on, and the session stays usable.
  world.cloud.Answer("DELETE /lobbies/**", [](auto&) { return 503; });
  EXPECT_THROW(Await(his->LeaveLobbyAsync()), RequestException);
  EXPECT_FALSE(his->IsDisposed());

  world.cloud.Answer("DELETE /lobbies/**", [](auto&) {
    return zevrin::local::CloudError(403, "ERR_LOBBY_ACTION_NOT_ALLOWED");
  });
  // The callback writes into the same notes as the session, which shows that the session has ended
  // before the caller is told.
  his->LeaveLobby([&](const auto& response) { bob.heard.push_back(TextOf(response.result)); });
  EXPECT_THAT(bob.Heard(), ElementsAre("disposed", "True"));
}

TEST_F(SharedLobbyTest, TheOwnerDecidesWhoFindsAndJoinsIt) {
  Client cid(world);
  const auto owner = *hers->LobbyOwnerActions();
  Await(owner.UnlistLobbyAsync());
  EXPECT_THAT(Found(), IsEmpty());
  Await(owner.ListLobbyAsync());
  EXPECT_THAT(Found(), ElementsAre("Den"));
  Await(owner.CloseLobbyAsync());
  // None of the pushes that a session listens to says whether the lobby is closed, so his record
  // learns it only by a refresh.
  Await(his->RefreshLobbyAsync());
  EXPECT_TRUE(his->GetLobbyData().closed);
  EXPECT_EQ(Refusal(cid.Lobbies().JoinLobbyAsync({.id = id})), ErrorCode::LobbyActionNotAllowed);
  Await(owner.OpenLobbyAsync());
  const auto third = Await(cid.Lobbies().JoinLobbyAsync({.id = id}));

  // Only Bob is named as a target, so the message must not reach Ann, although she is in the lobby
  // too.
  Await(third->SendMessageAsync({"psst"}, std::vector{*his->MyPlayer()}));
  EXPECT_THAT(bob.Heard(), Contains("message psst"));
  EXPECT_THAT(ann.Heard(), Not(Contains("message psst")));
}

TEST_F(SharedLobbyTest, AllHearOfTheRoomAndBridgesOnlyWhenNobodyElseListens) {
  std::vector<cloud::RoomData> rooms;
  for (auto* client : {&ann, &bob}) {
    // This signal is meant for when nobody listens to OnPlaySessionStarted. Both clients have a
    // bridge, but Ann also listens to the public signal, so only Bob's bridge hears of the room.
    client->Lobbies().OnPlaySessionStartedInternal.Add([&, client](const auto& room) {
      client->heard.push_back("bridge");
      rooms.push_back(room);
    });
  }
  ann.Lobbies().OnPlaySessionStarted.Add([&](auto& lobbyId, auto&) { ann.heard = {lobbyId}; });
  Await(hers->LobbyOwnerActions()->StartGameSessionAsync({.maxPlayers = 4}));
  EXPECT_THAT(ann.Heard(), ElementsAre(id));
  ASSERT_THAT(bob.Heard(), ElementsAre("bridge"));
  EXPECT_EQ(rooms[0].maxPlayers, 4);
  // The first room noted is Bob's, and the token in it is that of his own session. A later refresh
  // has to give the same room.
  EXPECT_EQ(rooms[0].authToken, bob.services->Auth().GetSessionToken().text);
  EXPECT_EQ(Await(bob.Lobbies().RefreshLobbyAsync(id)).roomData, rooms[0]);
}

TEST_F(SharedLobbyTest, PushesThatDoNotFitChangeNothing) {
  const auto before = his->GetLobbyData();
  // With Ann's services ended, the lines in the log come from Bob's alone.
  ann.services->Dispose();
  bob.Lobbies().OnPlaySessionStarted.Add([](auto&, auto&) { FAIL(); });
  // One push is for another lobby, and the next three name a player who is not listed. They are
  // dropped without a line in the log.
  world.cloud.Push("/lobbies/player/join", R"({"lobby_id": "other", "player": {"id": "x"}})");
  for (const auto* path : {"/lobbies/player/leave", "/lobbies/owner", "/lobbies/players/attrs"}) {
    world.cloud.Push(path, R"({"lobby_id": ")" + id + R"(", "player_id": "stranger"})");
  }
  // These two cannot be read, and each leaves one line. The second has a secret in its body, which
  // must not show up in the log.
  world.cloud.Push("/lobbies/attrs", "[");
  world.cloud.Push("/lobbies/play", R"({"room": {"secret": "hush", "host": 5}})");
  EXPECT_THAT(bob.Heard(), IsEmpty());
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("LobbyAttributesChangedPayload"),
                                               HasSubstr("Deserialization exception")));
  EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr("hush"))));

  // Bob is listed already, so his listeners are told but the record stays the same.
  world.cloud.Push("/lobbies/player/join",
                   R"({"lobby_id": ")" + id + R"(", "player": {"id": ")" + bob.Id() + R"("}})");
  EXPECT_THAT(bob.Heard(), ElementsAre("joined " + bob.Id(), "updated"));
  EXPECT_EQ(his->GetLobbyData(), before);
}

TEST_F(SharedLobbyTest, TheNextLoginFindsHisLobbiesAgain) {
  const auto other = Await(bob.Lobbies().CreateLobbyAsync({}))->GetLobbyData().id;
  bob.services->Auth().Logout();
  // Two sessions end here, but only the one in Ann's lobby is watched.
  EXPECT_THAT(bob.heard, ElementsAre("disposed"));
  EXPECT_THAT(bob.Lobbies().GetLobbySessionIds(), IsEmpty());

  bob.LogIn();
  // After the login the ids are known, but there are no sessions until somebody asks for them.
  EXPECT_THAT(bob.Lobbies().GetLobbySessionIds(), UnorderedElementsAre(id, other));
  EXPECT_THAT(bob.Lobbies().GetLobbySessions(), IsEmpty());
  const auto sessions = Await(bob.Lobbies().GetLobbySessionsAsync());
  EXPECT_THAT(sessions, SizeIs(2));
  // The sessions exist by now, so the task is done without the world running, and it gives the
  // same ones.
  const auto again = bob.Lobbies().GetLobbySessionsAsync();
  ASSERT_TRUE(again.IsDone()) << "nothing is asked";
  EXPECT_EQ(again.Result(), sessions);
  EXPECT_THAT(sessions, Contains(bob.Lobbies().GetActiveLobbySessionForLobbyId(id).Result()));

  bob.services->Dispose();
  Client later(world);  // the same guest, who asks for lobbies only after his login
  EXPECT_THAT(later.Lobbies().GetLobbySessionIds(), UnorderedElementsAre(id, other));
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(SharedLobbyTest, WhoSharesALoginFindsTheLobbiesThatItIsInNow) {
  // The same unique id leads to the same account, so this second service shares Bob's login.
  const auto others = cloud::CloudService::ForClient(bob.services->GetCloudUniqueId());
  const auto lobbiesAfterLogin = [&] {
    EXPECT_TRUE(world.Ended(others->Auth().LoginAsGuest()).Result().HasSucceeded());
    EXPECT_EQ(others->Auth().GetPlayerAccount(), bob.services->Auth().GetPlayerAccount());
    return others->Get<LobbiesService>().GetLobbySessionIds();
  };
  EXPECT_THAT(lobbiesAfterLogin(), ElementsAre(id));
  others->Auth().Logout();
  Await(his->LeaveLobbyAsync());
  // He has left in the meantime, so the second login must not bring back the list of the first.
  EXPECT_THAT(lobbiesAfterLogin(), IsEmpty());
}

TEST_F(SharedLobbyTest, EarlierSessionsGoOnOnlyWhileSomebodyCares) {
  // Each call makes a newer session. A weak pointer is returned so that the test itself does not
  // keep it alive.
  const auto renew = [&] {
    Await(bob.Lobbies().RefreshLobbyAsync(id));
    return std::weak_ptr(bob.Lobbies().GetLobbySessions().at(0));
  };
  const auto forgotten = renew();
  const auto listenedTo = renew();
  listenedTo.lock()->OnLobbyUpdated.Add([](auto&) {});
  const auto held = renew().lock();
  // Makes the held session an earlier one too. Of the three, the first has neither a holder nor a
  // listener, the second has only a listener and the third only a holder.
  renew();
  EXPECT_TRUE(forgotten.expired());
  EXPECT_FALSE(listenedTo.expired());
  EXPECT_FALSE(held->IsDisposed());
  // The forgotten session left no warning, so it was disposed of and not merely dropped.
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(SharedLobbyTest, ARefreshThatComesTooEarlyNeverBringsAnotherLobby) {
  const auto other = Create({.name = "Attic"});
  // From here on the refreshes come too early for the throttle. Each still has to call back, and
  // none may put "Attic" into the session of "Den".
  ann.Throttle().requestInterval = 1000;
  int finished = 0;
  for (const auto& session : {hers, other, hers}) {
    const int before = finished;
    session->RefreshLobby([&] { ++finished; });
    ASSERT_TRUE(world.Live([&] { return finished > before; }));
  }
  EXPECT_EQ(hers->GetLobbyData().name, "Den");
  EXPECT_FALSE(hers->IsDisposed());
}

TEST_F(LobbiesTest, SearchesFilterSortAndLimit) {
  const auto level = [](int value) {
    // The level is put under the index n1, by which the filter below asks for it.
    return CloudAttributes{{"level", value, IntAttributeIndex::n1, IntAggregator::None}};
  };
  Create({.name = "Small", .tag = "a", .maxPlayers = 1, .region = "eu"});
  Create(
      {.name = "Big", .tag = "b", .maxPlayers = 20, .lobbyAttributes = level(7), .region = "eu"});
  Create({.name = "Far", .tag = "a", .maxPlayers = 5, .lobbyAttributes = level(2), .region = "us"});
  Create({.name = "Hidden", .unlisted = true});
  // Matches a level above 5, or else tag "a" together with a free place. "Big" passes with level
  // 7. "Far" has only level 2, but it has the tag and four of five places free. "Small" has the
  // tag, but Ann takes its only place.
  auto filter = LobbyFilter().WithOr().WithIntAttribute(GreaterThan, IntAttributeIndex::n1, 5);
  filter.WithAnd().WithTag(Equals, {"a"}).WithAvailableSlots(GreaterOrEqualThan, 1);
  EXPECT_THAT(Found(), ElementsAre("Small", "Big", "Far"));
  EXPECT_THAT(Found({.lobbyFilters = {filter}}), ElementsAre("Big", "Far"));
  // Sorted by size from the largest down, 20, 5 and 1, and cut after two.
  EXPECT_THAT(Found({.sort = {{SortOptions::maxPlayers, true}}, .limit = 2}),
              ElementsAre("Big", "Far"));

  const auto match = [&](std::string region) {
    const FindLobbyOptions find{{LobbyFilter().WithRegion(Equals, {region})}};
    return Await(bob.Lobbies().FindOrCreateLobbyAsync(find, {.region = region}));
  };
  // "Small" is in "eu" as well but full, so he lands in "Big". For "ap" nothing is found, so a
  // lobby is made and he owns it.
  EXPECT_EQ(match("eu")->GetLobbyData().name, "Big");
  EXPECT_TRUE(match("ap")->LobbyOwnerActions());

  const auto stats = Await(bob.Lobbies().FetchLobbyStatsAsync({"a"}, {"eu"})).playersStats;
  EXPECT_EQ(stats.playersOnline, 2);
  // Ann is in both lobbies with tag "a", "Small" and "Far", but counts once. In "eu" there are two
  // players: Ann, and Bob since he joined "Big".
  EXPECT_EQ(stats.tags.at(0).playersInLobbies, 1);
  EXPECT_EQ(stats.regions.at(0).playersInLobbies, 2);
}

TEST_F(LobbiesTest, JoiningNeedsThePasswordAndAPlace) {
  const auto locked = Create({.password = "open"})->GetLobbyData();
  // Its only place is taken by Ann, who made it.
  const auto full = Create({.maxPlayers = 1})->GetLobbyData();
  auto& lobbies = bob.Lobbies();
  EXPECT_EQ(Refusal(lobbies.JoinLobbyAsync(locked)), ErrorCode::LobbyInvalidSecret);
  EXPECT_EQ(Refusal(lobbies.JoinLobbyAsync(full)), ErrorCode::LobbyFull);
  // The id is escaped into a single step of the path, so it is looked up as a lobby's id and
  // cannot lead to another path.
  EXPECT_EQ(Refusal(lobbies.RefreshLobbyAsync("../rooms?")), ErrorCode::LobbyNotFound);
  EXPECT_TRUE(Await(lobbies.JoinLobbyAsync(locked, {}, "open"))->GetLobbyData().isPrivate);
}

TEST_F(LobbiesTest, TasksWaitForTheThrottleAndCallbacksAreRefused) {
  auto& lobbies = ann.Lobbies();
  ann.Throttle().requestInterval = 1000;
  Create();
  EXPECT_GT(lobbies.GetCreateLobbyCooldown(), 0);
  std::string refusal;
  // Read straight after the call, without the world running: a callback request that comes too
  // early is refused at once and does not wait.
  lobbies.CreateLobby({}, [&](const auto& response) {
    EXPECT_EQ(response.status, RequestStatus::Fail);
    refusal = FailureText(response.exception);
  });
  EXPECT_THAT(refusal, HasSubstr("Too many requests"));

  engine::CancelSource source;
  // Both tasks wait for the throttle. Cancelling one must neither send it nor disturb the other,
  // which goes through once the interval has passed.
  const auto unwanted = lobbies.CreateLobbyAsync({}, source.Token());
  const auto patient = lobbies.CreateLobbyAsync({});
  source.Cancel();
  EXPECT_EQ(world.Ended(unwanted).Status(), engine::TaskStatus::Cancelled);
  EXPECT_FALSE(patient.IsDone());
  world.Frames(1, 1000);
  EXPECT_TRUE(Await(patient));
}

TEST_F(LobbiesTest, CallbacksShareTheSearchThatIsOnItsWay) {
  // The count becomes the name of the lobby found, so each name tells which search it came from.
  world.cloud.Answer("POST /lobbies/search", [count = std::make_shared<int>()](auto&) {
    return TextOf(R"([{"name": ")", ++*count, R"("}])");
  });
  Texts names;
  const auto note = [&](const auto& response) { names.push_back(response.result.at(0).name); };
  // The first call and the one after it share search 1. The call from inside the callback comes
  // when that answer has arrived already, so it starts search 2.
  bob.Lobbies().FindLobbies([&](const auto& response) {
    note(response);
    bob.Lobbies().FindLobbies(note);
    throw std::runtime_error("this must not hold up the others");
  });
  bob.Lobbies().FindLobbies(note);
  ASSERT_TRUE(world.Live([&] { return names.size() == 3; }));
  EXPECT_THAT(names, ElementsAre("1", "1", "2"));
}

TEST_F(LobbiesTest, AnswersThatCannotBeReadFail) {
  auto& lobbies = bob.Lobbies();
  // One answer for all the lobby requests: an object without players, where a search expects a
  // list.
  world.cloud.Answer("/lobbies**", [](auto&) { return R"({"id": "without players"})"; });
  EXPECT_THROW(Await(lobbies.CreateLobbyAsync({})), ResponseDeserializationException);
  EXPECT_THROW(Await(lobbies.RefreshLobbyAsync("a")), ResponseDeserializationException);
  EXPECT_THROW(Await(lobbies.FindLobbiesAsync()), ResponseDeserializationException);
  // Here a lobby that cannot be read is missing from the result, and the task does not fail.
  EXPECT_THAT(Await(lobbies.RefreshLobbiesAsync({"a"})), IsEmpty());
  EXPECT_THAT(lobbies.GetLobbySessionIds(), IsEmpty());
  EXPECT_THAT(world.lines.Texts(), SizeIs(3));
}

TEST_F(LobbiesTest, ASessionIsOverWithoutItsPlayerAndWarnsWhenItIsJustDropped) {
  const auto auth = bob.services->Auth().shared_from_this();
  const auto with = [](std::string id) { return LobbyData{.players = {{LobbyPlayer{id}}}}; };
  // The record lists only Ann, but the login is Bob's, so the session ends in its constructor and
  // has nothing to warn of.
  EXPECT_TRUE(LobbySession({}, with(ann.Id()), auth).IsDisposed());
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
  // Bob is listed this time. The session is destroyed at the end of this statement without a
  // Dispose, and that brings the warning.
  EXPECT_FALSE(LobbySession({}, with(bob.Id()), auth).IsDisposed());
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("potential resource leak")));
}

TEST_F(LobbiesTest, TheMatchmakerGivesAMatchOrSaysWhyNot) {
  using Result = MatchMakerException::Result;
  auto& matchmaker = bob.services->Get<MatchmakerClient>();
  world.cloud.Answer("POST /match", [](const HttpRequest& request) {
    // Compared as text, so the order of the members counts, as do the nulls for what was not
    // given.
    EXPECT_EQ(request.body, R"({"region":"eu","team":"red","score":0,"payload":null,)"
                            R"("friends":null,"tags":["t"]})");
    return R"({"match_id": "m1", "players": [{"user_id": "p1", "team": "red", "score": 3}]})";
  });
  const auto match = Await(matchmaker.Match("eu", "red", {}, {"t"}));
  EXPECT_EQ(match.matchId, "m1");
  EXPECT_EQ(match.players.at(0).id, "p1");
  EXPECT_FALSE(match.error);

  const auto resultOf = [&](const char* code) {
    world.cloud.Answer("/match", [code](auto&) { return zevrin::local::CloudError(400, code); });
    try {
      Await(matchmaker.Match("eu", "red"));
    } catch (const MatchMakerException& error) {
      return error.errorCode;
    }
    // Reached only if a match was given after all. Zero is none of the named results, so the
    // comparisons below fail then.
    return Result{};
  };
  EXPECT_EQ(resultOf("ERR_NOT_ENABLED"), Result::FeatureDisabled);
  // A code without a case of its own falls to the default.
  EXPECT_EQ(resultOf("ERR_ROOMS_NOT_FOUND"), Result::ServerError);
  bob.services->Auth().Logout();
  // The cloud would still answer with ERR_NOT_ENABLED; the other result shows that Match refused
  // before it sent anything.
  EXPECT_EQ(resultOf("ERR_NOT_ENABLED"), Result::InvalidCredentials);
}

}  // namespace
}  // namespace quellin::periphery::lobbies
