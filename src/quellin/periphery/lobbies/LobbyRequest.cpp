/*
 * Builds requests below "/lobbies" and asks the throttle about them by the same path, so a
 * cooldown belongs to exactly the path that a request would take.
 */
#include "quellin/periphery/lobbies/LobbyRequest.h"

#include "engine/text/Encoding.h"

namespace quellin::periphery::lobbies {

cloud::Request LobbyRequest(std::string name, std::string method, LobbyPath path,
                            std::optional<std::string> body) {
  cloud::Request request{.name = std::move(name),
                         .method = std::move(method),
                         .basePath = "/lobbies",
                         .body = std::move(body)};
  // A slash inside an id starts no new step: "a/b" becomes "/a%2Fb".
  for (const auto step : path) request.pathParams += "/" + engine::PercentEncode(step);
  return request;
}

double CooldownOf(const cloud::AuthClient& auth, const std::string& method, LobbyPath path) {
  const auto request = LobbyRequest("", method, path);
  return auth.GetRequestFactory().throttle.RequestCooldown(request.Path(), method);
}

}  // namespace quellin::periphery::lobbies
