#pragma once
#include <stdexcept>
#include <string>

#include "quellin/cloud/CloudOperation.h"
#include "quellin/foundation/QuellinError.h"

namespace quellin::cloud {

/// Why something that a player wanted of his account failed.
enum class PlayerAccountErrorType {
  InternalException,
  NotLoggedIn,
  ServerError,
  InvalidConfig,
  InvalidApp,
  FeatureDisabled,
  InvalidCredentials,
  InvalidResponse,
  ConnectionError,
  TooManyRequests,
  ConcurrentConnection,
  OneTimeCodeExpired,
  OneTimeCodeNotFound,
  IdentityLimit,
  IdentityNotFound,
  IdentityRemoval,
  IdentityTaken,
  IdentityTotalLimit,
  InvalidInput,
  PasswordNotSet,
  UsernameNotAvailable,
  NoProjectSelected,
};
BOOST_DESCRIBE_ENUM(PlayerAccountErrorType, InternalException, NotLoggedIn, ServerError,
                    InvalidConfig, InvalidApp, FeatureDisabled, InvalidCredentials, InvalidResponse,
                    ConnectionError, TooManyRequests, ConcurrentConnection, OneTimeCodeExpired,
                    OneTimeCodeNotFound, IdentityLimit, IdentityNotFound, IdentityRemoval,
                    IdentityTaken, IdentityTotalLimit, InvalidInput, PasswordNotSet,
                    UsernameNotAvailable, NoProjectSelected)

/// What to tell people about it.
std::string Explain(PlayerAccountErrorType error);

struct PlayerAccountOperationException : std::runtime_error {
  PlayerAccountOperationException(PlayerAccountErrorType type, log::Error error,
                                  const std::string& message)
      : runtime_error(message), type(type), error(error) {}
  static PlayerAccountOperationException NotLoggedIn() {
    constexpr auto type = PlayerAccountErrorType::NotLoggedIn;
    return {type, log::Error::RuntimeNotLoggedIn, Explain(type)};
  }

  PlayerAccountErrorType type;
  log::Error error;
};

struct PlayerAccountOperationError : QuellinErrorOf<PlayerAccountErrorType> {
  explicit PlayerAccountOperationError(const std::exception_ptr& failure);
  explicit PlayerAccountOperationError(const PlayerAccountOperationException& failure);
};

template <class T = void>
using PlayerAccountOperation = CloudOperation<T, PlayerAccountOperationError>;

}  // namespace quellin::cloud
