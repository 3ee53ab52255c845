/*
 * Tells the person in toasts how signing in, registering and mailing a new password went.
 * SayWhyNot() turns an Outcome into a text and a duration, while the listeners choose the key for
 * a refusal. Two flags keep it from nagging: isToldToSignIn_ is set once he has been told that his
 * session is over, and hasEnded_ follows whether it is. A profile that is set clears both.
 */
#include "session/ZevLoginNotify.h"

#include <algorithm>

#include "engine/text/Direction.h"
#include "engine/text/Texts.h"
#include "session/Order.h"
#include "session/Outcome.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"
#include "session/ZevForgotPassword.h"
#include "session/ZevLogin.h"
#include "ui/AppConstants.h"

namespace zevrin::session {

using engine::WebResult;
using ui::NotificationType;

void ZevLoginNotify::WhenEnabled() {
  ChangeListeners([this](auto& event, auto method) { event.Add(this, method); });
}

void ZevLoginNotify::WhenDisabled() {
  ChangeListeners([this](auto& event, auto method) { event.Remove(this, method); });
}

template <class Change>
void ZevLoginNotify::ChangeListeners(Change change) {
  // This event is static and belongs to no object, so it needs no null check as the others do.
  change(ZevConfig::onProfileSet, &ZevLoginNotify::OnProfileSet);
  if (zevLogin) {
    change(zevLogin->OnTokenReceived, &ZevLoginNotify::OnTokenRecievedListener);
    change(zevLogin->OnProfileIDReceived, &ZevLoginNotify::OnProfileReceived);
  }
  if (zevForgotPassword) {
    change(zevForgotPassword->OnEmailFailed, &ZevLoginNotify::OnForgotEmailFailed);
    change(zevForgotPassword->OnWrongEmail, &ZevLoginNotify::OnForgotEmailWrong);
    change(zevForgotPassword->OnEmailSend, &ZevLoginNotify::OnForgotEmailSend);
  }
}

void ZevLoginNotify::CreateCustomNotification(NotificationType type, const std::string& key,
                                              float seconds) {
  notifications->Notify({type, key, seconds});
}

void ZevLoginNotify::Say(NotificationType type, const std::string& key) {
  CreateCustomNotification(type, key, lifetime);
}

void ZevLoginNotify::OnServerErrorListener() {
  Say(NotificationType::Failed, ui::AppConstants::ServerError);
}

namespace {

std::string KeyOfRefusal(const Outcome& outcome, const std::string& usualKey) {
  return ZevLoginNotify::HasOwnReason(outcome) ? "refusedbecause" : usualKey;
}

/// The backend's own words, as many of them as a toast holds.
std::string ReasonOf(const Outcome& outcome) {
  constexpr std::size_t kLongest = 300;
  const std::string reason = engine::Trim(outcome.reason);
  // A text of 350 units is cut to 300 plus the dots; the sizes differ only if something was cut.
  const std::string shown = engine::PartInUnits(reason, 0, kLongest);
  return engine::WithOwnDirection(shown.size() < reason.size() ? shown + "..." : shown);
}

}  // namespace

void ZevLoginNotify::SayWhyNot(const Outcome& outcome, const std::string& refusedKey) {
  constexpr float kToRead = 5, kLettersRead = 20;  // seconds, at least; in one second
  switch (outcome.kind) {
    case Outcome::Refused: {
      const auto reason = ReasonOf(outcome);
      const auto letters = static_cast<float>(engine::LengthInUnits(reason));
      // A reason of 200 units stays for 200 / 20 = 10 seconds; one of 60 would get 3 and is raised
      // to 5.
      const float seconds = reason.empty() ? lifetime : std::max(kToRead, letters / kLettersRead);
      return notifications->Notify({NotificationType::Failed, refusedKey, seconds, reason});
    }
    case Outcome::SignedOut:
      isToldToSignIn_ = true;
      return Say(NotificationType::Failed, expiredKey);
    // Other reasons to try later are told as a server error.
    case Outcome::Later:
      if (outcome.status == Outcome::kTooMany) return Say(NotificationType::Failed, "busy");
      if (outcome.status == Outcome::kFullDisk) return Say(NotificationType::Failed, "diskfull");
      [[fallthrough]];
    default:
      OnServerErrorListener();
  }
}

// A 401 counts as having no reason of its own even if the backend sent one, so the caller's usual
// key is used.
bool ZevLoginNotify::HasOwnReason(const Outcome& outcome) {
  constexpr int kWrong = 401;
  return outcome.status != kWrong && !outcome.reason.empty();
}

void ZevLoginNotify::OnProfileReceived() {
  // Taking the flag down makes later refreshes of the profile silent.
  if (std::exchange(isSigningIn_, false)) Say(NotificationType::Success, successKey);
}

void ZevLoginNotify::OnLoginErrorListener() {
  if (zevLogin->IsToldBySender()) return;
  const auto& outcome = zevLogin->loginRequest->outcome();
  SayWhyNot(outcome, KeyOfRefusal(outcome, failKey));
}

void ZevLoginNotify::OnRegisterErrorListener() {
  if (zevLogin->IsToldBySender()) return;
  constexpr int kTaken = 400;
  const auto& outcome = zevLogin->registerRequest->outcome();
  // This is just the fallback: KeyOfRefusal() prefers the backend's own reason if there is one.
  const std::string key =
      outcome.status == kTaken ? ui::AppConstants::AlreadyInGoogle : authExistsWrongKey;
  ShowFailedChange(outcome, KeyOfRefusal(outcome, key).c_str());
}

void ZevLoginNotify::OnProfileErrorListener(WebResult, const std::string&) {
  isSigningIn_ = false;
  auto outcome = zevLogin->getProfileRequest->outcome();
  // Read before kind is rewritten below.
  const bool isTurnedAway = outcome.IsTurnedAway();
  if (outcome.kind == Outcome::SignedOut) outcome.kind = Outcome::Refused;  // to be told why
  if (zevLogin->IsToldBySender()) return;
  const std::string key = KeyOfRefusal(outcome, expiredKey);
  // A refusal that doesn't turn him away says nothing about his token, so it is told as a server
  // error.
  if (outcome.kind == Outcome::Refused && !isTurnedAway) outcome.kind = Outcome::Unknown;
  if (!ZevConfig::IsLoggedIn()) return SayWhyNot(outcome, key);
  if (!isTurnedAway) return;  // he has one
  SetEnded(true);             // each of his requests is refused from now on
  // Told once: further refusals find the flag set until OnProfileSet() clears it.
  if (!std::exchange(isToldToSignIn_, true)) SayWhyNot(outcome, key);
}

void ZevLoginNotify::OnProfileSet() {
  isToldToSignIn_ = false;
  SetEnded(false);
  Order::TellOfUnheard();
}

void ZevLoginNotify::SetEnded(bool hasEnded) {
  // Raised on a change only, when hasEnded_ already holds the new value.
  if (std::exchange(hasEnded_, hasEnded) != hasEnded) OnSessionEnded.Raise(hasEnded);
}

}  // namespace zevrin::session
