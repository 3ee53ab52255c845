/*
 * Turns the backend's words about rights into static values shared by all instances, and raises
 * events from them for the scene. Answers come in through the two static events of
 * ZevParticipantsCheck while an instance is enabled. A change of meetup or user resets the values
 * and reaches the enabled instances through OnRightsEnded.
 */
#include "rooms/MeetupRightsCheck.h"

#include "engine/core/Console.h"
#include "rooms/ZevParticipantsCheck.h"

namespace zevrin::rooms {

using engine::LogInfo;

void MeetupRightsCheck::BeginMeetup(const std::string& meetup, int userId) {
  // Asking again about the same pair keeps the rights. If user 7 is followed by user 8 in the same
  // meetup, they end.
  if (meetup == meetup_ && userId == userId_) return;
  meetup_ = meetup;
  userId_ = userId;
  EndRights();
}

void MeetupRightsCheck::EndRights() {
  // The lowest rights are set before the event is raised, because its listeners read these values.
  currRights = MeetupRights::PARTICIPANT;
  currStreamingRights = MeetupStreamingRights::RESTRICTED;
  OnRightsEnded.Raise();
}

void MeetupRightsCheck::WhenEnabled() {
  ZevParticipantsCheck::OnAdminRightsRecieved.Add(this,
                                                  &MeetupRightsCheck::CheckRightsFromResponse);
  ZevParticipantsCheck::OnStreamingRightsRecieved.Add(
      this, &MeetupRightsCheck::CheckStreamingRightsFromResponse);
  OnRightsEnded.Add(this, &MeetupRightsCheck::WhenRightsEnded);
  InvokeEvents();
}

void MeetupRightsCheck::WhenDisabled() {
  ZevParticipantsCheck::OnAdminRightsRecieved.Remove(this,
                                                     &MeetupRightsCheck::CheckRightsFromResponse);
  ZevParticipantsCheck::OnStreamingRightsRecieved.Remove(
      this, &MeetupRightsCheck::CheckStreamingRightsFromResponse);
  OnRightsEnded.Remove(this, &MeetupRightsCheck::WhenRightsEnded);
}

void MeetupRightsCheck::WhenRightsEnded() {
  InvokeEvents();
  TellStreaming();
}

void MeetupRightsCheck::CheckRightsFromResponse(const std::string& rights) {
  LogInfo("[MeetupRightsCheck] recieved rights:" + rights);
  // Words that match none of the three leave the rights as they were, but the events are still
  // raised.
  if (rights == "event superadministrator") currRights = MeetupRights::SUPER_ADMIN;
  if (rights == "event administrator") currRights = MeetupRights::ADMIN;
  if (rights == "event participant") currRights = MeetupRights::PARTICIPANT;
  InvokeEvents();
}

void MeetupRightsCheck::InvokeEvents() {
  // A copy, so that OnRightCommon tells the same right as the event before it even if a listener
  // changes currRights meanwhile.
  const MeetupRights rights = currRights;
  switch (rights) {
    case MeetupRights::SUPER_ADMIN:
      OnSuperAdmin.Raise();
      break;
    case MeetupRights::ADMIN:
      OnAdmin.Raise();
      break;
    case MeetupRights::PARTICIPANT:
      OnParticipant.Raise();
  }
  OnRightCommon.Raise(rights);
}

void MeetupRightsCheck::CheckStreamingRightsFromResponse(const std::string& streamingRights) {
  LogInfo("[MeetupRightsCheck] recieved streaming rights:" + streamingRights);
  if (streamingRights == "streaming allowed") {
    currStreamingRights = MeetupStreamingRights::ALLOWED;
    LogInfo("[MeetupRightsCheck] Streaming is allowed");
  } else if (streamingRights == "streaming restricted") {
    currStreamingRights = MeetupStreamingRights::RESTRICTED;
    LogInfo("[MeetupRightsCheck] Streaming is restricted");
  }
  // Told after every answer, also one that changes nothing.
  TellStreaming();
}

void MeetupRightsCheck::TellStreaming() {
  OnIsStreamingAllowed.Raise(currStreamingRights == MeetupStreamingRights::ALLOWED);
}

}  // namespace zevrin::rooms
