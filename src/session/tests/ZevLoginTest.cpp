#include "session/ZevLogin.h"

#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Preferences.h"
#include "session/ZevAutoLogin.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class LoginHeard : public Heard {
 public:
  void Failed() { Hear("failed"); }
  void Started() { Hear("started"); }
};

struct ZevLoginTest : SessionTest {
  ZevLoginTest() {
    auto& object = engine::SceneObject::Make("Login");
    object.SetActive(false);
    login = &object.Add<ZevLogin>();
    login->loginRequest = &object.Add<LoginApiRequest>();
    login->registerRequest = &object.Add<RegisterApiRequest>();
    login->driverSaver = &Saver("Driver");
    login->referralSaver = &Saver("Referral");
    login->tokenSaver = &Saver("Token");
    login->driverSaver->onLoad.Add(login.Get(), &ZevLogin::SetDriver);
    login->tokenSaver->onLoad.Add(login.Get(), &ZevLogin::SetToken);
    login->OnTokenReceived.Add(&heard, &LoginHeard::Hear);
    login->OnLoginFailed.Add(&heard, &LoginHeard::Failed);
    object.SetActive(true);
  }
  ui::PlayerPrefsStringSaver& Saver(const std::string& name) {
    auto& saver = world.Add<ui::PlayerPrefsStringSaver>(name);
    saver.preferenceName = name;
    return saver;
  }

  LoginHeard& heard = world.Add<LoginHeard>();
  engine::SharedFlag& flag = engine::Assets::Make<engine::SharedFlag>("SignedIn");
  engine::Ref<ZevLogin> login;
};

TEST_F(ZevLoginTest, ACodeIsUsedOnceHoweverOftenTheButtonIsPressed) {
  web.Answer("POST /api/v1/vr/get-token/", R"({"data": {"token": "right"}})");
  login->SetLoginCode("4711");
  login->AttemptLogin();
  login->AttemptLogin();
  world.Frames(2);
  ASSERT_EQ(web.Requests().size(), 1u);
  EXPECT_EQ(web.Requests()[0].body, "verification_code=4711");
  EXPECT_THAT(heard.lines, ElementsAre("right"));

  for (const engine::HttpResponse answer : {"{}", "no JSON"}) {
    web.Answer("POST /api/v1/vr/get-token/", answer);
    login->SetLoginCode("4711");
    login->AttemptLogin();
    world.Frames(2);
  }
  EXPECT_THAT(heard.lines, ElementsAre("right", "failed", "failed"));
}

TEST_F(ZevLoginTest, ARegistrationSaysWhoBroughtThePerson) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"", "", ""}, {"code", "", "code"}, {"partner/code", "partner", "code"}, {"a/b/c", "a", "b"}};
  for (const auto& [kept, partner, code] : cases) {
    login->SaveReferralId(kept);
    login->registerRequest->Forget();
    login->registerRequest->Send();
    EXPECT_EQ(login->registerRequest->Partner, partner);
    EXPECT_EQ(login->registerRequest->Ref, code);
  }
}

TEST_F(ZevLoginTest, OnlyAPasswordSignInSavesItsToken) {
  login->SetToken("t");
  login->SaveLoginCredentials();
  EXPECT_FALSE(engine::Preferences::Has("Driver"));
  login->SetDriver("google");
  login->SaveLoginCredentials();
  EXPECT_EQ(engine::Preferences::Text("Driver"), "google");
  EXPECT_FALSE(engine::Preferences::Has("Token"));
  login->SetDriver("password");
  login->SaveLoginCredentials();
  EXPECT_EQ(engine::Preferences::Text("Token"), "t");
}

TEST_F(ZevLoginTest, ASecondControllerGoesAgainUnlessItMustStay) {
  const engine::Ref second = &world.Add<ZevLogin>();
  world.Frames();
  EXPECT_FALSE(second);
  EXPECT_EQ(ZevLogin::instance, login);
}

TEST_F(ZevLoginTest, TheLastPersonIsSignedInOnceARun) {
  const auto start = [&] {
    auto& automatic = world.Add<ZevAutoLogin>();
    automatic.autoLoggedInThisSession = &flag;
    automatic.OnAutoLoginStarted.Add(&heard, &LoginHeard::Started);
    world.Frames();
    return std::exchange(heard.lines, {});
  };
  EXPECT_THAT(start(), IsEmpty());
  login->driverSaver->SaveString("wallet-connect");
  login->tokenSaver->SaveString("old");
  EXPECT_THAT(start(), ElementsAre("started"));
  EXPECT_TRUE(login->IsAuto);
  login->driverSaver->SaveString("facebook");
  EXPECT_THAT(start(), ElementsAre("old", "started"));
  ZevConfig::SetProfile({.user_id = 7});
  EXPECT_THAT(start(), IsEmpty());
  EXPECT_TRUE(flag.Get());
}

TEST_F(ZevLoginTest, ATokenFileIsReadOrItIsToldWhyNot) {
  const auto& automatic = world.Add<ZevAutoLogin>();
  const std::string folder = engine::Folders::Persistent();
  engine::WriteFile(folder + "/userToken.txt", "abc");
  EXPECT_EQ(automatic.ReadFileContents(folder + "/userToken.txt"), "abc");
  EXPECT_EQ(automatic.ReadFileContents(folder + "/absent"), "");
  EXPECT_EQ(automatic.ReadFileContents(folder), "");
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error),
              ElementsAre("[ZevAutoLogin] User token file does not exist.",
                          testing::StartsWith("[ZevAutoLogin] Error reading user token file: ")));
  EXPECT_THAT(automatic.GetFilePath(), testing::EndsWith(R"(\LocalState\userToken.txt)"));
}

}  // namespace
}  // namespace zevrin::session
