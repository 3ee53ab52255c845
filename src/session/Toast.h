#pragma once
#include "session/Outcome.h"
#include "ui/Notification.h"

namespace zevrin::session {

/// Tells the person in passing how something went, with a text from AppConstants. The value stands
/// in it for {0}.
void ShowToast(ui::NotificationType type, const char* key, float seconds = 2,
               const std::string& value = "");

/// Tells him why something has failed. That text is for a refusal alone, with the backend's reason
/// for {0}: otherwise nobody knows whether anything was wrong with what he did.
void ShowFailure(const Outcome& outcome, const char* refusalKey);
/// The same of what changes something: if no answer came, it may have been done.
void ShowFailedChange(const Outcome& outcome, const char* refusalKey);

/// Tells the log about what has failed. A refusal is a warning there, as the person is told of it;
/// any other failure is an error.
void NoteFailure(const Outcome& outcome, const std::string& line,
                 const engine::Object* who = nullptr);

}  // namespace zevrin::session
