/*
 * Checks the form bodies that the sign-in and registration requests put together, and how the
 * older request and the fake one report their outcome. A request is added to the test world,
 * filled and sent; the fixture's web notes what was sent and gives the answers prepared for it.
 * Where the outcome matters, a listener gathers the lines it hears, and the test lets frames or
 * seconds pass before it looks at them.
 */
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiFakeRequest.h"
#include "session/SignInRequests.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// "driver=apple&id=7": what a request sends.
template <class Request>
std::string FormOf(SessionTest& test, const std::function<void(Request&)>& fill) {
  // No frame runs between Send and the look at the web, so the request must have reached the web
  // by the time Send returns. The last noted request is taken, which lets a test call this several
  // times.
  auto& request = test.world.Add<Request>();
  fill(request);
  request.Send();
  return test.web.Requests().back().body;
}

TEST_F(SessionTest, AServiceSignInSendsWhatItsTypeNeeds) {
  using Type = ZevLoginServiceType;
  const std::pair<Type, const char*> cases[] = {
      {Type::token, "driver=d&token=t"},
      {Type::access_token, "driver=d&access_token=a"},
      {Type::code, "driver=d&code=c"},
      {Type::codeNtoken, "driver=d&token=t&code=c"},
      {Type::address, "driver=d&signature=s&address=w"},
      {Type::apple, "driver=d&code=c&id=7"},
  };
  for (const auto& [type, form] : cases) {
    // All fields are filled whatever the type, so the expected form also proves what is left out:
    // apple sends Driver, Code and Id, though a token, a signature and an address are set too.
    const auto fill = [type = type](LoginServiceApiRequest& request) {
      request.type = type;
      request.Driver = "d";
      request.Token = "t";
      request.AccessToken = "a";
      request.Code = "c";
      request.Signature = "s";
      request.Address = "w";
      request.Id = "7";
    };
    EXPECT_EQ(FormOf<LoginServiceApiRequest>(*this, fill), form);
  }
}

TEST_F(SessionTest, EmptyFieldsOfARegistrationAreLeftOut) {
  EXPECT_EQ(FormOf<RegisterApiRequest>(*this,
                                       [](auto& request) {
                                         request.Email = "e";
                                         request.Password = "p";
                                         request.Partner = "x";
                                       }),
            "email=e&password=p&partner=x");
  // Unlike in a registration, the empty password stays in the form. The request still goes out,
  // and the complaint is a single line in the error log.
  EXPECT_EQ(FormOf<LoginApiRequest>(*this, [](auto& request) { request.Email = "e"; }),
            "email=e&password=&driver=password");
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error),
              ElementsAre("zevrin::session::LoginApiRequest require to set Email and Password "
                          "first!"));
}

TEST_F(SessionTest, TheOlderRequestTellsKindsOfFailureApart) {
  web.Answer("GET /x", "fine");
  web.Answer("POST /x", 404);
  auto& heard = world.Add<Heard>();
  auto& request = world.Add<AbstractZevAPIRequest>();
  request.onSuccess.Add(&heard, &Heard::Hear);
  request.onProtocolError.Add(&heard, &Heard::Hear);
  request.SendGetRequest("x");
  // Sent from the same object before the first answer has come; both outcomes are still heard, in
  // the order of sending.
  request.SendPostRequest("x", {{"a", "b"}});
  world.Frames(2);
  EXPECT_THAT(heard.lines, ElementsAre("fine", "HTTP/1.1 404 Not Found"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning),
              ElementsAre(ApiUrl("/x") + ": ProtocolError: HTTP/1.1 404 Not Found"))
      << "an answer is no error of the program";
}

TEST_F(SessionTest, AFakeRequestAnswersAfterAWhile) {
  auto& heard = world.Add<Heard>();
  auto& request = world.Add<BaseZevApiFakeRequest>();
  request.onSuccessRawData.Add(&heard, &Heard::Hear);
  request.Send();
  // Busy at 2.9 seconds and answered at 3.1, so the wait ends between the two.
  world.Seconds(2.9);
  EXPECT_TRUE(request.IsBusy());
  world.Seconds(0.2);
  EXPECT_THAT(heard.lines, ElementsAre(R"({"result":true})"));
  EXPECT_FALSE(request.IsBusy());
}

}  // namespace
}  // namespace zevrin::session
