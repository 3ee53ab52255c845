/*
 * Decides whether a typed password opens a meetup, either by a local comparison or by asking the
 * backend. Both ways end in the same events: Succeed() raises the two for success, and a failure
 * raises OnFailed with its reason. CheckPassword() first stops a request that is still running, so
 * an older answer can't arrive after a newer question.
 */
#include "rooms/ZevMeetupPassword.h"

#include "engine/text/Encoding.h"
#include "engine/text/Passwords.h"
#include "rooms/Meetup.h"
#include "rooms/MeetupRefusal.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"
#include "session/ReadAnswer.h"

namespace zevrin::rooms {

void ZevMeetupPassword::CheckPassword(const std::string& password) {
  checking_.Stop();
  if (localPassword.empty()) {
    checking_ = StartRoutine(CheckRoutine(password));
  } else {
    CheckPasswordLocal(password);
  }
}

void ZevMeetupPassword::CheckPasswordLocal(const std::string& password) {
  // Only a direct call can end here, as CheckPassword() asks the backend when there is no local
  // password.
  if (localPassword.empty()) return OnFailed.Raise("Local Password is empty");
  engine::LogInfo("[ZevMeetupPassword] local password check");
  if (engine::IsPassword(password, localPassword)) {
    Succeed(eventName);
  } else {
    OnFailed.Raise("Wrong Password");
  }
}

void ZevMeetupPassword::Succeed(const std::string& meetup) {
  OnSuccess.Raise();
  OnMeetupOpened.Raise(meetup);
}

engine::Routine ZevMeetupPassword::CheckRoutine(std::string password) {
  const std::string meetup = eventName;  // the field may say something else by then
  if (meetup.empty()) {
    MeetupRefusal::NoteThatThereIsNone();
    OnFailed.Raise("It has no name");
    co_return;
  }
  const std::string path = "/api/v1/events/" + engine::PercentEncode(meetup) + "/password";
  engine::WebRequest request("POST", session::ApiUrl(path), {{"password", password}});
  session::AddBearer(request);
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  // Noted before the events below, so their listeners already find the outcome recorded.
  MeetupRefusal::Note(session::Outcome::OfRecord(request));
  if (request.Result() != engine::WebResult::Success) {
    OnFailed.Raise(request.Error());
  } else if (const auto answer = session::ReadAnswer<PasswordCheckResponse>(request);
             answer && answer->data) {
    Succeed(meetup);
  } else {
    engine::LogInfo("Wrong Password for meetup " + meetup, this);
    OnFailed.Raise("Wrong Password");
  }
}

}  // namespace zevrin::rooms
