/*
 * Turns the answer of a date check into the private meetup that the user is heading for.
 * RequestMeetup() subscribes, marks the answer as awaited and starts the check. OnMeetupReceived()
 * builds the data from the name and the two dates and hands it to ZevPrivateMeetupConfig; it does
 * so for other askers' answers too, but then raises no event.
 */
#include "rooms/ZevPrivateMeetupProvider.h"

#include "engine/core/Console.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "rooms/ZevPrivateMeetupConfig.h"

namespace zevrin::rooms {

using engine::DateTime, engine::Format, engine::LogInfo;

namespace {

/// The very first moment for a text that is no date: such a meetup has ended.
DateTime ReadDate(const std::string& text) {
  return AsUtc(engine::ParseAnyDate(text).value_or(DateTime()));
}

}  // namespace

void ZevPrivateMeetupProvider::Subscribe() {
  // The flag prevents a second subscription, with which one answer would be handled twice. A date
  // check that was set only after enabling is picked up by the next RequestMeetup().
  if (subscribed_ || !meetupDateCheck) return;
  meetupDateCheck->OnMeetupReceived.Add(this, &ZevPrivateMeetupProvider::OnMeetupReceived);
  subscribed_ = true;
}

void ZevPrivateMeetupProvider::WhenDisabled() {
  if (subscribed_ && meetupDateCheck) {
    meetupDateCheck->OnMeetupReceived.Remove(this, &ZevPrivateMeetupProvider::OnMeetupReceived);
  }
  subscribed_ = false;
}

void ZevPrivateMeetupProvider::RequestMeetup(const std::string& meetupId) {
  LogInfo("[PrivateMeetup] Requesting meetup with id: " + meetupId);
  Subscribe();
  // Set before the check starts, so that even an immediate answer finds it.
  isAwaited_ = true;
  meetupDateCheck->CheckMeetup(meetupId);
}

void ZevPrivateMeetupProvider::RequestMeetupByBackEnd() {
  RequestMeetup("Velquin_7d1f0c3a95be4e28a6419b5c02e8f37d");
}

void ZevPrivateMeetupProvider::OnMeetupReceived(const Meetup& meetup) {
  LogInfo(Format("[PrivateMeetup] OnMeetupReceived: {0} is_public: {1}", meetup.name,
                 meetup.is_public));
  // Read and reset in one step, before any return: a failed answer ends the waiting as well, and a
  // later one to somebody else isn't taken for ours.
  const bool isAwaited = std::exchange(isAwaited_, false);
  if (!meetup.IsKnown()) {
    engine::LogWarning("[PrivateMeetup] meetup is empty", this);
    if (isAwaited) OnMeetupRequestNotRecieved.Raise();
    return;
  }
  // Only a warning: a name without the separator, such as "TestRoom", still goes on to Named().
  if (meetup.name.find(meetupSceneSeparator) == std::string::npos) {
    engine::LogWarning(
        Format("[PrivateMeetup] Can't parse \"{0}\" name with this split separator \"{1}\"",
               meetup.name, std::string(1, meetupSceneSeparator)),
        this);
  }
  const auto data = PrivateMeetupData::Named(meetup.name, ReadDate(meetup.event_start),
                                             ReadDate(meetup.event_end));
  LogInfo(Format("[PrivateMeetup] scene:{0} id:{1} EndDate:{2}", data.SceneName, data.RoomId,
                 data.EndDate));
  // Stored before the event, so its listeners can already read the meetup from there.
  ZevPrivateMeetupConfig::EnablePrivateRoom(data);
  if (isAwaited) OnMeetupRequestProvided.Raise();
}

}  // namespace zevrin::rooms
