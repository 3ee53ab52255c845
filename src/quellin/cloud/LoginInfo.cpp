#include "quellin/cloud/LoginInfo.h"

#include <stdexcept>

#include "quellin/cloud/GuestCredentials.h"
#include "quellin/foundation/Text.h"

namespace quellin::cloud {

LoginInfo LoginInfo::ForGuest(const std::string& projectId, const CloudUniqueId& uniqueId) {
  const GuestCredentials credentials(projectId, uniqueId);
  const auto legacy = credentials.GetLegacy();
  if (!legacy.Exists()) return ForGuest(credentials.GetOrCreate());
  return {LoginType::LegacyGuest, legacy.username, legacy.guestPassword};
}

LoginInfo LoginInfo::WithPassword(std::string username, std::string password, bool autoSignup) {
  return {LoginType::Password, std::move(username), std::move(password), autoSignup};
}
LoginInfo LoginInfo::WithSessionToken(SessionToken token) {
  return {LoginType::SessionToken, "", std::move(token.text)};
}
LoginInfo LoginInfo::WithOneTimeCode(std::string code) {
  return {LoginType::OneTimeCode, "", std::move(code), false};
}
LoginInfo LoginInfo::WithSteam(std::string ticket, std::string identity) {
  return {LoginType::Steam, std::move(identity), std::move(ticket)};
}
LoginInfo LoginInfo::WithToken(LoginType provider, std::string token) {
  return {provider, "", std::move(token)};
}

std::string LoginInfo::Username() const {
  return type_ == LoginType::Password || type_ == LoginType::LegacyGuest ? name_ : "";
}
SessionToken LoginInfo::GetSessionToken() const {
  return {type_ == LoginType::SessionToken ? secret_ : ""};
}
GuestId LoginInfo::GetGuestId() const {
  if (type_ == LoginType::LegacyGuest) return LegacyLoginData{name_, secret_}.ToGuestId();
  return {type_ == LoginType::Guest ? name_ : ""};
}

engine::Json LoginInfo::Credentials() const {
  engine::Json credentials{engine::Json::Object()};
  switch (type_) {
    case LoginType::Guest:
      credentials.Set("guest_id", name_);
      break;
    case LoginType::Password:
    case LoginType::LegacyGuest:
      credentials.Set("username", name_);
      credentials.Set("password", secret_);
      break;
    case LoginType::OneTimeCode:
      credentials.Set("code", secret_);
      break;
    case LoginType::Steam:
      credentials.Set("ticket", secret_);
      credentials.Set("identity", name_);
      break;
    case LoginType::SessionToken:  // travels as a header
      break;
    default:
      credentials.Set("token", secret_);
  }
  return credentials;
}

std::string LoginInfo::ToString() const {
  const auto shown = [this](std::string_view label) { return TextOf(label, ":\"", name_, '"'); };
  const auto masked = [](std::string_view label) { return TextOf(label, ":\"********\""); };
  const auto with = [this](const auto&... values) {
    return TextOf(type_, ": { ", values..., " }");
  };
  switch (type_) {
    case LoginType::Guest:
      return with(masked("GuestId"));
    case LoginType::Password:
    case LoginType::LegacyGuest:
      return with(shown("Username"), ", ", masked("Password"));
    case LoginType::SessionToken:
    case LoginType::OneTimeCode:
      return with(masked(TextOf(type_)));
    case LoginType::Steam:
      return with(masked("Ticket"), ", ", shown("Identity"));
    default:
      return with(masked("Token"));
  }
}

bool operator==(const LoginInfo& a, const LoginInfo& b) {
  if (a.type_ == b.type_) return a.name_ == b.name_ && a.secret_ == b.secret_;
  return a.IsGuest() && b.IsGuest() && a.GetGuestId() == b.GetGuestId();
}

std::string PathOf(LoginType type) {
  switch (type) {
    case LoginType::Guest:
    case LoginType::LegacyGuest:
      return "guest";
    case LoginType::Password:
      return "userpass";
    case LoginType::SessionToken:
      return "session";
    case LoginType::OneTimeCode:
      return "code";
    case LoginType::Jwt:
      return "jwt";
    case LoginType::Steam:
      return "steam";
    case LoginType::EpicGames:
      return "epic";
    case LoginType::PlayStation:
      return "psn";
    case LoginType::Xbox:
      return "xbox";
    case LoginType::Nintendo:
      return "nintendo";
  }
  throw std::invalid_argument("Unsupported login type.");
}

std::string LoginPathOf(LoginType type) {
  return type == LoginType::LegacyGuest ? "/account" : "/login/" + PathOf(type);
}

}  // namespace quellin::cloud
