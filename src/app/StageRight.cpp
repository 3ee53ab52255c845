/*
 * Works out in each frame whether the player may use the stage of his room and that of all rooms,
 * and raises an event when an answer is new or has changed. Only the search for a stage is held
 * back, to once a second; whether it is taken is asked without delay.
 */
#include "app/StageRight.h"

#include <utility>

#include "app/Presence.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "rooms/MeetupRightsCheck.h"
#include "session/Toast.h"

namespace zevrin::app {

void StageRight::SayThatItIsTaken() {
  session::ShowToast(ui::NotificationType::Failed, "stagetaken");
}

bool StageRight::HasRight() const {
  using rooms::MeetupRightsCheck, rooms::MeetupStreamingRights;
  return !Owner().Need<Presence>().entry->Meetup() ||
         MeetupRightsCheck::currStreamingRights == MeetupStreamingRights::ALLOWED;
}

bool StageRight::HasRightToAll() const {
  using rooms::MeetupRights, rooms::MeetupRightsCheck;
  return !Owner().Need<Presence>().entry->Meetup() &&
         MeetupRightsCheck::currRights != MeetupRights::PARTICIPANT;
}

// It may come with the space, later than the player. Where there is none, all is searched for it.
bool StageRight::HasStage() {
  constexpr double kInterval = 1;  // seconds
  const double now = engine::Clock::UnscaledNow();
  if (now < nextLook_) return hasStage_;
  nextLook_ = now + kInterval;
  return hasStage_ = stage->IsThere();
}

void StageRight::EachFrame() {
  const bool isAllowed = HasStage() && !stage->IsTaken() && HasRight();
  // The optional starts out empty, so the first frame raises this even for false.
  if (std::exchange(isAllowed_, isAllowed) != isAllowed) OnAllowed.Raise(isAllowed);
  const bool hasRightToAll = HasRightToAll();
  // Starts as false, so only who has had the right is told of its end.
  if (std::exchange(hadRightToAll_, hasRightToAll) && !hasRightToAll) OnRightToAllEnded.Raise();
  const bool isAllowedOnAll = HasStage() && !allStages->IsTaken() && hasRightToAll;
  if (std::exchange(isAllowedOnAll_, isAllowedOnAll) != isAllowedOnAll) {
    OnAllowedOnAll.Raise(isAllowedOnAll);
  }
}

}  // namespace zevrin::app
