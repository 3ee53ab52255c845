#pragma once
#include <string>

#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "engine/web/WebRequest.h"

namespace zevrin::rooms {

/// The answer to a request that succeeded. One that is no JSON is logged and reads as an empty
/// record.
template <class Response>
Response ReadAnswer(const engine::WebRequest& request) {
  try {
    return engine::FromJson<Response>(engine::ParseJson(request.Body()));
  } catch (const std::exception& problem) {
    engine::LogError(std::string("The answer can't be read: ") + problem.what());
    return {};
  }
}

}  // namespace zevrin::rooms
