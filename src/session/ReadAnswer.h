#pragma once
#include <optional>
#include <string>

#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "engine/web/WebRequest.h"

namespace zevrin::session {

/// What a request brought. None, which is logged, when it is no JSON.
template <class Response>
std::optional<Response> ReadAnswer(const engine::WebRequest& request) {
  try {
    return engine::FromJson<Response>(engine::ParseJson(request.Body()));
  } catch (const std::exception& problem) {
    engine::LogError(std::string("The answer can't be read: ") + problem.what());
    return std::nullopt;
  }
}

}  // namespace zevrin::session
