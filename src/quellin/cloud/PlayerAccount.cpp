#include "quellin/cloud/PlayerAccount.h"

#include <algorithm>

#include "engine/text/Encoding.h"
#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/QuellinCloud.h"
#include "quellin/cloud/ReadAnswer.h"
#include "quellin/cloud/Tell.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin::cloud {
namespace {

/// The accounts in use. The main one comes first where nobody chose another.
struct Registry {
  std::vector<PlayerAccount::Ptr> all;
  std::vector<PlayerAccount::Ptr> retiring;  // are no longer among all
  std::weak_ptr<PlayerAccount> chosen;
  PlayerAccount::Ptr announced;  // as the main one
};

Registry& Accounts() {
  static auto* accounts = new Registry;
  return *accounts;
}

void Unregister(const PlayerAccount::Ptr& account) {
  std::erase(Accounts().all, account);
  std::erase(Accounts().retiring, account);
  if (Accounts().chosen.lock() == account) Accounts().chosen.reset();
}

void TellOfMain(const Signal<const PlayerAccount::Ptr&>& signal, const PlayerAccount::Ptr& main) {
  try {
    signal.Raise(main);
  } catch (const std::exception& error) {
    Log::GetLogger<PlayerAccount>().Error(log::Error::ToolkitPlayerAccountError, error.what());
  }
}

/// Tells of another main account, if there is one.
void AnnounceMain() {
  const auto main = PlayerAccount::Main();
  if (std::exchange(Accounts().announced, main) == main) return;
  TellOfMain(PlayerAccount::OnMainChanged, main);
  if (main && main->IsLoggedIn() && main->IsMain()) TellOfMain(PlayerAccount::OnMainLoggedIn, main);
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

template <class T = void>
engine::Task<T> Refused(const PlayerAccountOperationException& reason) {
  const engine::TaskSource<T> refused;
  refused.Fail(reason);
  return refused.Get();
}

bool CanBeLinked(LoginType type) {
  return type != LoginType::SessionToken && type != LoginType::OneTimeCode;
}

engine::Task<> RefusedAsNoLink(LoginType type) {
  constexpr auto kind = PlayerAccountErrorType::InvalidInput;
  return Refused({kind, log::Error::RuntimeInvalidInput,
                  TextOf(Explain(kind), "\n\nA ", type, " is not linked to an account.")});
}

}  // namespace

std::string PlayerAccountInfo::ToString() const {
  return TextOf("PlayerAccountInfo { Id = ", id, ", Username = ", username,
                ", DisplayName = ", displayName, ", AvatarUrl = ", avatarUrl,
                ", Identities = ", identities.size(),
                ", CreatedAt = ", UtcTime(std::chrono::seconds(createdAt)),
                " +00:00, IsVerified = ", isVerified, " }");
}

Signal<const PlayerAccount::Ptr&> PlayerAccount::OnMainChanged;
Signal<const PlayerAccount::Ptr&> PlayerAccount::OnMainLoggedIn;

std::vector<PlayerAccount::Ptr> PlayerAccount::All() {
  return Accounts().all;
}

PlayerAccount::Ptr PlayerAccount::Main() {
  if (auto chosen = Accounts().chosen.lock()) return chosen;
  return Accounts().all.empty() ? nullptr : Accounts().all.front();
}

void PlayerAccount::SetAsMain() {
  if (hasEnded_ || isRetiring_) return;
  Accounts().chosen = weak_from_this();
  AnnounceMain();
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
  for (const auto& account : Accounts().all) {
    if (account->IsOpenedBy(info)) return account;
  }
  return nullptr;
}

bool PlayerAccount::IsRetiring(const LoginInfo& info) {
  return std::ranges::any_of(Accounts().retiring,
                             [&](const Ptr& account) { return account->IsOpenedBy(info); });
}

PlayerAccount::PlayerAccount(const std::shared_ptr<AuthClient>& client, CloudUniqueId uniqueId)
    : client_(client), uniqueId_(std::move(uniqueId)) {}

bool PlayerAccount::IsOpenedBy(const LoginInfo& info) const {
  if (info.Type() != LoginType::SessionToken) {
    return std::ranges::find(loginInfos_, info) != loginInfos_.end();
  }
  return !GetSessionToken().text.empty() && GetSessionToken() == info.GetSessionToken();
}

std::shared_ptr<AuthClient> PlayerAccount::Client() const {
  const auto client = client_.lock();
  return client && client->GetPlayerAccount().get() == this ? client : nullptr;
}

GuestId PlayerAccount::GetGuestId() const {
  const auto latest = std::ranges::find_if(loginInfos_.rbegin(), loginInfos_.rend(),
                                           [](const LoginInfo& info) { return info.IsGuest(); });
  return latest == loginInfos_.rend() ? GuestId() : latest->GetGuestId();
}

std::shared_ptr<CloudService> PlayerAccount::Services() const {
  const auto client = Client();
  return client ? client->services.lock() : nullptr;
}

void PlayerAccount::Logout() {
  if (const auto client = Client()) client->Logout();
}

void PlayerAccount::Dispose() {
  if (--ownerCount_ <= 0) End();
}

void PlayerAccount::BeginLogin(const LoginInfo& info) {
  LogOutWhenQuitting();
  AddLoginInfo(info);
  profile_.sessionToken = info.GetSessionToken().text;
  Accounts().all.push_back(shared_from_this());
  AnnounceMain();
  Tell(QuellinCloud::OnLoggingIn, shared_from_this());
}

void PlayerAccount::TakeLogin(const LoginResult& result) {
  const auto username = profile_.username;
  profile_ = result.response;
  if (profile_.username.empty()) profile_.username = username;
  if (std::exchange(isLoggedIn_, true)) return;  // a renewed session
  const auto self = shared_from_this();
  if (login_.Get().IsDone()) login_ = {};  // a simulator's session that was refused at first
  Tell(QuellinCloud::OnLoggedIn, self);
  if (isLoggedIn_ && IsMain()) TellOfMain(OnMainLoggedIn, self);
  login_.Succeed(result);
}

void PlayerAccount::Retire() {
  const auto self = shared_from_this();
  isRetiring_ = true;
  borrowedId_.reset();
  Unregister(self);
  Accounts().retiring.push_back(self);
  AnnounceMain();
}

void PlayerAccount::End(const std::optional<LoginResult>& failure) {
  if (std::exchange(hasEnded_, true)) return;
  const auto self = shared_from_this();
  if (isLoggedIn_) Tell(QuellinCloud::OnLoggingOut, self);
  isLoggedIn_ = isGuest_ = false;
  Unregister(self);
  loginInfos_.clear();
  borrowedId_.reset();
  profile_.sessionToken.clear();
  Tell(OnEnded);  // first: who hears of the rest may log in again with one of its clients
  AnnounceMain();
  failure ? login_.Succeed(*failure) : login_.Cancel();
  if (const auto services = std::exchange(ownServices_, nullptr)) services->Dispose();
}

void PlayerAccount::GoOnWithAnotherClient(const RuntimeSettings& settings) {
  const auto services = CloudService::ForClient(uniqueId_, settings);
  client_ = services->Auth().weak_from_this();
  services->Auth().TakeOver(shared_from_this());
  ownServices_ = services;
}

void PlayerAccount::NoteLobby(const std::string& lobbyId, bool isIn) {
  std::erase(profile_.lobbyIds, lobbyId);
  if (isIn) profile_.lobbyIds.push_back(lobbyId);
}

void PlayerAccount::AddLoginInfo(const LoginInfo& info) {
  if (std::ranges::find(loginInfos_, info) == loginInfos_.end()) loginInfos_.push_back(info);
  if (!info.Username().empty()) profile_.username = info.Username();
  isGuest_ = isGuest_ || info.IsGuest();
}

void PlayerAccount::RemoveLoginInfos(LoginType type) {
  std::erase_if(loginInfos_, [type](const LoginInfo& info) {
    return (info.IsGuest() ? LoginType::Guest : info.Type()) == type;
  });
  if (type == LoginType::Password) profile_.username.clear();
  if (type == LoginType::Guest) isGuest_ = false;
}

engine::Task<std::string> PlayerAccount::Send(Request request, engine::CancelToken cancel) {
  const auto client = Client();
  if (!client) return Refused<std::string>(PlayerAccountOperationException::NotLoggedIn());
  return client->SendAccountRequest(std::move(request), std::move(cancel));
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
  if (!CanBeLinked(info.Type())) return RefusedAsNoLink(info.Type());
  if (info.IsGuest()) info = LoginInfo::ForGuest(info.GetGuestId());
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
  if (!Client()) return Refused(PlayerAccountOperationException::NotLoggedIn());
  if (!CanBeLinked(type)) return RefusedAsNoLink(type);
  if (type == LoginType::LegacyGuest) type = LoginType::Guest;
  auto params = TextOf("?force=", force);
  if (type == LoginType::Guest) {
    const auto guestId = GetGuestId().text;
    if (guestId.empty()) {
      return Refused({PlayerAccountErrorType::IdentityNotFound, log::Error::RuntimeIdentityNotFound,
                      "PlayerAccount.UnlinkGuest was called but player account has not logged in "
                      "as a guest."});
    }
    params = TextOf("?guest_id=", engine::PercentEncode(guestId), "&force=", force);
  }
  return Change(
      {.method = "DELETE", .basePath = "/link/" + PathOf(type), .pathParams = params, .body = ""},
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
  const char* kind = IsGuest() ? "Guest " : "Player ";
  if (SimulatorUtility::UseSharedCloudCredentials()) kind = "Simulator ";
  if (name.empty()) name = id.empty() ? "None" : kind + id;
  return IsMain() ? name + " (Main)" : name;
}

}  // namespace quellin::cloud
