/*
 * Plays through what the backend offers for the festival and compares its answers: a quiz that
 * gives keys, a gift, daily coins, presentation pages, a passkey and texts by language. The
 * fixture registers one person before each test, and registering another swaps the token, so the
 * same helpers then ask as somebody else. State builds up within a test, so the order of its calls
 * is part of what it checks.
 */
#include <set>

#include "local/backend/tests/BackendTest.h"

namespace zevrin::local {
namespace {

using engine::Json;

/// What the festival asks for.
struct FestivalTest : BackendTest {
  FestivalTest() { Register("ada@home.test"); }

  // The path is taken from the root of the server, unlike in Ask, so that this reaches "/partner"
  // as well as "/api/v1".
  engine::WebRequest SendJson(const std::string& path, const std::string& body) {
    engine::WebRequest request("POST", address + path);
    request.SetBody(body, "application/json");
    return Send(request);
  }
  // Opening is more than a look: it also drops a row of answers that has begun, as the first test
  // shows. With no keys the message speaks, later the list of keys.
  std::string Keys() {
    const Json answer = Data("POST", "/vorq-quest/open");
    return answer["message"].Text() + answer["keys"].Text();
  }
  std::string Asked() { return Data("GET", "/vorq-quest")[0]["question_index"].Text(); }
  std::string Answer(const std::string& raven, const std::string& question, int number) {
    return Data("POST", "/vorq-quest/answer",
                {{"right_answer_index", std::to_string(number)},
                 {"question_index", question},
                 {"raven_id", raven}})["message"]
        .Text();
  }
};

TEST_F(FestivalTest, EachRavenGivesItsKeyForTwoRightAnswersInARow) {
  EXPECT_EQ(Keys(), "no keys collected");
  const Json first = Data("GET", "/vorq-quest")[0];
  EXPECT_EQ(first["answers"]["3"], Json("5"));
  EXPECT_EQ(Answer("1", "1", 3), "right answer");
  // The same question answered again must not finish the row, or one known answer would be enough
  // for a key.
  EXPECT_EQ(Answer("1", "1", 3), "right answer");
  EXPECT_EQ(Asked(), "2") << "sent twice, it counts once";
  EXPECT_EQ(Answer("1", "2", 1), "wrong answer");
  EXPECT_EQ(Asked(), "1");
  // This begins a row again, so that the next call of Keys has something to drop.
  Answer("1", "1", 3);
  EXPECT_EQ(Keys(), "no keys collected");
  EXPECT_EQ(Asked(), "1") << "whoever leaves begins again";

  const std::string feather = R"({"id": 5})";
  // The right answers in the order in which they are asked, two for each raven: the first raven
  // takes 3 and 2, the second 1 and 1. The pointer moves on over all ten digits, and '3' - '0'
  // gives the number 3.
  const char* right = "3211223233";
  for (const std::string raven : {"1", "2", "3", "4", "5"}) {
    // This is asked before each raven's turn, so the chest is seen to stay locked with none to
    // four keys.
    EXPECT_EQ(SendJson("/api/v1/nft/addPruvella", feather).Status(), 403) << "the chest is locked";
    for (int i = 0; i < 2; ++i) Answer(raven, Asked(), *right++ - '0');
  }
  EXPECT_EQ(Keys(), "1, 2, 3, 4, 5");
  EXPECT_EQ(Ask("GET", "/vorq-quest").Body(), R"({"data":[]})");
  EXPECT_EQ(SendJson("/api/v1/nft/addPruvella", feather).Status(), 200);
  EXPECT_EQ(Ask("POST", "/vorq-quest/answer", {{"raven_id", "6"}}).Status(), 422);

  Register("bob@home.test");
  EXPECT_EQ(Keys(), "no keys collected");
}

TEST_F(FestivalTest, EverybodyGetsAGiftOnce) {
  const auto count = [this] { return WriteJson(Data("GET", "/nft/pruvellaCounter")["4"]); };
  EXPECT_EQ(count(), R"({"sold":0,"own":0})");
  // Asking twice succeeds both times, but the counter below must rise by one alone.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(SendJson("/api/v1/nft/pruvella", R"({"id": 4})").Status(), 200);
  }
  EXPECT_EQ(count(), R"({"sold":1,"own":1})");
  EXPECT_EQ(Data("GET", "/nft/inventory")[0]["catalog_nft"]["name"], Json("Paper lantern"));
  EXPECT_EQ(SendJson("/api/v1/nft/pruvella", R"({"id": 2})").Status(), 404) << "that is for sale";
  EXPECT_EQ(SendJson("/api/v1/nft/pruvella", "4").Status(), 422);
  EXPECT_EQ(Ask("POST", "/nft/inventoryZvn", {{"id", "4"}}).Status(), 404);
  // What is sold counts for everybody, what is owned for the one who asks: Bob sees 1 and 0.
  Register("bob@home.test");
  EXPECT_EQ(count(), R"({"sold":1,"own":0})");
}

TEST_F(FestivalTest, ThePartnerRewardsHisGuestsForAWhile) {
  const auto ask = [this](const std::string& path) {
    return Send({"GET", address + "/partner" + path});
  };
  EXPECT_EQ(ask("/is-eligible?email=ada%40home.test").Status(), 200);
  EXPECT_EQ(ask("/is-eligible?email=bob%40home.test").Status(), 403);
  // Four films pay a coin each and fill the day, so the fifth is refused and the progress stands
  // at 100.
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ(SendJson("/partner/watch", "{}").Body(), R"({"data":{"coins":"1"}})");
  }
  const auto refusal = SendJson("/partner/watch", "{}");
  EXPECT_EQ(refusal.Status(), 400);
  EXPECT_EQ(engine::ParseJson(refusal.Body())["is_finished"], Json(true));
  EXPECT_EQ(engine::ParseJson(ask("/balance").Body())["data"]["balance"], Json("4"));
  EXPECT_EQ(engine::ParseJson(ask("/session").Body())["data"]["progress"], Json(100));

  // Setting the stored day back by one makes the last film one of yesterday. The progress falls to
  // 0 while the balance stays, so the next coin makes 4 + 1 = 5.
  backend->Change([](BackendData& data) { --data.people[0].filmCoins.day; });
  EXPECT_EQ(engine::ParseJson(ask("/session").Body())["data"]["progress"], Json(0));
  EXPECT_EQ(SendJson("/partner/watch", "{}").Status(), 200) << "a new day";
  EXPECT_EQ(engine::ParseJson(ask("/balance").Body())["data"]["balance"], Json("5"));
  backend->Change([](BackendData& data) { EXPECT_EQ(data.people[0].balance, 5025); });
}

TEST_F(FestivalTest, WhoeverHasMadeAMeetupPresents) {
  std::set<std::string> links;
  for (const char* person : {"bob@home.test", "eve@home.test"}) {
    Register(person);
    EXPECT_EQ(Data("GET", "/pdf").Items().size(), 0);
    const auto meetup = Data("POST", "/events/createTimedEvent", {{"prefix", "Hall"}});
    // Both steps come before the list is asked again: the meetup is made, then entered under the
    // name that the first answer gave.
    Data("POST", "/events/mine", {{"name", meetup["name"].Text()}});
    EXPECT_EQ(Data("GET", "/pdf")[0]["id"], Json(1));
    links.insert(Data("GET", "/pdf/page/1/2")["path"].Text());
  }
  EXPECT_THAT(links, testing::Each(testing::StartsWith(address + "/spaces/Festival/pages/2.png")));
  EXPECT_EQ(links.size(), 2u) << "each knows his own";
  // Two page numbers that document 1 does not have, another document, and an id that is not a
  // number.
  for (const auto* page : {"1/0", "1/5", "2/1", "x/1"}) {
    EXPECT_EQ(Ask("GET", std::string("/pdf/page/") + page).Status(), 404) << page;
  }
}

TEST_F(FestivalTest, ItsDoorAndItsSignsAnswer) {
  const auto opens = [this](const std::string& password) {
    const auto answer = SendJson("/api/v1/passkey/verify",
                                 R"({"key": "backstage", "password": ")" + password + "\"}");
    return engine::ParseJson(answer.Body())["data"];
  };
  EXPECT_EQ(opens("Nightingale"), Json(true));
  EXPECT_EQ(opens("raven"), Json(false));
  // Send puts the language into a header each time, so this holds from the next request on.
  language = "de";
  EXPECT_EQ(Data("GET", "/configurations?key=festival")["arc0"], Json("Bühne"));
  EXPECT_EQ(Ask("GET", "/configurations?key=moon").Status(), 404);
}

}  // namespace
}  // namespace zevrin::local
