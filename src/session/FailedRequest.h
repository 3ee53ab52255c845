#pragma once
#include <string_view>

#include "engine/web/WebRequest.h"

namespace zevrin::session {

/// The status behind what a request's onError tells; 0 when no answer came that has one.
int StatusOfFailure(engine::WebResult result, std::string_view error);

/// The backend has understood and said no, rather than failed.
inline bool WasRefused(engine::WebResult result, std::string_view error) {
  return StatusOfFailure(result, error) / 100 == 4;
}

}  // namespace zevrin::session
