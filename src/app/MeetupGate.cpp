#include "app/MeetupGate.h"

#include "app/Services.h"
#include "rooms/ZevPrivateMeetupConfig.h"

namespace zevrin::app {

using rooms::ZevPrivateMeetupConfig;

void MeetupGate::Approach(const std::string& meetup) {
  if (ZevPrivateMeetupConfig::meetupID != meetup) meetupBefore_ = ZevPrivateMeetupConfig::meetupID;
  if (!Services::IsOn(Service::SmallWorld)) return OnOpen.Raise();
  passwordCheck->eventName = meetup;
  passwordCheck->CheckPassword("");
}

void MeetupGate::TurnBack() {
  ZevPrivateMeetupConfig::meetupID = meetupBefore_;
}

}  // namespace zevrin::app
