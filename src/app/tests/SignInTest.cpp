/*
 * Drives the program through registering, signing in, being refused and signing out, and compares
 * what the person reads with what is in memory and what is kept for the next run. A test brings
 * the program up with Start, after InAnEarlierRun where it needs something left over, then works
 * the form by object names. NextToast takes the toasts one after another, so a message that came
 * twice would turn up in the next check. Failing servers are put in with SetBackend before the
 * attempt they are meant for.
 */
#include "app/tests/ProgramTest.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/HostSocket.h"
#include "engine/web/WebRequest.h"
#include "session/AuthPopUp.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::app {
namespace {

using engine::Scenes;
using session::AuthPopUp;
using session::ZevConfig;
using session::ZevLogin;
using testing::IsEmpty;

constexpr auto kNoServer = "The server can't be reached. Please try again later";

using SignInTest = ProgramTest;

// Three runs share what is kept: the first registers, the second is signed in without touching the
// form and signs out, and the third must find nothing to restore.
TEST_F(SignInTest, APersonIsRememberedUntilHeSignsOut) {
  InAnEarlierRun([this] {
    EXPECT_TRUE(IsSeen("SignIn"));
    EXPECT_FALSE(IsSeen("ByOton")) << "a small world has no such page";
    Register();
    EXPECT_FALSE(IsSeen("SignIn"));
    EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
    // The same key is looked up in both stores, since the token belongs in Credentials and must
    // not lie in Preferences as well.
    EXPECT_FALSE(engine::Preferences::Has("ZevAuthorizationToken"));
    EXPECT_TRUE(engine::Credentials::Has("ZevAuthorizationToken"));
  });
  InAnEarlierRun([this] {
    EXPECT_EQ(NextToast(), "You are signed in");
    EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
    SignOut();
    EXPECT_FALSE(ZevConfig::IsTokenSet());
    EXPECT_FALSE(ZevConfig::IsLoggedIn());
    EXPECT_TRUE(IsSeen("SignIn"));
  });
  Start();
  // Gives a token kept by mistake the time to be used. The empty list then shows that neither a
  // welcome nor a failure was told.
  world.Seconds(1);
  EXPECT_FALSE(ZevConfig::IsTokenSet());
  EXPECT_THAT(Toasts(), IsEmpty());
}

TEST_F(SignInTest, ANewAccountTakesAGoodPasswordAndConsent) {
  const auto canRegister = [] {
    return Scenes::FindObject("Register")->Get<engine::Button>()->interactable;
  };
  Start();
  SayWho("NewPassword");
  Type("NewPassword", kPassword);
  EXPECT_FALSE(canRegister());
  Click("Accept");
  EXPECT_TRUE(canRegister());
  // Consent is still given here, so the button must go dead because of the password alone: it is
  // judged anew when the text changes, not just when the box is ticked.
  Type("NewPassword", "analytical-1843");
  EXPECT_FALSE(canRegister());
  Click("NewPasswordEye");

  Click("OtherEmail");
  EXPECT_FALSE(IsSeen("NewPassword"));
  Register();
  SignOut();
  SayWho("Password");
  EXPECT_FALSE(IsSeen("Forgot")) << "the small world sends no mail";
  // Opened directly, because the way to it, "Forgot", isn't shown in this world. The address typed
  // for signing in must have come along.
  AuthPopUp::Instance->EnablePanel(AuthPopUp::kRecover);
  world.Frames();
  EXPECT_EQ(TextIn("RecoveryEmail"), kEmail);
  Click("Recover");
  EXPECT_EQ(NextToast(), "We have sent you an e-mail");
  EXPECT_FALSE(Scenes::FindObject("Recover")->Get<engine::Button>()->interactable) << "one will do";
}

TEST_F(SignInTest, SigningOutForgetsInMemoryToo) {
  Start();
  Register();
  SignOut();
  const auto& login = *ZevLogin::instance;
  // Two strings joined are empty only if both are, so one comparison covers a pair.
  EXPECT_EQ(login.Token() + login.Driver(), "");
  EXPECT_EQ(login.loginRequest->Password + login.registerRequest->Password, "");
  EXPECT_EQ(AuthPopUp::Instance->Email() + AuthPopUp::Instance->Password, "");
  // Walks the fields instead of naming them, so that one added to the pop-up later is covered too.
  for (const auto* field :
       AuthPopUp::Instance->Owner().GetAllDownwards<engine::InputField>(engine::Seen::All)) {
    EXPECT_EQ(field->Text(), "");
  }
  EXPECT_EQ(login.tokenSaver->RestoredValue(), "");

  SignIn(kPassword);
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, EveryFailureIsToldOnceAndTheNextAttemptSucceeds) {
  Start();
  Register();
  SignOut();

  SignIn("wrong");
  EXPECT_EQ(NextToast(), "The e-mail address or the password is wrong");
  EXPECT_TRUE(IsSeen("Wrong"));

  // Nothing is expected to listen on port 1, so the connection itself fails. The server below does
  // answer, but with nothing of use.
  SetBackend("http://127.0.0.1:1");
  SignIn(kPassword);
  EXPECT_EQ(NextToast(), kNoServer);

  engine::HttpServer broken;
  SetBackend(broken.Address());
  // Three ways to be useless: a body that isn't JSON, JSON without the expected content, and an
  // error status. The person reads the same sentence for each.
  for (const auto& answer : std::vector<engine::HttpResponse>{"<html>Down</html>", "{}", 503}) {
    broken.Answer("/**", answer);
    SignIn(kPassword);
    EXPECT_EQ(NextToast(), kNoServer);
  }
  // A refusal with a message of its own is passed on in the server's words, and isn't taken for a
  // wrong password: the mark "Wrong" from the first attempt must be gone.
  broken.Answer("/**", {403, R"({"message": "Confirm your address first"})"});
  SignIn(kPassword);
  EXPECT_THAT(NextToast(), testing::HasSubstr("Confirm your address first"));
  EXPECT_FALSE(IsSeen("Wrong"));

  SetBackend(local->GetBackend().Address());
  local->GetBackend().SetPaused(true);  // or he would be in, and the button away
  SignIn(kPassword);
  Click("Enter");
  Click("Enter");
  local->GetBackend().SetPaused(false);
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, WhoLeavesThePanelBeforeTheAnswerIsRememberedAllTheSame) {
  InAnEarlierRun([this] {
    SayWho("NewPassword");
    Type("NewPassword", kPassword);
    Click("Accept");
    // Raised directly, so that no frame passes between the press and the closing of the panel. The
    // answer then finds the form gone, and the second run shows that the token was stored
    // nevertheless.
    Scenes::FindObject("Register")->Get<engine::Button>()->OnClick.Raise();
    AuthPopUp::Instance->SetPanel(false);
    EXPECT_EQ(NextToast(), "You are signed in");
  });
  Start();
  EXPECT_TRUE(Until(ZevConfig::IsLoggedIn));
}

TEST_F(SignInTest, WhoPressesAgainWhileHisAccountIsMadeIsSignedInAllTheSame) {
  Start();
  SayWho("NewPassword");
  Type("NewPassword", kPassword);
  Click("Accept");
  // The condition also acts: whenever it is asked and the button can be pressed, it presses it
  // again. The button is looked up anew each time, as it may be gone by then.
  EXPECT_TRUE(Until([] {
    const auto* seen = Scenes::FindObject("Register");
    auto* button = seen ? seen->Get<engine::Button>() : nullptr;
    if (button && button->IsInteractable()) button->OnClick.Raise();
    return ZevConfig::IsLoggedIn();
  }));
}

TEST_F(SignInTest, WhoWantsToUseAnotherAddressIsNotSignedInWithTheFirst) {
  Start();
  SayWho("NewPassword");
  Type("NewPassword", kPassword);
  Click("Accept");
  // Both presses come without a frame between them, so the address is given up while its
  // registration is still under way. The wait below must run out without a token.
  for (const char* button : {"Register", "OtherEmail"}) {
    Scenes::FindObject(button)->Get<engine::Button>()->OnClick.Raise();
  }
  EXPECT_FALSE(Until(ZevConfig::IsTokenSet, 300));
}

TEST_F(SignInTest, ARegistrationThatFailsIsToldOnce) {
  Start();
  SayWho("NewPassword");
  Click("Accept");
  engine::HttpServer refusing;
  SetBackend(refusing.Address());
  for (const int status : {400, 422, 503}) {
    refusing.Answer("/**", status);
    Type("NewPassword", kPassword);
    Click("Register");
    // Waits on the whole list because NextToast would take the message away before it could be
    // counted.
    ASSERT_TRUE(Until([] { return !Toasts().empty(); }));
    EXPECT_EQ(Toasts().size(), 1u) << status;
    // Compares two truths: 503 must begin with "No answer came", while 400 and 422 must begin
    // otherwise, as there the server did answer.
    EXPECT_EQ(NextToast().starts_with("No answer came"), status == 503);
  }
}

TEST_F(SignInTest, ATokenThatRanOutLeadsBackToTheForm) {
  InAnEarlierRun([this] { Register(); });
  // Empties the backend's tokens, so that the one kept from the earlier run is no longer known
  // there.
  Start([this] {
    local->GetBackend().Change([](local::BackendData& data) { data.tokens.clear(); });
  });
  EXPECT_EQ(NextToast(), "Please sign in again");
  SignIn(kPassword);
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, WithoutANetworkTheTokenIsKeptForLater) {
  InAnEarlierRun([this] { Register(); });
  // An unreachable server says nothing about whether the token is good, so unlike a refused one it
  // has to stay stored.
  Start([] { SetBackend("http://127.0.0.1:1"); });
  EXPECT_EQ(NextToast(), kNoServer);
  EXPECT_TRUE(engine::Credentials::Has("ZevAuthorizationToken"));
}

TEST_F(SignInTest, ASecondFactorIsAskedFor) {
  Start();
  Register();
  local->GetBackend().Change(
      [](local::BackendData& data) { data.people[0].secondFactor = "123456"; });
  SignOut();
  SignIn(kPassword);
  ASSERT_TRUE(Until([] { return IsSeen("SecondFactor"); }));
  // The password is just the first half: until the code is confirmed, no token may be set or
  // stored.
  EXPECT_FALSE(ZevConfig::IsTokenSet());
  EXPECT_FALSE(engine::Credentials::Has("ZevAuthorizationToken"));

  Type("Code", "000000");
  Click("Confirm");
  EXPECT_EQ(NextToast(), "The code is wrong");
  Type("Code", "123456");
  Click("Confirm");
  EXPECT_EQ(NextToast(), "You are signed in");
  EXPECT_FALSE(IsSeen("SecondFactor"));
  EXPECT_EQ(engine::Preferences::Text("ZevLoginDriver"), "password");
}

TEST_F(SignInTest, ALinksTokenReplacesAPersonOnlyWhenItIsGood) {
  InAnEarlierRun([&] { Register(); });
  engine::CommandLine::Set({"test", "--link", "zevrin://token?garbage"});
  Start();
  EXPECT_THAT(NextToast(), testing::StartsWith("This link signs nobody in any more"));
  ASSERT_TRUE(Until(ZevConfig::IsLoggedIn));
  EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
  const auto own = ZevConfig::ZevAuthorizationToken;
  EXPECT_EQ(engine::Credentials::Get("ZevAuthorizationToken"), own);

  // Registers Bob at the backend behind the program's back, which yields a good token that the
  // running program hasn't seen.
  engine::WebRequest request("POST", session::ApiUrl("/api/v1/auth/register"),
                             {{"email", "bob@home.test"}, {"password", kPassword}});
  request.Send();
  request.Await();
  const auto token = engine::ParseJson(request.Body())["data"]["token"].Text();
  engine::Application::LinkOpened().Raise("zevrin://token?" + token);
  EXPECT_EQ(NextToast(), "You are signed in");
  EXPECT_EQ(ZevConfig::userProfile()->email, "bob@home.test");
  EXPECT_EQ(engine::Credentials::Get("ZevAuthorizationToken"), token);
  EXPECT_TRUE(Until([] { return Scenes::Active().Name() == "Wardrobe"; }));
}

TEST_F(SignInTest, WhoseTokenRunsOutDuringHisVisitReadsItUntilHeHasSignedInAgain) {
  Start();
  Register();
  local->GetBackend().Change([](local::BackendData& data) { data.tokens.clear(); });
  auto& request = world.Add<session::PatchProfileApiRequest>();
  request.Owner().KeepAcrossScenes();
  // In round 0 nothing has been refused yet, so "SignInAgain" isn't there; in round 1 it is left
  // from the first refusal. The toast comes both times.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(IsSeen("SignInAgain"), i > 0);
    request.Send();
    EXPECT_EQ(NextToast(), "Please sign in again") << "whatever he does";
  }
  Click("SignInAgain");
  EXPECT_FALSE(IsSeen("SignInAgain"));
  SignIn(kPassword);
  EXPECT_EQ(NextToast(), "You are signed in");
  EXPECT_FALSE(IsSeen("SignInAgain"));
}

TEST_F(SignInTest, ARefusedPasswordIsTypedAnewWithoutAClick) {
  Start();
  Register();
  SignOut();
  SayWho("Password");
  // Typed without choosing a field, here and after the refusal. The second attempt succeeds only
  // if the focus is back in the field and the old text is replaced: "wrong" followed by the
  // password would be refused again.
  devices->keyboard.Type("wrong");
  Hit(engine::Key::Enter);
  EXPECT_EQ(NextToast(), "The e-mail address or the password is wrong");
  devices->keyboard.Type(kPassword);
  Hit(engine::Key::Enter);
  EXPECT_EQ(NextToast(), "You are signed in");
}

TEST_F(SignInTest, WhoPressesEnterTooEarlyTypesOn) {
  Start();
  // "ada" is no address yet, so Enter must neither lead on nor take the focus or select the text;
  // the rest is then appended to it.
  Type("Email", "ada");
  Hit(engine::Key::Enter);
  devices->keyboard.Type("@home.test");
  world.Frames();
  EXPECT_EQ(TextIn("Email"), "ada@home.test");
  Hit(engine::Key::Enter);
  EXPECT_TRUE(Until([] { return IsSeen("NewPassword"); }));
}

TEST_F(SignInTest, AHostCanSteerTheProgram) {
  Start();
  Register();
  // Copied before signing out empties it. The host then hands the same token back, which relies on
  // the backend still accepting it.
  const auto token = ZevConfig::ZevAuthorizationToken;
  SignOut();
  // A message names an object, a method and an argument as text; "12" has to arrive as the number
  // 12.
  Scenes::Deliver({"ZevConfigBridge", "SetParcelId", "12"});
  Scenes::Deliver({"ZevConfigBridge", "SetToken", token});
  EXPECT_TRUE(Until([] { return ZevConfig::IsLoggedIn(); }));
  EXPECT_EQ(ZevConfig::parcelId, 12);
}

}  // namespace
}  // namespace zevrin::app
