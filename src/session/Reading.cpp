#include "session/Reading.h"

#include "engine/loop/Clock.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::session {

bool TellOfMissing(const Outcome& outcome) {
  constexpr int kNotFound = 404;
  constexpr double kReminder = 20;  // seconds
  static double toldAt = -kReminder;
  const bool isNobody = outcome.kind == Outcome::SignedOut && !ZevConfig::IsTokenSet();
  if (outcome.IsDone() || outcome.status == kNotFound || isNobody) return false;
  if (const double now = engine::Clock::UnscaledNow(); now >= toldAt + kReminder) {
    toldAt = now;
    if (outcome.kind == Outcome::SignedOut) {
      ShowFailure(outcome, "");
    } else {  // not that it didn't work: what he has just done may have
      ShowToast(ui::NotificationType::Failed, "notread");
    }
  }
  return outcome.IsPassing();
}

}  // namespace zevrin::session
