#include "quellin/cloud/PlayerAccount.h"

#include <algorithm>

#include "engine/text/Encoding.h"
#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/FailureKinds.h"
#include "quellin/cloud/QuellinCloud.h"
#include "quellin/cloud/ReadAnswer.h"
#include "quellin/cloud/Tell.h"

namespace quellin::cloud {
namespace {

/// The accounts in use. The main one comes first where nobody chose another.
struct Registry {
  std::vector<PlayerAccount::Ptr> all;
  std::weak_ptr<PlayerAccount> chosen;
};

Registry& Accounts() {
  static auto* accounts = new Registry;
  return *accounts;
}

void LogOutWhenQuitting() {
  [[maybe_unused]] static const int listener = engine::Application::Quitting().Add([] {
    for (const auto& account : PlayerAccount::All()) account->Logout();
  });
}

struct OneTimeCode {
  std::string code;
};
BOOST_DESCRIBE_STRUCT(OneTimeCode, (), (code))

std::string Body(std::initializer_list<std::pair<const char*, std::string>> texts) {
  engine::Json body;
  for (const auto& [name, text] : texts) body.Set(name, text);
  return engine::WriteJson(body);
}

}  // namespace

std::vector<PlayerAccount::Ptr> PlayerAccount::All() {
  return Accounts().all;
}

PlayerAccount::Ptr PlayerAccount::Main() {
  if (auto chosen = Accounts().chosen.lock()) return chosen;
  return Accounts().all.empty() ? nullptr : Accounts().all.front();
}

void PlayerAccount::SetAsMain() {
  if (!hasEnded_) Accounts().chosen = weak_from_this();
}

engine::Task<PlayerAccount::Ptr> PlayerAccount::GetMainAsync(bool waitUntilLoggedIn,
                                                             engine::CancelToken cancel) {
  const auto isThere = [waitUntilLoggedIn] {
    const auto main = Main();
    return main && (main->IsLoggedIn() || !waitUntilLoggedIn);
  };
  if (!isThere()) co_await engine::Until(isThere, cancel);
  co_return Main();
}

PlayerAccount::Ptr PlayerAccount::Find(const LoginInfo& info) {
  const auto token = info.GetSessionToken();
  for (const auto& account : Accounts().all) {
    const auto& infos = account->loginInfos_;
    const bool isOpened = info.Type() == LoginType::SessionToken
                              ? !token.text.empty() && account->GetSessionToken() == token
                              : std::ranges::find(infos, info) != infos.end();
    if (isOpened) return account;
  }
  return nullptr;
}

PlayerAccount::PlayerAccount(const std::shared_ptr<AuthClient>& client, CloudUniqueId uniqueId)
    : client_(client), uniqueId_(std::move(uniqueId)) {}

GuestId PlayerAccount::GetGuestId() const {
  for (const auto& info : loginInfos_) {
    if (info.IsGuest()) return info.GetGuestId();
  }
  return {};
}

std::shared_ptr<CloudService> PlayerAccount::Services() const {
  const auto client = client_.lock();
  return client ? client->services.lock() : nullptr;
}

void PlayerAccount::Logout() {
  if (const auto client = client_.lock()) client->Logout();
}

void PlayerAccount::Dispose() {
  if (--ownerCount_ <= 0) End();
}

void PlayerAccount::BeginLogin(const LoginInfo& info) {
  LogOutWhenQuitting();
  AddLoginInfo(info);
  profile_.sessionToken = info.GetSessionToken().text;
  Accounts().all.push_back(shared_from_this());
  Tell(QuellinCloud::OnLoggingIn, shared_from_this());
}

void PlayerAccount::TakeLogin(const LoginResult& result) {
  const auto username = profile_.username;
  profile_ = result.response;
  if (profile_.username.empty()) profile_.username = username;
  if (std::exchange(isLoggedIn_, true)) return;  // a renewed session
  Tell(QuellinCloud::OnLoggedIn, shared_from_this());
  login_.Succeed(result);
}

void PlayerAccount::End() {
  if (std::exchange(hasEnded_, true)) return;
  const auto self = shared_from_this();
  if (isLoggedIn_) Tell(QuellinCloud::OnLoggingOut, self);
  isLoggedIn_ = isGuest_ = false;
  std::erase(Accounts().all, self);
  if (Accounts().chosen.lock() == self) Accounts().chosen.reset();
  loginInfos_.clear();
  profile_.sessionToken.clear();
  login_.Cancel();
  Tell(OnEnded);
  if (const auto services = std::exchange(ownServices_, nullptr)) services->Dispose();
}

void PlayerAccount::AddLoginInfo(const LoginInfo& info) {
  if (std::ranges::find(loginInfos_, info) != loginInfos_.end()) return;
  loginInfos_.push_back(info);
  if (!info.Username().empty()) profile_.username = info.Username();
  isGuest_ = isGuest_ || info.IsGuest();
}

void PlayerAccount::RemoveLoginInfos(LoginType type) {
  std::erase_if(loginInfos_, [type](const LoginInfo& info) { return info.Type() == type; });
  if (type == LoginType::Password) profile_.username.clear();
  if (type == LoginType::Guest) isGuest_ = false;
}

engine::Task<std::string> PlayerAccount::Send(Request request, engine::CancelToken cancel) {
  if (const auto client = client_.lock()) {
    return client->SendAccountRequest(std::move(request), std::move(cancel));
  }
  const engine::TaskSource<std::string> refused;
  refused.Fail(PlayerAccountOperationException(PlayerAccountErrorType::NotLoggedIn,
                                               log::Error::RuntimeNotLoggedIn,
                                               Explain(PlayerAccountErrorType::NotLoggedIn)));
  return refused.Get();
}

engine::Task<> PlayerAccount::Change(Request request, std::function<void()> whenDone,
                                     engine::CancelToken cancel) {
  const auto self = shared_from_this();
  co_await Send(std::move(request), std::move(cancel));
  if (whenDone) whenDone();
}

template <class Response>
engine::Task<Response> PlayerAccount::Ask(Request request, engine::CancelToken cancel) {
  const auto path = request.basePath;
  const auto answer = co_await Send(std::move(request), std::move(cancel));
  co_return ReadAnswer<Response>(path, answer);
}

PlayerAccountOperation<> PlayerAccount::Link(LoginInfo info, bool force,
                                             engine::CancelToken cancel) {
  auto body = info.Credentials();
  body.Set("force", force);
  return Change(
      {.method = "POST",
       .basePath = "/link/" + PathOf(info.Type()),
       .body = engine::WriteJson(body)},
      [this, info] { AddLoginInfo(info); }, std::move(cancel));
}

PlayerAccountOperation<> PlayerAccount::Unlink(LoginType type, bool force,
                                               engine::CancelToken cancel) {
  auto params = TextOf("?force=", force);
  if (type == LoginType::Guest) {
    const auto guestId = GetGuestId().text;
    if (guestId.empty()) {
      const engine::TaskSource<> refused;
      refused.Fail(PlayerAccountOperationException(
          PlayerAccountErrorType::IdentityNotFound, log::Error::RuntimeIdentityNotFound,
          "PlayerAccount.UnlinkGuest was called but player account has not logged in as a guest."));
      return refused.Get();
    }
    params = TextOf("?guest_id=", engine::PercentEncode(guestId), "&force=", force);
  }
  return Change(
      {.method = "DELETE", .basePath = "/link/" + PathOf(type), .pathParams = params},
      [this, type] { RemoveLoginInfos(type); }, std::move(cancel));
}

PlayerAccountOperation<> PlayerAccount::SetDisplayInfo(std::string displayName,
                                                       std::string avatarUrl,
                                                       engine::CancelToken cancel) {
  if (avatarUrl.empty()) avatarUrl = AvatarUrl();
  return Change(
      {.method = "POST",
       .basePath = "/account/display",
       .body = Body({{"display_name", displayName}, {"avatar_url", avatarUrl}})},
      [this, displayName, avatarUrl] {
        profile_.displayName = displayName;
        profile_.avatarUrl = avatarUrl;
      },
      std::move(cancel));
}

PlayerAccountOperation<> PlayerAccount::RemoveDisplayInfo(engine::CancelToken cancel) {
  return Change(
      {.method = "DELETE",
       .basePath = "/account/display",
       .body = Body({{"display_name", ""}, {"avatar_url", ""}})},
      [this] {
        profile_.displayName.clear();
        profile_.avatarUrl.clear();
      },
      std::move(cancel));
}

PlayerAccountOperation<> PlayerAccount::SetEmail(std::string emailAddress,
                                                 engine::CancelToken cancel) {
  return Change(
      {.method = "POST", .basePath = "/account/email", .body = Body({{"email", emailAddress}})}, {},
      std::move(cancel));
}

PlayerAccountOperation<> PlayerAccount::RemoveEmail(engine::CancelToken cancel) {
  return Change({.method = "DELETE", .basePath = "/account/email", .body = Body({{"email", ""}})},
                {}, std::move(cancel));
}

PlayerAccountOperation<PlayerAccountInfo> PlayerAccount::GetInfo(engine::CancelToken cancel) {
  return Ask<PlayerAccountInfo>({.method = "GET", .basePath = "/account/info", .body = "{}"},
                                std::move(cancel));
}

PlayerAccountOperation<std::string> PlayerAccount::GetOneTimeCode(engine::CancelToken cancel) {
  const auto code = [](engine::Task<OneTimeCode> answer) -> engine::Task<std::string> {
    co_return (co_await answer).code;
  };
  return code(Ask<OneTimeCode>({.method = "POST", .basePath = "/link/code", .body = "{}"},
                               std::move(cancel)));
}

std::string PlayerAccount::ToString() const {
  const auto& id = profile_.id.empty() ? uniqueId_.text : profile_.id;
  std::string name = DisplayName();
  if (name.empty() && !IsGuest()) name = Username();
  if (name.empty()) name = id.empty() ? "None" : (IsGuest() ? "Guest " : "Player ") + id;
  return IsMain() ? name + " (Main)" : name;
}

}  // namespace quellin::cloud
