#pragma once
#include <string>
#include <string_view>

#include "quellin/foundation/Connection.h"

namespace quellin {

/// Tokens with which a client shows a replication server who it is: JSON web tokens, signed with
/// HMAC-SHA256. The cloud gives out its own; these are for servers on this machine.
class AuthToken {
 public:
  /// Signed with the secret in the runtime settings. Without a user id, for somebody new.
  static std::string ForLocalDevelopment(ConnectionType connectionType);
  static std::string ForLocalDevelopment(std::string_view playUserId,
                                         ConnectionType connectionType);

  /// Whether a token was signed with that secret.
  static bool IsForLocalDevelopment(std::string_view token);

  static std::string Custom(std::string_view playUserId, ConnectionType connectionType,
                            std::string_view secret);
};

}  // namespace quellin
