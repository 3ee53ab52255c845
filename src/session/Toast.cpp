#include "session/Toast.h"

#include "engine/core/Console.h"
#include "session/ZevLoginNotify.h"

namespace zevrin::session {

void ShowToast(ui::NotificationType type, const char* key) {
  constexpr float kLifetime = 2;  // seconds
  if (const auto notify = ZevLoginNotify::Instance) {
    notify->CreateCustomNotification(type, key, kLifetime);
  }
}

void ShowFailure(const Outcome& outcome, const char* refusalKey) {
  if (const auto notify = ZevLoginNotify::Instance) notify->SayWhyNot(outcome, refusalKey);
}

void NoteFailure(const Outcome& outcome, const std::string& line, const engine::Object* who) {
  (outcome.kind == Outcome::Refused ? engine::LogWarning : engine::LogError)(line, who);
}

}  // namespace zevrin::session
