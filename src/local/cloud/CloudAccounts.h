#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "engine/json/Json.h"
#include "engine/web/Routes.h"

namespace zevrin::local {

/// Who asks.
struct CloudPlayer {
  std::string id;  // of his account
  std::string username;
};

/// Whom the local cloud knows: accounts, the identities that open them, and the sessions of those
/// who have logged in. Network thread only.
class CloudAccounts {
 public:
  /// Takes over what lies below "/login", "/account" and "/link".
  void AddTo(engine::Routes<engine::HttpHandler>& routes);

  /// Lets only those through to a handler who are logged in.
  engine::HttpHandler ForMembers(engine::HttpHandler handler);

  /// The same for a handler that needs to know who it is.
  using PlayerHandler =
      std::function<engine::HttpResponse(const CloudPlayer&, const engine::HttpRequest&)>;
  engine::HttpHandler ForPlayers(PlayerHandler handler);

  /// Has the answer to each login hold something that others know of the account.
  using Knowledge = std::function<engine::Json(const std::string& accountId)>;
  void TellAtLogin(std::string member, Knowledge knowledge);

  /// The id of the account that a session is of; empty for an unknown one.
  std::string AccountOf(std::string_view token) const;

  /// Whether somebody has logged in and got this token. From every thread.
  bool HasSession(std::string_view token) const;

 private:
  /// A way to log in. Its type is the last part of the path that uses it, such as "guest".
  struct Identity {
    std::string type, id;
    std::string password;  // a digest
  };
  struct Account {
    std::string id, displayName, avatarUrl, email;
    std::vector<Identity> identities;
    std::int64_t createdAt;  // seconds since 1970

    std::string IdOf(std::string_view type) const;
    engine::Json Describe() const;
  };
  using MemberHandler =
      std::function<engine::HttpResponse(Account& account, const engine::HttpRequest& request)>;

  engine::HttpHandler ForAccount(MemberHandler handler);
  engine::HttpResponse Login(const Identity& proof, bool autoSignup);
  engine::HttpResponse LoginWithCode(const std::string& code);
  engine::HttpResponse Welcome(const Account& account, bool isNew = false);
  engine::HttpResponse Link(Account& account, const Identity& identity, bool force);
  engine::HttpResponse Unlink(Account& account, const std::string& type, bool force);

  static Identity Proof(const std::string& type, const engine::Json& body);
  Account* Find(const Identity& identity);

  std::map<std::string, Account> accounts_;  // by id
  mutable std::mutex sessionsMutex_;
  std::map<std::string, std::string, std::less<>> sessions_;  // account ids by token
  std::map<std::string, std::string> codes_;                  // account ids by one-time code
  std::map<std::string, Knowledge> toldAtLogin_;
};

/// What the cloud keeps in place of a password.
std::string PasswordDigest(std::string_view password);

/// How the cloud says no.
engine::HttpResponse CloudError(int status, std::string_view errorCode, std::string_view hint = "");

}  // namespace zevrin::local
