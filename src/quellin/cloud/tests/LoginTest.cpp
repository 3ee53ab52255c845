#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <mutex>

#include "engine/loop/Clock.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Folders.h"
#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/GuestCredentials.h"
#include "quellin/cloud/QuellinCloud.h"
#include "quellin/cloud/tests/CloudWorld.h"

namespace quellin::cloud {
namespace {

using engine::HttpRequest;
using engine::HttpResponse;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

struct LoginTest : testing::Test {
  LoginTest() {
    QuellinCloud::OnLoggingIn.Add([this](auto&) { events.push_back("logging in"); });
    QuellinCloud::OnLoggedIn.Add([this](auto&) { events.push_back("logged in"); });
    QuellinCloud::OnLoggingOut.Add([this](auto&) { events.push_back("logging out"); });
    QuellinCloud::OnLoggingInFailed.Add([this](const LoginOperationError& error) {
      events.push_back(TextOf("failed ", error.Type()));
    });
  }

  ~LoginTest() override {
    QuellinCloud::OnLoggingIn.RemoveAll();
    QuellinCloud::OnLoggedIn.RemoveAll();
    QuellinCloud::OnLoggingOut.RemoveAll();
    QuellinCloud::OnLoggingInFailed.RemoveAll();
    PlayerAccount::OnMainChanged.RemoveAll();
    PlayerAccount::OnMainLoggedIn.RemoveAll();
  }

  /// Counts how often the cloud is asked for a login. It answers once it may.
  void CountLogins() {
    world.cloud.Answer("/login/**", [this](const HttpRequest&) {
      ++logins;
      mayAnswer.wait(false);
      return R"({"session_token": "token", "id": "ada"})";
    });
  }

  PlayerAccount::Ptr Ended(const LoginOperation& login) {
    EXPECT_TRUE(world.Live([&] { return login.IsCompleted(); }));
    return login.Result();
  }

  /// Logs a service in, and gives its account.
  PlayerAccount::Ptr LogIn(CloudService& services, const LoginInfo& info) {
    services.Auth().GetRequestFactory().throttle.requestInterval = 0;
    EXPECT_EQ(world.Ended(services.Auth().Login(info)).Result().errorMessage, "");
    return services.Auth().GetPlayerAccount();
  }

  template <class T>
  PlayerAccountOperation<T> Done(PlayerAccountOperation<T> operation) {
    world.Ended(operation.Completion()).Forget();
    return operation;
  }

  void Refuse(const char* pattern, const char* code) {
    world.cloud.Answer(pattern, [code](auto&) { return zevrin::local::CloudError(400, code); });
  }

  static LoginInfo Named(const char* name) { return LoginInfo::WithPassword(name, "secret", true); }
  static LoginInfo OlderGuest() {
    Prefs().SetString("Quellin.Projproject.IdDefaultGuest.AuthUserName", "old name");
    Prefs().SetString("Quellin.Projproject.IdDefaultGuest.AuthGuestPassword", "old password");
    return LoginInfo::ForGuest("project", {"DefaultGuest"});
  }

  CloudWorld world;
  std::vector<std::string> events;
  std::atomic<int> logins = 0;
  std::atomic<bool> mayAnswer = true;
};

TEST_F(LoginTest, AGuestLogsInAndIsTheSameAtTheNextStart) {
  const auto first = Ended(QuellinCloud::LoginAsGuest());
  ASSERT_TRUE(first);
  EXPECT_TRUE(first->IsLoggedIn() && first->IsGuest() && first->IsNewPlayer() && first->IsMain());
  EXPECT_THAT(events, ElementsAre("logging in", "logged in"));
  const auto id = first->Id();
  first->Dispose();
  EXPECT_FALSE(first->IsLoggedIn());
  EXPECT_THAT(PlayerAccount::All(), ElementsAre());
  EXPECT_EQ(events.back(), "logging out");

  world.Seconds(2);
  const auto second = Ended(QuellinCloud::LoginAsGuest());
  ASSERT_TRUE(second);
  EXPECT_EQ(second->Id(), id);
  EXPECT_FALSE(second->IsNewPlayer());
  second->Dispose();
}

TEST_F(LoginTest, WhoLogsInWithTheSameCredentialsSharesTheAccount) {
  CountLogins();
  const auto info = LoginInfo::WithPassword("ada", "secret", true);
  const auto first = QuellinCloud::Login(info), second = QuellinCloud::Login(info);
  const auto services = CloudService::ForClient();
  const auto third = services->Auth().Login(info);
  const auto account = Ended(first);
  ASSERT_TRUE(account);
  EXPECT_EQ(Ended(second), account);
  EXPECT_TRUE(world.Ended(third).Result().HasSucceeded());
  EXPECT_TRUE(world.Live([&] { return services->IsLoggedIn(); }));
  EXPECT_EQ(Ended(QuellinCloud::Login(info)), account) << "also once it is logged in";
  EXPECT_EQ(logins, 1);

  account->Dispose();
  account->Dispose();
  services->Dispose();
  EXPECT_TRUE(account->IsLoggedIn()) << "somebody still uses it";
  account->Dispose();
  EXPECT_FALSE(account->IsLoggedIn());
}

TEST_F(LoginTest, ASecondLoginGoesOnAloneWhenTheFirstIsCancelled) {
  const auto info = LoginInfo::WithToken(LoginType::Jwt, "jwt");
  engine::CancelSource cancel;
  const auto services = CloudService::ForClient(), others = CloudService::ForClient();
  const auto first = services->Auth().Login(info, cancel.Token());
  const auto second = others->Auth().Login(info);
  cancel.Cancel();
  EXPECT_TRUE(world.Ended(second).Result().HasSucceeded());
  EXPECT_EQ(first.Status(), engine::TaskStatus::Cancelled);
  EXPECT_FALSE(services->Auth().LoggedIn());
}

TEST_F(LoginTest, AJoinedLoginOutlivesTheOneThatWasGivenUp) {
  const auto cancelOnceAsked = [this](engine::CancelSource& cancel) {
    EXPECT_TRUE(world.Live([this] { return logins > 0; }));
    cancel.Cancel();
    mayAnswer = true;
    mayAnswer.notify_all();
  };
  for (const bool isAsked : {false, true}) {
    SCOPED_TRACE(isAsked);
    engine::CancelSource cancel;
    mayAnswer = !isAsked;
    if (isAsked) CountLogins();
    const auto first = QuellinCloud::LoginAsGuest({}, cancel.Token());
    if (isAsked) cancelOnceAsked(cancel);
    const auto second = QuellinCloud::LoginAsGuest();
    cancel.Cancel();
    const auto account = Ended(second);
    ASSERT_TRUE(account);
    world.Frames(5);
    EXPECT_TRUE(first.IsCanceled());
    EXPECT_TRUE(account->IsLoggedIn());
    EXPECT_TRUE(account->Services());
    account->Dispose();
    EXPECT_FALSE(account->IsLoggedIn());
  }
}

TEST_F(LoginTest, AnAccountOutlivesTheServicesThatLoggedItIn) {
  const auto info = Named("ada");
  auto maker = CloudService::ForClient(), sharer = CloudService::ForClient();
  const auto account = LogIn(*maker, info);
  LogIn(*sharer, info);
  EXPECT_EQ(Ended(QuellinCloud::Login(info)), account);
  maker->Dispose();
  EXPECT_TRUE(account->IsLoggedIn() && sharer->Auth().LoggedIn());
  EXPECT_EQ(Done(account->GetInfo()).Result().username, "ada");
  sharer->Dispose();
  EXPECT_TRUE(account->IsLoggedIn());
  account->Dispose();
  EXPECT_FALSE(account->IsLoggedIn());
  EXPECT_THAT(PlayerAccount::All(), IsEmpty());
}

TEST_F(LoginTest, AGuestWhomSomebodySharesIsLentToNobodyElse) {
  const auto guestOf = [&](const CloudService::Ptr& services) {
    return LogIn(*services, LoginInfo::ForGuest("project", services->GetCloudUniqueId()));
  };
  const auto maker = CloudService::ForClient();
  const auto shared = guestOf(maker);
  const auto sharer = CloudService::ForClient({"sharer"});
  LogIn(*sharer, LoginInfo::ForGuest(shared->GetGuestId()));
  maker->Dispose();
  EXPECT_NE(guestOf(CloudService::ForClient())->Id(), shared->Id());
  const auto id = shared->Id();
  sharer->Dispose();
  EXPECT_EQ(guestOf(CloudService::ForClient())->Id(), id) << "nobody uses him any more";
}

TEST_F(LoginTest, TheLatestLoginWinsOverOlderOnesThatWait) {
  const auto ada = Ended(QuellinCloud::Login(Named("ada")));
  const auto services = CloudService::ForClient();
  auto& auth = services->Auth();
  const auto first = auth.Login(Named("bob")), second = auth.Login(Named("bob")),
             last = auth.Login(Named("ada"));
  EXPECT_TRUE(world.Ended(last).Result().HasSucceeded());
  EXPECT_EQ(world.Ended(first).Status(), engine::TaskStatus::Cancelled);
  EXPECT_EQ(world.Ended(second).Status(), engine::TaskStatus::Cancelled);
  EXPECT_EQ(auth.GetPlayerAccount(), ada);
}

TEST_F(LoginTest, FailsOnceWithTheRightError) {
  struct Case {
    std::optional<HttpResponse> answer;
    LoginErrorType type;
    std::string message;
  };
  const Case cases[] = {
      {{}, LoginErrorType::InvalidCredentials, "invalid username and password"},
      {"<html>", LoginErrorType::InvalidResponse, "unable to deserialize"},
      {"", LoginErrorType::InvalidResponse, "unable to deserialize"},
      {"{}", LoginErrorType::InvalidResponse, "no session token"},
      {HttpResponse(403, R"({"error_code": "ERR_DISABLED", "hint": "not here"})"),
       LoginErrorType::InvalidConfig, "dashboard.quellin.example\n\nnot here"},
  };
  for (const auto& [answer, type, message] : cases) {
    events.clear();
    if (answer) world.cloud.Answer("/login/userpass", [=](auto&) { return *answer; });
    const auto login = QuellinCloud::Login(LoginInfo::WithPassword("ada", "secret", false));
    EXPECT_EQ(Ended(login), nullptr);
    EXPECT_EQ(login.Error()->Type(), type) << message;
    EXPECT_THAT(login.Error()->Message(), HasSubstr(message));
    EXPECT_THAT(events, ElementsAre("logging in", TextOf("failed ", type)));
    EXPECT_THAT(PlayerAccount::All(), ElementsAre());
  }
  EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr("secret"))));
}

TEST_F(LoginTest, SucceedsWhereWebSocketsAreBlocked) {
  world.cloud.AdmitSockets(false);
  const auto account = Ended(QuellinCloud::LoginAsGuest());
  ASSERT_TRUE(account);
  EXPECT_TRUE(account->Services()->IsLoggedIn());
  account->Dispose();
}

TEST_F(LoginTest, FailsWhenTheCloudStaysSilent) {
  std::atomic<bool> isAsked = false;
  world.cloud.Answer("/login/guest", [&](auto&) {
    isAsked = true;
    return HttpResponse::HangUp();
  });
  const auto login = QuellinCloud::LoginAsGuest();
  ASSERT_TRUE(world.Live([&] { return isAsked.load(); }));
  world.Seconds(16);
  EXPECT_EQ(login.Error()->Type(), LoginErrorType::ServerError);
  EXPECT_THAT(events, ElementsAre("logging in", "failed ServerError"));
}

/// Takes connections and says nothing.
struct SilentServer {
  SilentServer() {
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    if (bind(socket, generic, size) != 0 || listen(socket, 8) != 0) throw std::runtime_error("?");
    getsockname(socket, generic, &size);
    port = ntohs(address.sin_port);
  }
  ~SilentServer() { close(socket); }
  int socket = ::socket(AF_INET, SOCK_STREAM, 0);
  int port = 0;
};

TEST_F(LoginTest, FailsWhenThereIsNoConnection) {
  const auto fail = [&](int port, double seconds) {
    events.clear();
    world.settings.playApiEndpoint = TextOf("http://localhost:", port);
    const auto services = CloudService::ForClient({}, world.settings);
    const auto login = services->Auth().LoginAsGuest();
    if (seconds > 0) world.Seconds(seconds);
    const auto result = world.Ended(login).Result();
    EXPECT_EQ(result.loginErrorType, LoginErrorType::ConnectionError);
    EXPECT_THAT(events, ElementsAre("logging in", "failed ConnectionError"));
    return result.errorMessage;
  };
  const SilentServer silent;
  EXPECT_EQ(fail(silent.port, 15.1),
            "Logging in failed because of connection failure.\n\nConnectionError: Aborting because "
            "WebSocket connection failed to be established within 15 seconds.");
  EXPECT_THAT(fail(1, 0), HasSubstr("WebSocket connection failed because of a server error."));
}

TEST_F(LoginTest, IsLoggedOutWhenTheCloudClosesTheConnection) {
  const auto account = Ended(QuellinCloud::LoginAsGuest());
  ASSERT_TRUE(account);
  world.cloud.CloseConnections("another client");
  ASSERT_TRUE(world.Live([&] { return !account->IsLoggedIn(); }));
  EXPECT_THAT(events, ElementsAre("logging in", "logged in", "logging out", "failed ServerError"));
}

TEST_F(LoginTest, AGuestOfAnOlderVersionIsGivenAGuestId) {
  const auto older = LoginInfo::WithPassword("old name", "old password", true);
  Ended(QuellinCloud::Login(older))->Dispose();
  OlderGuest();

  const auto account = Ended(QuellinCloud::LoginAsGuest());
  ASSERT_TRUE(account);
  const auto id = account->Id();
  EXPECT_TRUE(account->IsGuest());
  account->Dispose();
  EXPECT_EQ(LoginInfo::ForGuest("project", {"DefaultGuest"}).Type(), LoginType::Guest);
  const auto again = Ended(QuellinCloud::LoginAsGuest());
  ASSERT_TRUE(again);
  EXPECT_EQ(again->Id(), id) << "the guest id opens the same account";
  again->Dispose();
}

TEST_F(LoginTest, ASimulatorRenewsItsSessionOnceADay) {
  std::vector<std::string> tokens;
  world.cloud.Answer("/session", [&](const HttpRequest& request) {
    tokens.push_back(request.headers.Get(SessionTokenHeader));
    return TextOf(R"({"session_token": "renewed )", tokens.size(), "\"}");
  });
  engine::CommandLine::Set({"simulator", "--quellin-auth-token", "given"});
  const auto services = CloudService::ForSimulator();
  ASSERT_TRUE(world.Live([&] { return services->IsLoggedIn(); }));
  world.Frames(1, 24 * 60 * 60);
  const auto account = services->Auth().GetPlayerAccount();
  ASSERT_TRUE(world.Live([&] { return account->GetSessionToken().text == "renewed 2"; }));
  EXPECT_THAT(tokens, ElementsAre("given", "renewed 1"));
  engine::Application::End();
  EXPECT_THAT(PlayerAccount::All(), ElementsAre());
}

TEST_F(LoginTest, TheLoginOfSimulatorsOutlastsEachOfThem) {
  world.cloud.Answer("/session", [](auto&) { return R"({"session_token": "new", "id": "7"})"; });
  engine::CommandLine::Set({"simulator", "--quellin-auth-token", "given"});
  const auto one = CloudService::ForSimulator(), other = CloudService::ForSimulator();
  EXPECT_TRUE(world.Ended(one->WaitForCloudServiceLoginAsync()).Result());
  EXPECT_EQ(PlayerAccount::Main()->ToString(), "Simulator 7 (Main)");
  one->Dispose();
  EXPECT_TRUE(other->IsLoggedIn());
  EXPECT_TRUE(CloudService::ForSimulator()->IsLoggedIn());

  other->Auth().Dispose();
  const auto next = CloudService::ForSimulator();
  EXPECT_TRUE(world.Ended(next->WaitForCloudServiceLoginAsync()).Result());
}

TEST_F(LoginTest, ASimulatorWithoutATokenSaysSoAndHasNoAccount) {
  const auto services = CloudService::ForSimulator();
  ASSERT_TRUE(world.Live([&] { return world.lines.Texts().size() >= 2; }));
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("AuthToken was null or empty"),
                                               HasSubstr("SessionToken was null or empty")));
  EXPECT_THAT(events, IsEmpty());
}

TEST_F(LoginTest, AnAccountChangesInTheCloudAndHere) {
  const auto account = Ended(QuellinCloud::LoginAsGuest());
  ASSERT_TRUE(account);
  const auto succeeds = [&](const auto& operation) {
    EXPECT_TRUE(world.Live([&] { return operation.IsCompleted(); }));
    if (const auto error = operation.Error()) ADD_FAILURE() << error->ToString();
    return operation.IsCompletedSuccessfully();
  };
  const auto jwt = LoginInfo::WithToken(LoginType::Jwt, "jwt");
  succeeds(account->SetDisplayInfo("Ada", "https://ava.test/ada"));
  succeeds(account->Link(jwt));
  succeeds(account->Link(LoginInfo::WithPassword("ada", "secret", false)));
  EXPECT_EQ(PlayerAccount::Find(jwt), account);
  EXPECT_EQ(account->Username(), "ada");

  const auto info = account->GetInfo();
  succeeds(info);
  EXPECT_EQ(info.Result().displayName, account->DisplayName());
  const auto is = [](IdentityType type) { return testing::Field(&Identity::type, type); };
  EXPECT_THAT(info.Result().identities, ElementsAre(is(IdentityType::Guest), is(IdentityType::Jwt),
                                                    is(IdentityType::UsernameAndPassword)));
  EXPECT_EQ(engine::FromJson<IdentityType>("Steam"), IdentityType::Unknown);
  EXPECT_THAT(TextOf(info), HasSubstr("Username = ada, DisplayName = Ada"));
  EXPECT_GT(info.Result().createdAt, 0);

  succeeds(account->Unlink(LoginType::Guest));
  EXPECT_FALSE(account->IsGuest());
  const auto twice = account->Unlink(LoginType::Guest);
  EXPECT_EQ(twice.Error()->Type(), PlayerAccountErrorType::IdentityNotFound);

  const auto code = account->GetOneTimeCode();
  succeeds(code);
  const auto elsewhere = Ended(QuellinCloud::Login(LoginInfo::WithOneTimeCode(code.Result())));
  ASSERT_TRUE(elsewhere);
  EXPECT_EQ(elsewhere->Id(), account->Id());
  elsewhere->Dispose();

  account->Dispose();
  EXPECT_EQ(account->GetInfo().Error()->Type(), PlayerAccountErrorType::NotLoggedIn);
}

TEST_F(LoginTest, NoOtherGuestTakesThePlaceOfAStoredOne) {
  const auto pooledGuest = [&] {
    const auto services = CloudService::ForClient();
    world.Ended(services->Auth().LoginAsGuest()).Result();
    return services->Auth().GetPlayerAccountId();
  };
  const auto id = pooledGuest();
  const auto nameless = Ended(QuellinCloud::LoginAsGuest({}));
  EXPECT_EQ(nameless->GetCloudUniqueId().text, "DefaultGuest");
  nameless->Dispose();
  Ended(QuellinCloud::Login(LoginInfo::ForGuest(GuestId{"of another device"})))->Dispose();
  EXPECT_EQ(pooledGuest(), id);
}

TEST_F(LoginTest, AnAccountThatHasEndedCannotActForTheNextPlayer) {
  const auto services = CloudService::ForClient();
  const auto ada = LogIn(*services, Named("ada"));
  world.cloud.AdmitSockets(false);
  ASSERT_TRUE(world.Live([&] { return !services->IsConnectedToCloud(); }));
  const auto waiting = ada->SetDisplayInfo("Ada");
  ada->Logout();
  world.cloud.AdmitSockets(true);
  world.Seconds(1.1);
  ASSERT_TRUE(world.Live([&] { return services->IsConnectedToCloud(); }));
  const auto bob = LogIn(*services, Named("bob"));

  for (const auto& text : {TextOf(Done(waiting)), TextOf(Done(ada->SetDisplayInfo("Ada"))),
                           TextOf(Done(ada->GetOneTimeCode()))}) {
    EXPECT_THAT(text, testing::StartsWith("Faulted: NotLoggedIn: "));
  }
  EXPECT_FALSE(ada->Services());
  ada->Logout();
  EXPECT_TRUE(bob->IsLoggedIn());
  EXPECT_EQ(Done(bob->GetInfo()).Result().displayName, "");
}

TEST_F(LoginTest, SharingAnAccountEndsTheLoginThatWasUnderWay) {
  const auto bob = Ended(QuellinCloud::Login(Named("bob")));
  auto services = CloudService::ForClient();
  const auto first = services->Auth().Login(Named("ada"));
  const auto second = services->Auth().Login(Named("bob"));
  EXPECT_EQ(world.Ended(first).Status(), engine::TaskStatus::Cancelled);
  EXPECT_TRUE(world.Ended(second).Result().HasSucceeded());
  EXPECT_EQ(services->Auth().GetPlayerAccount(), bob);
  EXPECT_THAT(PlayerAccount::All(), ElementsAre(bob));
  services.reset();
  bob->Dispose();
  EXPECT_FALSE(bob->IsLoggedIn()) << "its last owner has let go";
}

TEST_F(LoginTest, LinksOnlyWhatCanBeLinked) {
  const auto services = CloudService::ForClient();
  const auto account = LogIn(*services, Named("ada"));
  for (const auto* name : {"bob", "ada"}) {
    Done(account->Link(Named(name)));
    EXPECT_EQ(account->Username(), name);
  }

  std::vector<std::string> asked;
  world.cloud.Answer("/link/**", [&](const HttpRequest& request) {
    asked.push_back(TextOf(request.method, " ", request.address, " ", request.body));
    return "{}";
  });
  for (const auto& info : {LoginInfo::WithSessionToken({"t"}), LoginInfo::WithOneTimeCode("c")}) {
    EXPECT_THAT(TextOf(Done(account->Link(info))), HasSubstr("InvalidInput"));
    EXPECT_THAT(TextOf(Done(account->Unlink(info.Type()))), HasSubstr("InvalidInput"));
  }
  Done(account->Link(OlderGuest()));
  EXPECT_EQ(account->Username(), "ada");
  Done(account->Unlink(LoginType::LegacyGuest));
  EXPECT_FALSE(account->IsGuest());
  EXPECT_THAT(asked,
              ElementsAre(R"(POST /link/guest {"guest_id":"old nameold password","force":false})",
                          HasSubstr("DELETE /link/guest?guest_id=old%20nameold%20password&")));
}

TEST_F(LoginTest, WhatWasCancelledStaysSoWhenTheCloudRefusesIt) {
  const auto services = CloudService::ForClient();
  const auto account = LogIn(*services, Named("ada"));
  Refuse("/account/email", "ERR_INVALID_INPUT");
  engine::CancelSource cancel;
  const auto operation = account->SetEmail("?", cancel.Token());
  cancel.Cancel();
  EXPECT_EQ(TextOf(Done(operation)), "Canceled");
}

TEST_F(LoginTest, WhoHearsOfAFailureCanTryAgain) {
  world.cloud.Answer("/login/**", [this](auto&) {
    return ++logins == 1 ? HttpResponse(500) : HttpResponse(R"({"session_token": "token"})");
  });
  std::optional<LoginOperation> retry;
  QuellinCloud::OnLoggingInFailed.Add([&](auto&) {
    if (!retry) retry = QuellinCloud::Login(Named("ada"));
  });
  EXPECT_FALSE(Ended(QuellinCloud::Login(Named("ada"))));
  ASSERT_TRUE(retry && Ended(*retry));
  EXPECT_THAT(events, ElementsAre("logging in", "failed ServerError", "logging in", "logged in"));
  retry->Result()->Dispose();
}

TEST_F(LoginTest, TheResultAndTheClientTellWhatKindOfFailureItWas) {
  struct Case {
    const char* refused;
    const char* code;
    const char* kinds;  // outcome, the cloud's kind, the login's kind, number in the log
  };
  const Case cases[] = {
      {"/link/guest", "1", "TooManyRequests TooManyRequests TooManyRequests 157"},
      {"/link/guest", "50", "InvalidCredentials InvalidCredentials InvalidCredentials 145"},
      {"/account", "3", "ServerError ServerError SchemaNotFound 147"},
      {"/account", "22", "FeatureDisabled FeatureDisabled InvalidConfig 151"},
      {"/account", "43", "InvalidApp InvalidApp ServerError 154"},
      {"/account", "44", "OneTimeCodeNotFound OneTimeCodeNotFound OneTimeCodeNotFound 159"},
      {"/account", "50", "ServerError ServerError ServerError 147"},
  };
  for (const auto& [refused, code, kinds] : cases) {
    Refuse(refused, code);
    const auto services = CloudService::ForClient({"DefaultGuest"});
    std::vector<ErrorType> heard;
    services->Auth().OnError.Add([&](const LoginError& error) { heard.push_back(error.type); });
    const auto result = world.Ended(services->Auth().Login(OlderGuest())).Result();
    EXPECT_EQ(TextOf(result.type, " ", result.errorType, " ", result.loginErrorType, " ",
                     static_cast<int>(result.error)),
              kinds);
    EXPECT_THAT(heard, ElementsAre(result.errorType));
    EXPECT_FALSE(result.LoggedIn() || services->IsLoggedIn());
  }

  const auto services = CloudService::ForClient();
  LogIn(*services, Named("ada"));
  const auto twice = services->Auth().Login(Named("ada")).Result();
  EXPECT_TRUE(twice.LoggedIn() && !twice.HasSucceeded());
  std::string reason;
  services->Auth().OnError.Add([&](const LoginError& error) { reason = error.what(); });
  world.cloud.CloseConnections("another client");
  EXPECT_TRUE(world.Live([&] { return reason.ends_with("another client"); }));
}

TEST_F(LoginTest, ASessionLoginHasNoBodyEvenWithoutAToken) {
  std::string body = "not asked";
  world.cloud.Answer("/login/session", [&](const HttpRequest& request) {
    body = request.body;
    return 401;
  });
  Ended(QuellinCloud::Login(LoginInfo::WithSessionToken({})));
  EXPECT_EQ(body, "");
}

TEST_F(LoginTest, WaitingForALoginEndsWithTheService) {
  const auto waiting = CloudService::ForClient()->WaitForCloudServiceLoginAsync();
  EXPECT_EQ(waiting.Status(), engine::TaskStatus::Cancelled);
  world.Frames(2);
}

TEST_F(LoginTest, TellsWhichAccountIsTheMainOne) {
  std::vector<std::string> heard;
  PlayerAccount::OnMainChanged.Add(
      [&](const auto& main) { heard.push_back(main ? main->Username() : "none"); });
  PlayerAccount::OnMainLoggedIn.Add([&](const auto& main) {
    heard.push_back(main->Username() + " is in");
    throw std::runtime_error("a clumsy listener");
  });
  const auto ada = Ended(QuellinCloud::Login(Named("ada")));
  const auto bob = Ended(QuellinCloud::Login(Named("bob")));
  ada->SetAsMain();
  EXPECT_THAT(std::exchange(heard, {}), ElementsAre("ada", "ada is in"));
  bob->SetAsMain();
  bob->Dispose();
  ada->Dispose();
  EXPECT_THAT(heard, ElementsAre("bob", "bob is in", "ada", "ada is in", "none"));
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("a clumsy listener")).Times(3));
}

TEST_F(LoginTest, EachConnectionIsReportedUnderAnIdThatLasts) {
  std::mutex mutex;
  std::vector<engine::Json> reports;
  world.cloud.Answer("POST /analytics", [&](const HttpRequest& request) {
    const std::lock_guard lock(mutex);
    reports.push_back(engine::ParseJson(request.body));
    return "{}";
  });
  world.settings.simulatorSlug = "slug";
  for (std::size_t start = 1; start <= 2; ++start) {
    SetPrefs(
        std::make_unique<FilePrefs>(engine::Folders::Persistent() + "/saved"));  // what was saved
    const auto services = CloudService::ForClient({}, world.settings);
    ASSERT_TRUE(world.Live([&] {
      const std::lock_guard lock(mutex);
      return reports.size() == start;
    }));
  }
  const auto id = reports[0]["analytics_id"].Text();
  EXPECT_THAT(id, testing::MatchesRegex("[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}"));
  const auto now = std::chrono::floor<std::chrono::milliseconds>(engine::Clock::Utc());
  const auto time = *reports[1]["timestamp_ms"].As<std::int64_t>();
  EXPECT_NEAR(time, now.time_since_epoch().count(), 60'000);
  EXPECT_EQ(engine::WriteJson(reports[1]),
            TextOf(R"({"timestamp_ms":)", time, R"(,"analytics_id":")", id,
                   R"(","event_name":"connection","sdk_ver":")", world.settings.SdkVersion(),
                   R"(","rs_ver":")", world.settings.RsVersion(),
                   R"(","sim_slug":"slug","schema_id":"5c4e3a7b"})"));
}

TEST(LoginInfo, ShowsNoSecret) {
  const std::pair<LoginInfo, const char*> cases[] = {
      {LoginInfo::ForGuest(GuestId{"s"}), R"(Guest: { GuestId:"********" })"},
      {LoginInfo::WithPassword("ann", "s", true),
       R"(Password: { Username:"ann", Password:"********" })"},
      {LoginInfo::WithOneTimeCode("s"), R"(OneTimeCode: { OneTimeCode:"********" })"},
      {LoginInfo::WithSteam("s", "me"), R"(Steam: { Ticket:"********", Identity:"me" })"},
      {LoginInfo::WithToken(LoginType::Jwt, "s"), R"(Jwt: { Token:"********" })"},
  };
  for (const auto& [info, text] : cases) EXPECT_EQ(info.ToString(), text);
}

}  // namespace
}  // namespace quellin::cloud
