#pragma once
#include <string>

#include "quellin/cloud/ErrorCode.h"
#include "quellin/cloud/LoginResult.h"
#include "quellin/cloud/PlayerAccountOperation.h"

namespace quellin::cloud {

/// What it means that the cloud refused a request with some code.
struct FailureKinds {
  LoginErrorType login;  // when it was a login
  PlayerAccountErrorType account;
  log::Error error;  // under which it is logged
};
FailureKinds KindsOf(ErrorCode code);

/// The details that a message ends with: what the cloud hints at, else all that is known.
std::string Details(const std::exception& failure);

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
