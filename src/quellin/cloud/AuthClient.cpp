#include "quellin/cloud/AuthClient.h"

#include "engine/loop/Clock.h"
#include "quellin/cloud/FailureKinds.h"
#include "quellin/cloud/GuestCredentials.h"
#include "quellin/cloud/QuellinCloud.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/cloud/Tell.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::cloud {
namespace {

constexpr double kSessionRenewal = 24 * 60 * 60;  // seconds

/// Hears what goes wrong with the web socket while somebody waits for it.
class SocketWatch {
 public:
  explicit SocketWatch(RequestFactory& requests) : events_(requests.OnWebSocketEvent()) {
    events_.Add(this, &SocketWatch::Hear);
  }
  ~SocketWatch() { events_.Remove(this, &SocketWatch::Hear); }
  SocketWatch(const SocketWatch&) = delete;
  SocketWatch& operator=(const SocketWatch&) = delete;

  std::string problem;

 private:
  void Hear(WebSocketEvent, const std::string& text) { problem = text; }

  Signal<WebSocketEvent, const std::string&>& events_;
};

std::string Response(std::string_view response) {
  return TextOf("\n\nResponse: ", response);
}

}  // namespace

AuthClient::AuthClient(std::shared_ptr<RequestFactory> requestFactory, std::string projectId,
                       CloudUniqueId uniqueId)
    : requestFactory_(std::move(requestFactory)),
      projectId_(std::move(projectId)),
      uniqueId_(std::move(uniqueId)) {
  requestFactory_->Pushes("/connection/closed").Add(this, &AuthClient::WhenConnectionClosed);
}

AuthClient::~AuthClient() {
  Dispose();
}

void AuthClient::Dispose() {
  if (std::exchange(isDisposed_, true)) return;
  requestFactory_->Pushes("/connection/closed").Remove(this, &AuthClient::WhenConnectionClosed);
  LetGo();
}

PlayerAccountId AuthClient::GetPlayerAccountId() const {
  return account_ ? account_->Id() : PlayerAccountId();
}
SessionToken AuthClient::GetSessionToken() const {
  return account_ ? account_->GetSessionToken() : SessionToken();
}

engine::Task<LoginResult> AuthClient::LoginAsGuest(engine::CancelToken cancel) {
  return Login(LoginInfo::ForGuest(projectId_, uniqueId_), std::move(cancel));
}

engine::Task<LoginResult> AuthClient::Login(LoginInfo info, engine::CancelToken cancel) {
  const auto self = shared_from_this();
  try {
    co_return co_await LogInOrShare(std::move(info), std::move(cancel));
  } catch (const engine::Cancelled& error) {
    const LoginOperationError reported(LoginErrorType::None, error.what(),
                                       log::Error::OperationCanceled, true);
    Tell(QuellinCloud::OnLoggingInFailed, reported);
    throw;
  }
}

engine::Task<LoginResult> AuthClient::LogInOrShare(LoginInfo info, engine::CancelToken cancel) {
  if (isDisposed_) {
    co_return Fail(info.Type(), LoginErrorType::InternalException,
                   log::Error::RuntimeInternalException,
                   Response("Login operation failed because cloud service object has already been "
                            "disposed."));
  }
  if (isLoggedIn_) {
    co_return Fail(info.Type(), LoginErrorType::AlreadyLoggedIn, log::Error::RuntimeAlreadyLoggedIn,
                   "");
  }
  if (auto account = PlayerAccount::Find(info)) {
    co_return co_await Share(std::move(account), std::move(info), std::move(cancel));
  }

  LetGo();  // of a login with other credentials, which is then cancelled
  const auto account = std::make_shared<PlayerAccount>(shared_from_this(), uniqueId_);
  Hold(account);
  if (info.Type() == LoginType::Guest) {
    GuestCredentials(projectId_, uniqueId_).Save(info.GetGuestId());
  }
  account->BeginLogin(info);
  LoginResult result;
  std::exception_ptr failure;
  try {
    result = co_await LogIn(account, std::move(info), std::move(cancel));
  } catch (...) {
    failure = std::current_exception();
  }
  if (!account->IsLoggedIn()) {
    if (!failure) account->login_.Succeed(result);
    account->End();
  }
  if (failure) std::rethrow_exception(failure);
  co_return result;
}

engine::Task<LoginResult> AuthClient::Share(PlayerAccount::Ptr account, LoginInfo info,
                                            engine::CancelToken cancel) {
  const auto login = account->Login();
  const double end = engine::Clock::UnscaledNow() + connectTimeoutAfterSeconds;
  const auto isUnwanted = [&] { return isDisposed_ || cancel.IsCancelled(); };
  const auto isLate = [&] { return engine::Clock::UnscaledNow() >= end; };
  co_await engine::Until([&] { return login.IsDone() || isUnwanted() || isLate(); });
  if (isUnwanted()) throw engine::Cancelled();
  if (!login.IsDone()) {
    co_return Fail(info.Type(), LoginErrorType::ConnectionError, log::Error::RuntimeConnectionError,
                   "", log::Warning::RuntimeCloudLoginFailedMsg);
  }
  const bool isOver = login.Status() == engine::TaskStatus::Succeeded;
  if (isOver && !login.Result().HasSucceeded()) co_return login.Result();
  if (!account->IsLoggedIn()) {  // the other one has given up, or has logged out since
    co_return co_await LogInOrShare(std::move(info), std::move(cancel));
  }
  if (account_ != account) {
    account->IncrementOwnerCount();
    Hold(account);
    isLoggedIn_ = true;
  }
  co_return login.Result();
}

engine::Task<LoginResult> AuthClient::LogIn(PlayerAccount::Ptr account, LoginInfo info,
                                            engine::CancelToken cancel) {
  const auto connection =
      co_await WaitUntilConnected([&] { return account_ != account || cancel.IsCancelled(); });
  if (account_ != account) throw engine::Cancelled();
  cancel.ThrowIfCancelled();
  if (connection.problem != LoginErrorType::None) {
    co_return Fail(info.Type(), connection.problem, log::Error::RuntimeConnectionError,
                   TextOf("\n\nConnectionError: ", connection.message),
                   log::Warning::RuntimeConnectionError);
  }

  Request request{.name = "AuthClient.Login", .method = "POST"};
  request.basePath =
      info.Type() == LoginType::LegacyGuest ? "/account" : "/login/" + PathOf(info.Type());
  request.sessionToken = info.GetSessionToken().text;
  if (request.sessionToken.empty()) {
    auto body = info.Credentials();
    if (info.Type() != LoginType::OneTimeCode) body.Set("autosignup", info.AutoSignup());
    request.body = engine::WriteJson(body);
  }
  std::string answer;
  std::optional<RequestException> refusal;
  try {
    answer = co_await requestFactory_->SendRequest(std::move(request));
  } catch (const RequestException& error) {
    refusal = error;
  }
  if (account_ != account) throw engine::Cancelled();
  if (refusal) {
    const auto kinds = KindsOf(refusal->errorCode);
    co_return Fail(info.Type(), kinds.login, kinds.error, "\n\n" + Details(*refusal),
                   log::Warning::RuntimeCloudLoginFailedMsg);
  }

  auto result = TakeAnswer(info.Type(), answer);
  if (result.HasSucceeded() && info.Type() == LoginType::LegacyGuest) {
    result = co_await GiveGuestId(account, result);
  }
  cancel.ThrowIfCancelled();  // too late to undo it: the player is logged in
  co_return result;
}

LoginResult AuthClient::TakeAnswer(LoginType type, const std::string& answer) {
  LoginResult result;
  std::string problem;
  try {
    result.response = QuellinJson::DeserializeObject<LoginResponse>(answer);
    if (result.response.sessionToken.empty()) problem = "it has no session token";
  } catch (const std::exception& error) {
    problem = error.what();
  }
  if (!problem.empty()) {
    return Fail(type, LoginErrorType::InvalidResponse, log::Error::RuntimeInvalidResponse,
                "\n\n" + problem, log::Warning::RuntimeCloudLoginFailedMsg);
  }
  isLoggedIn_ = true;
  account_->TakeLogin(result);
  Tell(OnLogin, result.response);
  return result;
}

engine::Task<LoginResult> AuthClient::GiveGuestId(PlayerAccount::Ptr account, LoginResult result) {
  const GuestCredentials credentials(projectId_, uniqueId_);
  const auto linking = account->Link(LoginInfo::ForGuest(credentials.GetOrCreate()), true);
  co_await linking.Completion();
  if (linking.IsCompletedSuccessfully()) credentials.ClearLegacy();
  const auto error = linking.Error();
  if (!error) co_return result;

  Logout();
  const auto text =
      TextOf("Failed to migrate legacy guest account to use new guest id.\nError: ", *error);
  co_return Fail(LoginType::LegacyGuest, LoginErrorType::ServerError,
                 log::Error::RuntimeServerError, Response(text),
                 log::Warning::RuntimeCloudLoginFailedMsg);
}

LoginResult AuthClient::Fail(LoginType type, LoginErrorType error, log::Error logId,
                             const std::string& details,
                             std::optional<log::Warning> warning) const {
  const LoginResult result{
      .errorType = error, .error = logId, .errorMessage = Explain(error, type) + details};
  if (warning) logger_.Warning(*warning, result.errorMessage);
  const LoginOperationError reported(error, result.errorMessage, logId, true);
  Tell(QuellinCloud::OnLoggingInFailed, reported);
  return result;
}

engine::Task<AuthClient::Connection> AuthClient::WaitUntilConnected(Condition isUnwanted) {
  if (requestFactory_->IsReady()) co_return Connection();
  if (!requestFactory_->CanConnectWebSocket()) {
    if (!projectId_.empty()) {
      co_return Connection{LoginErrorType::ConnectionError, "Can not connect WebSocket."};
    }
    co_return Connection{LoginErrorType::NoProjectSelected,
                         "No project has been selected in the 'Cloud' section of the quellin Hub "
                         "window."};
  }
  const SocketWatch watch(*requestFactory_);
  const double end = engine::Clock::UnscaledNow() + connectTimeoutAfterSeconds;
  const auto isLate = [&] { return engine::Clock::UnscaledNow() >= end; };
  co_await engine::Until([&] {
    return requestFactory_->IsReady() || !watch.problem.empty() || isLate() || isUnwanted();
  });
  if (requestFactory_->IsReady()) co_return Connection();
  const auto lateness =
      TextOf("Aborting because WebSocket connection failed to be established within ",
             connectTimeoutAfterSeconds, " seconds.");
  co_return Connection{LoginErrorType::ConnectionError,
                       watch.problem.empty() ? lateness : watch.problem};
}

engine::Task<std::string> AuthClient::SendRequest(Request request) {
  request.sessionToken = GetSessionToken().text;
  return requestFactory_->SendRequest(std::move(request));
}

engine::Task<std::string> AuthClient::SendAccountRequest(Request request,
                                                         engine::CancelToken cancel) {
  using Exception = PlayerAccountOperationException;
  const auto self = shared_from_this();
  if (isDisposed_) {
    throw Exception(PlayerAccountErrorType::InternalException, log::Error::RuntimeInternalException,
                    "Player account operation failed because cloud service object has already been "
                    "disposed.");
  }
  if (!isLoggedIn_) {
    throw Exception(PlayerAccountErrorType::NotLoggedIn, log::Error::RuntimeNotLoggedIn,
                    Explain(PlayerAccountErrorType::NotLoggedIn));
  }
  const auto isUnwanted = [&] { return isDisposed_ || cancel.IsCancelled(); };
  const auto connection = co_await WaitUntilConnected(isUnwanted);
  if (isUnwanted()) throw engine::Cancelled();
  if (connection.problem != LoginErrorType::None) {
    logger_.Warning(log::Warning::RuntimeConnectionError, connection.message);
    throw Exception(PlayerAccountErrorType::ConnectionError, log::Error::RuntimeConnectionError,
                    connection.message);
  }
  request.name = "AuthClient.PlayerAccountOperation";
  std::string answer;
  try {
    answer = co_await SendRequest(std::move(request));
  } catch (const RequestException& error) {
    const auto kinds = KindsOf(error.errorCode);
    throw Exception(kinds.account, kinds.error, Explain(kinds.account) + "\n\n" + Details(error));
  }
  if (isUnwanted()) throw engine::Cancelled();
  co_return answer;
}

engine::Task<> AuthClient::KeepSession(SessionToken token) {
  const auto self = shared_from_this();
  const auto info = LoginInfo::WithSessionToken(std::move(token));
  const auto account = std::make_shared<PlayerAccount>(self, uniqueId_);
  Hold(account);
  account->BeginLogin(info);
  const Request renewal{
      .name = "AuthClient.RefreshSessionToken", .method = "POST", .basePath = "/session"};
  while (account_ == account) {
    co_await engine::Until([&] { return account_ != account || requestFactory_->IsReady(); });
    if (account_ != account) co_return;
    try {
      const auto answer = co_await SendRequest(renewal);
      if (account_ == account) TakeAnswer(info.Type(), answer);
    } catch (const RequestException& error) {
      logger_.Error(log::Error::RuntimeCloudSimulatorAuthToken, error.what());
    }
    const double next = engine::Clock::UnscaledNow() + kSessionRenewal;
    co_await engine::Until(
        [&] { return account_ != account || engine::Clock::UnscaledNow() >= next; });
  }
}

void AuthClient::Logout() {
  if (isLoggedIn_) LetGo();
}

void AuthClient::Hold(PlayerAccount::Ptr account) {
  account_ = std::move(account);
  account_->OnEnded.Add(this, &AuthClient::WhenAccountEnded);
}

void AuthClient::LetGo() {
  const auto account = account_;
  if (!account) return;
  if (account->client_.lock().get() == this) return account->End();
  account->OnEnded.Remove(this, &AuthClient::WhenAccountEnded);
  WhenAccountEnded();
  account->Dispose();
}

void AuthClient::WhenAccountEnded() {
  account_.reset();
  if (std::exchange(isLoggedIn_, false)) Tell(OnLogout);
}

void AuthClient::WhenConnectionClosed(const std::string& reason) {
  const auto self = shared_from_this();
  Logout();
  Fail(LoginType::SessionToken, LoginErrorType::ServerError, log::Error::RuntimeServerError,
       reason.empty() ? "" : Response(reason), log::Warning::RuntimeCloudGameServicesShutdownError);
}

}  // namespace quellin::cloud
