#pragma once
#include "session/Outcome.h"

// What an open screen reads is asked for until it is there, and the person is told why it isn't.
// Requests that are components see to that themselves, see RequestSender::IsAwaited(). Where one is
// put together by hand, its routine goes round:
//
//   for (;; co_await engine::Delay(session::kReadAgain)) {
//     ...
//     if (!session::TellOfMissing(Outcome::Of(request))) co_return;
//   }

namespace zevrin::session {

constexpr double kReadAgain = 5;  // seconds

/// Tells that something can't be read: once for all that fails together, and again after a while.
/// Answers whether it may help to ask again. Of what doesn't exist he hears nothing.
bool TellOfMissing(const Outcome& outcome);

}  // namespace zevrin::session
