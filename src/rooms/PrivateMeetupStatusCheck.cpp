/*
 * Follows one private meetup from arrival to end and raises events for the scene. Check_Routine
 * looks it up if necessary, copies it to meetup_ and sets stage_ to Soon or Open, or tells that it
 * is over. From then on EachFrame drives it: it opens what was Soon, counts down, starts LookAgain
 * now and then, and ends it through TellEnd. Wishes and stages can change while a routine waits,
 * so the routines check after a co_await whether their meetup still matters.
 */
#include "rooms/PrivateMeetupStatusCheck.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/scene/MainScene.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Encoding.h"
#include "rooms/Meetup.h"
#include "rooms/MeetupLink.h"
#include "rooms/Pauses.h"
#include "rooms/ZevMeetupDateCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"
#include "session/ReadAnswer.h"

namespace zevrin::rooms {

using engine::LogInfo;

namespace {

// What is on its way may change at any event.
const PrivateMeetupData& Pending() {
  return ZevPrivateMeetupConfig::GetPrivateMeetupData();
}

}  // namespace

void PrivateMeetupStatusCheck::WhenCreated() {
  if (isCheckOnAwake) CheckMeetup();
}

void PrivateMeetupStatusCheck::CheckMeetup() {
  if (ZevPrivateMeetupConfig::IsPrivateMeetupAvailable()) StartRoutine(Check_Routine());
}

engine::Routine PrivateMeetupStatusCheck::Check_Routine() {
  if (Owner().GetDownwards<ZevMeetupDateCheck>()) {
    const std::string id = ZevPrivateMeetupConfig::Wanted();
    LogInfo("[PrivateMeetupStatusCheck] Checking meetup " + id);
    if (!ZevPrivateMeetupConfig::IsLookedUp()) {
      StopWatching();  // the meetup before
      co_await LookUp(id);
      if (!ZevPrivateMeetupConfig::IsPrivateMeetupAvailable()) co_return;  // given up meanwhile
    }
    // Either the answer brought no meetup, or the wish changed during the wait. Only the first is
    // told as an end.
    if (!ZevPrivateMeetupConfig::IsLookedUp()) {
      if (ZevPrivateMeetupConfig::Wanted() != id) co_return;  // there is another one now
      LogInfo("[PrivateMeetupStatusCheck] Meetup " + id + " already ended");
      ZevPrivateMeetupConfig::DisablePrivateRoom();
      OnAlreadyEnded.Raise(LocalDateText({}));  // nothing is known of it
      OnClosed.Raise(true);
      co_return;
    }
  } else {
    engine::LogError("ZevMeetupDateCheck not found in children", this);
  }
  ZevPrivateMeetupConfig::SetOnWay(true);  // the look-up was no new wish
  // A copy, as the pending one may be replaced while this one is still being watched.
  meetup_ = Pending();
  LogInfo("[PrivateMeetupStatusCheck] Checking meetup dates for " + meetup_.FullName());
  const std::string meetup = "[PrivateMeetupStatusCheck] Meetup " + meetup_.FullName();
  if (meetup_.IsAvailableByDate()) {
    LogInfo(meetup + " date is available");
    Open();
    OnMeetupLink.Raise(MeetupLink(meetup_.FullName()));
  } else if (meetup_.IsStartSoon()) {
    LogInfo(meetup + " is starting soon");
    stage_ = Stage::Soon;
    OnStartSoon.Raise(LocalDateText(meetup_.StartDate));
    OnClosed.Raise(true);
  } else {
    LogInfo(meetup + " already ended");
    TellEnd(OnAlreadyEnded, meetup_.EndDate);
  }
}

/// Until it is known, or no longer wanted.
engine::Routine PrivateMeetupStatusCheck::LookUp(std::string id) {
  const auto isPending = [=] { return ZevPrivateMeetupConfig::Wanted() == id; };
  // The pauses are 2, 4, 8, 16 and then 30 seconds. The wish is checked again after each, so a
  // meetup that is given up ends the loop without an answer.
  for (Pauses pauses; isPending(); co_await engine::Delay(pauses.Next())) {
    co_await Owner().GetDownwards<ZevMeetupDateCheck>()->Check_Routine(id, isPending);
    if (ZevMeetupDateCheck::HasAnswer) break;
    OnUnanswered.Raise(true);
  }
  OnUnanswered.Raise(false);
}

void PrivateMeetupStatusCheck::Open() {
  // Set before the events, so that Meetup() already gives it to whoever handles them.
  stage_ = Stage::Open;
  OnClosed.Raise(false);
  OnAvailable.Raise();
}

void PrivateMeetupStatusCheck::EachFrame() {
  if (stage_ == Stage::Soon && meetup_.IsAvailableByDate()) Open();
  if (stage_ == Stage::None) return;
  const auto now = PrivateMeetupData::CurrentTime();
  const auto left = (stage_ == Stage::Soon ? meetup_.StartDate : meetup_.EndDate) - now;
  if (stage_ == Stage::Open) OnTimerUpdate.Raise(std::chrono::duration<double>(left).count());
  constexpr engine::TimeSpan kLastMinute = std::chrono::minutes(1);
  // While Open, asking starts only in the last minute: a later end has to be known before TellEnd.
  if (now >= nextLook_ && (stage_ == Stage::Soon || left < kLastMinute)) {
    constexpr engine::TimeSpan kShortest = std::chrono::seconds(1);
    // A quarter of what is left, but 1 to 30 seconds: an hour gives 30 s, 40 s give 10 s, 2 s give
    // 1 s. So the looks get denser towards the opening or the end.
    nextLook_ = now + std::clamp(left / 4, kShortest, kLastMinute / 2);
    StartRoutine(LookAgain());
  }
  if (meetup_.IsEnded()) TellEnd(OnFinished, meetup_.EndDate);
}

/// Somebody may have rented the next hour meanwhile, or the one before. Those are then one meetup,
/// and until he is in its room that can be another one, too.
engine::Routine PrivateMeetupStatusCheck::LookAgain() {
  const std::string name = meetup_.FullName();
  engine::WebRequest request(
      "GET", session::ApiUrl("/api/v1/events/byname/" + engine::PercentEncode(name)));
  session::AddBearer(request);
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  const auto found = session::ReadAnswer<MeetupResponse>(request).value_or(MeetupResponse()).data;
  const auto start = engine::ParseAnyDate(found.event_start);
  const auto end = engine::ParseAnyDate(found.event_end);
  // The answer is dropped if it has no readable end, or if the meetup has ended or been exchanged
  // during the request.
  if (!end || stage_ == Stage::None || meetup_.FullName() != name) co_return;

  const PrivateMeetupData before = meetup_;
  if (stage_ == Stage::Open) {
    // He may be in its room already, so name and start stay and the end can only move later: 15:00
    // becomes 16:00 if the answer says so, but not 14:30.
    meetup_.EndDate = std::max(AsUtc(*end), meetup_.EndDate);
  } else if (start && !found.name.empty()) {
    meetup_ = PrivateMeetupData::Named(found.name, AsUtc(*start), AsUtc(*end));
  }
  if (meetup_ == before) co_return;
  if (ZevPrivateMeetupConfig::Wanted() == before.RoomId) {
    ZevPrivateMeetupConfig::EnablePrivateRoom(meetup_);
    ZevPrivateMeetupConfig::SetOnWay(true);  // he is there
  }
  // If the new start has passed already, EachFrame opens it instead.
  if (meetup_.IsStartSoon()) OnStartSoon.Raise(LocalDateText(meetup_.StartDate));
}

/// Whoever comes to that space again wants to its public room.
void PrivateMeetupStatusCheck::TellEnd(engine::Event<std::string>& event, engine::DateTime end) {
  stage_ = Stage::None;
  // A wish for another meetup must survive the end of this one.
  if (ZevPrivateMeetupConfig::Wanted() == meetup_.RoomId) {
    ZevPrivateMeetupConfig::DisablePrivateRoom();
  }
  event.Raise(LocalDateText(end));
  OnClosed.Raise(true);
}

void PrivateMeetupStatusCheck::TestMeetup() {
  const std::string scene = engine::MainScene().Name();
  const auto now = PrivateMeetupData::CurrentTime();
  // Has to come before CheckMeetup, which does nothing without a meetup.
  ZevPrivateMeetupConfig::EnablePrivateRoom(PrivateMeetupData::Make(scene, scene + "_MeetupTestID",
                                                                    now + std::chrono::minutes(1),
                                                                    now + std::chrono::minutes(2)));
  CheckMeetup();
}

}  // namespace zevrin::rooms
