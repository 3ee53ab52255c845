#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/json/JsonForm.h"
#include "quellin/cloud/CloudOperation.h"
#include "quellin/cloud/Identifiers.h"
#include "quellin/cloud/LoginInfo.h"
#include "quellin/foundation/QuellinError.h"

namespace quellin::cloud {

class PlayerAccount;

/// The outcome of a call to the cloud.
enum class Result {
  Success = 1,
  ServerError,
  InvalidCredentials,
  FeatureDisabled,
  InvalidResponse,
  TooManyRequests,
  AlreadyLoggedIn,
  InvalidConfig,
  InvalidApp,
  OneTimeCodeExpired,
  OneTimeCodeNotFound,
  ConnectionError,
  IdentityLimit,
  IdentityNotFound,
  IdentityTaken = 16,
  IdentityTotalLimit,
  InvalidInput,
  PasswordNotSet,
  UsernameNotAvailable,
  InternalException,
};
BOOST_DESCRIBE_ENUM(Result, Success, ServerError, InvalidCredentials, FeatureDisabled,
                    InvalidResponse, TooManyRequests, AlreadyLoggedIn, InvalidConfig, InvalidApp,
                    OneTimeCodeExpired, OneTimeCodeNotFound, ConnectionError, IdentityLimit,
                    IdentityNotFound, IdentityTaken, IdentityTotalLimit, InvalidInput,
                    PasswordNotSet, UsernameNotAvailable, InternalException)

/// The kind of a failure, in the cloud's terms. Each outcome but success has one of its name.
enum class ErrorType {
  ServerError = 1,
  InvalidCredentials,
  FeatureDisabled,
  InvalidResponse,
  TooManyRequests,
  AlreadyLoggedIn,
  ConcurrentConnection,
  InvalidConfig,
  InvalidApp,
  OneTimeCodeExpired,
  OneTimeCodeNotFound,
  ConnectionError,
  IdentityLimit,
  IdentityNotFound,
  IdentityTaken = 16,
  IdentityTotalLimit,
  InvalidInput,
  PasswordNotSet,
  UsernameNotAvailable,
  InternalException,
};
BOOST_DESCRIBE_ENUM(ErrorType, ServerError, InvalidCredentials, FeatureDisabled, InvalidResponse,
                    TooManyRequests, AlreadyLoggedIn, ConcurrentConnection, InvalidConfig,
                    InvalidApp, OneTimeCodeExpired, OneTimeCodeNotFound, ConnectionError,
                    IdentityLimit, IdentityNotFound, IdentityTaken, IdentityTotalLimit,
                    InvalidInput, PasswordNotSet, UsernameNotAvailable, InternalException)

/// Why a login failed, as far as that matters for what people are told.
enum class LoginErrorType {
  None = 0,  // it was canceled, or nobody knows
  ServerError = 1,
  InvalidCredentials = 2,
  InvalidResponse = 4,
  TooManyRequests = 5,
  AlreadyLoggedIn = 6,
  ConcurrentConnection = 7,
  InvalidConfig = 8,
  OneTimeCodeExpired = 10,
  OneTimeCodeNotFound = 11,
  ConnectionError = 12,
  IdentityLimit = 13,
  IdentityNotFound = 14,
  IdentityTaken = 16,
  IdentityTotalLimit = 17,
  InvalidInput = 18,
  PasswordNotSet = 19,
  UsernameNotAvailable = 20,
  InternalException = 21,
  SchemaNotFound = 22,
  NoProjectSelected = 23,
};
BOOST_DESCRIBE_ENUM(LoginErrorType, None, ServerError, InvalidCredentials, InvalidResponse,
                    TooManyRequests, AlreadyLoggedIn, ConcurrentConnection, InvalidConfig,
                    OneTimeCodeExpired, OneTimeCodeNotFound, ConnectionError, IdentityLimit,
                    IdentityNotFound, IdentityTaken, IdentityTotalLimit, InvalidInput,
                    PasswordNotSet, UsernameNotAvailable, InternalException, SchemaNotFound,
                    NoProjectSelected)

/// What to tell people about it. What they can do depends on the way to log in.
std::string Explain(LoginErrorType error, LoginType login);

struct KvPair {
  std::string key;
  std::string value;
};
BOOST_DESCRIBE_STRUCT(KvPair, (), (key, value))

/// What the cloud answers to a login, and to a session that is renewed.
struct LoginResponse {
  std::vector<KvPair> kvStoreState;   // what the player keeps in the cloud
  std::vector<std::string> lobbyIds;  // that he belongs to
  std::string sessionToken;
  std::string id;
  std::string username;
  std::string email;
  std::string displayName;
  std::string avatarUrl;
  bool isVerified = false;
  bool isNewPlayer = false;

  static constexpr engine::JsonName jsonNames[] = {
      {"kvStoreState", "kv"},
      {"lobbyIds", "lobbies"},
      {"sessionToken", "session_token"},
      {"displayName", "display_name"},
      {"avatarUrl", "avatar_url"},
      {"isVerified", "verified"},
      {"isNewPlayer", "new_player"},
  };
};
BOOST_DESCRIBE_STRUCT(LoginResponse, (),
                      (kvStoreState, lobbyIds, sessionToken, id, username, email, displayName,
                       avatarUrl, isVerified, isNewPlayer))

/// What came of a login.
struct LoginResult {
  Result type = Result::Success;
  LoginResponse response;  // empty if it failed

  std::optional<ErrorType> errorType;  // none if it succeeded
  LoginErrorType loginErrorType = LoginErrorType::None;
  log::Error error{};        // under which the failure is logged
  std::string errorMessage;  // for people; empty if it succeeded

  bool HasSucceeded() const { return type == Result::Success; }
  /// Also when the client was so before, and has refused to log in again.
  bool LoggedIn() const { return HasSucceeded() || type == Result::AlreadyLoggedIn; }
};

/// A failed login as an exception.
struct LoginError : std::runtime_error {
  explicit LoginError(const LoginResult& failure)
      : runtime_error(failure.errorMessage),
        type(failure.errorType.value()),
        loginErrorType(failure.loginErrorType),
        error(failure.error) {}

  ErrorType type;
  LoginErrorType loginErrorType;
  log::Error error;
};

struct LoginOperationError : QuellinErrorOf<LoginErrorType> {
  using QuellinErrorOf::QuellinErrorOf;
  explicit LoginOperationError(const std::exception_ptr& failure);
};

/// A login that somebody waits for. It gives the account.
using LoginOperation = CloudOperation<std::shared_ptr<PlayerAccount>, LoginOperationError>;

}  // namespace quellin::cloud
