#pragma once
#include "engine/core/Console.h"
#include "engine/scene/Routine.h"
#include "engine/web/Address.h"
#include "engine/web/WebRequest.h"

namespace zevrin::session {

/// Carries out a request, and logs a failure. Unlike the standard routine it tells the host page
/// nothing.
inline engine::Routine SendAndLog(engine::WebRequest request) {
  request.Send();
  co_await request.Completion();
  if (request.Result() == engine::WebResult::Success) co_return;
  engine::LogError(std::string(engine::WithoutQuery(request.Address())) + ": " +
                   ToText(request.Result()) + ": " + request.Error());
}

}  // namespace zevrin::session
