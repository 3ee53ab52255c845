/*
 * Keeps each lap in unsent_ and posts it again and again until the backend has taken or refused
 * it. Send writes a signed-in runner's lap to a file first, Try starts one post, and SeeThrough
 * waits for the outcome and ends in Forget or, after a pause, in Try. When a profile is set,
 * LapKeeper passes the files left in that runner's folder to Send. The routines hold list
 * iterators, which stay valid until their own lap is erased.
 */
#include "games/race/LapSender.h"

#include "engine/loop/Clock.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Outcome.h"
#include "session/PlainRequests.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::games::race {

using engine::HeldFile;
using session::ZevConfig;
using ui::NotificationType;

std::filesystem::path LapSender::FolderOf(const session::UserProfile& runner) {
  return engine::Folders::Persistent() + "/laps/" + engine::ToHex(engine::Md5(runner.Key()));
}

void LapSender::Send(engine::WebForm form, bool isLate) {
  Lap lap{.form = std::move(form), .isLate = isLate};
  if (ZevConfig::IsLoggedIn()) {
    lap.file = FolderOf(*ZevConfig::userProfile()) / engine::ToHex(engine::RandomOctets(8));
    // A lap that can't be written is still sent from memory; the failure is only logged.
    try {
      engine::AppendToFile(lap.file, lap.form.Encode().body);
    } catch (const std::runtime_error& error) {
      LogError(error.what());
    }
    lap.held = std::make_unique<engine::HeldFile>(lap.file);
  }
  Try(unsent_.insert(unsent_.end(), std::move(lap)));
}

void LapSender::Forget(Unsent lap) {
  std::error_code gone;
  std::filesystem::remove(lap->file, gone);
  unsent_.erase(lap);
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
    Forget(lap);
    co_return;
  }
  LogFailure(outcome, "SetRecord error: " + outcome.error + " : " + request.Body());
  const bool isRefused = outcome.kind == session::Outcome::Refused;
  // A refusal is always told to a runner who is here, a delay only at the first failure, before
  // isLate is set below.
  if (runner.IsHere() && (isRefused || !lap->isLate)) {
    session::ShowToast(NotificationType::Failed, isRefused ? "recordrefused" : "recordlater");
  }
  if (isRefused) {
    Forget(lap);
    co_return;
  }
  lap->isLate = true;
  // Looks only every 5 seconds: if the runner is back after 7, the next try starts after 10.
  do co_await engine::Delay(kAgain);
  while (!runner.IsHere());
  Try(lap);
}

void LapKeeper::WhenStarted() {
  ZevConfig::onProfileSet.Add(this, &LapKeeper::WhenProfileSet);
}

void LapKeeper::WhenQuitting() {
  for (auto& lap : unsent_) lap.held.reset();
}

void LapKeeper::WhenProfileSet(const session::UserProfile& profile) {
  if (profile.user_id == 0) return;
  std::error_code none;
  // Collected before anything is sent, because Send adds new files to the folder that is being
  // walked through.
  std::vector<std::filesystem::path> left;
  for (const auto& each : std::filesystem::directory_iterator(FolderOf(profile), none)) {
    if (HeldFile::Find(each) == HeldFile::State::Left) left.push_back(each);
  }
  for (const auto& file : left) {
    const std::string lap = engine::ReadFile(file);
    const bool isOurs = std::filesystem::remove(file, none);  // or another program was first
    if (isOurs && !lap.empty()) Send(engine::WebForm::DecodeQuery(lap), true);
  }
}

}  // namespace zevrin::games::race
