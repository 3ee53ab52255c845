#include "quellin/cloud/LoginResult.h"

#include "quellin/cloud/FailureKinds.h"
#include "quellin/foundation/Failures.h"

namespace quellin::cloud {
namespace {

/// What the makers of the application have to set up for a way to log in.
std::string ExplainConfig(LoginType login) {
  const auto because = [](std::string_view method, std::string_view steps) {
    return TextOf("Logging in with ", method,
                  " failed because of invalid Online Dashboard configuration.\nMake sure that ",
                  steps, DashboardHint());
  };
  switch (login) {
    case LoginType::Jwt:
      return because("JSON Web Token (JWT)",
                     "'JWT Auth Enabled' is ticked and that a valid JKU Domain or a Public Key has "
                     "been provided.");
    case LoginType::Steam:
      return because("Steam",
                     "'Steam Auth Enabled' is ticked and that valid Application ID and Web API "
                     "publisher authentication keys have been provided in Project Settings.");
    case LoginType::EpicGames:
      return because("Epic Games",
                     "'Epic Auth Enabled' is ticked and that valid Application ID has been "
                     "provided in Project Settings.");
    case LoginType::PlayStation:
      return because("PlayStation Network account",
                     "'PSN Auth Enabled' is ticked in Project Settings.");
    case LoginType::Xbox:
      return because("Xbox profile", "'Xbox Auth Enabled' is ticked in Project Settings.");
    case LoginType::Nintendo:
      return because("Nintendo account", "'Nintendo Auth Enabled' is ticked in Project Settings.");
    default:
      return "Logging in failed because of invalid configuration in Online Dashboard.\nMake sure "
             "that the authentication method has been enabled and all required configuration has "
             "been provided in Project Settings." +
             DashboardHint();
  }
}

std::string_view ExplainCredentials(LoginType login) {
  if (login != LoginType::Password) {
    return "Logging in failed because invalid credentials were provided.";
  }
  return "Logging in failed because invalid username and password were provided.\nIf you are "
         "trying to log in to an existing account, make sure that the username and password were "
         "typed correctly.\nIf you are trying to create a new player account, pass an "
         "'autoSignup' value of 'true' to PlayerAccount.LoginWithPassword.";
}

}  // namespace

std::string Explain(LoginErrorType error, LoginType login) {
  switch (error) {
    case LoginErrorType::None:
      return "Operation was canceled.";
    case LoginErrorType::ServerError:
      return "Logging in failed because of server error.";
    case LoginErrorType::InvalidCredentials:
      return std::string(ExplainCredentials(login));
    case LoginErrorType::InvalidResponse:
      return "Logging in failed because was unable to deserialize the response from the server.";
    case LoginErrorType::TooManyRequests:
      return "Logging in failed because too many requests have been sent within a short amount of "
             "time.\n\nPlease slow down the rate of sending requests, and try again later.";
    case LoginErrorType::AlreadyLoggedIn:
      return "The cloud services are already connected to a player account. You have to call "
             "PlayerAccount.Logout. before attempting to log in again.";
    case LoginErrorType::ConcurrentConnection:
      return std::string(kConcurrentConnectionText);
    case LoginErrorType::InvalidConfig:
      return ExplainConfig(login);
    case LoginErrorType::OneTimeCodeExpired:
      return "Logging in failed because the provided ticket has expired.";
    case LoginErrorType::OneTimeCodeNotFound:
      return "Logging in failed because no account has been linked to the authentication method in "
             "question. Pass an 'autoSignup' value of 'true' to automatically create a new account "
             "if one does not exist yet.";
    case LoginErrorType::ConnectionError:
      return "Logging in failed because of connection failure.";
    case LoginErrorType::IdentityLimit:
      return "Logging in failed because identity limit has been reached.";
    case LoginErrorType::IdentityNotFound:
      return "Logging in failed because provided identity not found";
    case LoginErrorType::IdentityTaken:
      return "Logging in failed because the identity is already linked to another account. Pass a "
             "'force' value of 'true' to automatically unlink the authentication method from the "
             "other player account.";
    case LoginErrorType::IdentityTotalLimit:
      return "Logging in failed because maximum allowed number of identities has been reached.";
    case LoginErrorType::InvalidInput:
      return login == LoginType::Password
                 ? "Logging in failed due to invalid username or password being provided."
                 : "Logging in failed due to invalid input.";
    case LoginErrorType::PasswordNotSet:
      return "Logging in failed because password has not been set for the player account.";
    case LoginErrorType::UsernameNotAvailable:
      return "Logging in failed because the provided username is already taken by another player "
             "account.";
    case LoginErrorType::InternalException:
      return "Logging in failed because of an internal exception.";
    case LoginErrorType::SchemaNotFound:
      return "Logging in failed because local schema has not been uploaded to the Cloud.\n\nYou "
             "can upload local schema via quellin > Upload Schema.";
    case LoginErrorType::NoProjectSelected:
      return "Logging in failed because no project was selected when the build was made.";
  }
  return {};
}

LoginOperationError::LoginOperationError(const std::exception_ptr& failure)
    : QuellinErrorOf(TryExtract<LoginError>(failure)
                         ? TryExtract<LoginError>(failure)->loginErrorType
                         : LoginErrorType::None,
                     FailureText(failure), log::Error::UnobservedError) {}

}  // namespace quellin::cloud
