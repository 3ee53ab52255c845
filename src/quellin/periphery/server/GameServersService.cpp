/*
 * Builds a request for each operation, sends it through the shared AuthClient and reads the answer
 * into a typed result. Deploying also stores the secret that the cloud returns; suspending,
 * resuming and deleting look it up by server ID and send it along. A failed request leaves by
 * exception, so the lines after an await run only on success.
 */
#include "quellin/periphery/server/GameServersService.h"

#include "engine/text/Encoding.h"
#include "quellin/cloud/ReadAnswer.h"

namespace quellin::periphery::server {
namespace {

using cloud::ReadAnswer;
using cloud::Request;
using engine::PercentEncode;
using engine::Task;

// The match answer wraps its server in an object, whose member is null when nothing fits.
struct OptionalGameServerData {
  std::optional<GameServerData> gameserver;
};
BOOST_DESCRIBE_STRUCT(OptionalGameServerData, (), (gameserver))

Request Asking(std::string_view name, std::string method, std::string pathParams,
               const engine::Json& body = {}) {
  // A null body means that none is sent, as for GET. An object with null members is still sent.
  return {.name = TextOf("GameServersService.", name),
          .method = std::move(method),
          .basePath = "/gameservers",
          .pathParams = std::move(pathParams),
          .body = body.IsNull() ? std::nullopt : std::optional(engine::WriteJson(body))};
}

// Texts are encoded so that a tag such as "a b&c=d" stays one parameter: "a%20b%26c%3Dd". Filters
// left empty are sent too, as "region=".
std::string QueryOf(const GameServerListOptions& options) {
  return TextOf("?region=", PercentEncode(options.region), "&slug=", PercentEncode(options.slug),
                "&tag=", PercentEncode(options.tag), "&size=", PercentEncode(options.size),
                "&max_players=", options.maxPlayers,
                "&suspended=", options.suspended ? "true" : "false", "&limit=", options.limit);
}

}  // namespace

Task<GameServerDeployResult> GameServersService::DeployAsync(GameServerDeployOptions options) {
  // Keeps the service alive across the await, since secrets_ is used afterwards.
  const auto self = shared_from_this();
  const auto request = Asking("DeployAsync", "POST", "", engine::ToJson(options));
  const auto answer = co_await auth_->SendRequest(request);
  auto result = ReadAnswer<GameServerDeployResult>(request.name, answer);
  // emplace() does not overwrite: if the ID is known already, the first secret stays and the
  // answer is refused.
  if (!secrets_.emplace(result.id, result.secret).second) {
    cloud::RefuseAnswer(request.name,
                        std::runtime_error(TextOf("server ", result.id, " is deployed already")));
  }
  co_return result;
}

Task<std::vector<GameServerData>> GameServersService::ListAsync(GameServerListOptions options) {
  const auto request = Asking("ListAsync", "GET", QueryOf(options));
  const auto answer = co_await auth_->SendRequest(request);
  co_return ReadAnswer<std::vector<GameServerData>>("ListAsync", answer);
}

Task<std::optional<GameServerData>> GameServersService::MatchAsync(GameServerMatchOptions options) {
  const auto request = Asking("MatchAsync", "POST", "/match", engine::ToJson(options));
  const auto answer = co_await auth_->SendRequest(request);
  co_return ReadAnswer<OptionalGameServerData>(request.name, answer).gameserver;
}

Task<GameServerData> GameServersService::GetAsync(std::uint64_t serverId) {
  const auto request = Asking("GetAsync", "GET", TextOf("/", serverId));
  const auto answer = co_await auth_->SendRequest(request);
  co_return ReadAnswer<GameServerData>(request.name, answer);
}

Task<> GameServersService::DeleteAsync(std::uint64_t serverId) {
  const auto self = shared_from_this();
  engine::Json body;
  body.Set("secret", SecretOf(serverId));
  const auto request = Asking("DeleteAsync", "DELETE", TextOf("/", serverId), body);
  co_await auth_->SendRequest(request);
  // Erased only once the cloud has agreed. After a failed request the secret is still there for
  // another try.
  secrets_.erase(serverId);
}

Task<> GameServersService::SetStateAsync(std::uint64_t serverId, bool suspended) {
  engine::Json body;
  body.Set("suspended", suspended);
  body.Set("secret", SecretOf(serverId));
  const auto request = Asking("SetStateAsync", "POST", TextOf("/", serverId, "/status"), body);
  co_await auth_->SendRequest(request);
}

engine::Json GameServersService::SecretOf(std::uint64_t serverId) const {
  const auto secret = secrets_.find(serverId);
  // The null goes into the body as "secret":null, so the request is still made and the cloud
  // decides.
  return secret == secrets_.end() ? engine::Json() : engine::Json(secret->second);
}

}  // namespace quellin::periphery::server
