#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/platform/CommandLine.h"
#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/GuestCredentials.h"
#include "quellin/cloud/QuellinCloud.h"
#include "quellin/cloud/tests/CloudWorld.h"

namespace quellin::cloud {
namespace {

using engine::HttpRequest;
using engine::HttpResponse;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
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
  }

  /// Counts how often the cloud is asked for a login.
  void CountLogins() {
    world.cloud.Answer("/login/**", [this](const HttpRequest&) {
      ++logins;
      return R"({"session_token": "token", "id": "ada"})";
    });
  }

  PlayerAccount::Ptr Ended(const LoginOperation& login) {
    EXPECT_TRUE(world.Live([&] { return login.IsCompleted(); }));
    return login.Result();
  }

  CloudWorld world;
  std::vector<std::string> events;
  std::atomic<int> logins = 0;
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
  EXPECT_TRUE(services->IsLoggedIn());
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
    EXPECT_EQ(result.errorType, LoginErrorType::ConnectionError);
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
  Prefs().SetString("Quellin.Projproject.IdDefaultGuest.AuthUserName", "old name");
  Prefs().SetString("Quellin.Projproject.IdDefaultGuest.AuthGuestPassword", "old password");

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
  EXPECT_EQ(CloudService::ForSimulator(), services);
  ASSERT_TRUE(world.Live([&] { return services->IsLoggedIn(); }));
  world.Frames(1, 24 * 60 * 60);
  const auto account = services->Auth().GetPlayerAccount();
  ASSERT_TRUE(world.Live([&] { return account->GetSessionToken().text == "renewed 2"; }));
  EXPECT_THAT(tokens, ElementsAre("given", "renewed 1"));
  engine::Application::End();
  EXPECT_THAT(PlayerAccount::All(), ElementsAre());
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
  EXPECT_EQ(info.Result().identities.size(), 3u);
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

}  // namespace
}  // namespace quellin::cloud
