#include "app/StageRight.h"

#include <utility>

#include "app/Presence.h"
#include "engine/scene/SceneObject.h"
#include "rooms/MeetupRightsCheck.h"

namespace zevrin::app {

void StageRight::EachFrame() {
  using rooms::MeetupRightsCheck, rooms::MeetupStreamingRights;
  const bool isAllowed = !Owner().Need<Presence>().entry->Meetup() ||
                         MeetupRightsCheck::currStreamingRights == MeetupStreamingRights::ALLOWED;
  if (std::exchange(isAllowed_, isAllowed) != isAllowed) OnAllowed.Raise(isAllowed);
}

}  // namespace zevrin::app
