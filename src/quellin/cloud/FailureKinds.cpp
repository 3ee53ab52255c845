/*
 * Translates the cloud's error codes into the names under which failures are reported and logged.
 * A code is first reduced to a reason, the error type of account operations, and the table then
 * gives the names that a failed login has for that reason. Account operations take the same path
 * and use the reason itself with the table's log error, so both log a refusal alike. Two codes
 * need more than their reason says and are handled apart: SchemaNotFound for logins and
 * IdentityRemoval for accounts.
 */
#include "quellin/cloud/FailureKinds.h"

#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::cloud {
namespace {

using Account = PlayerAccountErrorType;
using Login = LoginErrorType;
using log::Error;

// A reason without a row counts as invalid credentials. The three names in a row need not agree:
// InvalidApp has the login type ServerError, and FeatureDisabled has InvalidConfig, so only the
// result and the log error tell these apart from the real ones.
constexpr std::pair<Account, LoginFailure> kLoginFailures[] = {
    {Account::ServerError, {Result::ServerError, Login::ServerError, Error::RuntimeServerError}},
    {Account::InvalidConfig,
     {Result::InvalidConfig, Login::InvalidConfig, Error::RuntimeInvalidConfig}},
    {Account::InvalidApp, {Result::InvalidApp, Login::ServerError, Error::RuntimeInvalidApp}},
    {Account::FeatureDisabled,
     {Result::FeatureDisabled, Login::InvalidConfig, Error::RuntimeFeatureDisabled}},
    {Account::InvalidResponse,
     {Result::InvalidResponse, Login::InvalidResponse, Error::RuntimeInvalidResponse}},
    {Account::ConnectionError,
     {Result::ConnectionError, Login::ConnectionError, Error::RuntimeConnectionError}},
    {Account::TooManyRequests,
     {Result::TooManyRequests, Login::TooManyRequests, Error::RuntimeTooManyRequests}},
    {Account::OneTimeCodeExpired,
     {Result::OneTimeCodeExpired, Login::OneTimeCodeExpired, Error::RuntimeOneTimeCodeExpired}},
    {Account::OneTimeCodeNotFound,
     {Result::OneTimeCodeNotFound, Login::OneTimeCodeNotFound, Error::RuntimeIdentityNotFound}},
    {Account::IdentityLimit,
     {Result::IdentityLimit, Login::IdentityLimit, Error::RuntimeIdentityLimit}},
    {Account::IdentityNotFound,
     {Result::IdentityNotFound, Login::IdentityNotFound, Error::RuntimeIdentityNotFound}},
    {Account::IdentityTaken,
     {Result::IdentityTaken, Login::IdentityTaken, Error::RuntimeIdentityTaken}},
    {Account::IdentityTotalLimit,
     {Result::IdentityTotalLimit, Login::IdentityTotalLimit, Error::RuntimeIdentityTotalLimit}},
    {Account::InvalidInput,
     {Result::InvalidInput, Login::InvalidInput, Error::RuntimeInvalidInput}},
    {Account::PasswordNotSet,
     {Result::PasswordNotSet, Login::PasswordNotSet, Error::RuntimePasswordNotSet}},
    {Account::UsernameNotAvailable,
     {Result::UsernameNotAvailable, Login::UsernameNotAvailable,
      Error::RuntimeUsernameNotAvailable}},
};

// Several codes may share a reason, such as the four for bad credentials. ConnectionError and
// InvalidResponse never come from here; they reach the table only through the overload that takes
// a reason.
Account ReasonOf(ErrorCode code) {
  switch (code) {
    case ErrorCode::InvalidCredentials:
    case ErrorCode::LoginInvalidUsername:
    case ErrorCode::LoginWeakPassword:
    case ErrorCode::LoginInvalidPassword:
      return Account::InvalidCredentials;
    case ErrorCode::FeatureDisabled:
    case ErrorCode::LoginDisabled:
      return Account::FeatureDisabled;
    case ErrorCode::LoginInvalidApp:
      return Account::InvalidApp;
    case ErrorCode::LoginNotFound:
      return Account::OneTimeCodeNotFound;
    case ErrorCode::TooManyRequests:
      return Account::TooManyRequests;
    case ErrorCode::OneTimeCodeExpired:
      return Account::OneTimeCodeExpired;
    case ErrorCode::IdentityLimit:
      return Account::IdentityLimit;
    case ErrorCode::IdentityNotFound:
      return Account::IdentityNotFound;
    case ErrorCode::IdentityTaken:
      return Account::IdentityTaken;
    case ErrorCode::IdentityTotalLimit:
      return Account::IdentityTotalLimit;
    case ErrorCode::InvalidConfig:
      return Account::InvalidConfig;
    case ErrorCode::InvalidInput:
      return Account::InvalidInput;
    case ErrorCode::PasswordNotSet:
      return Account::PasswordNotSet;
    case ErrorCode::UsernameNotAvailable:
      return Account::UsernameNotAvailable;
    // Catches every code without a case, Unknown and SchemaNotFound among them.
    default:
      return Account::ServerError;
  }
}

}  // namespace

LoginFailure LoginFailureOf(ErrorCode code) {
  auto failure = LoginFailureOf(ReasonOf(code));
  // The reason for this code is ServerError, so the table gives that type. Only the type is
  // replaced; the result and the log error stay those of a server error.
  if (code == ErrorCode::SchemaNotFound) failure.type = Login::SchemaNotFound;
  return failure;
}

LoginFailure LoginFailureOf(Account reason) {
  for (const auto& [known, failure] : kLoginFailures) {
    if (known == reason) return failure;
  }
  // The regular way out for InvalidCredentials, which has no row, and for any other reason that
  // lacks one.
  return {Result::InvalidCredentials, Login::InvalidCredentials, Error::RuntimeInvalidCredentials};
}

AccountFailure AccountFailureOf(ErrorCode code) {
  // ReasonOf() has no case for this code and would make it a ServerError.
  if (code == ErrorCode::IdentityRemoval) {
    return {Account::IdentityRemoval, Error::RuntimeIdentityRemoval};
  }
  // LoginNotFound, for example, gives the type OneTimeCodeNotFound and, from that row, the log
  // error RuntimeIdentityNotFound.
  return {ReasonOf(code), LoginFailureOf(code).error};
}

std::string Details(const RequestException& refusal) {
  return refusal.userMessage.empty() ? refusal.ToString() : refusal.userMessage;
}

std::string DashboardHint() {
  const auto* settings = RuntimeSettings::TryGet();
  // Without loaded settings, a default-made RuntimeSettings supplies the address. It is a
  // temporary, which lasts until the text has been joined.
  return "\nOnline Dashboard can found be found at: " +
         (settings ? *settings : RuntimeSettings()).onlineDashboard;
}

}  // namespace quellin::cloud
