#include "rooms/ZevMeetupPassword.h"

#include "engine/text/Encoding.h"
#include "engine/text/Passwords.h"
#include "rooms/Meetup.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"
#include "session/ReadAnswer.h"

namespace zevrin::rooms {

void ZevMeetupPassword::CheckPassword(const std::string& password) {
  if (localPassword.empty()) {
    StartRoutine(CheckRoutine(password));
  } else {
    CheckPasswordLocal(password);
  }
}

void ZevMeetupPassword::CheckPasswordLocal(const std::string& password) {
  if (localPassword.empty()) return OnFailed.Raise("Local Password is empty");
  engine::LogInfo("[ZevMeetupPassword] local password check");
  if (engine::IsPassword(password, localPassword)) {
    OnSuccess.Raise();
  } else {
    OnFailed.Raise("Wrong Password");
  }
}

engine::Routine ZevMeetupPassword::CheckRoutine(std::string password) {
  const std::string path = "/api/v1/events/" + engine::PercentEncode(eventName) + "/password";
  engine::WebRequest request("POST", session::ApiUrl(path), {{"password", password}});
  session::AddBearer(request);
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() != engine::WebResult::Success) {
    OnFailed.Raise(request.Error());
  } else if (const auto answer = session::ReadAnswer<PasswordCheckResponse>(request);
             answer && answer->data) {
    OnSuccess.Raise();
  } else {
    engine::LogError("Wrong Password for meetup " + eventName, this);
    OnFailed.Raise("Wrong Password");
  }
}

}  // namespace zevrin::rooms
