/*
 * Checks what the session's requests send, and what listeners and the person hear of the answers.
 * Make puts a request on an object and has Answers write down its events; a test sends, lets
 * frames pass for FakeWeb to answer, and compares what Take hands over. Toasts gather separately
 * in Heard. Requests that change something and those that only ask are treated differently: a
 * change outlives its screen, while a question is dropped with it.
 */
#include "engine/platform/Preferences.h"
#include "engine/scene/PersonsAct.h"
#include "session/ProfileRequests.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

using engine::HttpRequest;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Listens to all that a request raises.
class Answers : public engine::Component {
 public:
  std::vector<std::string> heard;

  template <class Request>
  void Follow(Request& request) {
    request.onSend.Add(this, &Answers::Sent);
    request.onSuccessRawData.Add(this, &Answers::Raw);
    request.onSuccess.Add(this, &Answers::Succeeded);
    request.onError.Add(this, &Answers::Failed);
  }

 private:
  void Sent() { heard.push_back("sent"); }
  void Raw(std::string body) { heard.push_back("raw " + body); }
  void Succeeded() { heard.push_back("success"); }
  void Failed(engine::WebResult result, std::string error) {
    heard.push_back(engine::ToText(result) + ": " + error);
  }
};

struct RequestTest : SessionTest {
  template <class Request>
  Request& Make() {
    // The object's name turns up in the warnings that a test below compares word for word.
    auto& request = world.Add<Request>("Asker");
    answers.Follow(request);
    return request;
  }
  // Empties the list as it hands it over, so each check sees just what came since the last one.
  std::vector<std::string> Take() { return std::exchange(answers.heard, {}); }

  Answers& answers = world.Add<Answers>("Listener");
};

// Joins all headers into one text, so that a header too many fails the comparison as well as a
// missing one.
std::string HeadersOf(const HttpRequest& request) {
  std::string headers;
  for (const auto& [name, value] : request.headers) headers += name + ": " + value + "|";
  return headers;
}

TEST_F(RequestTest, AnAnswerComesAsTextAndThenAsARecord) {
  // The field that the record doesn't know must not make the answer unreadable.
  web.Answer("GET /api/v1/profile/language", R"({"data": "de", "unknown": 5})");
  auto& request = Make<LanguageGetApiRequest>();
  request.Send();
  EXPECT_TRUE(request.IsBusy());
  world.Frames(2);
  EXPECT_FALSE(request.IsBusy());
  EXPECT_THAT(Take(), ElementsAre("sent", R"(raw {"data": "de", "unknown": 5})", "success"));
}

TEST_F(RequestTest, TheBackendIsToldWhoAsksAndInWhichLanguage) {
  ZevConfig::ZevAuthorizationToken = "token-of-ada";
  // The expected headers show that 3 is sent as "ru". For 9, further down, the language header is
  // left out altogether.
  engine::Preferences::Set("LocalKey", 3);
  Make<LanguageGetApiRequest>().Send();
  auto& patch = Make<PatchProfileApiRequest>();
  // The ampersand would cut the name short if the form were not encoded.
  patch.ProfileName = "Ada & Co";
  patch.Send();

  ASSERT_EQ(web.Requests().size(), 2u);
  EXPECT_EQ(web.Requests()[0].address, ApiUrl("/api/v1/profile/language"));
  EXPECT_EQ(HeadersOf(web.Requests()[0]), "Authorization: Bearer token-of-ada|X-App-Lang: ru|");
  EXPECT_EQ(web.Requests()[1].method, "PATCH");
  EXPECT_EQ(web.Requests()[1].Form().Get("name"), "Ada & Co");
  EXPECT_EQ(web.Requests()[1].headers.Get("X-App-Lang"), "");

  ZevConfig::ZevAuthorizationToken = "";
  engine::Preferences::Set("LocalKey", 9);  // no language
  Make<LanguageGetApiRequest>().Send();
  EXPECT_EQ(HeadersOf(web.Requests()[2]), "Authorization: Bearer |");
}

TEST_F(RequestTest, ASpaceChangesNothingForThePersonButWhatItMay) {
  using engine::Actor;
  using Act = engine::PersonsAct::Kind;
  // NotSend stops a stranger even at a click, but not the program itself. SendAtClick needs a
  // click: no act, or a key while the actor is Lent, is not enough. Send needs none.
  const struct {
    SpacesMay spaces;
    Actor actor;
    Act act;
    bool isSent;
  } cases[] = {{SpacesMay::NotSend, Actor::Program, Act::None, true},
               {SpacesMay::NotSend, Actor::Stranger, Act::Click, false},
               {SpacesMay::SendAtClick, Actor::Stranger, Act::None, false},
               {SpacesMay::SendAtClick, Actor::Lent, Act::Key, false},
               {SpacesMay::SendAtClick, Actor::Stranger, Act::Click, true},
               {SpacesMay::Send, Actor::Stranger, Act::None, true}};
  for (const auto& [spaces, actor, act, isSent] : cases) {
    const engine::Acting as(actor);
    const engine::PersonsAct handled(act);
    const auto ask = [&] { BearerPost(ApiUrl("/api/v1/deed"), {}, spaces); };
    if (isSent) {
      EXPECT_NO_THROW(ask()) << static_cast<int>(spaces);
    } else {
      EXPECT_THROW(ask(), std::invalid_argument) << static_cast<int>(spaces);
    }
  }
  // The same rule reaches a request component through its Send, and it throws before anything goes
  // out.
  const engine::Acting space(Actor::Stranger);
  EXPECT_THROW(Make<PatchProfileApiRequest>().Send(), std::invalid_argument);
  EXPECT_EQ(Asked("/profile"), 0);
}

TEST_F(RequestTest, EveryFailureIsToldOnceAndLeavesTheRequestFree) {
  // The last answer is readable and complete, but its status is a redirect, so it isn't taken as
  // the backend's.
  const std::pair<engine::HttpResponse, const char*> cases[] = {
      {401, "ProtocolError: HTTP/1.1 401 Unauthorized"},
      {engine::HttpResponse::HangUp(), "ConnectionError: "},
      {"<html>Sorry</html>", "DataProcessingError: The answer can't be read"},
      {"[1, 2]", "DataProcessingError: The answer can't be read"},
      {R"({"data": null})", "DataProcessingError: The answer is not complete"},
      {{302, R"({"data": {"user_id": 7}})"}, "DataProcessingError: Somebody else has answered"},
  };
  // One request serves all cases: if a failure left it busy, the next Send would be refused and
  // its check would fail.
  auto& request = Make<GetProfileApiRequest>();
  for (const auto& [response, error] : cases) {
    web.Answer("/api/v1/profile", response);
    request.Send();
    world.Frames(2);
    // The list is complete: where an answer can't be used, not even its raw text is passed on.
    EXPECT_THAT(Take(), ElementsAre("sent", HasSubstr(error)));
    EXPECT_FALSE(request.IsBusy());
  }
}

TEST_F(RequestTest, ASecondRequestIsRefusedOrReplacesTheFirst) {
  web.Answer("/api/v1/profile/language", R"({"data": "de"})");
  auto& request = Make<LanguageGetApiRequest>();
  request.Send();
  // The second call raises "sent" too, though it ends in a warning and nothing goes out.
  request.Send();
  world.Frames(2);
  EXPECT_EQ(web.Requests().size(), 1u);
  EXPECT_THAT(Take(), ElementsAre("sent", "sent", HasSubstr("raw"), "success"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning),
              ElementsAre(HasSubstr("Already running! Can't start new request:")));

  // Now both calls go out, which makes 1 + 2 = 3 requests, but just one answer is heard.
  request.SetCanBeReplacedByNew(true);
  request.Send();
  request.Send();
  world.Frames(2);
  EXPECT_EQ(web.Requests().size(), 3u);
  EXPECT_THAT(Take(), ElementsAre("sent", "sent", HasSubstr("raw"), "success"));
}

TEST_F(RequestTest, OneThatIsSwitchedOffSaysNothingMore) {
  web.Answer("/api/v1/profile/language", R"({"data": "de"})");
  auto& request = Make<LanguageGetApiRequest>();
  request.Send();
  // The answer is still on its way, and must not be heard any more.
  request.SetEnabled(false);
  world.Frames(2);
  request.Send();
  EXPECT_THAT(Take(), ElementsAre("sent"));
  // The component is still disabled as well, but the warning names the object: that is checked
  // first.
  request.Owner().SetActive(false);
  request.Send();
  EXPECT_THAT(
      world.lines.Texts(engine::LogLevel::Warning),
      ElementsAre("Asker (LanguageGetApiRequest) Request can't be sent: "
                  "LanguageGetApiRequest is not enabled",
                  "Asker (LanguageGetApiRequest) Request can't be sent: Asker is not active"));

  // The request cut off above must not have left it busy, so a new one runs to its end.
  request.Owner().SetActive(true);
  request.SetEnabled(true);
  request.Send();
  world.Frames(2);
  EXPECT_THAT(Take(), ElementsAre("sent", HasSubstr("raw"), "success"));
}

TEST_F(RequestTest, AChangeIsHeardThoughItsScreenHasGoneUnlessThePersonHas) {
  auto& session = world.Add<ZevConfig>();
  ZevConfig::ZevAuthorizationToken = "token-of-ada";
  web.Answer("POST /api/v1/profile/language", R"({"data": "de"})");
  auto& request = Make<LanguagePostApiRequest>();
  request.Send();
  // For a question this would be the end, but a change has been made at the backend, and its
  // listeners still hear of it.
  request.Owner().SetActive(false);
  world.Frames(2);
  EXPECT_THAT(Take(), ElementsAre("sent", HasSubstr("raw"), "success"));

  request.Owner().SetActive(true);
  request.Send();
  // With the token the person is gone, and the answer to his change is dropped.
  session.ResetToken();
  world.Frames(2);
  EXPECT_THAT(Take(), ElementsAre("sent"));
}

TEST_F(RequestTest, AChangeThatFailsIsToldOnce) {
  auto& heard = world.Add<Heard>();
  TellToasts(heard);
  // An answer that can be read and says no gives "error", be it by its status or by its content. A
  // 503, a lost connection or an unreadable page gives "noanswer".
  const std::pair<engine::HttpResponse, const char*> cases[] = {
      {422, "toast error"},
      {R"({"data": {"result": "error"}})", "toast error"},
      {R"({"data": {"success": false}})", "toast error"},
      {503, "toast noanswer"},
      {engine::HttpResponse::HangUp(), "toast noanswer"},
      {"<html>", "toast noanswer"},
  };
  auto& change = Make<LanguagePostApiRequest>();
  auto& question = Make<PrivilegesCheckApiRequest>();
  // Without an address this request isn't sent at all, and the comparison with the change would be
  // worth nothing.
  question.Email = "ada@home.test";
  for (const auto& [answer, toast] : cases) {
    web.Answer("/api/v1/**", answer);
    change.Send();
    question.Send();
    world.Frames(2);
    // Both requests fail in each round, but just the change raises a toast. The exchange clears
    // the list for the next round.
    EXPECT_THAT(std::exchange(heard.lines, {}), ElementsAre(toast));
    EXPECT_EQ(std::ranges::count(Take(), "success"), 0);
  }
  web.Answer("/api/v1/profile/language", R"({"data": "de"})");
  change.Send();
  world.Frames(2);
  EXPECT_THAT(heard.lines, IsEmpty());
}

TEST_F(RequestTest, WhatAScreenWaitsForIsAskedForAgain) {
  auto& heard = world.Add<Heard>();
  TellToasts(heard);
  web.Answer("GET /api/v1/profile/language", 503);
  std::vector<LanguageGetApiRequest*> requests{&Make<LanguageGetApiRequest>(),
                                               &Make<LanguageGetApiRequest>()};
  for (auto* request : requests) {
    request->Send();
  }
  world.Seconds(11);
  // Two requests with three tries each make 6.
  EXPECT_EQ(Asked("/language"), 6);
  EXPECT_THAT(heard.lines, ElementsAre("toast notread")) << "once for all";
  // Just the request on the open screen tries again, hence 7 and not 8.
  requests[0]->Owner().SetActive(false);
  world.Seconds(5);
  EXPECT_EQ(Asked("/language"), 7) << "of the closed screen nobody sees anything";
  // Drops the events of the failed tries, so that the count below covers the new answer alone.
  Take();
  web.Answer("GET /api/v1/profile/language", R"({"data": "de"})");
  world.Seconds(20);
  EXPECT_EQ(std::ranges::count(Take(), "success"), 1);
}

TEST_F(RequestTest, OfSeveralNamesTheLastIsSavedAndTheSessionHearsOfIt) {
  auto& session = world.Add<ZevConfig>().Owner().Add<ZevLogin>();
  session.getProfileRequest = &session.Owner().Add<GetProfileApiRequest>();
  // ZevLogin reads the profile again after each saved name, so a new reading may have to take the
  // place of one that still runs.
  session.getProfileRequest->isCanBeReplacedByNew = true;
  web.Answer("/api/v1/profile", R"({"data": {"user_id": 1}})");
  web.paused = true;
  auto& request = Make<PatchProfileApiRequest>();
  // "Zoe" goes out at once and the others have to wait for its answer. "Anna" takes the place of
  // "An", which is never sent.
  for (const char* name : {"Zoe", "An", "Anna"}) {
    request.ProfileName = name;
    request.Send();
  }
  // The name that waits must be saved even though its screen is gone.
  engine::DestroyNow(&request.Owner());
  web.paused = false;
  world.Frames(6);
  std::vector<std::string> saved;
  for (const auto& each : web.Requests()) {
    // A change is listed by its name and a reading by its method, so the list shows that each name
    // is followed by a reading before the next one goes out.
    saved.push_back(each.method == "PATCH" ? each.Form().Get("name") : each.method);
  }
  EXPECT_THAT(saved, ElementsAre("Zoe", "GET", "Anna", "GET"));
}

TEST_F(RequestTest, WhoHearsThatANameIsSavedMaySendAnotherOrEndTheScreen) {
  struct Meddler : engine::Component {
    std::function<void()> act;
    void Hear() {
      // Takes the action out before running it: the name sent from here succeeds too, and would
      // otherwise send another without end.
      std::exchange(act, [] {})();
    }
  };
  using Request = PatchProfileApiRequest;
  const auto send = [](Request& request, const std::string& name) {
    request.ProfileName = name;
    request.Send();
  };
  const auto sendAnna = [&](Request& request) { send(request, "Anna"); };
  const auto end = [](Request& request) { engine::DestroyNow(&request.Owner()); };
  struct Case {
    std::vector<std::string> names;
    std::function<void(Request&)> meanwhile;
    std::vector<std::string> saved;
  };
  web.Answer("/api/v1/profile", R"({"data": {"user_id": 1}})");
  // The listener acts as soon as "Zoe" is saved. In the second case "An" is still waiting then,
  // and "Anna" replaces it. In the third the screen ends, and "An" is sent all the same.
  for (const auto& [names, meanwhile, expected] : {
           Case{{"Zoe"}, sendAnna, {"Zoe", "Anna"}},
           Case{{"Zoe", "An"}, sendAnna, {"Zoe", "Anna"}},
           Case{{"Zoe", "An"}, end, {"Zoe", "An"}},
       }) {
    // The fake web keeps the requests of earlier cases, so each case counts from here.
    const std::size_t before = web.Requests().size();
    auto& request = Make<Request>();
    auto& meddler = world.Add<Meddler>();
    meddler.act = [&] { meanwhile(request); };
    request.onSuccess.Add(&meddler, &Meddler::Hear);
    for (const auto& name : names) send(request, name);
    world.Frames(6);
    std::vector<std::string> saved;
    for (std::size_t i = before; i < web.Requests().size(); ++i) {
      saved.push_back(web.Requests()[i].Form().Get("name"));
    }
    EXPECT_EQ(saved, expected);
  }
}

TEST_F(RequestTest, APrivilegeIsNotCheckedForNobody) {
  Make<PrivilegesCheckApiRequest>().Send();
  // No address was set, so Send stops before it even raises "sent".
  EXPECT_THAT(Take(), IsEmpty());
  EXPECT_THAT(web.Requests(), IsEmpty());
}

}  // namespace
}  // namespace zevrin::session
