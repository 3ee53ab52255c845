/*
 * Asks the backend for a meetup by its name and decides whether it can still be entered.
 * CheckMeetup starts the routine, which fetches the record, passes the outcome on to MeetupRefusal
 * and lets Judge compare the end with the current time. IsValidId is false from the start of a
 * check until a verdict, and OnMeetupReceived is raised last, when the verdict stands.
 */
#include "rooms/ZevMeetupDateCheck.h"

#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "rooms/MeetupRefusal.h"
#include "rooms/PrivateMeetupData.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"
#include "session/CommonClock.h"
#include "session/Outcome.h"
#include "session/ReadAnswer.h"

namespace zevrin::rooms {

using engine::Format, engine::LogError, engine::LogInfo;
using session::AbstractZevAPIRequest;

namespace {

Meetup TestRoom() {
  const auto now = PrivateMeetupData::CurrentTime();
  Meetup meetup;
  meetup.name = "TestRoom";
  meetup.event_start = engine::ToText(now);
  meetup.event_end = engine::ToText(now + std::chrono::minutes(5));
  return meetup;
}

}  // namespace

void ZevMeetupDateCheck::CheckMeetup(const std::string& meetup) {
  LogInfo("[ZevMeetupDateCheck] Checking meetup " + meetup);
  StartRoutine(Check_Routine(meetup));
}

// The name is taken by value, since the routine goes on after its caller's string may be gone.
engine::Routine ZevMeetupDateCheck::Check_Routine(std::string meetup,
                                                  std::function<bool()> isWanted) {
  IsValidId = false;
  if (meetup == "TestRoom") {
    LogInfo("[ZevMeetupDateCheck] TestRoom meetup is always valid");
    IsValidId = HasAnswer = true;
    OnMeetupReceived.Raise(TestRoom());
    co_return;
  }
  engine::WebRequest request(
      "GET", session::ApiUrl("/api/v1/events/byname/" + engine::PercentEncode(meetup)));
  session::AddBearer(request);
  const auto asked = engine::Clock::Utc();
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  LogInfo(Format("[ZevMeetupDateCheck] Received response from {0}: {1}", request.Address(),
                 request.Result()));
  // Done before the question whether the answer is still wanted, so the clock learns from unwanted
  // ones too.
  session::CommonClock::Learn(request.Header("Date"), asked);
  // Leaves without raising an event; IsValidId stays false and HasAnswer stays as it was.
  if (!isWanted()) co_return;

  const auto outcome = session::Outcome::OfRecord(request);
  HasAnswer = !outcome.IsPassing();
  MeetupRefusal::Note(outcome);
  Meetup received;
  if (request.Result() == engine::WebResult::Success) {
    // An answer that can't be read becomes an empty record, and so takes the same way as a meetup
    // that doesn't exist.
    received = session::ReadAnswer<MeetupResponse>(request).value_or(MeetupResponse()).data;
    if (received.name.empty()) {
      LogInfo("[ZevMeetupDateCheck] " + meetup + " meetup was not found on the server", this);
      if (HasAnswer) MeetupRefusal::NoteThatThereIsNone();
    }
  }
  if (received.name.empty()) {
    // Drops whatever else arrived and puts in the name that was asked for, so that listeners can
    // tell which meetup failed.
    received = {};
    received.name = meetup;
    IsValidId = false;
    OnFailed.Raise(request.Error());
  } else {
    Judge(received);
  }
  OnMeetupReceived.Raise(received);
}

void ZevMeetupDateCheck::Judge(const Meetup& found) {
  const auto end = engine::ParseDate(found.event_end, "yyyy-MM-dd HH:mm:ss");
  // The end itself still counts: an end at 18:00:00 is valid at 18:00:00 and no longer at
  // 18:00:01. An unreadable end is never valid and raises OnFailed, whereas a meetup that is over
  // is only logged.
  IsValidId = end && *end >= PrivateMeetupData::CurrentTime();
  if (!end) {
    const std::string problem = found.name + " meetup has no readable end: " + found.event_end;
    LogError("[ZevMeetupDateCheck] " + problem, this);
    OnFailed.Raise(problem);
  } else if (IsValidId) {
    LogInfo(Format("[ZevMeetupDateCheck] {0} meetup is available till {1}", found.name, *end));
    OnMeetupPublicInfo.Raise(found.is_public);
  } else {
    LogInfo(Format("[ZevMeetupDateCheck] {0} meetup has ended at {1}", found.name, *end));
  }
}

}  // namespace zevrin::rooms
