/*
 * Keeps an error with the time it was made, and logs it on destruction unless somebody has looked
 * at it. The other constructors end in the one that takes a kind, which stamps the time. Message()
 * and ToString() set the observed flag, and the destructor goes by that flag alone.
 */
#include "quellin/foundation/QuellinError.h"

#include <cmath>

#include "engine/loop/Clock.h"
#include "quellin/foundation/Log.h"

namespace quellin {
namespace {

std::string Age(UtcTime timestamp) {
  const double seconds = std::chrono::duration<double>(engine::Clock::Utc() - timestamp).count();
  if (seconds < 3) return ":\n";
  const bool inMinutes = seconds >= 60;
  // Rounds to the nearest whole number after the unit is chosen: 59.7 seconds give "60 seconds",
  // 100 seconds give "2 minutes".
  const auto count = std::llrint(inMinutes ? seconds / 60 : seconds);
  const auto clock = engine::FormatDate(engine::DateTime(timestamp).ToLocal(), "HH:mm:ss");
  return TextOf(" ", count, inMinutes ? " minutes" : " seconds", " ago (at ", clock, "):\n");
}

}  // namespace

QuellinError::QuellinError(log::Error error, bool hasBeenObserved)
    : QuellinError(std::string(log::GetText(error)), error, hasBeenObserved) {}

QuellinError::QuellinError(std::string message, log::Error error, bool hasBeenObserved)
    : QuellinError("QuellinError", std::move(message), error, hasBeenObserved) {}

QuellinError::QuellinError(std::string kind, std::string message, log::Error error,
                           bool hasBeenObserved)
    : kind_(std::move(kind)),
      message_(std::move(message)),
      error_(error),
      timestamp_(engine::Clock::Utc()),
      hasBeenObserved_(hasBeenObserved) {}

QuellinError::~QuellinError() {
  if (!hasBeenObserved_) Log(TextOf("An unhandled error occurred", Age(timestamp_), *this));
}

const std::string& QuellinError::Message() const {
  Ignore();
  return message_;
}

std::string QuellinError::ToString() const {
  Ignore();
  return message_.empty() ? kind_ : TextOf(kind_, ": ", message_);
}

// Does not itself count as a look, whereas Log() without a message does, through ToString().
void QuellinError::Log(std::string_view message) const {
  quellin::Log::GetLogger<QuellinError>().Error(error_, message);
}

}  // namespace quellin
