/*
 * Checks the sign-in controller from the wish to sign in up to the token that is announced or
 * refused. Password, code, registration, service and second factor each send a request; the
 * fixture's web answers it, and the listener gathers the token, the failure or the toast that
 * follows. Further tests cover what is kept for the next start and the automatic sign-in that uses
 * it. Many tests pause the web or hold back frames, because the order of wishes and answers is
 * what they are about.
 */
#include "session/ZevLogin.h"

#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/Foreign.h"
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
  void SignedOut() { Hear("signed out"); }
};

// Builds a login on an inactive object and activates it at the end, so that it starts with its
// requests, savers and listeners in place. The members below the functions are initialised before
// the constructor's body runs, which is why it can already use the listener.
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
    // What a saver loads goes straight into the login, so restoring the driver and the token needs
    // no further step.
    login->driverSaver->onLoad.Add(login.Get(), &ZevLogin::SetDriver);
    login->tokenSaver->onLoad.Add(login.Get(), &ZevLogin::SetToken);
    login->OnTokenReceived.Add(&heard, &LoginHeard::Hear);
    login->OnLoginFailed.Add(&heard, &LoginHeard::Failed);
    object.SetActive(true);
  }
  // The name serves both the object and the preference. Two savers made with the same name
  // therefore point at the same preference.
  ui::PlayerPrefsStringSaver& Saver(const std::string& name) {
    auto& saver = world.Add<ui::PlayerPrefsStringSaver>(name);
    saver.preferenceName = name;
    return saver;
  }

  LoginHeard& heard = world.Add<LoginHeard>();
  engine::SharedFlag& flag = engine::Assets::Make<engine::SharedFlag>("SignedIn");
  engine::Ref<ZevLogin> login;
};

TEST_F(ZevLoginTest, OnlyTheBackendTellsHimToSignInAgain) {
  TellToasts(heard);
  auto& notify = *ZevLoginNotify::Instance;
  notify.zevLogin = login;
  notify.expiredKey = "signinexpired";
  auto& request = login->Owner().Add<GetProfileApiRequest>();
  login->getProfileRequest = &request;
  request.onError.Add(&notify, &ZevLoginNotify::OnProfileErrorListener);
  ZevConfig::ZevAuthorizationToken = "old";
  const std::string noServer = std::string("toast ") + ui::AppConstants::ServerError;
  // The status alone does not decide. A 401 with an empty body means an expired sign-in, while a
  // 401 with an HTML page counts as a server error, as that page did not come from the backend. A
  // 403 whose JSON carries a message is shown as a refusal.
  for (const auto& [answer, toast] : std::vector<std::pair<engine::HttpResponse, std::string>>{
           {401, "toast signinexpired"},
           {{403, R"({"message": "Write to help@home.test"})"}, "toast refusedbecause"},
           {{404, "<html>No such page</html>"}, noServer},
           {{401, "<html>Sign in to this network</html>"}, noServer},
           {502, noServer}}) {
    web.Answer("GET /api/v1/profile", answer);
    login->GetProfile();
    world.Frames(3);
    EXPECT_THAT(std::exchange(heard.lines, {}), ElementsAre(toast)) << answer.body;
  }
}

TEST_F(ZevLoginTest, ADownloadedSpaceKnowsNothingOfWhatIsKeptForTheNextStart) {
  for (const auto& own : {login->driverSaver, login->referralSaver, login->tokenSaver}) {
    own->SaveString("ours");
    // From here to the end of the round a stranger acts. The saver he makes under the same name
    // finds nothing, and neither his saving nor his clearing touches the value of the first saver,
    // which still restores "ours".
    const engine::Acting reading(engine::Actor::Stranger);
    auto& theirs = Saver(own->preferenceName);
    EXPECT_EQ(theirs.RestoreSavedString(), "");
    theirs.SaveString("theirs");
    theirs.ClearPref();
    EXPECT_EQ(own->RestoreSavedString(), "ours") << own->preferenceName;
  }
}

TEST_F(ZevLoginTest, ACodeIsUsedOnceHoweverOftenTheButtonIsPressed) {
  web.Answer("POST /api/v1/vr/get-token/", R"({"data": {"token": "right"}})");
  login->SetLoginCode("4711");
  login->AttemptLogin();
  // The second press comes while the first request is under way and sends nothing, so the web has
  // one request.
  login->AttemptLogin();
  world.Frames(2);
  ASSERT_EQ(web.Requests().size(), 1u);
  EXPECT_EQ(web.Requests()[0].body, "verification_code=4711");
  EXPECT_THAT(heard.lines, ElementsAre("right"));

  heard.lines.clear();
  TellToasts(heard);
  for (const auto& [answer, toast] :
       {std::pair<engine::HttpResponse, const char*>(401, "toast invalidkey"),
        {"{}", "toast servererror"},
        {"no JSON", "toast servererror"}}) {
    // The code is set anew in each round. "{}" is readable but holds no token, so it ends like an
    // answer that is no JSON. The toast comes before the failure is announced.
    web.Answer("POST /api/v1/vr/get-token/", answer);
    login->SetLoginCode("4711");
    login->AttemptLogin();
    world.Frames(2);
    EXPECT_THAT(std::exchange(heard.lines, {}), ElementsAre(toast, "failed"));
  }
}

TEST_F(ZevLoginTest, TheLatestWishCountsWhateverCameBefore) {
  login->SetEnabled(false);
  login->loginServiceRequest = &login->Owner().Add<LoginServiceApiRequest>();
  login->SetEnabled(true);
  login->OnLoginFailed.Add(&heard, &LoginHeard::Failed);
  const auto answer = [](const std::string& token) {
    return R"({"data": {"token": ")" + token + "\"}}";
  };
  web.Answer("POST /api/v1/vr/get-token/", answer("code"));
  web.Answer("POST /api/v1/auth/register", answer("registered"));
  // The token is made from the form that was sent: "ada" or "bob" from the email, "654321" from
  // the code. The token that is heard thus names the wish it belongs to.
  web.Answer("POST /api/v1/auth/login", [&](const engine::HttpRequest& request) {
    return engine::HttpResponse(answer(request.Form().Get("email") + request.Form().Get("code")));
  });
  const std::pair<const char*, std::function<void()>> wishes[] = {
      {"code",
       [&] {
         login->SetLoginCode("4711");
         login->AttemptLogin();
       }},
      {"registered", [&] { login->registerRequest->Send(); }},
      {"ada",
       [&] {
         login->SetLogin("ada");
         login->SetPassword("p");
         login->AttemptLogin();
       }},
      {"bob",
       [&] {
         login->SetLogin("bob");
         login->AttemptLogin();
       }},
      {"654321", [&] {
         login->loginServiceRequest->type = ZevLoginServiceType::codeNtoken;
         login->loginServiceRequest->Code = "654321";
         login->loginServiceRequest->Send();
       }}};
  // Five wishes give 20 ordered pairs. The pause keeps the earlier request open until the later
  // wish is made; then both may be answered.
  for (const auto& [earlier, wishEarlier] : wishes) {
    for (const auto& [latest, wish] : wishes) {
      if (latest == earlier) continue;
      web.paused = true;
      wishEarlier();
      world.Frames(2);
      wish();
      web.paused = false;
      world.Frames(3);
      // Exactly one line: the overtaken wish brings neither its token nor a failure. Taking the
      // lines out empties the list for the next pair.
      EXPECT_THAT(std::exchange(heard.lines, {}), ElementsAre(latest)) << "after " << earlier;
    }
  }
}

// Plays a server with two steps. Whatever driver but google_2fa gets the token "half" and the
// demand for a second factor; with google_2fa the code is noted, "right" gets "whole", and other
// codes get the failure. The answer reads that member when it is asked, so a test can change it
// between two attempts.
struct SecondFactorTest : ZevLoginTest {
  SecondFactorTest() {
    login->SetEnabled(false);
    login->loginServiceRequest = &login->Owner().Add<LoginServiceApiRequest>();
    login->dooubleAuthConfirm = &engine::SceneObject::Make("SecondFactor");
    login->SetEnabled(true);
    TellToasts(heard);
    web.Answer("POST /api/v1/auth/login", [this](const engine::HttpRequest& request) {
      const auto form = request.Form();
      if (form.Get("driver") != "google_2fa") {
        return engine::HttpResponse(R"({"data": {"token": "half", "require_2fa": true}})");
      }
      codes.push_back(form.Get("code"));
      return form.Get("code") == "right" ? engine::HttpResponse(R"({"data": {"token": "whole"}})")
                                         : failure;
    });
  }
  // Ends with the second factor asked for. The token "half" is not announced, as the first line
  // the tests hear afterwards belongs to the confirmation.
  void SignIn() {
    login->SetLogin("ada");
    login->SetPassword("p");
    login->AttemptLogin();
    world.Frames(2);
  }
  void Confirm(const std::string& code) {
    login->loginServiceRequest->Code = code;
    login->loginServiceRequest->SendRequest();
  }
  std::vector<std::string> Take() {
    world.Frames(3);
    return std::exchange(heard.lines, {});
  }
  bool IsAsked() const { return login->dooubleAuthConfirm->IsActive(); }

  engine::HttpResponse failure = 401;
  std::vector<std::string> codes;
};

TEST_F(SecondFactorTest, ItsCodeIsSentOnceHoweverOftenTheButtonIsPressed) {
  SignIn();
  EXPECT_TRUE(IsAsked());
  Confirm("right");
  Confirm("right");
  EXPECT_THAT(Take(), ElementsAre("whole"));
  EXPECT_THAT(codes, ElementsAre("right"));
}

TEST_F(SecondFactorTest, AWrongOneIsTypedAgainAndAfterALostAnswerHeBeginsAgain) {
  SignIn();
  Confirm("wrong");
  EXPECT_THAT(Take(), ElementsAre("toast invalidkey"));
  EXPECT_TRUE(IsAsked());
  // After a 401 the question stays open for another code. After a 503 or a broken connection it
  // closes, and he has to sign in with his password again before a code can be sent.
  for (const auto& lost : {engine::HttpResponse(503), engine::HttpResponse::HangUp()}) {
    failure = lost;
    Confirm("wrong");
    EXPECT_THAT(Take(), ElementsAre("toast servererror"));
    EXPECT_FALSE(IsAsked());
    SignIn();
    EXPECT_TRUE(IsAsked());
  }
  Confirm("right");
  EXPECT_THAT(Take(), ElementsAre("whole"));
}

TEST_F(ZevLoginTest, WhoGivesUpIsNotSignedInLater) {
  web.Answer("POST /api/v1/auth/register", R"({"data": {"token": "late"}})");
  // Holds the answer back until he has given up, so that the token "late" arrives for nobody.
  web.paused = true;
  login->registerRequest->Send();
  login->GiveUp();
  web.paused = false;
  world.Frames(3);
  EXPECT_THAT(heard.lines, IsEmpty());

  // Even when only his profile is still to come.
  ZevConfig::ZevAuthorizationToken = "late";
  login->GiveUp();
  EXPECT_FALSE(ZevConfig::IsTokenSet());
}

// Joins the login and the session in a ring: a received token goes to the session, and the
// session's reset goes back to the login. The web looks the bearer token up among the owners and
// answers with that person's id, or with 401 for a token it does not know.
struct NewTokenTest : ZevLoginTest {
  /// Ada is signed in, and her token is kept.
  NewTokenTest() {
    ZevConfig::ZevAuthorizationToken = "token of ada";
    login->tokenSaver->SaveString("token of ada");
    ZevConfig::SetProfile({.user_id = 1});
    session.OnZevTokenReset.Add(login.Get(), &ZevLogin::OnZevTokenReset);
    session.OnZevTokenReset.Add(&heard, &LoginHeard::SignedOut);
    login->OnTokenReceived.Add(&session, &ZevConfig::SetToken);
    web.Answer("GET /api/v1/profile", [this](const engine::HttpRequest& request) {
      const auto id = owners.find(request.headers.Get("Authorization"));
      if (id == owners.end()) return engine::HttpResponse(401);
      return engine::HttpResponse(R"({"data": {"user_id": )" + std::to_string(id->second) + "}}");
    });
  }

  std::map<std::string, int> owners{{"Bearer newer one of ada", 1}, {"Bearer token of bob", 2}};
  ZevConfig& session = world.Add<ZevConfig>();
};

TEST_F(NewTokenTest, OneThatIsWorthNothingChangesNothing) {
  login->TryToken("garbage", Constants::DRIVER_STANDALONE);
  // The same worthless token comes by both ways, through the login and straight into the session.
  session.SetToken("garbage");  // as a host does
  world.Frames(3);
  EXPECT_THAT(heard.lines, IsEmpty());
  EXPECT_EQ(ZevConfig::ZevAuthorizationToken, "token of ada");
  EXPECT_EQ(login->tokenSaver->RestoreSavedString(), "token of ada");
}

TEST_F(NewTokenTest, SomebodyElseIsSignedOutFirst) {
  login->TryToken("newer one of ada", Constants::DRIVER_STANDALONE);
  // The old token stays in use until the profile for the new one has come.
  EXPECT_EQ(ZevConfig::ZevAuthorizationToken, "token of ada");
  world.Frames(3);
  EXPECT_THAT(std::exchange(heard.lines, {}), ElementsAre("newer one of ada"));
  EXPECT_EQ(ZevConfig::ZevAuthorizationToken, "newer one of ada");

  login->TryToken("token of bob", Constants::DRIVER_STANDALONE);
  world.Frames(3);
  // The ids decide: the newer token of ada has id 1 like hers and signs nobody out, while bob has
  // id 2. The sign-out comes before the new token is announced; the other way round, the reset
  // would wipe the token just set.
  EXPECT_THAT(heard.lines, ElementsAre("signed out", "token of bob"));
  EXPECT_EQ(ZevConfig::ZevAuthorizationToken, "token of bob");
  EXPECT_EQ(login->tokenSaver->RestoreSavedString(), "token of bob");
  EXPECT_EQ(login->Driver(), Constants::DRIVER_STANDALONE);
}

TEST_F(ZevLoginTest, ARegistrationSaysWhoBroughtThePerson) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"", "", ""}, {"code", "", "code"}, {"partner/code", "partner", "code"}, {"a/b/c", "a", "b"}};
  // Without a slash the whole text is the code. With slashes the first part is the partner and the
  // second the code, so "a/b/c" gives a and b, and c is dropped.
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
  // Three steps: without a driver nothing is kept, with "google" the driver alone, and with
  // "password" the token as well.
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
  // The second one goes during a frame, not while it is being added. The reference then turns
  // empty, and the instance is still the first login.
  world.Frames();
  EXPECT_FALSE(second);
  EXPECT_EQ(ZevLogin::instance, login);
}

TEST_F(ZevLoginTest, TheLastPersonIsSignedInOnceARun) {
  // Each call adds a fresh ZevAutoLogin, as a new start would, but hands it the same flag, so the
  // flag carries over from one call to the next.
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
  // For "wallet-connect" the start is announced but the kept token is not used; for "facebook" the
  // token comes first and the announcement after it.
  EXPECT_THAT(start(), ElementsAre("started"));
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
  // A folder exists but cannot be read as a file. The result is empty as for an absent file, and
  // the log tells the two apart.
  EXPECT_EQ(automatic.ReadFileContents(folder), "");
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error),
              ElementsAre("[ZevAutoLogin] User token file does not exist.",
                          testing::StartsWith("[ZevAutoLogin] Error reading user token file: ")));
  EXPECT_THAT(automatic.GetFilePath(), testing::EndsWith(R"(\LocalState\userToken.txt)"));
}

}  // namespace
}  // namespace zevrin::session
