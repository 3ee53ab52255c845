#include "quellin/cloud/FailureKinds.h"

#include "quellin/cloud/RequestException.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::cloud {

FailureKinds KindsOf(ErrorCode code) {
  using Login = LoginErrorType;
  using Account = PlayerAccountErrorType;
  using log::Error;
  switch (code) {
    case ErrorCode::TooManyRequests:
      return {Login::TooManyRequests, Account::TooManyRequests, Error::RuntimeTooManyRequests};
    case ErrorCode::SchemaNotFound:
      return {Login::SchemaNotFound, Account::ServerError, Error::RuntimeServerError};
    case ErrorCode::InvalidCredentials:
    case ErrorCode::LoginInvalidUsername:
    case ErrorCode::LoginWeakPassword:
    case ErrorCode::LoginInvalidPassword:
      return {Login::InvalidCredentials, Account::InvalidCredentials,
              Error::RuntimeInvalidCredentials};
    case ErrorCode::FeatureDisabled:
    case ErrorCode::LoginDisabled:
      return {Login::InvalidConfig, Account::FeatureDisabled, Error::RuntimeFeatureDisabled};
    case ErrorCode::LoginInvalidApp:
      return {Login::ServerError, Account::InvalidApp, Error::RuntimeInvalidApp};
    case ErrorCode::LoginNotFound:
      return {Login::OneTimeCodeNotFound, Account::OneTimeCodeNotFound,
              Error::RuntimeIdentityNotFound};
    case ErrorCode::OneTimeCodeExpired:
      return {Login::OneTimeCodeExpired, Account::OneTimeCodeExpired,
              Error::RuntimeOneTimeCodeExpired};
    case ErrorCode::IdentityLimit:
      return {Login::IdentityLimit, Account::IdentityLimit, Error::RuntimeIdentityLimit};
    case ErrorCode::IdentityNotFound:
      return {Login::IdentityNotFound, Account::IdentityNotFound, Error::RuntimeIdentityNotFound};
    case ErrorCode::IdentityRemoval:
      return {Login::ServerError, Account::IdentityRemoval, Error::RuntimeIdentityRemoval};
    case ErrorCode::IdentityTaken:
      return {Login::IdentityTaken, Account::IdentityTaken, Error::RuntimeIdentityTaken};
    case ErrorCode::IdentityTotalLimit:
      return {Login::IdentityTotalLimit, Account::IdentityTotalLimit,
              Error::RuntimeIdentityTotalLimit};
    case ErrorCode::InvalidConfig:
      return {Login::InvalidConfig, Account::InvalidConfig, Error::RuntimeInvalidConfig};
    case ErrorCode::InvalidInput:
      return {Login::InvalidInput, Account::InvalidInput, Error::RuntimeInvalidInput};
    case ErrorCode::PasswordNotSet:
      return {Login::PasswordNotSet, Account::PasswordNotSet, Error::RuntimePasswordNotSet};
    case ErrorCode::UsernameNotAvailable:
      return {Login::UsernameNotAvailable, Account::UsernameNotAvailable,
              Error::RuntimeUsernameNotAvailable};
    default:
      return {Login::ServerError, Account::ServerError, Error::RuntimeServerError};
  }
}

std::string Details(const std::exception& failure) {
  const auto* refusal = dynamic_cast<const RequestException*>(&failure);
  return refusal && !refusal->userMessage.empty() ? refusal->userMessage : failure.what();
}

std::string DashboardHint() {
  const auto* settings = RuntimeSettings::TryGet();
  return "\nOnline Dashboard can found be found at: " +
         (settings ? *settings : RuntimeSettings()).onlineDashboard;
}

}  // namespace quellin::cloud
