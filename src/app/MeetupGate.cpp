/*
 * Hands a meetup's name straight to OnOpen, or in a small world to the password check, which needs
 * it before it starts.
 */
#include "app/MeetupGate.h"

#include "app/Services.h"
#include "rooms/ZevPrivateMeetupConfig.h"

namespace zevrin::app {

void MeetupGate::Approach(const std::string& meetup) {
  if (!Services::IsOn(Service::SmallWorld)) return OnOpen.Raise(meetup);
  passwordCheck->eventName = meetup;
  passwordCheck->CheckPassword("");
}

void MeetupGate::TurnBack() {
  rooms::ZevPrivateMeetupConfig::DisablePrivateRoom();
}

}  // namespace zevrin::app
