#include "rooms/PrivateMeetupStatusCheck.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Encoding.h"
#include "rooms/Meetup.h"
#include "rooms/Pauses.h"
#include "rooms/ZevMeetupDateCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Environment.h"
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
  meetup_ = Pending();
  LogInfo("[PrivateMeetupStatusCheck] Checking meetup dates for " + meetup_.FullName());
  const std::string meetup = "[PrivateMeetupStatusCheck] Meetup " + meetup_.FullName();
  if (meetup_.IsAvailableByDate()) {
    LogInfo(meetup + " date is available");
    Open();
    OnMeetupLink.Raise(session::Environment::Instance().Current().mapBaseUrl +
                       "/en/try-demo?room=" + meetup_.FullName());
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
  for (Pauses pauses; isPending(); co_await engine::Delay(pauses.Next())) {
    co_await Owner().GetDownwards<ZevMeetupDateCheck>()->Check_Routine(id, isPending);
    if (ZevMeetupDateCheck::HasAnswer) break;
    OnUnanswered.Raise(true);
  }
  OnUnanswered.Raise(false);
}

void PrivateMeetupStatusCheck::Open() {
  stage_ = Stage::Open;
  OnClosed.Raise(false);
  OnAvailable.Raise();
}

void PrivateMeetupStatusCheck::EachFrame() {
  if (stage_ == Stage::Soon && meetup_.IsAvailableByDate()) Open();
  if (stage_ != Stage::Open) return;
  constexpr std::chrono::seconds kLastMinute(60), kPause(10);
  const auto left = meetup_.GetLeftTimeSpan();
  OnTimerUpdate.Raise(std::chrono::duration<double>(left).count());
  if (const auto now = PrivateMeetupData::CurrentTime(); left < kLastMinute && now >= nextLook_) {
    nextLook_ = now + kPause;
    StartRoutine(LookForMoreTime());
  }
  if (meetup_.IsEnded()) TellEnd(OnFinished, meetup_.EndDate);
}

/// Somebody may have rented the next hour meanwhile.
engine::Routine PrivateMeetupStatusCheck::LookForMoreTime() {
  const std::string name = meetup_.FullName();
  engine::WebRequest request(
      "GET", session::ApiUrl("/api/v1/events/byname/" + engine::PercentEncode(name)));
  session::AddBearer(request);
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  const auto answer = session::ReadAnswer<MeetupResponse>(request);
  const auto end = engine::ParseAnyDate(answer.value_or(MeetupResponse()).data.event_end);
  if (!end || AsUtc(*end) <= meetup_.EndDate || !Meetup() || meetup_.FullName() != name) co_return;
  meetup_.EndDate = AsUtc(*end);
  if (ZevPrivateMeetupConfig::Wanted() != meetup_.RoomId) co_return;
  ZevPrivateMeetupConfig::EnablePrivateRoom(meetup_);
  ZevPrivateMeetupConfig::SetOnWay(true);  // he is there
}

/// Whoever comes to that space again wants to its public room.
void PrivateMeetupStatusCheck::TellEnd(engine::Event<std::string>& event, engine::DateTime end) {
  stage_ = Stage::None;
  if (ZevPrivateMeetupConfig::Wanted() == meetup_.RoomId) {
    ZevPrivateMeetupConfig::DisablePrivateRoom();
  }
  event.Raise(LocalDateText(end));
  OnClosed.Raise(true);
}

void PrivateMeetupStatusCheck::TestMeetup() {
  const std::string scene = engine::Scenes::Active().Name();
  const auto now = PrivateMeetupData::CurrentTime();
  ZevPrivateMeetupConfig::EnablePrivateRoom(PrivateMeetupData::Make(scene, scene + "_MeetupTestID",
                                                                    now + std::chrono::minutes(1),
                                                                    now + std::chrono::minutes(2)));
  CheckMeetup();
}

}  // namespace zevrin::rooms
