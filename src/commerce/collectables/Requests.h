#pragma once
#include "session/BaseZevApiRequest.h"

// Requests that are put together by hand, as the person who is signed in.

namespace zevrin::commerce::collectables {

inline engine::WebRequest BearerGet(const std::string& path) {
  engine::WebRequest request("GET", session::ApiUrl(path));
  session::AddBearer(request);
  return request;
}

inline engine::WebRequest BearerPost(const std::string& path, const engine::WebForm& form) {
  engine::WebRequest request("POST", session::ApiUrl(path), form);
  session::AddBearer(request);
  return request;
}

inline bool HasSucceeded(const engine::WebRequest& request) {
  return request.Result() == engine::WebResult::Success;
}

}  // namespace zevrin::commerce::collectables
