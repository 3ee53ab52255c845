#include "app/tests/ProgramTest.h"
#include "engine/platform/HostSocket.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::app {
namespace {

using engine::Scenes;
using session::ZevConfig;
using session::ZevLogin;
using testing::IsEmpty;

constexpr auto kNoServer = "The server can't be reached. Please try again later";

using SignInTest = ProgramTest;

TEST_F(SignInTest, APersonIsRememberedUntilHeSignsOut) {
  InAnEarlierRun([this] {
    EXPECT_TRUE(IsSeen("SignIn"));
    Register();
    EXPECT_FALSE(IsSeen("SignIn"));
    EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
    EXPECT_FALSE(engine::Preferences::Has("ZevAuthorizationToken"));
    EXPECT_TRUE(engine::Credentials::Has("ZevAuthorizationToken"));
  });
  InAnEarlierRun([this] {
    EXPECT_EQ(NextToast(), "You are signed in");
    EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
    Click("SignOut");
    EXPECT_FALSE(ZevConfig::IsTokenSet());
    EXPECT_FALSE(ZevConfig::IsLoggedIn());
    EXPECT_TRUE(IsSeen("SignIn"));
  });
  Start();
  world.Seconds(1);
  EXPECT_FALSE(ZevConfig::IsTokenSet());
  EXPECT_THAT(Toasts(), IsEmpty());
}

TEST_F(SignInTest, SigningOutForgetsInMemoryToo) {
  Start();
  Register();
  Click("SignOut");
  const auto& login = *ZevLogin::instance;
  EXPECT_EQ(login.Login() + login.Password() + login.Token() + login.Driver(), "");
  EXPECT_EQ(login.loginRequest->Password + login.registerRequest->Password, "");
  EXPECT_EQ(TextIn("Email") + TextIn("Password"), "");
  EXPECT_EQ(login.tokenSaver->RestoredValue(), "");

  SignIn(kPassword);
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, EveryFailureIsToldOnceAndTheNextAttemptSucceeds) {
  Start();
  Register();
  Click("SignOut");

  SignIn("wrong");
  EXPECT_EQ(NextToast(), "The e-mail address or the password is wrong");

  SetBackend("http://127.0.0.1:1");
  SignIn(kPassword);
  EXPECT_EQ(NextToast(), kNoServer);

  engine::HttpServer broken;
  SetBackend(broken.Address());
  for (const char* answer : {"<html>Down</html>", "{}"}) {
    broken.Answer("/**", answer);
    SignIn(kPassword);
    EXPECT_EQ(NextToast(), kNoServer);
  }

  SetBackend(local->GetBackend().Address());
  SignIn(kPassword);
  Click("Enter");
  Click("Enter");
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, ATokenThatRanOutLeadsBackToTheForm) {
  InAnEarlierRun([this] { Register(); });
  Start([this] {
    local->GetBackend().Change([](local::BackendData& data) { data.tokens.clear(); });
  });
  EXPECT_EQ(NextToast(), "Please sign in again");
  SignIn(kPassword);
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, WithoutANetworkTheTokenIsKeptForLater) {
  InAnEarlierRun([this] { Register(); });
  Start([] { SetBackend("http://127.0.0.1:1"); });
  EXPECT_EQ(NextToast(), kNoServer);
  EXPECT_TRUE(engine::Credentials::Has("ZevAuthorizationToken"));
}

TEST_F(SignInTest, ASecondFactorIsAskedFor) {
  Start();
  Register();
  local->GetBackend().Change(
      [](local::BackendData& data) { data.people[0].secondFactor = "123456"; });
  Click("SignOut");
  SignIn(kPassword);
  ASSERT_TRUE(Until([] { return IsSeen("SecondFactor"); }));
  EXPECT_FALSE(ZevConfig::IsTokenSet());

  Type("Code", "000000");
  Click("Confirm");
  EXPECT_EQ(NextToast(), "The code is wrong");
  Type("Code", "123456");
  Click("Confirm");
  EXPECT_EQ(NextToast(), "You are signed in");
  EXPECT_FALSE(IsSeen("SecondFactor"));
}

TEST_F(SignInTest, AHostCanSteerTheProgram) {
  Start();
  Register();
  const auto token = ZevConfig::ZevAuthorizationToken;
  Scenes::Deliver({"SignOut", "LogOut"});
  Scenes::Deliver({"ZevConfigBridge", "SetParcelId", "12"});
  Scenes::Deliver({"ZevConfigBridge", "SetToken", token});
  EXPECT_TRUE(Until([] { return ZevConfig::IsLoggedIn(); }));
  EXPECT_EQ(ZevConfig::parcelId, 12);
}

}  // namespace
}  // namespace zevrin::app
