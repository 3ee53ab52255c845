/*
 * Logs a player in to the cloud over a RequestFactory and sends requests with his session token.
 * Login() passes through LogInOrShare(), which joins an account that PlayerAccount::Find() yields,
 * or makes a new one and sends its request in LogIn(). KeepSession() takes a path of its own and
 * renews a given token in a loop. The methods share account_ and isLoggedIn_, which can change
 * during a wait, so the coroutines keep their own pointer to the account and compare it with
 * account_ when they go on.
 */
#include "quellin/cloud/AuthClient.h"

#include "engine/loop/Clock.h"
#include "quellin/cloud/GuestCredentials.h"
#include "quellin/cloud/QuellinCloud.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/cloud/Tell.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::cloud {
namespace {

constexpr double kSessionRenewal = 24 * 60 * 60;  // seconds

constexpr LoginFailure kDisposed{Result::InternalException, LoginErrorType::InternalException,
                                 log::Error::RuntimeInternalException};
constexpr LoginFailure kAlreadyLoggedIn{Result::AlreadyLoggedIn, LoginErrorType::AlreadyLoggedIn,
                                        log::Error::RuntimeAlreadyLoggedIn};

/// Hears what goes wrong with the web socket while somebody waits for it.
class SocketWatch {
 public:
  explicit SocketWatch(RequestFactory& requests) : events_(requests.OnWebSocketEvent()) {
    events_.Add(this, &SocketWatch::Hear);
  }
  // The signal belongs to the request factory and holds a bare pointer to this watch, so the
  // handler has to go before the watch does.
  ~SocketWatch() { events_.Remove(this, &SocketWatch::Hear); }
  SocketWatch(const SocketWatch&) = delete;
  SocketWatch& operator=(const SocketWatch&) = delete;

  std::string problem;

 private:
  // The latest text replaces an earlier one. An event with an empty text leaves the problem empty,
  // and the wait goes on.
  void Hear(WebSocketEvent, const std::string& text) { problem = text; }

  Signal<WebSocketEvent, const std::string&>& events_;
};

std::string Response(std::string_view response) {
  return TextOf("\n\nResponse: ", response);
}

}  // namespace

AuthClient::AuthClient(std::shared_ptr<RequestFactory> requestFactory, std::string projectId)
    : requestFactory_(std::move(requestFactory)), projectId_(std::move(projectId)) {
  requestFactory_->Pushes("/connection/closed").Add(this, &AuthClient::WhenConnectionClosed);
}

AuthClient::~AuthClient() {
  Dispose();
}

void AuthClient::Dispose() {
  // The flag is set before LetGo(), so listeners that hear of the logout already find the client
  // disposed. It also makes the call from the destructor harmless after an explicit Dispose().
  if (std::exchange(isDisposed_, true)) return;
  requestFactory_->Pushes("/connection/closed").Remove(this, &AuthClient::WhenConnectionClosed);
  LetGo();
}

void AuthClient::Retire() {
  // A shared account is left out because LetGo() hands it to another client instead of ending it.
  if (ActsForAccount() && !account_->IsShared()) PlayerAccount::Ptr(account_)->Retire();
}

PlayerAccountId AuthClient::GetPlayerAccountId() const {
  return account_ ? account_->Id() : PlayerAccountId();
}
SessionToken AuthClient::GetSessionToken() const {
  return account_ ? account_->GetSessionToken() : SessionToken();
}

engine::Task<LoginResult> AuthClient::LoginAsGuest(engine::CancelToken cancel) {
  return Login(LoginInfo::ForGuest(projectId_, uniqueId), std::move(cancel));
}

engine::Task<LoginResult> AuthClient::Login(LoginInfo info, engine::CancelToken cancel) {
  const auto self = shared_from_this();
  // Noted before the first wait, so that an earlier login still waiting finds itself overtaken.
  // While logged in, this call is going to be turned down, so the note stays as it is.
  if (!isLoggedIn_) wanted_ = info;
  try {
    const auto result = co_await LogInOrShare(std::move(info), std::move(cancel));
    Report(result);
    co_return result;
  } catch (const engine::Cancelled& error) {
    const LoginOperationError reported(LoginErrorType::None, error.what(),
                                       log::Error::OperationCanceled, true);
    Tell(QuellinCloud::OnLoggingInFailed, reported);
    throw;
  }
}

engine::Task<LoginResult> AuthClient::LogInOrShare(LoginInfo info, engine::CancelToken cancel) {
  if (isDisposed_) {
    co_return Fail(info.Type(), kDisposed,
                   Response("Login operation failed because cloud service object has already been "
                            "disposed."));
  }
  if (!isLoggedIn_ && PlayerAccount::IsRetiring(info)) {
    const auto isUnwanted = [&] {
      return IsOvertaken(info) || isDisposed_ || cancel.IsCancelled();
    };
    // An account with the same credentials is about to end, and joining it now would mean losing
    // it at once. If it is still there when the time is up, the login goes on regardless.
    co_await WaitAWhile([&] { return !PlayerAccount::IsRetiring(info) || isUnwanted(); });
    if (isUnwanted()) throw engine::Cancelled();
  }
  // Checked after the wait, since another call with the same credentials may have logged this
  // client in meanwhile.
  if (isLoggedIn_) co_return Fail(info.Type(), kAlreadyLoggedIn, "");
  // Other credentials end or leave the present account. One opened by the same credentials is
  // kept, so that Find() can still come upon it.
  if (account_ && !account_->IsOpenedBy(info)) LetGo();
  if (auto account = PlayerAccount::Find(info)) {
    co_return co_await Share(std::move(account), std::move(info), std::move(cancel));
  }

  LetGo();
  const auto account = std::make_shared<PlayerAccount>(shared_from_this(), uniqueId);
  account->borrowedId_ = borrowedId;
  // The account has to be in account_ before LogIn() starts, which takes any difference between
  // the two as a sign that it was overtaken.
  Hold(account);
  account->BeginLogin(info);
  try {
    const auto result = co_await LogIn(account, std::move(info), std::move(cancel));
    if (!result.HasSucceeded()) account->End(result);
    co_return result;
  } catch (...) {
    // A cancellation can arrive after the cloud has accepted the login. The account is then kept,
    // although the caller sees the call as cancelled.
    if (!account->IsLoggedIn()) account->End();
    throw;
  }
}

// Waits for the login that somebody else has begun and takes over its outcome. When that one was
// given up, it starts again at LogInOrShare(), which may find another account or log in by itself.
engine::Task<LoginResult> AuthClient::Share(PlayerAccount::Ptr account, LoginInfo info,
                                            engine::CancelToken cancel) {
  const auto login = account->Login();
  const auto isUnwanted = [&] { return IsOvertaken(info) || isDisposed_ || cancel.IsCancelled(); };
  co_await WaitAWhile([&] { return login.IsDone() || isUnwanted(); });
  if (isUnwanted()) throw engine::Cancelled();
  // Time ran out with the other login still under way. Only this caller fails; the shared account
  // is not touched.
  if (!login.IsDone()) {
    co_return Fail(info.Type(), LoginFailureOf(PlayerAccountErrorType::ConnectionError), "",
                   log::Warning::RuntimeCloudLoginFailedMsg);
  }
  const bool isOver = login.Status() == engine::TaskStatus::Succeeded;
  if (isOver && !login.Result().HasSucceeded()) co_return login.Result();
  if (!account->IsLoggedIn() || account->isRetiring_) {  // the other one has given up, or leaves
    co_return co_await LogInOrShare(std::move(info), std::move(cancel));
  }
  // The same client may ask twice with the same credentials. It then holds the account already,
  // and must neither be counted as a second owner nor announce the login again.
  if (account_ != account) {
    LetGo();
    account->IncrementOwnerCount();
    TakeOver(account);
    Tell(OnLogin, account->GetLoginResponse());
  }
  co_return login.Result();
}

engine::Task<LoginResult> AuthClient::LogIn(PlayerAccount::Ptr account, LoginInfo info,
                                            engine::CancelToken cancel) {
  const auto connection =
      co_await WaitUntilConnected([&] { return account_ != account || cancel.IsCancelled(); });
  // Comes before the look at the connection: an overtaken login must end as cancelled and not as a
  // connection failure.
  if (account_ != account) throw engine::Cancelled();
  cancel.ThrowIfCancelled();
  if (connection.problem != LoginErrorType::None) {
    auto failure = LoginFailureOf(PlayerAccountErrorType::ConnectionError);
    failure.type = connection.problem;
    co_return Fail(info.Type(), failure, TextOf("\n\nConnectionError: ", connection.message),
                   log::Warning::RuntimeConnectionError);
  }

  // A one-time code may be used up by a try whose answer got lost, so that request is marked as
  // not repeatable.
  Request request{.name = "AuthClient.Login",
                  .method = "POST",
                  .basePath = LoginPathOf(info.Type()),
                  .body = "",
                  .canRepeat = info.Type() != LoginType::OneTimeCode};
  request.sessionToken = info.GetSessionToken().text;
  // A session token travels in the request's own field and needs no body. The other types send
  // their credentials as JSON, and a one-time code goes without the autosignup field.
  if (info.Type() != LoginType::SessionToken) {
    auto body = info.Credentials();
    if (info.Type() != LoginType::OneTimeCode) body.Set("autosignup", info.AutoSignup());
    request.body = engine::WriteJson(body);
  }
  std::string answer;
  // Kept until account_ has been compared, so that an overtaken login ends as cancelled whether
  // the cloud accepted or refused it.
  std::optional<RequestException> refusal;
  try {
    answer = co_await requestFactory_->SendRequest(std::move(request));
  } catch (const RequestException& error) {
    refusal = error;
  }
  if (account_ != account) throw engine::Cancelled();
  if (refusal) {
    co_return Fail(info.Type(), LoginFailureOf(refusal->errorCode), "\n\n" + Details(*refusal),
                   log::Warning::RuntimeCloudLoginFailedMsg);
  }

  auto result = TakeAnswer(info.Type(), answer);
  if (result.HasSucceeded() && info.Type() == LoginType::LegacyGuest) {
    result = co_await GiveGuestId(account, result);
  }
  cancel.ThrowIfCancelled();  // too late to undo it: the player is logged in
  co_return result;
}

// Turns the cloud's answer into a login. Unreadable JSON and a missing session token both become
// an InvalidResponse failure before any state changes. RenewSession() uses it too, so OnLogin can
// be told while the player is already logged in.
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
    return Fail(type, LoginFailureOf(PlayerAccountErrorType::InvalidResponse), "\n\n" + problem,
                log::Warning::RuntimeCloudLoginFailedMsg);
  }
  // Set before the account and the listeners are told, so that they find the client logged in.
  isLoggedIn_ = true;
  // The temporary pointer keeps the account alive should account_ be reset during the call.
  PlayerAccount::Ptr(account_)->TakeLogin(result);
  Tell(OnLogin, result.response);
  return result;
}

// Moves a legacy guest to a new guest id by linking that id to the account just logged in. If the
// linking fails, the player is logged out again and the whole login counts as failed.
engine::Task<LoginResult> AuthClient::GiveGuestId(PlayerAccount::Ptr account, LoginResult result) {
  const GuestCredentials credentials(projectId_, account->GetCloudUniqueId());
  const auto linking = account->Link(LoginInfo::ForGuest(credentials.GetOrCreate()), true);
  co_await linking.Completion();
  // The legacy credentials go only after the link stands. Cleared any earlier, a failed link would
  // leave the guest with no way back to his account.
  if (linking.IsCompletedSuccessfully()) credentials.ClearLegacy();
  const auto error = linking.Error();
  if (!error) co_return result;

  account->Logout();
  const auto text =
      TextOf("Failed to migrate legacy guest account to use new guest id.\nError: ", *error);
  co_return Fail(LoginType::LegacyGuest, LoginFailureOf(error->Type()), Response(text),
                 log::Warning::RuntimeCloudLoginFailedMsg);
}

// Builds a failed result and logs it if a warning is given; telling listeners is left to Report().
// The error type is looked up by the name of the Result value, so a Result used for a failure
// needs a namesake in ErrorType.
LoginResult AuthClient::Fail(LoginType type, const LoginFailure& failure,
                             const std::string& details,
                             std::optional<log::Warning> warning) const {
  const LoginResult result{.type = failure.result,
                           .errorType = engine::ParseEnum<ErrorType>(TextOf(failure.result)),
                           .loginErrorType = failure.type,
                           .error = failure.error,
                           .errorMessage = Explain(failure.type, type) + details};
  if (warning) logger_.Warning(*warning, result.errorMessage);
  return result;
}

void AuthClient::Report(const LoginResult& result) const {
  if (result.HasSucceeded()) return;
  Tell(OnError, LoginError(result));
  const LoginOperationError error(result.loginErrorType, result.errorMessage, result.error, true);
  Tell(QuellinCloud::OnLoggingInFailed, error);
}

// Ends normally when time runs out, so callers must test their condition again afterwards. The
// deadline is fixed at the call: with the default of 15 seconds, a wait begun at 100 ends at 115
// at the latest.
engine::Task<> AuthClient::WaitAWhile(Condition isOver) const {
  const double end = engine::Clock::UnscaledNow() + connectTimeoutAfterSeconds;
  // Captured by value, because the task outlives this function's parameters and locals.
  return engine::Until([isOver, end] { return isOver() || engine::Clock::UnscaledNow() >= end; });
}

engine::Task<AuthClient::Connection> AuthClient::WaitUntilConnected(Condition isUnwanted) {
  if (requestFactory_->IsReady()) co_return Connection();
  // Without a way to connect, waiting is pointless, so this fails at once. An empty project id is
  // named as the cause if that is what is missing.
  if (!requestFactory_->CanConnectWebSocket()) {
    if (!projectId_.empty()) {
      co_return Connection{LoginErrorType::ConnectionError, "Can not connect WebSocket."};
    }
    co_return Connection{LoginErrorType::NoProjectSelected,
                         "No project has been selected in the 'Cloud' section of the quellin Hub "
                         "window."};
  }
  const auto self = shared_from_this();  // who waits goes on, and may let go, before the watch ends
  const SocketWatch watch(*requestFactory_);
  co_await WaitAWhile(
      [&] { return requestFactory_->IsReady() || !watch.problem.empty() || isUnwanted(); });
  // Being ready outweighs a problem heard on the way. After an unwanted wait the result below
  // means nothing, so callers check their own reason to stop before they read it.
  if (requestFactory_->IsReady()) co_return Connection();
  const auto lateness =
      TextOf("Aborting because WebSocket connection failed to be established within ",
             connectTimeoutAfterSeconds, " seconds.");
  co_return Connection{LoginErrorType::ConnectionError,
                       watch.problem.empty() ? lateness : watch.problem};
}

engine::Task<std::string> AuthClient::SendRequest(Request request) {
  // Replaces whatever token the caller has set with the one the account holds at this moment, or
  // an empty one without an account.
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
  if (!isLoggedIn_) throw Exception::NotLoggedIn();
  const auto account = account_;
  const auto isUnwanted = [&] { return isDisposed_ || cancel.IsCancelled(); };
  const auto connection =
      co_await WaitUntilConnected([&] { return isUnwanted() || account_ != account; });
  // Must precede the comparison of accounts: Dispose() lets go of the account too, and would
  // otherwise show up as NotLoggedIn instead of a cancellation.
  if (isUnwanted()) throw engine::Cancelled();
  if (account_ != account) throw Exception::NotLoggedIn();
  if (connection.problem != LoginErrorType::None) {
    logger_.Warning(log::Warning::RuntimeConnectionError, connection.message);
    throw Exception(PlayerAccountErrorType::ConnectionError, log::Error::RuntimeConnectionError,
                    connection.message);
  }
  // Overwrites the caller's name, so account operations all go out under this one.
  request.name = "AuthClient.PlayerAccountOperation";
  std::string answer;
  try {
    answer = co_await SendRequest(std::move(request));
  } catch (const RequestException& error) {
    if (isUnwanted()) throw engine::Cancelled();
    const auto failure = AccountFailureOf(error.errorCode);
    throw Exception(failure.type, failure.error, Explain(failure.type) + "\n\n" + Details(error));
  }
  // The answer is dropped, but the cloud may have carried out the request all the same.
  if (isUnwanted()) throw engine::Cancelled();
  co_return answer;
}

// Runs until the account is let go or ended. An empty token is only logged, once now and once more
// when a connection is there, and no account is made for it.
engine::Task<> AuthClient::KeepSession(SessionToken token) {
  if (projectId_.empty()) co_return;
  const auto self = shared_from_this();
  if (token.text.empty()) {
    logger_.Error(log::Error::RuntimeCloudSimulatorMissingToken,
                  "ForSimulator was used but SimulatorUtility.AuthToken was null or empty.");
    co_await engine::Until([&] { return isDisposed_ || requestFactory_->IsReady(); });
    if (isDisposed_) co_return;
    logger_.Error(log::Error::RuntimeCloudSimulatorAuthToken,
                  "InitializeSimulatorAuthentication called but SessionToken was null or empty.");
    co_return;
  }

  const auto account = std::make_shared<PlayerAccount>(self, uniqueId);
  Hold(account);
  account->BeginLogin(LoginInfo::WithSessionToken(std::move(token)));
  while (account_ == account) {
    co_await engine::Until([&] { return account_ != account || requestFactory_->IsReady(); });
    if (account_ != account) co_return;
    co_await RenewSession(account);
    // Counted from the end of the attempt, failed or not: one that ends at second 50 is followed
    // by the next at 86450, or later if there is no connection then.
    const double next = engine::Clock::UnscaledNow() + kSessionRenewal;
    co_await engine::Until(
        [&] { return account_ != account || engine::Clock::UnscaledNow() >= next; });
  }
}

/// The account outlasts a failure; only those who wait for its first login are told of it.
engine::Task<> AuthClient::RenewSession(PlayerAccount::Ptr account) {
  const Request renewal{.name = "AuthClient.RefreshSessionToken",
                        .method = "POST",
                        .basePath = "/session",
                        .body = ""};
  LoginResult result;
  try {
    const auto answer = co_await SendRequest(renewal);
    // TakeAnswer() writes to account_, so an answer meant for an earlier account must not reach
    // it.
    if (account_ != account) co_return;
    result = TakeAnswer(LoginType::SessionToken, answer);
    Report(result);
  } catch (const RequestException& error) {
    logger_.Error(log::Error::RuntimeCloudSimulatorAuthToken, error.ToString());
    result =
        Fail(LoginType::SessionToken, LoginFailureOf(error.errorCode), "\n\n" + Details(error));
  }
  // Succeeds even with a failed result: the task only says that the login is over, and Share()
  // then looks at HasSucceeded().
  account->login_.Succeed(result);
}

void AuthClient::Logout() {
  if (!isLoggedIn_) return;
  // The client that acts for the account ends it for all; one that just shares it only lets go.
  ActsForAccount() ? PlayerAccount::Ptr(account_)->End() : LetGo();
}

void AuthClient::Leave() {
  if (isLoggedIn_) LetGo();
}

bool AuthClient::ActsForAccount() const {
  return account_ && account_->client_.lock().get() == this;
}

// Does not unsubscribe from an account held before, so LetGo() has to come first if there is one.
void AuthClient::Hold(PlayerAccount::Ptr account) {
  account_ = std::move(account);
  account_->OnEnded.Add(this, &AuthClient::WhenAccountEnded);
}

void AuthClient::TakeOver(PlayerAccount::Ptr account) {
  Hold(std::move(account));
  isLoggedIn_ = true;
}

// Parts from the account in one of three ways: ends it if nobody else has it, hands it to another
// client if this one acted for it, or just leaves it. The local pointer keeps it alive after
// account_ is reset.
void AuthClient::LetGo() {
  const auto account = account_;
  if (!account) return;
  if (ActsForAccount()) {
    // The handler stays subscribed here, so that the account's end can still reach
    // WhenAccountEnded().
    if (!account->IsShared()) return account->End();
    account->GoOnWithAnotherClient(requestFactory_->Settings());
  }
  account->OnEnded.Remove(this, &AuthClient::WhenAccountEnded);
  // Called by hand, since the account lives on and this client has just stopped listening for its
  // end.
  WhenAccountEnded();
  account->Dispose();
}

void AuthClient::WhenAccountEnded() {
  account_.reset();
  // By now account_ is empty and the flag is down, so a listener can log in again at once. A login
  // that never succeeded ends without OnLogout.
  if (std::exchange(isLoggedIn_, false)) Tell(OnLogout);
}

void AuthClient::WhenConnectionClosed(const std::string& reason) {
  // Listeners may drop the last other reference to this client while they are told.
  const auto self = shared_from_this();
  // Comes before the report, so that listeners of the failure find the account gone. It does
  // nothing to a login still under way, yet the failure is reported in that case as well.
  Logout();
  Report(Fail(LoginType::SessionToken, LoginFailureOf(PlayerAccountErrorType::ServerError),
              reason.empty() ? "" : Response(reason),
              log::Warning::RuntimeCloudGameServicesShutdownError));
}

}  // namespace quellin::cloud
