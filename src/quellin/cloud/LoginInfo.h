#pragma once
#include <string>

#include "engine/json/Json.h"
#include "engine/text/Enumeration.h"
#include "quellin/cloud/Identifiers.h"

namespace quellin::cloud {

/// The ways to log in.
enum class LoginType {
  Guest,
  Password,
  SessionToken,
  OneTimeCode,
  Jwt,
  Steam,
  EpicGames,
  PlayStation,
  Xbox,
  Nintendo,
  LegacyGuest,  // of an older version: by name and password, but still a guest
};
BOOST_DESCRIBE_ENUM(LoginType, Guest, Password, SessionToken, OneTimeCode, Jwt, Steam, EpicGames,
                    PlayStation, Xbox, Nintendo, LegacyGuest)

/// With what somebody logs in, or what he links with his account to log in with it later.
class LoginInfo {
 public:
  static LoginInfo ForGuest(GuestId id) { return {LoginType::Guest, std::move(id.text), ""}; }
  /// The guest who plays in this process. One of an older version logs in as he always did, and is
  /// then given a guest id.
  static LoginInfo ForGuest(const std::string& projectId, const CloudUniqueId& uniqueId);

  /// With automatic signup an unknown name becomes a new account.
  static LoginInfo WithPassword(std::string username, std::string password, bool autoSignup);
  static LoginInfo WithSessionToken(SessionToken token);
  static LoginInfo WithOneTimeCode(std::string code);
  static LoginInfo WithSteam(std::string ticket, std::string identity);
  /// Of all other providers, which give a token.
  static LoginInfo WithToken(LoginType provider, std::string token);

  LoginType Type() const { return type_; }
  bool IsGuest() const { return type_ == LoginType::Guest || type_ == LoginType::LegacyGuest; }

  // Empty unless this way to log in has them.
  std::string Username() const;
  SessionToken GetSessionToken() const;
  GuestId GetGuestId() const;  // that of an older version is made of its name and password

  /// What the cloud wants to see, as the members of an object.
  engine::Json Credentials() const;
  bool AutoSignup() const { return autoSignup_; }

  /// Secrets are masked, a guest id among them.
  std::string ToString() const;

  /// Whether both open the same account. Signing up does not matter, and a guest of an older
  /// version is the one with his guest id.
  friend bool operator==(const LoginInfo& a, const LoginInfo& b);

 private:
  LoginInfo(LoginType type, std::string name, std::string secret, bool autoSignup = true)
      : type_(type), name_(std::move(name)), secret_(std::move(secret)), autoSignup_(autoSignup) {}

  LoginType type_;
  std::string name_;    // user name, guest id or Steam identity
  std::string secret_;  // password, token, ticket or code
  bool autoSignup_;
};

/// How a way to log in is called at the end of the cloud's paths: "guest".
std::string PathOf(LoginType type);
/// Where a login of that way is sent: "/login/guest".
std::string LoginPathOf(LoginType type);

}  // namespace quellin::cloud
