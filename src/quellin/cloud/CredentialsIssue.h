#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "quellin/cloud/LoginInfo.h"

namespace quellin::cloud {

/// What is wrong with credentials. Flags.
enum class CredentialsIssue {
  None = 0,
  UsernameNotProvided = 1 << 0,
  UsernameEmpty = 1 << 1,
  UsernameInvalidCharacters = 1 << 2,
  UsernameTooLong = 1 << 3,
  PasswordNotProvided = 1 << 4,
  PasswordEmpty = 1 << 5,
  OneTimeCodeNotProvided = 1 << 6,
  OneTimeCodeEmpty = 1 << 7,
  JwtTokenNotProvided = 1 << 8,
  JwtTokenEmpty = 1 << 9,
  SteamTicketNotProvided = 1 << 10,
  SteamTicketEmpty = 1 << 11,
  EpicGamesTokenNotProvided = 1 << 12,
  EpicGamesTokenEmpty = 1 << 13,
  PlayStationTokenNotProvided = 1 << 14,
  PlayStationTokenEmpty = 1 << 15,
  XboxTokenNotProvided = 1 << 16,
  XboxTokenEmpty = 1 << 17,
  NintendoTokenEmpty = 1 << 18,
  NintendoTokenNotProvided = 1 << 19,
  AuthTokenNotProvided = 1 << 20,
};

constexpr CredentialsIssue operator|(CredentialsIssue a, CredentialsIssue b) {
  return static_cast<CredentialsIssue>(static_cast<int>(a) | static_cast<int>(b));
}

/// What can be seen without asking the cloud. The secret is a password, token, ticket or code.
CredentialsIssue ValidateCredentials(LoginType login, std::string_view username,
                                     std::string_view secret);

/// What to tell people of one flag; empty for none or several.
std::string ToError(CredentialsIssue issue);
/// The same of each flag that is set.
std::vector<std::string> ToErrors(CredentialsIssue issues);

}  // namespace quellin::cloud
