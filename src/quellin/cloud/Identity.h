#pragma once
#include <string>

#include "engine/json/JsonForm.h"

namespace quellin::cloud {

enum class IdentityType {
  Unknown,
  Guest,
  UsernameAndPassword,
  Steam,
  EpicGames,
  PlayStation,
  Xbox,
  Nintendo,
  Jwt,
  OneTimeCode,
  Google,
  Apple,
};
BOOST_DESCRIBE_ENUM(IdentityType, Unknown, Guest, UsernameAndPassword, Steam, EpicGames,
                    PlayStation, Xbox, Nintendo, Jwt, OneTimeCode, Google, Apple)

/// A way to log in that belongs to an account.
struct Identity {
  std::string id;
  IdentityType type = IdentityType::Unknown;
};
BOOST_DESCRIBE_STRUCT(Identity, (), (id, type))

}  // namespace quellin::cloud

/// As the cloud calls it: "guest", "userpass", "steam". Whatever else it says is Unknown.
template <>
struct engine::JsonForm<quellin::cloud::IdentityType> {
  static bool Read(JsonReader& reader, const Json& json, quellin::cloud::IdentityType& type);
  static Json Write(quellin::cloud::IdentityType type);
};
