#include "session/FailedRequest.h"

#include "engine/text/Numbers.h"

namespace zevrin::session {

// The error is the status line: "HTTP/1.1 404 Not Found".
int StatusOfFailure(engine::WebResult result, std::string_view error) {
  const auto blank = error.find(' ');
  if (result != engine::WebResult::ProtocolError || blank == error.npos) return 0;
  return engine::ParseNumber<int>(error.substr(blank + 1, 3)).value_or(0);
}

}  // namespace zevrin::session
