/*
 * Keeps the private meetup that the user is heading for in static fields, so it outlasts a change
 * of scene. Want() sets it by name and EnablePrivateRoom() with its full data; GiveUp() clears it
 * but remembers the name for TurnBack(). As data_ stays behind after that, meetupID_ alone tells
 * whether there is a meetup.
 */
#include "rooms/ZevPrivateMeetupConfig.h"

#include <utility>

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "session/ZevConfig.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::rooms {

using engine::Format, engine::LogInfo;
using session::ZevConfig, session::ZevWebGLBrige;

void ZevPrivateMeetupConfig::Want(const std::string& name) {
  meetupID_ = name;
  givenUp_.clear();
  isOnWay_ = false;
}

void ZevPrivateMeetupConfig::SetOut() {
  // After Want("Hall_ab12") the first call only sets the flag and returns. The second finds it set
  // and gives up: meetupID_ becomes empty and givenUp_ "Hall_ab12".
  if (!std::exchange(isOnWay_, true)) return;
  // GiveUp() returns early if there is no meetup. Without this line an older name would then be
  // left for TurnBack().
  givenUp_.clear();
  GiveUp();
}

void ZevPrivateMeetupConfig::GiveUp() {
  if (!IsPrivateMeetupAvailable()) return;
  // Has to be copied before DisablePrivateRoom() clears it.
  givenUp_ = meetupID_;
  DisablePrivateRoom();
}

bool ZevPrivateMeetupConfig::LeadsTo(const std::string& scene) {
  const auto wanted = IsLookedUp() ? data_ : PrivateMeetupData::Named(meetupID_);
  return IsPrivateMeetupAvailable() && wanted.SceneName == scene;
}

void ZevPrivateMeetupConfig::EnablePrivateRoom(const PrivateMeetupData& meetupData) {
  data_ = meetupData;
  OnPrivateMeetupDataChanged.Raise();
  ZevConfig::nextSceneName = meetupData.SceneName;
  // From here on the RoomId stands for the meetup, which makes IsLookedUp() true. Want() also
  // resets the way, so the next SetOut() keeps the meetup.
  Want(meetupData.RoomId);
  LogInfo(
      Format("[ZevPrivateMeetupConfig] EnablePrivateRoom ZevConfig.nextSceneName:{0}, "
             "PrivateMeetupData.EndDate: {1}",
             meetupData.SceneName, meetupData.EndDate));
  ZevWebGLBrige::DispatchEngineCustomEvent("OnMeetupPrivateRoomSet", "");
}

void ZevPrivateMeetupConfig::DisablePrivateRoom() {
  meetupID_.clear();
  ZevConfig::nextSceneName.clear();
  LogInfo("[ZevPrivateMeetupConfig] DisablePrivateRoom");
}

void ZevPrivateMeetupConfig::WhenEnabled() {
  OnPrivateMeetupDataChanged.Add(this, &ZevPrivateMeetupConfig::Tell);
}

void ZevPrivateMeetupConfig::WhenDisabled() {
  OnPrivateMeetupDataChanged.Remove(this, &ZevPrivateMeetupConfig::Tell);
}

void ZevPrivateMeetupAPI::SetPrivateMeetup(const std::string& json) {
  LogInfo("ZevPrivateMeetupAPI: SetPrivateMeetup json:\n" + json);
  auto meetup = engine::FromJson<PrivateMeetupData>(engine::ParseJson(json));
  meetup.StartDate = AsUtc(meetup.StartDate);
  meetup.EndDate = AsUtc(meetup.EndDate);
  ZevPrivateMeetupConfig::EnablePrivateRoom(meetup);
}

void ZevPrivateMeetupAPI::SetAvailable(const std::string& value) {
  LogInfo("ZevPrivateMeetupAPI: SetAvailable(" + value + ")");
  const auto number = engine::ParseNumber<int>(value);
  // Texts that are no number, "0" and "1" pass silently; "2" gets the warning. Nothing is changed
  // in either case.
  if (!number || *number == 0 || *number == 1) return;
  engine::LogWarning(Format("ZevPrivateMeetupAPI: \"{0}\" variable not supported! Use \"0\" or "
                            "\"1\" instead!",
                            *number),
                     this);
}

}  // namespace zevrin::rooms
