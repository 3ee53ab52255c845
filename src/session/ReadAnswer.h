#pragma once
#include <optional>
#include <string>

#include "engine/json/JsonForm.h"
#include "session/PlainRequests.h"
#include "session/Toast.h"

namespace zevrin::session {

/// What a request brought. None if it has failed, or, which is logged, if the answer says no or is
/// no JSON.
template <class Response>
std::optional<Response> ReadAnswer(const engine::WebRequest& request) {
  if (!HasSucceeded(request)) return std::nullopt;
  const auto outcome = Outcome::Of(request);
  try {
    if (!outcome.IsDone()) throw std::runtime_error(outcome.error);
    return engine::FromJson<Response>(engine::ParseJson(request.Body()));
  } catch (const std::exception& problem) {
    NoteFailure(outcome, std::string("The answer can't be read: ") + problem.what());
    return std::nullopt;
  }
}

}  // namespace zevrin::session
