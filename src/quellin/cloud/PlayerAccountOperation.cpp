#include "quellin/cloud/PlayerAccountOperation.h"

#include "quellin/cloud/FailureKinds.h"
#include "quellin/cloud/ReadAnswer.h"
#include "quellin/foundation/Failures.h"

namespace quellin::cloud {
namespace {

PlayerAccountOperationException Classified(const std::exception_ptr& failure) {
  if (const auto* known = TryExtract<PlayerAccountOperationException>(failure)) return *known;
  if (TryExtract<ResponseDeserializationException>(failure)) {
    return {PlayerAccountErrorType::InvalidResponse, log::Error::RuntimeInvalidResponse,
            TextOf(Explain(PlayerAccountErrorType::InvalidResponse), "\n\n", failure)};
  }
  return {PlayerAccountErrorType::InternalException, log::Error::RuntimeInternalException,
          FailureText(failure)};
}

std::string_view Reason(PlayerAccountErrorType error) {
  switch (error) {
    case PlayerAccountErrorType::InternalException:
      return "due to internal exception.";
    case PlayerAccountErrorType::NotLoggedIn:
      return "because you are not logged in to quellin Cloud.";
    case PlayerAccountErrorType::ServerError:
    case PlayerAccountErrorType::ConnectionError:
      return "because of server error.";
    case PlayerAccountErrorType::InvalidConfig:
      return "because of invalid configuration in Online Dashboard.\nMake sure that the feature "
             "has been enabled and all required configuration has been provided in Project "
             "Settings.";
    case PlayerAccountErrorType::InvalidApp:
      return "because the provided App ID was invalid. Please check the App ID in the Project "
             "Settings of the Online Dashboard.";
    case PlayerAccountErrorType::FeatureDisabled:
      return "because 'Persisted Player Accounts' is not enabled in Online Dashboard Project "
             "Settings.\n";
    case PlayerAccountErrorType::InvalidCredentials:
      return "because invalid credentials were provided.";
    case PlayerAccountErrorType::InvalidResponse:
      return "because was unable to deserialize the response from the server.";
    case PlayerAccountErrorType::TooManyRequests:
      return "because too many requests have been sent within a short amount of time.\n\nPlease "
             "slow down the rate of sending requests, and try again later.";
    case PlayerAccountErrorType::OneTimeCodeExpired:
      return "because the provided one-time code has expired. Please generate a new one-time "
             "ticket.";
    case PlayerAccountErrorType::OneTimeCodeNotFound:
      return "because the provided one-time code was not found. Did you type it correctly?";
    case PlayerAccountErrorType::IdentityLimit:
      return "because identity limit has been reached.";
    case PlayerAccountErrorType::IdentityNotFound:
      return "because provided identity not found.";
    case PlayerAccountErrorType::IdentityRemoval:
      return "because the the identity is already linked to another account, and it is the only "
             "authentication method that the other account has.\nPass a 'force' value of 'true' if "
             "you still want to unlink the identity from the other account. Note that this will "
             "result in access being lost to the other account.";
    case PlayerAccountErrorType::IdentityTaken:
      return "because the identity is already linked to another account. Pass a 'force' value of "
             "'true' to automatically unlink the authentication method from the other player "
             "account.";
    case PlayerAccountErrorType::IdentityTotalLimit:
      return "because maximum allowed number of identities has been reached.";
    case PlayerAccountErrorType::InvalidInput:
      return "due to invalid input.";
    case PlayerAccountErrorType::PasswordNotSet:
      return "because password has not been set for the player account.";
    case PlayerAccountErrorType::UsernameNotAvailable:
      return "because provided username is already taken by another player account.";
    default:
      return "because no project was selected when the build was made.";
  }
}

bool IsSetUpInDashboard(PlayerAccountErrorType error) {
  return error == PlayerAccountErrorType::InvalidConfig ||
         error == PlayerAccountErrorType::InvalidApp ||
         error == PlayerAccountErrorType::FeatureDisabled;
}

}  // namespace

std::string Explain(PlayerAccountErrorType error) {
  if (error == PlayerAccountErrorType::ConcurrentConnection) {
    return std::string(kConcurrentConnectionText);
  }
  return TextOf("Player account operation failed ", Reason(error),
                IsSetUpInDashboard(error) ? DashboardHint() : "");
}

PlayerAccountOperationError::PlayerAccountOperationError(const std::exception_ptr& failure)
    : PlayerAccountOperationError(Classified(failure)) {}

PlayerAccountOperationError::PlayerAccountOperationError(
    const PlayerAccountOperationException& failure)
    : QuellinErrorOf(failure.type, failure.what(), failure.error) {}

}  // namespace quellin::cloud
