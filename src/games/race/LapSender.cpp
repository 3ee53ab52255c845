#include "games/race/LapSender.h"

#include "engine/loop/Clock.h"
#include "engine/platform/Preferences.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Outcome.h"
#include "session/PlainRequests.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::games::race {

using engine::Preferences;
using session::ZevConfig;
using ui::NotificationType;

std::string LapSender::PlaceOf(const session::UserProfile& runner) {
  return "UnsentLaps." + runner.Key();
}

void LapSender::Send(engine::WebForm lap, bool isLate) {
  const std::string place = ZevConfig::IsLoggedIn() ? PlaceOf(*ZevConfig::userProfile()) : "";
  Try(unsent_.insert(unsent_.end(), {std::move(lap), session::Asker(), place, isLate}));
}

void LapSender::Try(Unsent lap) {
  const auto request = Post("/set", lap->form);
  session::StartLasting(request, SeeThrough(request, lap));
}

engine::Routine LapSender::SeeThrough(engine::WebRequest request, Unsent lap) {
  constexpr double kAgain = 5;  // seconds
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  const auto outcome = session::Outcome::Of(request);
  const auto& runner = lap->runner;
  if (outcome.IsDone()) {
    LogInfo("SetRecord success: \n" + request.Body());
    if (lap->isLate && runner.IsHere()) {
      session::ShowToast(NotificationType::Success, "recordsaved");
    }
    unsent_.erase(lap);
    co_return;
  }
  LogFailure(outcome, "SetRecord error: " + outcome.error + " : " + request.Body());
  const bool isRefused = outcome.kind == session::Outcome::Refused;
  if (runner.IsHere() && (isRefused || !lap->isLate)) {
    session::ShowToast(NotificationType::Failed, isRefused ? "recordrefused" : "recordlater");
  }
  if (isRefused) {
    unsent_.erase(lap);
    co_return;
  }
  lap->isLate = true;
  do co_await engine::Delay(kAgain);
  while (!runner.IsHere());
  Try(lap);
}

void LapKeeper::WhenStarted() {
  ZevConfig::onProfileSet.Add(this, &LapKeeper::WhenProfileSet);
}

void LapKeeper::WhenQuitting() {
  for (const auto& [form, runner, place, isLate] : unsent_) {
    if (place.empty()) continue;
    Preferences::Set(place, Preferences::Text(place) + form.Encode().body + '\n');
  }
}

/// Another program of his must not send them, too.
void LapKeeper::WhenProfileSet(const session::UserProfile& profile) {
  const std::string place = PlaceOf(profile);
  const std::string kept = Preferences::Text(place);
  if (profile.user_id == 0 || kept.empty()) return;
  Preferences::Delete(place);
  for (const auto& lap : engine::Split(kept, "\n")) {
    if (!lap.empty()) Send(engine::WebForm::DecodeQuery(lap), true);
  }
}

}  // namespace zevrin::games::race
