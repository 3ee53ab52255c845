/*
 * Shows a code with a shrinking fill, stores it with its time of arrival, and sends for a new one
 * when its time has run out. Show starts the countdown, whose end sends the request, whose success
 * calls Show again. An empty code takes a detour of a minute through AskAgainLater. Show and Hide
 * stop running routines first, so that two countdowns never overlap.
 */
#include "session/account/ZevVRCode.h"

#include "engine/loop/Clock.h"
#include "engine/platform/Preferences.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"

namespace zevrin::session::account {

using engine::Credentials;
using engine::LogInfo;
using engine::Preferences;

namespace {

constexpr std::chrono::minutes kValidity{5};
constexpr double kRetry = 60;  // seconds

engine::DateTime Now() {
  return engine::DateTime(engine::Clock::Utc()).ToLocal();
}

}  // namespace

engine::WebForm GenerateCodeRequest::CreateForm() {
  LogInfo("Geneate Code ApiRequest Created", this);
  return {};
}

void ZevVRCode::WhenEnabled() {
  geneateCodeRequest->onSuccess.Add(this, &ZevVRCode::OnSuccess);
  geneateCodeRequest->onError.Add(this, &ZevVRCode::OnError);

  const auto code = Credentials::Get(kCodeKey);
  const auto arrival = engine::ParseAnyDate(Preferences::Text(kTimeKey));
  // A code without a readable time counts as none, since its age can't be told.
  if (code.empty() || !arrival) return Hide();
  const std::chrono::duration<double> left = kValidity - (Now() - *arrival);
  if (left.count() <= 0) return Hide();
  // A code stored 120 seconds ago has 180 left, so with timerMax at 300 the age is 120 and the
  // fill resumes at about 0.6.
  Show(code, timerMax - left.count());
}

void ZevVRCode::WhenDisabled() {
  // Ends the countdown and the retry, so a panel that is switched off asks for no new code.
  StopRoutines();
  if (!geneateCodeRequest) return;
  geneateCodeRequest->onSuccess.Remove(this, &ZevVRCode::OnSuccess);
  geneateCodeRequest->onError.Remove(this, &ZevVRCode::OnError);
}

void ZevVRCode::ClearPrefs() {
  Credentials::Delete(kCodeKey);
  Preferences::Delete(kTimeKey);
  // An answer still on its way would otherwise store a code again.
  geneateCodeRequest->ForceStop();
  Hide();
}

void ZevVRCode::OnSuccess(const GenerateCodeResponse& response) {
  LogInfo("[ZevVRCode] A code has arrived", this);
  const auto& code = response.data.verification_code;
  if (code.empty()) {
    StartRoutine(AskAgainLater());
    return;
  }
  Credentials::Set(kCodeKey, code);
  Preferences::Set(kTimeKey, engine::ToText(Now()));
  Show(code, 0);
}

void ZevVRCode::OnError(engine::WebResult result, const std::string& error) {
  LogInfo(engine::Format("[{0}]: Zev generate code on Error type:{1}! message:{2}",
                         engine::NameOf(typeid(*this)), ToText(result), error),
          this);
}

void ZevVRCode::Show(const std::string& code, double age) {
  codeText->text = code;
  StopRoutines();
  StartRoutine(CountDown(age));
}

void ZevVRCode::Hide() {
  StopRoutines();
  codeText->text.clear();
  fillImage->SetFillAmount(0);
}

engine::Routine ZevVRCode::CountDown(double age) {
  while (age < timerMax) {
    co_await engine::EndOfFrame();
    age += engine::Clock::Delta();
    fillImage->SetFillAmount(static_cast<float>(1 - age / timerMax));
  }
  geneateCodeRequest->Send();
}

engine::Routine ZevVRCode::AskAgainLater() {
  co_await engine::Delay(kRetry);
  geneateCodeRequest->Send();
}

}  // namespace zevrin::session::account
