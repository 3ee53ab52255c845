#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "quellin/cloud/Identifiers.h"
#include "quellin/cloud/Identity.h"
#include "quellin/cloud/LoginInfo.h"
#include "quellin/cloud/LoginResult.h"
#include "quellin/cloud/PlayerAccountOperation.h"
#include "quellin/cloud/Request.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/foundation/Signal.h"

namespace quellin::cloud {

class AuthClient;
class CloudService;

/// What the cloud knows of an account.
struct PlayerAccountInfo {
  std::string id;
  std::string username;
  std::string displayName;
  std::string avatarUrl;
  std::vector<Identity> identities;
  bool isVerified = false;
  std::int64_t createdAt = 0;  // seconds since 1970

  std::string ToString() const;  // counts the identities only: a guest's is a secret

  static constexpr engine::JsonName jsonNames[] = {{"displayName", "display_name"},
                                                   {"avatarUrl", "avatar_url"},
                                                   {"isVerified", "verified"},
                                                   {"createdAt", "created_at"}};
};
BOOST_DESCRIBE_STRUCT(PlayerAccountInfo, (),
                      (id, username, displayName, avatarUrl, identities, isVerified, createdAt))

/// A player's account while this process logs in to it and is logged in. Once that has ended the
/// object tells who it was, but cannot be used again: the next login makes another.
///
/// Several parts of the program may share one account. Each lets go of it with Dispose(); the last
/// one logs it out. When the login that made it is given up before that, another acts for it. Main
/// thread only.
class PlayerAccount : public std::enable_shared_from_this<PlayerAccount> {
 public:
  using Ptr = std::shared_ptr<PlayerAccount>;

  /// Those that log in or are logged in, the oldest first.
  static std::vector<Ptr> All();
  /// The one that matters when nothing else is said: the first, unless another was chosen.
  static Ptr Main();
  static Signal<const Ptr&> OnMainChanged;   // to none, too
  static Signal<const Ptr&> OnMainLoggedIn;  // also when one that is logged in becomes main
  /// Ends once there is a main account, or once it is logged in.
  static engine::Task<Ptr> GetMainAsync(bool waitUntilLoggedIn = true,
                                        engine::CancelToken cancel = {});
  /// The account that these credentials open, if somebody uses it already.
  static Ptr Find(const LoginInfo& info);

  PlayerAccount(const std::shared_ptr<AuthClient>& client, CloudUniqueId uniqueId);

  PlayerAccountId Id() const { return {profile_.id}; }
  const std::string& Username() const { return profile_.username; }
  const std::string& DisplayName() const { return profile_.displayName; }
  const std::string& AvatarUrl() const { return profile_.avatarUrl; }
  bool IsVerified() const { return profile_.isVerified; }
  bool IsNewPlayer() const { return profile_.isNewPlayer; }  // made by this login
  bool IsGuest() const { return isGuest_; }
  GuestId GetGuestId() const;  // empty unless he can log in as a guest
  SessionToken GetSessionToken() const { return {profile_.sessionToken}; }
  const CloudUniqueId& GetCloudUniqueId() const { return uniqueId_; }

  bool IsLoggedIn() const { return isLoggedIn_; }
  bool IsMain() const { return Main().get() == this; }
  void SetAsMain();
  void Logout();

  /// The cloud as this account sees it; none once the account has ended.
  std::shared_ptr<CloudService> Services() const;

  /// Another part of the program begins to use the account.
  void IncrementOwnerCount() { ++ownerCount_; }
  void Dispose();

  /// Adds a way to log in, in place of an earlier one of the same kind. One that belongs to another
  /// account is taken from it by force only. A name with a password is such a way, too; a session
  /// token or a one-time code is none.
  PlayerAccountOperation<> Link(LoginInfo info, bool force = false,
                                engine::CancelToken cancel = {});
  PlayerAccountOperation<> Unlink(LoginType type, bool force = false,
                                  engine::CancelToken cancel = {});
  /// Without an avatar it keeps the present one.
  PlayerAccountOperation<> SetDisplayInfo(std::string displayName, std::string avatarUrl = {},
                                          engine::CancelToken cancel = {});
  PlayerAccountOperation<> RemoveDisplayInfo(engine::CancelToken cancel = {});
  PlayerAccountOperation<> SetEmail(std::string emailAddress, engine::CancelToken cancel = {});
  PlayerAccountOperation<> RemoveEmail(engine::CancelToken cancel = {});
  PlayerAccountOperation<PlayerAccountInfo> GetInfo(engine::CancelToken cancel = {});
  /// With the code the same account can log in elsewhere, once.
  PlayerAccountOperation<std::string> GetOneTimeCode(engine::CancelToken cancel = {});

  /// The name that people know it by, or what else tells it from others.
  std::string ToString() const;

  /// What the features of all logins to the account have in common: the same T each time.
  template <class T>
  std::shared_ptr<T> Common() {
    auto& common = common_[typeid(T)];
    if (!common) common = std::make_shared<T>();
    return std::static_pointer_cast<T>(common);
  }
  /// Whether he belongs to a lobby, for features that are told of his login later.
  void NoteLobby(const std::string& lobbyId, bool isIn);

  /// Ends with the login that this account was made for.
  engine::Task<LoginResult> Login() const { return login_.Get(); }
  /// What the cloud answered to it, or to the last renewal of the session.
  const LoginResponse& GetLoginResponse() const { return profile_; }
  /// The account is logged out, or its login failed.
  Signal<> OnEnded;

 private:
  friend class AuthClient;
  friend class QuellinCloud;

  /// Whether these credentials open an account that only waits for its last requests.
  static bool IsRetiring(const LoginInfo& info);
  bool IsOpenedBy(const LoginInfo& info) const;
  /// None once the account has ended: by then the client may be another player's.
  std::shared_ptr<AuthClient> Client() const;

  // What its client tells it.
  void BeginLogin(const LoginInfo& info);
  void TakeLogin(const LoginResult& result);
  void Retire();
  /// A login under way ends with the failure, or else as cancelled.
  void End(const std::optional<LoginResult>& failure = {});
  bool IsShared() const { return isLoggedIn_ && ownerCount_ > 1; }
  /// The client that acts for it gives it up, and others use it.
  void GoOnWithAnotherClient(const RuntimeSettings& settings);

  void AddLoginInfo(const LoginInfo& info);
  void RemoveLoginInfos(LoginType type);
  /// Sends what concerns the account; then does something to this record of it.
  engine::Task<> Change(Request request, std::function<void()> whenDone,
                        engine::CancelToken cancel);
  template <class Response>
  engine::Task<Response> Ask(Request request, engine::CancelToken cancel);
  engine::Task<std::string> Send(Request request, engine::CancelToken cancel);

  std::weak_ptr<AuthClient> client_;           // that acts for it
  std::shared_ptr<CloudService> ownServices_;  // when they were made for this account
  const CloudUniqueId uniqueId_;
  std::shared_ptr<const CloudUniqueId> borrowedId_;  // nobody else's while this player is here
  std::map<std::type_index, std::shared_ptr<void>> common_;
  std::vector<LoginInfo> loginInfos_;  // all that open it
  engine::TaskSource<LoginResult> login_;
  LoginResponse profile_;
  int ownerCount_ = 1;
  bool isGuest_ = false;
  bool isLoggedIn_ = false;
  bool isRetiring_ = false;
  bool hasEnded_ = false;
};

}  // namespace quellin::cloud
