#pragma once
#include <string>

// Texts that mean different things and must not be taken for one another. Those without ToString()
// are secrets: a log line with one does not compile.

namespace quellin::cloud {

/// The cloud's name for a player account.
struct PlayerAccountId {
  std::string text;
  const std::string& ToString() const { return text; }
  friend bool operator==(const PlayerAccountId&, const PlayerAccountId&) = default;
};

/// What the cloud hands out at a login, and wants to see with every request after it.
struct SessionToken {
  std::string text;
  friend bool operator==(const SessionToken&, const SessionToken&) = default;
};

/// The identity of a guest: whoever knows it can log in as him.
struct GuestId {
  std::string text;
  friend bool operator==(const GuestId&, const GuestId&) = default;
};

/// Tells apart the accounts of one project in one process. Empty for none.
struct CloudUniqueId {
  std::string text;
  const std::string& ToString() const { return text; }
  friend bool operator==(const CloudUniqueId&, const CloudUniqueId&) = default;
};

}  // namespace quellin::cloud
