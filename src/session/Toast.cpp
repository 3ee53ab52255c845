#include "session/Toast.h"

#include "engine/core/Console.h"
#include "session/ZevLoginNotify.h"

namespace zevrin::session {

void ShowToast(ui::NotificationType type, const char* key, float seconds,
               const std::string& value) {
  if (const auto notify = ZevLoginNotify::Instance) {
    notify->notifications->Notify({type, key, seconds, value});
  }
}

void ShowFailure(const Outcome& outcome, const char* refusalKey) {
  if (const auto notify = ZevLoginNotify::Instance) notify->SayWhyNot(outcome, refusalKey);
}

void ShowFailedChange(const Outcome& outcome, const char* refusalKey) {
  constexpr float kToRead = 5;  // seconds
  if (outcome.kind != Outcome::Unknown) return ShowFailure(outcome, refusalKey);
  ShowToast(ui::NotificationType::Failed, "noanswer", kToRead);
}

void NoteFailure(const Outcome& outcome, const std::string& line, const engine::Object* who) {
  (outcome.IsPassing() ? engine::LogError : engine::LogWarning)(line, who);
}

}  // namespace zevrin::session
