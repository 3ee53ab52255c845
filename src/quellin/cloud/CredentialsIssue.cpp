/*
 * Checks credentials before they are sent and puts the findings into words. One table ties each
 * way to log in to its flags and to the name of its secret, and both the check and the messages
 * read it. ValidateCredentials() joins its findings into one value, which ToErrors() takes apart
 * again, asking ToError() for the text of each flag.
 */
#include "quellin/cloud/CredentialsIssue.h"

#include <algorithm>

#include "engine/text/Texts.h"
#include "quellin/foundation/Text.h"

namespace quellin::cloud {
namespace {

using Issue = CredentialsIssue;

constexpr std::size_t kUsernameMaxLength = 40;

/// What a way to log in needs.
struct Secret {
  LoginType login;
  // The check in this file sets only the second of these; the first is merely put into words here.
  CredentialsIssue notProvided, empty;
  std::string_view article, name;
};

constexpr Secret kSecrets[] = {
    {LoginType::Password, Issue::PasswordNotProvided, Issue::PasswordEmpty, "A", "password"},
    {LoginType::OneTimeCode, Issue::OneTimeCodeNotProvided, Issue::OneTimeCodeEmpty, "A",
     "one-time code"},
    {LoginType::Jwt, Issue::JwtTokenNotProvided, Issue::JwtTokenEmpty, "A", "JWT token"},
    {LoginType::Steam, Issue::SteamTicketNotProvided, Issue::SteamTicketEmpty, "A", "Steam ticket"},
    {LoginType::EpicGames, Issue::EpicGamesTokenNotProvided, Issue::EpicGamesTokenEmpty, "An",
     "Epic Games token"},
    {LoginType::PlayStation, Issue::PlayStationTokenNotProvided, Issue::PlayStationTokenEmpty, "A",
     "PlayStation token"},
    {LoginType::Xbox, Issue::XboxTokenNotProvided, Issue::XboxTokenEmpty, "An", "Xbox token"},
    {LoginType::Nintendo, Issue::NintendoTokenNotProvided, Issue::NintendoTokenEmpty, "A",
     "Nintendo token"},
};

// Compares plain character ranges, so the locale has no say, and the bytes of any letter outside
// ASCII fail.
bool IsPlain(char letter) {
  return (letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9');
}

// The name must not be empty, since its first character is read. That one has to be a letter or a
// digit: "ann-1" passes, "-ann" does not.
bool HasValidCharacters(std::string_view username) {
  return IsPlain(username.front()) && std::ranges::all_of(username, [](char letter) {
           return IsPlain(letter) || letter == '-' || letter == '_';
         });
}

CredentialsIssue ValidateUsername(std::string_view username) {
  // Returns alone, as the checks below need a first character. Those two can both fail: 41 capital
  // letters give 4 | 8 = 12, invalid characters and too long.
  if (username.empty()) return Issue::UsernameEmpty;
  return (HasValidCharacters(username) ? Issue::None : Issue::UsernameInvalidCharacters) |
         (engine::LengthInUnits(username) > kUsernameMaxLength ? Issue::UsernameTooLong
                                                               : Issue::None);
}

}  // namespace

CredentialsIssue ValidateCredentials(LoginType login, std::string_view username,
                                     std::string_view secret) {
  const auto needed = std::ranges::find(kSecrets, login, &Secret::login);
  // A way to log in that has no row needs no secret, and its username is not looked at either.
  if (needed == std::end(kSecrets)) return Issue::None;
  // Only a password login checks the username. With both texts empty it gives 2 | 32 = 34, from
  // which ToErrors() makes two messages, the username's first.
  return (login == LoginType::Password ? ValidateUsername(username) : Issue::None) |
         (secret.empty() ? needed->empty : Issue::None);
}

std::string ToError(CredentialsIssue issue) {
  // Compares whole values, not bits, so several flags at once match no row and end in the default
  // below.
  for (const auto& secret : kSecrets) {
    if (issue == secret.empty) return TextOf("The ", secret.name, " can not be empty.");
    if (issue == secret.notProvided) {
      return TextOf(secret.article, " ", secret.name, " must be provided.");
    }
  }
  switch (issue) {
    case Issue::UsernameNotProvided:
      return "A username must be provided.";
    case Issue::UsernameEmpty:
      return "The username can not be empty.";
    case Issue::UsernameInvalidCharacters:
      return "The username can only contain lower-case letters, numbers, dashes ('-') and "
             "underscores ('_').";
    case Issue::UsernameTooLong:
      return TextOf("The username must be at most ", kUsernameMaxLength, " characters long.");
    case Issue::AuthTokenNotProvided:
      return "An authentication token must be provided as a command line argument.";
    default:
      return "";
  }
}

std::vector<std::string> ToErrors(CredentialsIssue issues) {
  std::vector<std::string> errors;
  // Goes up bit by bit to the highest flag, so messages come in the order of the enum. A flag
  // added above AuthTokenNotProvided would be passed over unless this bound moves with it.
  for (int flag = 1; flag <= static_cast<int>(Issue::AuthTokenNotProvided); flag <<= 1) {
    if (static_cast<int>(issues) & flag) errors.push_back(ToError(CredentialsIssue(flag)));
  }
  return errors;
}

}  // namespace quellin::cloud
