#include "app/StageRight.h"

#include <utility>

#include "rooms/MeetupRightsCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"

namespace zevrin::app {

void StageRight::EachFrame() {
  using rooms::MeetupRightsCheck, rooms::MeetupStreamingRights;
  const bool isAllowed = !rooms::ZevPrivateMeetupConfig::IsPrivateMeetupAvailable() ||
                         MeetupRightsCheck::currStreamingRights == MeetupStreamingRights::ALLOWED;
  if (std::exchange(isAllowed_, isAllowed) != isAllowed) OnAllowed.Raise(isAllowed);
}

}  // namespace zevrin::app
