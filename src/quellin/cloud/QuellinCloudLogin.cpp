#include "quellin/cloud/QuellinCloudLogin.h"

#include "engine/scene/SceneObject.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin::cloud {
namespace {

constexpr int kMaxRetries = 3;

engine::Task<PlayerAccount::Ptr> LogInPatiently(CloudService::Ptr services, LoginInfo info,
                                                engine::CancelToken cancel) {
  auto& auth = services->Auth();
  // Where another has done it already, the scene shall still be open before it is told.
  if (auth.LoggedIn()) co_await engine::NextFrame(cancel);
  if (auth.LoggedIn()) co_return auth.GetPlayerAccount();
  for (int retries = 0;; ++retries) {
    const auto result = co_await auth.Login(info, cancel);
    if (result.HasSucceeded()) co_return auth.GetPlayerAccount();
    if (result.type != Result::TooManyRequests || retries == kMaxRetries) throw LoginError(result);
    co_await auth.GetRequestFactory().WaitForCooldown(LoginPathOf(info.Type()), "POST", cancel);
  }
}

/// One that has ended already: with this account, or as cancelled where there is none.
LoginOperation EndedLogin(const PlayerAccount::Ptr& account) {
  const engine::TaskSource<PlayerAccount::Ptr> source;
  account ? source.Succeed(account) : source.Cancel();
  return source.Get();
}

}  // namespace

QuellinCloudLogin& QuellinCloudLogin::Create(LoginType login, std::string username,
                                             std::string password, bool autoSignup,
                                             bool logInOnLoad) {
  auto& object = engine::SceneObject::Make("QuellinCloudLogin");
  object.SetActive(false);
  auto& made = object.Add<QuellinCloudLogin>();
  made.login = login;
  made.username = std::move(username);
  made.password = std::move(password);
  made.autoSignup = autoSignup;
  made.logInOnLoad = logInOnLoad;
  object.SetActive(true);
  return made;
}

QuellinCloudLogin& QuellinCloudLogin::Create(std::string username, std::string password,
                                             bool autoSignup, bool logInOnLoad) {
  return Create(LoginType::Password, std::move(username), std::move(password), autoSignup,
                logInOnLoad);
}

QuellinCloudLogin& QuellinCloudLogin::Create(LoginType login, std::string tokenTicketOrCode,
                                             bool logInOnLoad) {
  return Create(login, "", std::move(tokenTicketOrCode), false, logInOnLoad);
}

void QuellinCloudLogin::SetCloudUniqueId(std::string text) {
  username.Set(std::move(text));
  login = LoginType::Guest;
}

void QuellinCloudLogin::Set(engine::TextReference& credential, const std::string& text,
                            LoginType way) {
  credential.Set(text);
  if (!text.empty()) login = way;
}

CredentialsIssue QuellinCloudLogin::Validate() const {
  if (SimulatorUtility::UseSharedCloudCredentials()) return CredentialsIssue::None;
  if (SimulatorUtility::IsSimulator()) return CredentialsIssue::AuthTokenNotProvided;
  return ValidateCredentials(login, username.Get(), password.Get());
}

LoginInfo QuellinCloudLogin::GetLoginInfo() {
  auto& services = *Services();
  if (SimulatorUtility::UseSharedCloudCredentials()) {
    auto session = services.Auth().GetSessionToken();
    if (session.text.empty()) session.text = *SimulatorUtility::AuthToken();
    return LoginInfo::WithSessionToken(session);
  }
  if (IsGuest() || SimulatorUtility::IsSimulator()) {
    services.SetCloudUniqueId(UniqueId());
    return LoginInfo::ForGuest(services.Settings().projectID, services.GetCloudUniqueId());
  }
  switch (login) {
    case LoginType::Password:
      return LoginInfo::WithPassword(username.Get(), password.Get(), autoSignup);
    case LoginType::SessionToken:
      return LoginInfo::WithSessionToken({password.Get()});
    case LoginType::OneTimeCode:
      return LoginInfo::WithOneTimeCode(password.Get());
    case LoginType::Steam:
      return LoginInfo::WithSteam(password.Get(), username.Get());
    default:
      return LoginInfo::WithToken(login, password.Get());
  }
}

const CloudService::Ptr& QuellinCloudLogin::Services() {
  if (!services_) {
    services_ = SimulatorUtility::UseSharedCloudCredentials() ? CloudService::ForSimulator()
                                                              : CloudService::ForClient(UniqueId());
  }
  return services_;
}

LoginOperation QuellinCloudLogin::LogInAsync(engine::CancelToken cancel) {
  if (SimulatorUtility::IsSimulator() && !logInSimulators) return EndedLogin(nullptr);
  const auto info = GetLoginInfo();
  auto& auth = services_->Auth();
  const bool isHis = auth.LoggedIn() && PlayerAccount::Find(info) == auth.GetPlayerAccount();
  if (operation_ && !cancel_.Token().IsCancelled()) {
    if (operation_->IsCompleted() ? isHis && operation_->IsCompletedSuccessfully()
                                  : info_ == info) {
      return *operation_;
    }
  }

  const int number = ++logins_;
  std::exchange(cancel_, {}).Cancel();
  cancel.WhenCancelled([source = cancel_]() mutable { source.Cancel(); });
  if (!isHis) auth.Leave();
  const LoginOperation operation = LogInPatiently(services_, info, cancel_.Token());
  operation_ = operation;
  info_ = info;
  operation.Completion().WhenDone([self = engine::Ref(this), number, operation] {
    if (self && self->logins_ == number) self->WhenLoginEnded(operation);
  });
  return operation;
}

void QuellinCloudLogin::WhenLoginEnded(const LoginOperation& operation) {
  const engine::Hold memory(this);
  if (operation.IsCompletedSuccessfully()) {
    onLoggedIn.Raise();
    return OnLoggedIn.Raise(operation);
  }
  const auto error = operation.Error();
  if (error) error_ = error;
  onLoginFailed.Raise(error ? error->Message() : "");
  OnLoginFailed.Raise(error);
}

std::optional<LoginOperation> QuellinCloudLogin::PresentLogin() const {
  if (!IsLoggedIn()) return std::nullopt;
  return EndedLogin(services_->Auth().GetPlayerAccount());
}

void QuellinCloudLogin::LogOut() {
  if (services_) services_->Auth().Logout();
}

bool QuellinCloudLogin::IsLoggedIn() const {
  return services_ && services_->Auth().LoggedIn();
}

void QuellinCloudLogin::WhenCreated() {
  if (logInOnLoad) LogIn();
}

void QuellinCloudLogin::WhenDestroyed() {
  ++logins_;
  cancel_.Cancel();
  if (const auto services = std::exchange(services_, nullptr))
    services->DisposeAsync(true).Forget();
}

}  // namespace quellin::cloud
