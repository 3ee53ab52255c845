#pragma once
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "quellin/cloud/AuthClient.h"

namespace quellin::periphery::lobbies {

/// The steps of a path below "/lobbies". Ids come from outside, so each is escaped.
using LobbyPath = std::initializer_list<std::string_view>;

cloud::Request LobbyRequest(std::string name, std::string method, LobbyPath path,
                            std::optional<std::string> body = {});

/// Seconds until the throttle lets such a request pass.
double CooldownOf(const cloud::AuthClient& auth, const std::string& method, LobbyPath path);

}  // namespace quellin::periphery::lobbies
