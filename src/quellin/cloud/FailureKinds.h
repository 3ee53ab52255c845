#pragma once
#include <string>

#include "quellin/cloud/LoginResult.h"
#include "quellin/cloud/PlayerAccountOperation.h"
#include "quellin/cloud/RequestException.h"

namespace quellin::cloud {

/// The names under which a failed login is reported.
struct LoginFailure {
  Result result;
  LoginErrorType type;
  log::Error error;  // under which it is logged
};
/// The cloud has refused a login with this code.
LoginFailure LoginFailureOf(ErrorCode code);
/// A login has failed for the reason for which an operation on an account would.
LoginFailure LoginFailureOf(PlayerAccountErrorType reason);

struct AccountFailure {
  PlayerAccountErrorType type;
  log::Error error;
};
/// The cloud has refused an operation on an account with this code.
AccountFailure AccountFailureOf(ErrorCode code);

/// The details that a message ends with: what the cloud hints at, else all that is known.
std::string Details(const RequestException& refusal);

/// Where the makers of the application set up its cloud project, as the end of a message.
std::string DashboardHint();

inline constexpr std::string_view kConcurrentConnectionText =
    "We have received a concurrent connection for your Player Account. Your current credentials "
    "will be invalidated.\n\nUsually this happens when a concurrent connection is detected, e.g. "
    "running multiple game clients for the same player.\n\nWhen this happens the game should "
    "present a prompt to the player to inform them that there is another instance of the game "
    "running. The game should wait for player input and never try to reconnect on its own or else "
    "the two game clients would disconnect each other indefinitely.";

}  // namespace quellin::cloud
