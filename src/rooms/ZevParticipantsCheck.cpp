/*
 * Asks the backend whether the signed-in user takes part in a meetup and passes the rights on
 * through static events, which all instances share. CheckMeetup() replaces the running routine
 * with a new one. The routine repeats its request while the failure is a passing one and hands a
 * completed one to Take(), which chooses the events.
 */
#include "rooms/ZevParticipantsCheck.h"

#include "engine/scene/MainScene.h"
#include "rooms/MeetupRightsCheck.h"
#include "rooms/Pauses.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"
#include "session/Outcome.h"
#include "session/ReadAnswer.h"
#include "session/ZevConfig.h"

namespace zevrin::rooms {

using engine::LogInfo, engine::LogWarning;
using session::ZevConfig;

void ZevParticipantsCheck::WhenStarted() {
  if (CheckOnStart) Check();
}

void ZevParticipantsCheck::Check() {
  if (defaultMeetupName.empty()) {
    // The name stays in the field, so a later Check() asks about the same scene even if the main
    // scene has changed.
    defaultMeetupName = engine::MainScene().Name();
    LogInfo("[ZevParticipantsCheck] meetup name set to active sceneName: " + defaultMeetupName);
  }
  CheckMeetup(defaultMeetupName);
}

void ZevParticipantsCheck::CheckMeetup(const std::string& meetup) {
  checking_.Stop();
  checking_ = StartRoutine(CheckRoutine(meetup));
}

engine::Routine ZevParticipantsCheck::CheckRoutine(std::string meetup) {
  const auto user = ZevConfig::userProfile().value_or(session::UserProfile());
  // Comes before the token is tested, so the meetup and the user are set there even if no request
  // follows.
  MeetupRightsCheck::BeginMeetup(meetup, user.user_id);
  if (!ZevConfig::IsTokenSet()) {
    LogWarning("[ZevParticipantsCheck] ZevAuthorizationToken empty. Can't check " + meetup, this);
    co_return;
  }
  // The pause runs only between two tries: the first request goes out at once, and each round
  // builds a new one.
  for (Pauses pauses;; co_await engine::Delay(pauses.Next())) {
    engine::WebRequest request("POST", session::ApiUrl("/api/v1/events/checkParticipant"),
                               {{"name", meetup}});
    session::AddBearer(request);
    co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
    const auto outcome = session::Outcome::OfRecord(request);
    if (outcome.IsDone()) {
      const auto answer = session::ReadAnswer<ParticipantsCheckResponse>(request);
      co_return Take(answer.value_or(ParticipantsCheckResponse()).data,
                     meetup + " for " + user.email);
    }
    // Raised for each failed try, so listeners may hear it several times before a success.
    OnFailed.Raise(outcome.error);
    if (!outcome.IsPassing()) co_return;
  }
}

void ZevParticipantsCheck::Take(const ParticipationRights& answer, const std::string& whose) {
  if (answer.isParticipating) {
    LogInfo("[ZevParticipantsCheck] Access granted to " + whose);
    OnSuccess.Raise();
    OnAdminRightsRecieved.Raise(answer.rights);
    OnStreamingRightsRecieved.Raise(answer.streaming_rights);
    return;
  }
  LogWarning("[ZevParticipantsCheck] Access denied to " + whose, this);
  // Somebody who doesn't take part may still have rights. They are passed on without OnSuccess and
  // without streaming rights; only an empty text ends the rights.
  if (answer.rights.empty()) {
    MeetupRightsCheck::EndRights();
    OnFailed.Raise("No rights");
  } else {
    OnAdminRightsRecieved.Raise(answer.rights);
  }
}

}  // namespace zevrin::rooms
