/*
 * Drives the login component the way a scene does: the fixture builds an inactive object from JSON
 * that carries a QuellinCloudLogin and a Listener, and the scene's own wiring carries the outcome
 * from one to the other. Most tests set credentials first, then start the login by activating the
 * object or by LogIn(), and then wait in Heard() for what arrives. Others ask for the operation
 * itself, to see cancelling, late listeners and the simulator's path. Validation is checked
 * without any login.
 */
#include "quellin/cloud/QuellinCloudLogin.h"

#include <gmock/gmock.h>

#include <set>

#include "engine/platform/CommandLine.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/Types.h"
#include "quellin/cloud/CloudTypes.h"
#include "quellin/cloud/QuellinCloud.h"
#include "quellin/cloud/tests/CloudWorld.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin::cloud {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

/// Notes what the login tells.
struct Listener : engine::Component {
  void Succeed() { heard.push_back("logged in"); }
  void Fail(std::string text) { heard.push_back(text); }
  std::vector<std::string> heard;
};
// The scene names Succeed and Fail only as text under "call", so both have to be described here to
// be found by name.
BOOST_DESCRIBE_STRUCT(Listener, (), (Succeed, Fail))

struct QuellinCloudLoginTest : testing::Test {
  QuellinCloudLoginTest() {
    // The types have to be known before BuildObjects runs, since the scene refers to them by their
    // names.
    RegisterCloudTypes();
    engine::Types::Add<Listener>();
    // The object starts inactive because its activation already logs in; so a test can choose
    // credentials first and activate it afterwards.
    const auto scene = engine::ParseJson(R"({"objects": [{
        "name": "Login", "active": false, "components": [
          {"type": "QuellinCloudLogin", "OnLoggedIn": [{"to": ".", "call": "Succeed"}],
           "OnLoginFailed": [{"to": ".", "call": "Fail"}]},
          {"type": "Listener"}]}]})");
    auto* object = engine::BuildObjects(scene, "Login").front();
    login = object->Get<QuellinCloudLogin>();
    listener = object->Get<Listener>();
  }

  /// What the scene is told next.
  std::vector<std::string> Heard() {
    // Waits for at least one message and then empties the list, so the next call sees only what
    // came later. Comparing with ElementsAre therefore also shows that nothing else had been told
    // by then.
    EXPECT_TRUE(world.Live([&] { return !listener->heard.empty(); }));
    return std::exchange(listener->heard, {});
  }
  void BeASimulatorWithAToken() {
    // The first argument stands for the program's name; the token is the argument that follows its
    // option.
    engine::CommandLine::Set({"simulator", "--quellin-auth-token", "given"});
    SimulatorUtility::SetIsSimulator(true);
  }

  CloudWorld world;
  // Both pointers lead into the object built above, which owns the components. After DestroyNow on
  // that object neither may be used again.
  QuellinCloudLogin* login;
  Listener* listener;
};

TEST_F(QuellinCloudLoginTest, LogsInWhenItsObjectAppearsAndOutWhenItGoes) {
  login->Owner().SetActive(true);
  EXPECT_THAT(Heard(), ElementsAre("logged in"));
  // Holds the services beyond the life of the component, so that the end of the test can tell a
  // real logout from a mere release of the pointer.
  const auto services = login->Services();
  EXPECT_EQ(PlayerAccount::Main(), services->Auth().GetPlayerAccount());
  login->LogIn();
  EXPECT_TRUE(login->IsLoggedIn()) << "with the same credentials nothing happens";
  engine::DestroyNow(&login->Owner());
  EXPECT_THAT(PlayerAccount::All(), IsEmpty());
  EXPECT_FALSE(services->IsLoggedIn()) << "although somebody still holds them";
}

TEST_F(QuellinCloudLoginTest, OnlyTheLastLoginCounts) {
  login->autoSignup = false;
  login->SetUsername("ada");
  login->SetPassword("wrong");
  login->Owner().SetActive(true);
  // Starts a second login while the first, begun by the activation, has not been heard of. Two
  // wrong passwords lead to one message only: the replaced login stays silent.
  login->SetPassword("wrong, too");
  login->LogIn();
  EXPECT_THAT(Heard(), ElementsAre(HasSubstr("invalid username and password")));

  // The password is still "wrong, too". With autoSignup the same pair now creates the account
  // instead of being refused, so ada is logged in by it.
  login->autoSignup = true;
  login->LogIn();
  EXPECT_THAT(Heard(), ElementsAre("logged in")) << "after the cloud was asked too often";
  EXPECT_EQ(PlayerAccount::Main()->Username(), "ada");
}

TEST_F(QuellinCloudLoginTest, AnotherPlayerLeavesTheAccountToThoseWhoShareIt) {
  login->SetUsername("bob");
  login->SetPassword("secret");
  login->Owner().SetActive(true);
  EXPECT_THAT(Heard(), ElementsAre("logged in"));
  // A second login with the same credentials, held by the test. When the component moves on to
  // ada, bob has to stay logged in for this holder, and ends only when this one is disposed as
  // well.
  const auto bob = QuellinCloud::Login(LoginInfo::WithPassword("bob", "secret", true)).Result();
  login->SetUsername("ada");
  login->LogIn();
  EXPECT_THAT(Heard(), ElementsAre("logged in"));
  EXPECT_EQ(login->Services()->Auth().GetPlayerAccount()->Username(), "ada");
  EXPECT_TRUE(bob->IsLoggedIn());
  bob->Dispose();
  EXPECT_FALSE(bob->IsLoggedIn());
}

TEST_F(QuellinCloudLoginTest, ACredentialChoosesItsWayToLogIn) {
  // The steps build on each other, as the component is not reset between them. An empty Xbox token
  // leaves Steam in force, which the step before had chosen, whereas an empty unique id still
  // switches to Guest.
  const std::tuple<const char*, const char*, LoginType> steps[] = {
      {"SetUsername", "", LoginType::Guest},     {"SetJwtToken", "t", LoginType::Jwt},
      {"SetPassword", "p", LoginType::Password}, {"SetSteamIdentity", "i", LoginType::Steam},
      {"SetXboxToken", "", LoginType::Steam},    {"SetCloudUniqueId", "", LoginType::Guest},
  };
  for (const auto& [call, text, way] : steps) {
    engine::Types::Call(*login, call, {text});
    EXPECT_EQ(login->login, way) << call;
  }
}

TEST_F(QuellinCloudLoginTest, AGuestIsWhoHisUniqueIdSaysNow) {
  const auto services = login->Services();
  // Five logins follow each other directly; without a pause between requests none of them is
  // refused as too early.
  services->Auth().GetRequestFactory().throttle.requestInterval = 0;
  std::vector<std::string> players;
  for (const auto* uniqueId : {"", "one", "two", "one", ""}) {
    login->SetCloudUniqueId(uniqueId);
    login->LogIn();
    EXPECT_THAT(Heard(), ElementsAre("logged in"));
    players.push_back(services->Auth().GetPlayerAccountId().text);
  }
  // The ids "", "one", "two", "one", "" are three different guests: the fourth login meets the
  // second player again and the fifth the first.
  EXPECT_THAT(std::set(players.begin(), players.end()), SizeIs(3));
  EXPECT_EQ(players[3], players[1]);
  EXPECT_EQ(players[4], players[0]);
}

TEST_F(QuellinCloudLoginTest, AnOlderGuestWaitsBeforeHeTriesAgain) {
  // Credentials of a guest as they lie in the preferences, under keys that contain the unique id
  // "old". They have to be there before LogIn() looks for them.
  Prefs().SetString("Quellin.Projproject.Idold.AuthUserName", "name");
  Prefs().SetString("Quellin.Projproject.Idold.AuthGuestPassword", "password");
  std::atomic<int> asked = 0;
  world.cloud.Answer("/link/guest", [&](auto&) {
    // The first request is turned away with 429 and only the second is accepted, so a count of two
    // shows one repetition and no more.
    return ++asked == 1 ? zevrin::local::CloudError(429, "1") : engine::HttpResponse("{}");
  });
  login->SetCloudUniqueId("old");
  login->LogIn();
  EXPECT_THAT(Heard(), ElementsAre("logged in"));
  EXPECT_EQ(asked, 2);
}

TEST_F(QuellinCloudLoginTest, WhoListensLateIsToldAtOnce) {
  std::vector<std::string> heard;
  auto& made = QuellinCloudLogin::Create("ada", "secret");
  // Adds a fresh pair of listeners at each call; one that is added after the end of a login is
  // called during Add.
  const auto listen = [&] {
    made.OnLoggedIn.Add([&](auto& ended) { heard.push_back(ended.Result()->Username()); });
    made.OnLoginFailed.Add([&](auto& error) { heard.push_back(TextOf(error->Type())); });
  };
  world.Ended(made.LogInAsync().Completion()).Forget();
  listen();
  EXPECT_THAT(std::exchange(heard, {}), ElementsAre("InvalidCredentials"));
  made.autoSignup = true;
  world.Ended(made.LogInAsync().Completion()).Forget();
  EXPECT_THAT(std::exchange(heard, {}), ElementsAre("ada"));
  // The new pair is told both the last success and the earlier failure, since a later login that
  // succeeds does not wipe out the failure. The first pair hears nothing again.
  listen();
  EXPECT_THAT(heard, ElementsAre("ada", "InvalidCredentials"));
}

TEST_F(QuellinCloudLoginTest, ACancelledLoginFailsWithoutAnError) {
  engine::CancelSource cancel;
  const auto operation = login->LogInAsync(cancel.Token());
  cancel.Cancel();
  // A cancelled login still calls OnLoginFailed, but with an empty text, and leaves no Error()
  // behind. Whoever shows the text has to expect that it is empty.
  EXPECT_THAT(Heard(), ElementsAre(""));
  EXPECT_TRUE(operation.IsCanceled());
  EXPECT_FALSE(login->Error());
}

TEST_F(QuellinCloudLoginTest, TakesCredentialsFromAnAsset) {
  auto& token = engine::Assets::Make<engine::SharedText>("Token");
  login->login = LoginType::Jwt;
  login->password = &token;
  // The text is set after the asset has been assigned. The account is found under this text, so
  // the asset is read at the login and not when it is assigned.
  token.Set("of the settings");
  login->LogIn();
  EXPECT_THAT(Heard(), ElementsAre("logged in"));
  EXPECT_TRUE(PlayerAccount::Find(LoginInfo::WithToken(LoginType::Jwt, "of the settings")));
}

TEST_F(QuellinCloudLoginTest, ASimulatorHearsOfTheLoginOfItsProcess) {
  world.cloud.Answer("/session", [](auto&) { return R"({"session_token": "renewed"})"; });
  BeASimulatorWithAToken();
  login->logInSimulators = false;
  // With logInSimulators off the operation is cancelled on return, without waiting for the cloud.
  EXPECT_TRUE(login->LogInAsync().IsCanceled());
  login->logInSimulators = true;
  login->Owner().SetActive(true);
  EXPECT_THAT(Heard(), ElementsAre("logged in"));
  EXPECT_EQ(login->Operation()->Result(), PlayerAccount::Main());

  // A second component in the same process. Its operation has to succeed even though the object of
  // the first one is destroyed before it is awaited.
  auto& later = QuellinCloudLogin::Create(LoginType::Guest, "", true);
  engine::DestroyNow(&login->Owner());
  world.Ended(later.Operation()->Completion()).Forget();
  EXPECT_TRUE(later.Operation()->IsCompletedSuccessfully() && later.IsLoggedIn());
}

TEST_F(QuellinCloudLoginTest, ASimulatorHearsThatItsTokenWasRefused) {
  // Here the cloud has no prepared answer for "/session", so the given token is refused.
  BeASimulatorWithAToken();
  login->Owner().SetActive(true);
  EXPECT_THAT(Heard(), ElementsAre(HasSubstr("invalid credentials")));
}

TEST_F(QuellinCloudLoginTest, SeesWhatIsWrongWithCredentials) {
  using enum CredentialsIssue;
  EXPECT_EQ(login->Validate(), None);
  login->login = LoginType::Password;
  // Issues are flags and can occur together. ToErrors() gives one text for each, while ToError()
  // has a text only for a single issue and is empty for two.
  EXPECT_THAT(ToErrors(login->Validate()),
              ElementsAre("The username can not be empty.", "The password can not be empty."));
  EXPECT_EQ(ToError(login->Validate()), "") << "they are two";
  login->SetPassword("x");
  // The last name has exactly 40 characters, the longest that is allowed; the 41 further down are
  // one too many.
  for (const auto* name : {"a", "0-_z", "a234567890123456789012345678901234567890"}) {
    login->SetUsername(name);
    EXPECT_EQ(login->Validate(), None) << name;
  }
  // Capitals, a leading hyphen, a space, a line break at the end and letters beyond ASCII are
  // refused. "a\n" guards against a check that overlooks a final line break.
  for (const auto* name : {"A", "-a", "a b", "a\n", "ä"}) {
    login->SetUsername(name);
    EXPECT_EQ(login->Validate(), UsernameInvalidCharacters) << name;
  }
  login->SetUsername(std::string(41, 'a'));
  EXPECT_EQ(ToError(login->Validate()), "The username must be at most 40 characters long.");

  SimulatorUtility::SetIsSimulator(true);
  // The username still has 41 characters, yet only the missing token is reported: for a simulator
  // the token is checked in place of username and password.
  EXPECT_EQ(login->Validate(), AuthTokenNotProvided);
  BeASimulatorWithAToken();
  EXPECT_EQ(login->Validate(), None);
}

}  // namespace
}  // namespace quellin::cloud
