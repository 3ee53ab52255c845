/*
 * Sends a GET on construction and later reads the body as JSON with a list under "data". Answer()
 * runs ReadBody(), which also sets the result and the error that Problem() and TellHost() pass on,
 * so ask those afterwards.
 */
#include "map/MapRequest.h"

#include "engine/text/Format.h"
#include "session/BaseZevApiRequest.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::map {

using engine::WebResult;

MapRequest::MapRequest(std::string address) : request_("GET", std::move(address)) {
  // This changes the request, so it has to come before Send().
  session::AddLanguage(request_);
  request_.Send();
}

std::optional<engine::Json> MapRequest::ReadBody() {
  result_ = request_.Result();
  error_ = request_.Error();
  if (result_ != WebResult::Success) return {};
  try {
    auto json = engine::ParseJson(request_.Body());
    const auto* list = json.Find("data");
    if (list && (list->IsList() || list->IsNull())) return json;  // null is an empty one
    error_ = "No list in it";                                     // a refusal, perhaps
  } catch (const engine::JsonError& problem) {
    error_ = std::string("No JSON: ") + problem.what();
  }
  result_ = WebResult::DataProcessingError;
  return {};
}

std::string MapRequest::Problem() const {
  return engine::Format("{0}: [{1}] {2} {3}", engine::ToText(result_), request_.Status(), error_,
                        request_.Address());
}

bool MapRequest::MayWorkLater(const engine::WebRequest& failed) {
  constexpr int kTimeout = 408, kTooMany = 429;
  const auto status = failed.Status();
  // Among the 4xx answers only 408 and 429 are worth another try: 404 / 100 is 4 and final, 503 /
  // 100 is 5 and not.
  return status / 100 != 4 || status == kTimeout || status == kTooMany;
}

void MapRequest::TellHost() const {
  session::ZevWebGLBrige::DispatchEngineCustomEvent("HTTPError", error_);
}

}  // namespace zevrin::map
