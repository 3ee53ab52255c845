#include "app/MeetupGate.h"

#include "app/Services.h"
#include "rooms/ZevPrivateMeetupConfig.h"

namespace zevrin::app {

using rooms::ZevPrivateMeetupConfig;

void MeetupGate::Approach(const std::string& meetup) {
  // What he has wanted and not reached is none that he is in.
  if (ZevPrivateMeetupConfig::meetupID != wanted_) meetupBefore_ = ZevPrivateMeetupConfig::meetupID;
  wanted_ = meetup;
  if (!Services::IsOn(Service::SmallWorld)) return OnOpen.Raise(meetup);
  passwordCheck->eventName = meetup;
  passwordCheck->CheckPassword("");
}

void MeetupGate::TurnBack() {
  ZevPrivateMeetupConfig::meetupID = meetupBefore_;
}

}  // namespace zevrin::app
