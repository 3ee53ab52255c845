/*
 * Checks as whom somebody comes back when the program starts again after tokens have run out,
 * files were damaged, servers failed or another world was entered. The guest fixture first plays a
 * whole earlier run, which leaves a guest in the backend's data and his token and password in the
 * saved credentials. A test then spoils some of this, starts again and looks at the user id, the
 * email or the token. Servers put in front through SetBackend answer some requests themselves and
 * may pass the rest on to the local backend.
 */
#include <atomic>

#include "app/tests/ProgramTest.h"
#include "content/GetSpaceAlias.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/Locales.h"
#include "engine/ui/StringTable.h"
#include "local/content/ServedSpaces.h"
#include "session/ProfileRequests.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::app {
namespace {

using engine::Credentials;
using session::ZevConfig;

constexpr auto kToken = "ZevAuthorizationToken";

/// Somebody who has been a guest of his own small world, and nobody else has.
struct GuestTest : ProgramTest {
  // This runs before the body of the test, which therefore finds credentials and backend data that
  // already know one guest. The command line has to be set before that run.
  GuestTest() {
    engine::CommandLine::Set({"test", "--alone"});
    InAnEarlierRun([this] { EXPECT_TRUE(Arrives()); });
  }

  // Can be called again in a program that already shows the visit, as the scene is opened just
  // when it isn't seen. False means that the wardrobe didn't come in time or that nobody is signed
  // in.
  bool Arrives() {
    if (!IsSeen("Visit")) engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    return Until([] { return engine::Scenes::Active().Name() == "Wardrobe" && IsSeen("Tools"); }) &&
           ZevConfig::IsLoggedIn();
  }
  // The guest from the constructor is the first person in a fresh backend and has the id 1; a
  // second one made there by mistake would have another.
  bool ArrivesAsHimself() { return Arrives() && ZevConfig::userProfile()->user_id == 1; }
  /// Of the guest that he was here last.
  static std::string Kept(const char* what) {
    return engine::ParseJson(Credentials::Get("Guests"))[0][what].Text();
  }
  void ChangeBackend(const std::function<void(local::BackendData&)>& change) {
    local->GetBackend().Change(change);
  }
  // He comes in as the guest and then changes to the account, so the guest stays known beside it.
  // A failed ASSERT ends this helper, but not the test that called it.
  void GetAnAccount() {
    ASSERT_TRUE(Arrives());
    SignOut();
    world.Seconds(1);
    AskForAccount();
    ASSERT_TRUE(Until(ZevConfig::IsLoggedIn));
    EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
  }
  /// Beside the saved sign-in something else answers, each time another way: a hotel's network, a
  /// proxy, a backend in maintenance.
  bool ArrivesThoughOthersAnswer() {
    const engine::HttpResponse others[] = {
        "<html>Welcome to our hotel</html>",
        {403, "<html>Accept our terms first</html>"},
        {401, "\n<!DOCTYPE html>"},
        {503, R"({"success": false, "message": "Back at ten"})"},
    };
    // Counts requests for the profile. The first four get the answers above in their order, and
    // from the fifth on the real backend replies, as it does throughout for other paths.
    std::atomic<std::size_t> asked = 0;
    engine::HttpServer front;
    front.Answer("/**", [&](const engine::HttpRequest& request) {
      const bool isProfile = request.Path() == "/api/v1/profile";
      const std::size_t i = isProfile ? asked++ : std::size(others);
      return i < std::size(others) ? others[i] : local->GetBackend().Respond(request);
    });
    Start([&] { SetBackend(front.Address()); });
    const bool arrives = Arrives();
    EXPECT_GT(asked, std::size(others));
    // The address goes back before front is destroyed at the end of this function, because the
    // program runs on and would otherwise ask a server that is gone.
    SetBackend(local->GetBackend().Address());
    return arrives;
  }
  static bool CanUse(const char* control) {
    return engine::Scenes::FindObject(control)->Get<engine::Selectable>()->IsInteractable();
  }
};

// Built on ProgramTest, so there is no earlier run and no guest. The first space fails with 503
// until its answer is replaced, and as no button is pressed, the program has to try again by
// itself.
TEST_F(ProgramTest, WithoutAWindowNobodyHasToAskAgainForAFirstSpaceThatFailed) {
  engine::CommandLine::Set({"test", "--alone"});
  Start([this] { local->GetContent().Answer("/1/**", 503); });
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(Until([] { return IsSeen("Unreachable"); }));
  local->GetContent().Answer("/1/**", local::ServedSpaces(ASSETS));
  EXPECT_TRUE(ComesTo("Wardrobe"));
  EXPECT_FALSE(IsSeen("Unreachable"));
}

TEST_F(GuestTest, ABackendThatFailsForAWhileCostsHimNothing) {
  const std::string token = Credentials::Get(kToken);
  std::atomic<int> profiles = 0, others = 0;
  engine::HttpServer failing;
  // The comma counts the request and then answers 503. No POST may come, since a profile that
  // can't be fetched is no reason to sign in anew or to make another guest.
  failing.Answer("POST /**", [&](const auto&) { return ++others, 503; });
  // Odd requests get a 503 and even ones a cut connection, so waiting for more than three covers
  // both kinds twice.
  failing.Answer("GET /api/v1/profile", [&](const auto&) {
    return ++profiles % 2 ? engine::HttpResponse(503) : engine::HttpResponse::HangUp();
  });
  Start([&] { SetBackend(failing.Address()); });
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(Until([&] { return profiles > 3 && IsSeen("Unreachable"); }));
  EXPECT_EQ(others, 0);

  SetBackend(local->GetBackend().Address());
  EXPECT_TRUE(ArrivesAsHimself());
  EXPECT_EQ(Credentials::Get(kToken), token);
  EXPECT_FALSE(IsSeen("Unreachable"));
}

TEST_F(GuestTest, AWholeTokenCountsBesideDamagedPreferences) {
  const std::string token = Credentials::Get(kToken);
  // The text breaks off within a key and can't be parsed. The token lies in the other file and has
  // to be used as it is, not replaced by a new one.
  engine::WriteFile(engine::Folders::Persistent() + "/preferences.json", "{\"ZevLoginDr");
  Start();
  EXPECT_TRUE(ArrivesAsHimself());
  EXPECT_EQ(Credentials::Get(kToken), token);
}

TEST_F(GuestTest, HeStaysHimselfWhenHisCredentialsAreDamaged) {
  engine::WriteFile(engine::Folders::Persistent() + "/credentials.json", "{\"GuestPass");
  Start();
  EXPECT_TRUE(ArrivesAsHimself());
}

TEST_F(GuestTest, HeComesBackAfterSigningOutAndWhenHisTokenHasRunOut) {
  // He signs out at the end of this run too, yet the next one lets him in without a click: for a
  // guest, signing out lasts until the program starts again.
  InAnEarlierRun([this] {
    ASSERT_TRUE(Arrives());
    SignOut();
    EXPECT_FALSE(Until(ZevConfig::IsLoggedIn, 400)) << "whoever signs out gets the form";
    Click("GoOnAsGuest");
    EXPECT_TRUE(ArrivesAsHimself());
    SignOut();
  });
  InAnEarlierRun([this] {
    EXPECT_TRUE(ArrivesAsHimself());
    // The backend forgets its tokens while the program keeps its own, so the next start has to do
    // with the kept password.
    ChangeBackend([](auto& data) { data.tokens.clear(); });
  });
  Start();
  EXPECT_TRUE(ArrivesAsHimself());
  EXPECT_THAT(engine::ReadFile(engine::Folders::Persistent() + "/preferences.json"),
              testing::Not(testing::HasSubstr(Kept("password"))));
}

TEST_F(GuestTest, WhoeverHasAnAccountIsNobodyElseWhenItsTokenHasRunOut) {
  InAnEarlierRun([this] {
    GetAnAccount();
    ChangeBackend([](auto& data) { data.tokens.clear(); });
  });
  // Waits out the whole limit for a sign-in that must not happen. Becoming a guest is offered as a
  // button and never done for him.
  const auto staysAtTheSignIn = [this] {
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    EXPECT_FALSE(Until(ZevConfig::IsLoggedIn, 1000));
    EXPECT_TRUE(IsSeen("GoOnAsGuest"));
  };
  InAnEarlierRun([&] {
    EXPECT_EQ(NextToast(), "Please sign in again");
    staysAtTheSignIn();
    SignIn(kPassword);
    ASSERT_TRUE(Until(ZevConfig::IsLoggedIn));
    EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
    SignOut();
  });
  // He signed out of his account in the run before, and unlike a guest's, that holds across the
  // start. The button then leads to the guest from the constructor.
  Start();
  staysAtTheSignIn();
  Click("GoOnAsGuest");
  EXPECT_TRUE(ArrivesAsHimself());
}

TEST_F(GuestTest, WhoeverHasAnAccountCannotBecomeAGuestBeforeTheBackendHasAnswered) {
  InAnEarlierRun([this] { GetAnAccount(); });
  // With Prepare the test opens the scenes itself, so the backend can be paused before the visit
  // sends its first request.
  Prepare();
  local->GetBackend().SetPaused(true);
  engine::OpenScene("scenes/First");
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(Until([] { return IsSeen("SignIn"); }));
  EXPECT_FALSE(Until([] { return CanUse("Email") || CanUse("GoOnAsGuest"); }, 100));
  world.Seconds(5);
  EXPECT_TRUE(IsSeen("Unreachable"));
  EXPECT_TRUE(CanUse("Email")) << "he may want to be somebody else";
  EXPECT_FALSE(CanUse("GoOnAsGuest"));
  // Raised by hand as if the spaces had been found. The notice waits for his profile as well, so
  // this success must not take it away.
  ZevConfig::Instance->Owner().GetDownwards<content::GetSpaceAlias>()->onSuccess.Raise({});
  EXPECT_TRUE(IsSeen("Unreachable")) << "the spaces are known, but he isn't";
  Press("TryAgain");
  EXPECT_FALSE(IsSeen("Unreachable"));
  world.Seconds(6);
  EXPECT_TRUE(IsSeen("Unreachable"));
  local->GetBackend().SetPaused(false);
  ASSERT_TRUE(Until(ZevConfig::IsLoggedIn));
  EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
}

TEST_F(GuestTest, WhoeverHasAnAccountThatIsRefusedReadsWhyAndCanGoOnAsAGuest) {
  InAnEarlierRun([this] { GetAnAccount(); });
  // The server below holds this by reference, so the assignment further down changes what the
  // running program is told: first a 403, then a body that reports the failure itself.
  engine::HttpResponse no(403, R"({"message": "This account is closed"})");
  engine::HttpServer front;
  front.Answer("/**", [&](const engine::HttpRequest& request) {
    // The real backend answers first, and the refusal takes the answer's place when the account's
    // email occurs in it. The guest's answers pass through.
    const auto answer = local->GetBackend().Respond(request);
    return answer.body.find(kEmail) == answer.body.npos ? answer : no;
  });
  Start([&] { SetBackend(front.Address()); });
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  // The reason has to be told once. After that neither a sign-in nor another notice may follow, so
  // a refusal isn't taken for an outage that calls for more attempts.
  const auto readsWhyAndStays = [this] {
    EXPECT_THAT(NextToast(), testing::HasSubstr("This account is closed"));
    EXPECT_FALSE(Until([] { return IsSeen("Unreachable") || ZevConfig::IsLoggedIn(); }, 1000));
    EXPECT_THAT(Toasts(), testing::IsEmpty());
  };
  readsWhyAndStays();
  Click("GoOnAsGuest");
  ASSERT_TRUE(ArrivesAsHimself());
  SignOut();
  EXPECT_TRUE(world.Until([] { return Toasts().empty(); }, 10));
  no = R"({"success": false, "message": "This account is closed"})";
  SignIn(kPassword);
  readsWhyAndStays();
  Click("OtherEmail");
  Click("GoOnAsGuest");
  EXPECT_TRUE(ArrivesAsHimself());
}

TEST_F(GuestTest, WhateverAnswersInsteadOfTheBackendHeComesInByHimselfAfterwards) {
  EXPECT_TRUE(ArrivesThoughOthersAnswer());
  EXPECT_EQ(ZevConfig::userProfile()->user_id, 1);
}

TEST_F(GuestTest, WhateverAnswersInsteadOfTheBackendNobodyLosesHisAccount) {
  InAnEarlierRun([this] { GetAnAccount(); });
  EXPECT_TRUE(ArrivesThoughOthersAnswer());
  EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
}

TEST_F(GuestTest, WhoTypesAPasswordBeforeHisSavedSignInHasGoneThroughIsWhoHeSaysOrNobody) {
  InAnEarlierRun([this] { GetAnAccount(); });
  std::atomic<bool> fails = true;
  engine::HttpServer front;
  front.Answer("/**", [&](const engine::HttpRequest& request) {
    const bool isProfile = request.Path() == "/api/v1/profile";
    return isProfile && fails ? engine::HttpResponse(503) : local->GetBackend().Respond(request);
  });
  Start([&] { SetBackend(front.Address()); });
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(Until([] { return IsSeen("Unreachable"); }));
  SignIn("wrong");
  EXPECT_TRUE(Until([] {
    return engine::Join(Toasts(), " ").find("the password is wrong") != std::string::npos;
  }));
  // The profile would be answered from now on, but he has typed a password since. The saved
  // sign-in must not go through any more, even though that password was wrong.
  fails = false;
  EXPECT_FALSE(Until([] { return ZevConfig::IsLoggedIn() || IsSeen("Unreachable"); }, 1000));
  EXPECT_TRUE(CanUse("Enter"));
  SignIn(kPassword);
  EXPECT_EQ(NextToast(), "You are signed in");
  EXPECT_EQ(ZevConfig::userProfile()->email, kEmail);
}

TEST_F(GuestTest, AWindowInWhichHeIsStillAGuestMakesNobodyElseOne) {
  Start();
  ASSERT_TRUE(ArrivesAsHimself());
  // Meanwhile he has signed in with his account in another one.
  Credentials::Set(kToken, "of his account");
  // Writing to the saved values directly stands in for the other window. When this one fetches its
  // profile again, it must not mark him as a guest once more.
  engine::Preferences::Set("WasGuestLast", 0);
  session::ZevLogin::instance->GetProfile();
  EXPECT_FALSE(Until([] { return engine::Preferences::Int("WasGuestLast") != 0; }, 500));
}

TEST_F(GuestTest, WhoeverClosesTheQuestionForHisCodeCanGoOnWithIt) {
  Start([this] {
    // The first person is the guest. Without tokens he has to sign in with his kept password, and
    // the second factor makes the backend ask for a code as well.
    ChangeBackend([](auto& data) {
      data.people[0].secondFactor = "123456";
      data.tokens.clear();
    });
  });
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(Until([] { return IsSeen("SecondFactor"); }));
  Close("SecondFactor");
  world.Frames(2);
  Click("GoOnAsGuest");
  ASSERT_TRUE(Until([] { return IsSeen("SecondFactor"); }));
  Type("Code", "123456");
  Click("Confirm");
  EXPECT_TRUE(ArrivesAsHimself());
}

TEST_F(GuestTest, EachTimeThatHisSessionEndsAButtonLeadsBackIn) {
  Start();
  // Goes round twice, as a button that works just once would fail in the second turn. The request
  // carries a token that the backend has forgotten, which ends the session.
  for (int visit = 0; visit < 2; ++visit) {
    ASSERT_TRUE(ArrivesAsHimself());
    ChangeBackend([](auto& data) { data.tokens.clear(); });
    world.Add<session::PatchProfileApiRequest>().Send();
    ASSERT_TRUE(Until([] { return IsSeen("SignInAgain"); }));
    Click("SignInAgain");
    ASSERT_TRUE(Until([] { return IsSeen("GoOnAsGuest"); }));
    Click("GoOnAsGuest");
  }
}

TEST_F(GuestTest, BeforeHeSignsOutHeIsToldWhichButtonBringsHimBack) {
  Start();
  ASSERT_TRUE(ArrivesAsHimself());
  Click("SignOut");
  // The hint has to name the button by the very text that the table holds for it, so the two are
  // compared in each language.
  const auto button = engine::Assets::Load<engine::StringTable>("texts/SignIn");
  for (const auto& locale : engine::Locales::All()) {
    engine::Locales::Select(locale);
    EXPECT_THAT(engine::Scenes::FindObject("HowToReturn")->Get<engine::Label>()->text,
                testing::HasSubstr(button->Find("asGuest")));
  }
}

TEST_F(GuestTest, WhomEarlierVersionsHaveKeptComesBackToo) {
  const std::string email = Kept("email"), password = Kept("password");
  // The first round leaves him just the token, the second adds email and password under keys of
  // their own. He signs out and returns in both, so the token alone must be enough to make him
  // somebody who can come back.
  for (const bool hasPassword : {false, true}) {  // else a token
    Credentials::Delete("Guests");
    if (hasPassword) {
      Credentials::Set("GuestEmail", email);
      Credentials::Set("GuestPassword", password);
    }
    InAnEarlierRun([this] {
      ASSERT_TRUE(ArrivesAsHimself());
      SignOut();
      world.Seconds(1);
      Click("GoOnAsGuest");
      EXPECT_TRUE(ArrivesAsHimself());
    });
  }
}

TEST_F(GuestTest, AWorldThatHasForgottenHimMakesANewOne) {
  const std::string before = Kept("email");
  Prepare();
  ChangeBackend([](auto& data) { data.people.clear(); });
  engine::OpenScene("scenes/First");  // both at once, as the program does
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  // A set is sorted and holds no repeats, so the check below means that this text was told and no
  // other, however often it was seen.
  std::set<std::string> told;
  ASSERT_TRUE(Until([&] {
    if (!IsSeen("NoticeList")) return false;
    for (const auto& toast : Toasts()) told.insert(toast);
    return told.contains("You are signed in");
  }));
  EXPECT_THAT(told, testing::ElementsAre("You are signed in")) << "he has nothing to do";
  ASSERT_TRUE(Arrives());
  EXPECT_NE(ZevConfig::userProfile()->email, before);
  EXPECT_EQ(ZevConfig::userProfile()->email, Kept("email"));
}

TEST_F(GuestTest, WhenHisWorldIsBackAfterOthersAtItsAddressHeIsWhoHeWas) {
  const std::string data = world.platform.folder + "/backend.json", aside = data + ".aside";
  std::filesystem::rename(data, aside);
  // Both turns start without backend data, so two other guests are made at the same address. With
  // the first data back he has to be found again, though a later guest is now the first in the
  // kept list.
  for (int i = 0; i < 2; ++i) {
    std::filesystem::remove(data);
    InAnEarlierRun([this] { EXPECT_TRUE(Arrives()); });
  }
  std::filesystem::rename(aside, data);
  const std::string email = Kept("email");
  Start();
  EXPECT_TRUE(ArrivesAsHimself());
  EXPECT_NE(Kept("email"), email);
}

TEST_F(GuestTest, WhoStartsTwoProgramsAtOnceIsOneGuest) {
  for (const auto* file : {"/backend.json", "/data/credentials.json"}) {
    ASSERT_TRUE(std::filesystem::remove(world.platform.folder + file));
  }
  // From here two processes run the same lines, and as the backend's data and the credentials were
  // removed, both begin without a guest.
  const pid_t other = fork();
  Start();
  EXPECT_TRUE(Arrives());
  // The child reports its failures as its exit code, and _exit keeps it from running the parent's
  // remaining tests and clean-up.
  if (other == 0) _exit(HasFailure());
  int status = 0;
  waitpid(other, &status, 0);
  EXPECT_EQ(status, 0);
  ChangeBackend([](auto& data) { EXPECT_EQ(data.people.size(), 1u); });
}

TEST_F(GuestTest, AnotherWorldNeitherHearsOfHisTokenNorReplacesIt) {
  const std::string file = engine::Folders::Persistent() + "/credentials.json";
  const std::string kept = engine::ReadFile(file), token = Credentials::Get(kToken);
  const local::WorldServers other({.assets = ASSETS, .data = world.platform.folder + "/other"});
  std::filesystem::create_directories(engine::Folders::Persistent() + "/worlds/where he was once");
  Start([&] { WorldAddress::Ask("127.0.0.1:" + std::to_string(other.Ports().backend)).Use(); });
  EXPECT_FALSE(ZevConfig::IsTokenSet());
  ASSERT_TRUE(Arrives());
  EXPECT_TRUE(Until(
      [] { return engine::Join(Toasts(), " ").find("You are new here") != std::string::npos; }));
  // Signing out and saving are done in the other world, and the credentials file of the first must
  // still be the same to the byte.
  SignOut();
  engine::Preferences::Save();
  EXPECT_EQ(engine::ReadFile(file), kept);
}

TEST_F(GuestTest, AWorldIsTheSameInUpperCase) {
  const std::string root = engine::Folders::Persistent();
  // Use moves the persistent folder to that of the world, so it is set back to the root first;
  // otherwise the second call would start from the folder of the first.
  const auto folderOf = [&](const std::string& host) {
    engine::Folders::SetPersistent(root);
    WorldAddress{.host = host, .ports = {.backend = 4711}, .isOwn = false}.Use();
    return engine::Folders::Persistent();
  };
  // The %3A is the colon before the port. The folder is written in capitals, and a host in small
  // letters has to find it instead of beginning an empty one.
  std::filesystem::create_directories(root + "/worlds/http_OLD%3A4711");
  Start([&] {
    EXPECT_EQ(folderOf("TOWER"), folderOf("tower"));
    EXPECT_THAT(folderOf("old"), testing::EndsWith("http_OLD%3A4711")) << "it was entered before";
    EXPECT_NE(folderOf("old"), folderOf("older"));
    engine::Folders::SetPersistent(root);
    WorldAddress{.ports = local->Ports()}.Use();
  });
}

TEST_F(GuestTest, AWorldThatNamesTheBackendOfAnotherDoesNotGetItsAccount) {
  local::WorldServers other({.assets = ASSETS, .data = world.platform.folder + "/other"});
  const std::uint16_t port = other.Ports().backend;
  Start([&] {
    // The other world gives the ports of the guest's own as if they were its own. The program must
    // keep to the port that was entered and find no token for it.
    other.GetBackend().AnswerRaw("GET /local/ports", [ports = local->Ports()](auto&, auto&) {
      return WriteJson(engine::Json::Object{{"data", engine::ToJson(ports)}});
    });
    WorldAddress::Ask("127.0.0.1:" + std::to_string(port)).Use();
  });
  EXPECT_EQ(WorldAddress::Used().ports.backend, port);
  EXPECT_FALSE(ZevConfig::IsTokenSet());
}

}  // namespace
}  // namespace zevrin::app
