/*
 * Sends what Match is given as one POST to "/match" and reads the answer as a MatchResponse. Who
 * is not logged in is refused before anything is sent, and the cloud's refusals pass through
 * ErrorToResult, so the caller meets both as a MatchMakerException.
 */
#include "quellin/periphery/lobbies/MatchmakerClient.h"

#include "quellin/cloud/RequestException.h"

namespace quellin::periphery::lobbies {
namespace {

using cloud::ErrorCode;
using Result = MatchMakerException::Result;

Result ErrorToResult(ErrorCode code) {
  switch (code) {
    case ErrorCode::TooManyRequests:
      return Result::TooManyRequests;
    case ErrorCode::InvalidCredentials:
      return Result::InvalidCredentials;
    case ErrorCode::FeatureDisabled:
      return Result::FeatureDisabled;
    // Both codes give the same result, so the caller cannot tell them apart. Codes without a case
    // of their own count as a ServerError.
    case ErrorCode::LoginNotFound:
    case ErrorCode::OneTimeCodeExpired:
      return Result::OneTimeCodeExpired;
    default:
      return Result::ServerError;
  }
}

}  // namespace

engine::Task<MatchResponse> MatchmakerClient::Match(NullableText region, NullableText team,
                                                    NullableText payload,
                                                    NullableList<std::string> tags,
                                                    NullableList<std::string> friends) {
  if (!auth_->LoggedIn()) throw MatchMakerException(Result::InvalidCredentials);
  engine::Json body;
  // What was not given is sent as null and not left out: without a payload, the body has
  // "payload":null.
  body.Set("region", engine::ToJson(region));
  body.Set("team", engine::ToJson(team));
  body.Set("score", 0);
  body.Set("payload", engine::ToJson(payload));
  body.Set("friends", engine::ToJson(friends));
  body.Set("tags", engine::ToJson(tags));
  const cloud::Request request{.name = "MatchmakerClient.Match",
                               .method = "POST",
                               .basePath = "/match",
                               .body = engine::WriteJson(body)};
  try {
    const auto answer = co_await auth_->SendRequest(request);
    co_return QuellinJson::DeserializeObject<MatchResponse>(answer);
  } catch (const cloud::RequestException& error) {
    // Only the code is carried over; the text of the error is not.
    throw MatchMakerException(ErrorToResult(error.errorCode));
  }
}

}  // namespace quellin::periphery::lobbies
