/*
 * Tests the coin reports, the balance and session readers, and the room with its films, coins and
 * fading texts. The fixture builds small scenes from JSON and gives prepared answers to web
 * requests, and the tests let time pass in frames or seconds before they look at the outcome. Much
 * of the timing follows from the constants in the room's code, so a change there has to be carried
 * over here.
 */
#include "engine/loop/Clock.h"
#include "games/campaigns/BrinelRoom.h"
#include "games/campaigns/tests/CampaignTest.h"
#include "session/Environment.h"
#include "world/venues/Movers.h"

namespace zevrin::games::campaigns {
namespace {

using namespace engine;
using testing::ElementsAre, testing::IsEmpty;
using world::venues::MoverUpDownRotate;

// Keeps what events tell as text, so that strings, floats and ints can be compared in one list, in
// the order in which they came.
struct Heard : Component {
  std::vector<std::string> values;
  template <class T>
  void Hear(T value) {
    values.push_back(Json(value).Text());
  }
};

struct Brinel : CampaignTest {
  Brinel() {
    Types::Add<MoverUpDownRotate>();
    web.Answer("POST /watch", R"({"data": {"coins": "3"}})");
    Build(Labels({"Why"}) + R"({"name": "Over", "active": false},
      {"name": "Post", "components": [{"type": "BrinelPost", "PopUp": "Over", "EventNotStart": "Why"}]})");
  }

  // The films' controller gets no list here, so nothing plays at the start. The coin begins at a
  // tenth of its size but with a thickness of 2, which shows later that growing leaves the
  // thickness alone.
  void BuildRoom() {
    Build(R"({"name": "Screen", "components": [{"type": "VideoPlayer"}]},
      {"name": "End", "active": false},
      {"name": "Films", "components": [
        {"type": "VideoStreamControllerBrinel", "screenTemplate": "Screen", "triggerSwitch": "End",
         "streamVolume": "@variables/StreamVolume"},
        {"type": "BrinelConfigLoader", "controller": "."}]},
      {"name": "Coin", "scale": [0.1, 0.1, 2], "children": [{"name": "Reach", "active": false}],
       "components": [{"type": "BrinelCoin", "Triger": "Coin/Reach"},
                      {"type": "MoverUpDownRotate", "enabled": false, "isLocal": true}]},
      {"name": "A", "position": [1, 0, 0]}, {"name": "B", "position": [2, 0, 0]}, {"name": "C"},
      {"name": "Coins", "components": [{"type": "BrinelCoinsManager", "coinTemplate": "Coin",
        "VideoStreamControllerBrinel": "Films", "points": ["A", "B", "C"]}]})");
    Find<BrinelCoinsManager>("Coins").brinelPost = &Post();
    world.Frames();
  }

  static BrinelPost& Post() { return Find<BrinelPost>("Post"); }
  // Looks at the latest request only, so the report in question must have gone out before.
  std::string Advertiser() const { return ParseJson(web.Requests().back().body)["add_id"].Text(); }

  Heard& heard = world.Add<Heard>();
};

TEST_F(Brinel, AReportIsSignedAndItsCoinsAddUp) {
  FrameClock::SetUtc(std::chrono::system_clock::from_time_t(1800000000));
  BrinelPost::signingSecret = "agreed";
  Post().onBalanceUpdate.Add(&heard, &Heard::Hear<std::string>);
  // Two calls without a frame between them lead to a single request.
  Post().GetCoinPost(6);
  Post().GetCoinPost(0);
  world.Frames(3);
  ASSERT_EQ(web.Requests().size(), 1u);
  const HttpRequest report = web.Requests()[0];
  EXPECT_EQ(report.body,
            R"({"timestamp":"1800000000","coins":1,"add_id":1,"email":"a+b@home.test"})");
  EXPECT_EQ(report.headers.Get("Authorization"), "Bearer token");
  const std::string signature = report.headers.Get("Signature");
  ASSERT_EQ(signature.size(), 64u);
  // The signature is two halves of 32 characters. The second is a salt, and the first is the hash
  // of the email, the shared key and that salt.
  EXPECT_EQ(signature.substr(0, 32),
            BrinelPost::GetMD5Hash("a+b@home.test;agreed;" + signature.substr(32)));
  // A well-known MD5 value. The check above uses the same function on both sides and wouldn't
  // notice a wrong hash.
  EXPECT_EQ(BrinelPost::GetMD5Hash("abc"), "900150983cd24fb0d6963f7d28e17f72");

  for (const auto& [position, advertiser] : {std::pair{7, "2"}, {13, "4"}, {14, "4"}, {-1, "4"}}) {
    Post().GetCoinPost(position);
    world.Frames(3);
    EXPECT_EQ(Advertiser(), advertiser) << position;
    // The email and the key haven't changed, so a different signature means that the salt has.
    EXPECT_NE(web.Requests().back().headers.Get("Signature"), signature);
  }
  // Five reports at 3 coins each: the listener hears the running total, not the single amounts.
  EXPECT_THAT(heard.values, ElementsAre("3", "6", "9", "12", "15"));
  EXPECT_FALSE(WasLogged("agreed"));
}

TEST_F(Brinel, ARefusalIsShownAndCreditsNothing) {
  const auto report = [&](HttpResponse response) {
    web.Answer("POST /watch", response);
    Post().PostDate(1);
    world.Frames(3);
    return Text("Why");
  };
  // A success whose coins aren't a whole number counts as a refusal. Without a readable message
  // the label shows a question mark.
  EXPECT_EQ(report(R"({"data": {"coins": "1.5"}})"), "?");
  EXPECT_EQ(report({502, "<html>"}), "?");
  EXPECT_EQ(report({400, R"({"message": "Not yet"})"}), "Not yet");
  // A refusal alone doesn't open the pop-up; it takes `is_finished`, as in the next answer.
  EXPECT_FALSE(IsSeen("Over"));
  EXPECT_EQ(report({400, R"({"message": "Gone", "is_finished": true})"}), "Gone");
  EXPECT_TRUE(IsSeen("Over"));
  EXPECT_EQ(Post().currentLocalBalance, 0);
}

TEST_F(Brinel, ACoinIsReportedUntilThatHasWorked) {
  Post().onBalanceUpdate.Add(&heard, &Heard::Hear<std::string>);
  web.Answer("POST /watch", 503);
  Post().PostDate(1);
  world.Seconds(6);
  Post().PostDate(2);
  web.Answer("POST /watch", R"({"data": {"coins": "3"}})");
  world.Seconds(6);
  EXPECT_THAT(heard.values, ElementsAre("3", "6"));
  // The third request still has the first one's body, so a report is repeated unchanged, with its
  // old timestamp. The one for 2 comes after it and isn't lost.
  EXPECT_EQ(web.Requests()[2].body, web.Requests()[0].body);
  EXPECT_EQ(Advertiser(), "2");
}

TEST_F(Brinel, AWorldWithoutThePartnerAsksAndReportsNothing) {
  session::Environment::Instance().Current().brinElApiURL = "";
  // Both readers are there beside the report, so a request from any of the three would be noticed.
  world.Add<BrinelGet>();
  world.Add<BrinelGetSession>();
  Post().PostDate(1);
  world.Seconds(6);
  EXPECT_THAT(web.Requests(), IsEmpty());
}

TEST_F(Brinel, TheBalanceIsReadNowAndThenAndTellsWhoIsVerified) {
  web.Answer("GET /balance", R"({"data": {"balance": "12.5", "kyc": 1}})");
  auto& balance = world.Add<BrinelGet>();
  balance.updateTimerPeriod = 2;
  balance.onBalanceUpdate.Add(&heard, &Heard::Hear<std::string>);
  world.Seconds(1);
  EXPECT_EQ(web.Requests().at(0).Query().Get("email"), "a+b@home.test");
  web.Answer("GET /balance", "{}");
  // With a period of 2 seconds, the second request falls between second 1 and second 3. Its answer
  // has no data, so nothing more is heard and `kyc` keeps its value.
  world.Seconds(2);
  EXPECT_EQ(web.Requests().size(), 2u);
  EXPECT_THAT(heard.values, ElementsAre("12.5"));
  EXPECT_EQ(session::ZevConfig::userProfile()->kyc, 1);
}

TEST_F(Brinel, TheSessionTellsItsProgressAndWhenTheMinimumIsCrossed) {
  auto& viewing = world.Add<BrinelGetSession>();
  viewing.onSessionProgressUpdate.Add(&heard, &Heard::Hear<float>);
  viewing.onSessionMinUpdate.Add(&heard, &Heard::Hear<float>);
  viewing.onSessionCoinsUpdate.Add(&heard, &Heard::Hear<int>);
  viewing.onMinThresholdReached.Add(&count, &world::media::Count::Add);
  world.Frames(3);
  const auto read = [&](const std::string& data) {
    web.Answer("GET /session", R"({"data": )" + data + '}');
    viewing.SendRequest();
    world.Frames(3);
    // Empties the list, so that each reading is compared only with its own events.
    return std::exchange(heard.values, {});
  };
  // A progress of 50 becomes 0.5, and the minimum is told as a share of the maximum: 10 of 40 is
  // 0.25.
  EXPECT_THAT(read(R"({"min_limit": "10", "max_limit": "40", "progress": 50, "coins": 10})"),
              ElementsAre("0.5", "0.25", "10"));
  // A maximum of 0 gives 0 and not the result of a division by it.
  EXPECT_THAT(read(R"({"min_limit": "0", "max_limit": "0"})"), ElementsAre("0", "0", "0"));
  // A limit that isn't a number makes the whole answer unusable, and no event comes.
  EXPECT_THAT(read(R"({"min_limit": "few", "max_limit": "40"})"), ElementsAre());
  EXPECT_EQ(count.times, 1);
  EXPECT_THAT(read("null"), ElementsAre("0", "0", "0"));
  EXPECT_EQ(count.times, 2);
}

TEST_F(Brinel, TheFetchedFilmsPlayInTurnOnOneScreen) {
  BuildRoom();
  auto& films = Find<VideoStreamControllerBrinel>("Films");
  EXPECT_TRUE(web.Requests().empty());
  // The second answer has no array, and the two films of the first must survive it.
  for (const char* list :
       {R"({"stringArray": ["https://films.test/a", "https://films.test/b"]})", "{}"}) {
    web.Answer("https://films.test/list", list);
    Find<BrinelConfigLoader>("Films").SendRequest("https://films.test/list");
    world.Frames(3);
  }
  ASSERT_EQ(films.urls.size(), 2u);

  web.paused = true;
  // Ends the present film and waits 1.2 seconds, just longer than the 1.1 before the next screen.
  // It returns the last letter of each player's address, so one letter also means one screen.
  const auto next = [&] {
    films.videoPlayer->OnLoopPoint.Raise();
    world.Seconds(1.2);
    std::string playing;
    for (auto* player : films.Owner().GetAllDownwards<VideoPlayer>())
      playing += player->Url().back();
    return playing;
  };
  films.StartFirstVideo();
  // The second start has to replace the first one's screen, or two letters would come back below.
  films.StartFirstVideo();
  EXPECT_EQ(next(), "b");
  EXPECT_EQ(next(), "a");
  films.IsLoop = false;
  // From "a" at index 0 this goes on to 1. Only the end after that reaches 2, the size of the
  // list, and switches "End" on.
  EXPECT_EQ(next(), "b");
  EXPECT_FALSE(IsSeen("End"));
  EXPECT_EQ(next(), "");
  EXPECT_TRUE(IsSeen("End"));
}

TEST_F(Brinel, ACoinRipensIsCollectedOnceAndTheNextComesElsewhere) {
  BuildRoom();
  auto& coins = Find<BrinelCoinsManager>("Coins");
  coins.videoStreamController->index = 9;
  coins.CreateCoin();
  const Ref first = coins.coin->Get<BrinelCoin>();
  // Both point numbers begin at 0 and C is never used, so only B at 2 is left for the first coin.
  EXPECT_EQ(first->GetTransform().Position().x, 2);
  // 590 frames of 0.1 make 59 seconds, just short of the minute. The next 20 lead to 61.
  world.Frames(590, 0.1);
  EXPECT_FALSE(first->Triger->IsActive());
  world.Frames(20, 0.1);
  EXPECT_TRUE(first->Triger->IsActive());
  EXPECT_EQ(first->GetTransform().LocalScale(), (Vector3{1, 1, 2}));
  EXPECT_GT(first->GetTransform().Angles().y, 300) << "it has begun to spin";

  first->GetCoin();
  world.Frames(5);
  // Comes while the coin is still shrinking, and must add neither a report nor a coin.
  first->GetCoin();
  world.Seconds(1.3);
  EXPECT_FALSE(first);
  ASSERT_EQ(web.Requests().size(), 1u);
  EXPECT_EQ(Advertiser(), "2");
  EXPECT_EQ(coins.GetTransform().Children().size(), 1u);
  EXPECT_EQ(coins.coin->GetTransform().Position().x, 1);

  coins.videoStreamController->SetEnabled(false);
  // This coin isn't ripe yet. GetCoin() doesn't ask for that; in the room it is `Triger` that
  // waits.
  coins.coin->Get<BrinelCoin>()->GetCoin();
  world.Seconds(1.3);
  EXPECT_FALSE(coins.coin);

  coins.points.pop_back();
  coins.CreateCoin();
  EXPECT_EQ(coins.coin->GetTransform().Position().x, 1) << "with two points there is no choice";
}

TEST_F(Brinel, TwoTextsFadeIntoEachOtherAndBack) {
  Build(
      Labels({"One", "Two"}) +
      R"({"name": "Sign", "components": [{"type": "BrinelTextChanging", "Text_1": "One", "Text_2": "Two"}]})");
  // The assignment yields the alpha itself, so `two` follows the label from 0 on.
  const float &one = Find<Label>("One").color.a, &two = Find<Label>("Two").color.a = 0;
  // 3.9 seconds are still within the delay of 4. The next steps reach 14, the end of the first
  // fade, and 24, the end of the way back.
  world.Frames(39, 0.1);
  EXPECT_EQ(one, 1);
  world.Frames(101, 0.1);
  EXPECT_NEAR(one, 0, 0.05);
  EXPECT_NEAR(two, 1, 0.05);
  world.Frames(100, 0.1);
  EXPECT_NEAR(one, 1, 0.05);
}

}  // namespace
}  // namespace zevrin::games::campaigns
