#include "quellin/cloud/QuellinCloudLogin.h"

#include <algorithm>

#include "engine/text/Texts.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin::cloud {
namespace {

constexpr int kMaxRetries = 3;
constexpr std::size_t kUsernameMaxLength = 40;

engine::Task<PlayerAccount::Ptr> LogInPatiently(CloudService::Ptr services, LoginInfo info,
                                                engine::CancelToken cancel) {
  const auto path = "/login/" + PathOf(info.Type());
  for (int retries = 0;; ++retries) {
    const auto result = co_await services->Auth().Login(info, cancel);
    if (result.HasSucceeded()) co_return services->Auth().GetPlayerAccount();
    if (result.errorType != LoginErrorType::TooManyRequests || retries == kMaxRetries) {
      throw LoginError(result);
    }
    co_await services->Auth().GetRequestFactory().WaitForCooldown(path, "POST", cancel);
  }
}

bool IsPlain(char letter) {
  return (letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9');
}

bool HasValidCharacters(std::string_view username) {
  return IsPlain(username.front()) && std::ranges::all_of(username, [](char letter) {
           return IsPlain(letter) || letter == '-' || letter == '_';
         });
}

std::string_view NameOfSecret(LoginType login) {
  switch (login) {
    case LoginType::Password:
      return "password";
    case LoginType::OneTimeCode:
      return "one-time code";
    case LoginType::Jwt:
      return "JWT token";
    case LoginType::Steam:
      return "Steam ticket";
    case LoginType::EpicGames:
      return "Epic Games token";
    case LoginType::PlayStation:
      return "PlayStation token";
    case LoginType::Xbox:
      return "Xbox token";
    case LoginType::Nintendo:
      return "Nintendo token";
    default:
      return "session token";
  }
}

}  // namespace

std::vector<std::string> QuellinCloudLogin::Validate() const {
  std::vector<std::string> problems;
  if (login == LoginType::Guest) return problems;
  if (login == LoginType::Password) {
    if (username.empty()) {
      problems.push_back("The username can not be empty.");
    } else if (!HasValidCharacters(username)) {
      problems.push_back(
          "The username can only contain lower-case letters, numbers, dashes ('-') and underscores "
          "('_').");
    }
    if (engine::LengthInUnits(username) > kUsernameMaxLength) {
      problems.push_back(
          TextOf("The username must be at most ", kUsernameMaxLength, " characters long."));
    }
  }
  if (password.empty()) {
    problems.push_back(TextOf("The ", NameOfSecret(login), " can not be empty."));
  }
  return problems;
}

LoginInfo QuellinCloudLogin::GetLoginInfo() const {
  switch (login) {
    case LoginType::Password:
      return LoginInfo::WithPassword(username, password, autoSignup);
    case LoginType::SessionToken:
      return LoginInfo::WithSessionToken({password});
    case LoginType::OneTimeCode:
      return LoginInfo::WithOneTimeCode(password);
    case LoginType::Steam:
      return LoginInfo::WithSteam(password, username);
    case LoginType::Guest:
    case LoginType::LegacyGuest:
      return LoginInfo::ForGuest(services_->Settings().projectID, services_->GetCloudUniqueId());
    default:
      return LoginInfo::WithToken(login, password);
  }
}

const CloudService::Ptr& QuellinCloudLogin::Services() {
  if (!services_) {
    services_ = SimulatorUtility::UseSharedCloudCredentials()
                    ? CloudService::ForSimulator()
                    : CloudService::ForClient({login == LoginType::Guest ? username : ""});
  }
  return services_;
}

void QuellinCloudLogin::LogIn() {
  auto& auth = Services()->Auth();
  if (SimulatorUtility::UseSharedCloudCredentials()) return;
  auto info = GetLoginInfo();
  if (auth.GetPlayerAccount() && PlayerAccount::Find(info) == auth.GetPlayerAccount()) return;
  cancel_.Cancel();
  cancel_ = engine::CancelSource();
  auth.Logout();
  const LoginOperation operation = LogInPatiently(services_, std::move(info), cancel_.Token());
  operation_ = operation;
  operation.Completion().WhenDone([self = engine::Ref(this), cancel = cancel_.Token(), operation] {
    if (self && !cancel.IsCancelled()) self->WhenLoginEnded(operation);
  });
}

void QuellinCloudLogin::WhenLoginEnded(const LoginOperation& operation) {
  if (operation.IsCompletedSuccessfully()) return OnLoggedIn.Raise();
  const auto error = operation.Error();
  OnLoginFailed.Raise(error ? error->Message() : "");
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
  cancel_.Cancel();
  services_.reset();
}

}  // namespace quellin::cloud
