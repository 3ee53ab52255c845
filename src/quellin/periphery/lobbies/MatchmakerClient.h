#pragma once
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/CloudFeature.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::periphery::lobbies {

struct MatchedPlayer {
  std::string id;  // of his account
  std::string team;
  int score = 0;
  std::string payload;

  cloud::PlayerAccountId Id() const { return {id}; }
  static constexpr engine::JsonName jsonNames[] = {{"id", "user_id"}};
};
BOOST_DESCRIBE_STRUCT(MatchedPlayer, (), (id, team, score, payload))

struct MatchResponse {
  std::string matchId;
  std::vector<MatchedPlayer> players;
  std::optional<std::string> error;  // in the cloud's words

  static constexpr engine::JsonName jsonNames[] = {{"matchId", "match_id"}};
};
BOOST_DESCRIBE_STRUCT(MatchResponse, (), (matchId, players, error))

/// No match could be asked for.
struct MatchMakerException : std::runtime_error {
  enum class Result {
    ServerError = 2,
    InvalidCredentials = 3,
    FeatureDisabled = 4,
    TooManyRequests = 6,
    OneTimeCodeExpired = 10,
  };

  explicit MatchMakerException(Result errorCode) : runtime_error(""), errorCode(errorCode) {}
  Result errorCode;
};

/// The older way to bring players together: `services->Get<MatchmakerClient>()`. New code uses the
/// LobbiesService.
class MatchmakerClient : public cloud::CloudFeature {
 public:
  explicit MatchmakerClient(std::shared_ptr<cloud::AuthClient> auth) : auth_(std::move(auth)) {}

  /// Asks for a place in a match. A refusal is a MatchMakerException.
  engine::Task<MatchResponse> Match(NullableText region, NullableText team,
                                    NullableText payload = {}, NullableList<std::string> tags = {},
                                    NullableList<std::string> friends = {});

 private:
  const std::shared_ptr<cloud::AuthClient> auth_;
};

}  // namespace quellin::periphery::lobbies
