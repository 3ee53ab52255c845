/*
 * Keeps a list of buttons in step with the user's meetups on the backend. An answer replaces all
 * rows, and pressing one raises OnChosen with the meetup's link. Keep posts a further meetup and
 * then asks for the list again, so that a new row too comes from the backend's answer.
 */
#include "app/OwnMeetups.h"

#include "app/Services.h"
#include "engine/text/DateFormat.h"
#include "engine/ui/Label.h"
#include "rooms/MeetupLink.h"
#include "rooms/Pauses.h"
#include "rooms/PrivateMeetupData.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Outcome.h"
#include "ui/ClickRelay.h"

namespace zevrin::app {

using rooms::LocalDateText, rooms::Meetup, rooms::MeetupLink;

void OwnMeetups::WhenEnabled() {
  if (Services::IsOn(Service::SmallWorld)) Send();
}

void OwnMeetups::Keep(const std::string& nameOrLink) {
  if (!Services::IsOn(Service::SmallWorld)) return;
  // What isn't a meetup's link is taken as the name itself.
  StartRoutine(KeepMeetup(rooms::MeetupOfLink(nameOrLink).value_or(nameOrLink)));
}

// Takes the name by value, since the routine may outlast the caller's string. It repeats the
// request, with a pause before each new try, as long as the outcome is a passing one.
engine::Routine OwnMeetups::KeepMeetup(std::string meetup) {
  session::Outcome outcome;
  for (rooms::Pauses pauses;; co_await engine::Delay(pauses.Next())) {
    engine::WebRequest request("POST", CreateUrl(), {{"name", meetup}});
    session::AddBearer(request);
    co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
    outcome = session::Outcome::Of(request);
    if (!outcome.IsPassing()) break;
  }
  if (outcome.IsDone()) Send();
}

void OwnMeetups::OnSuccessCallback(const MeetupsResponse& response) {
  for (const auto& old : std::exchange(rows_, {})) {
    old->SetActive(false);  // or it takes up room until the frame ends, and moves what is pressed
    engine::Destroy(old.Get());
  }
  for (const Meetup& meetup : response.data) AddRow(meetup);
  // Counts rows, not the answer's meetups, as AddRow leaves out those whose start can't be read.
  OnListed.Raise(!rows_.empty());
  onSuccess.Raise(response);
}

void OwnMeetups::AddRow(const Meetup& meetup) {
  const auto start = engine::ParseAnyDate(meetup.event_start);
  if (!start) return;
  auto& copy = engine::Copy(row->Owner(), row->GetTransform().Parent());
  rows_.emplace_back(&copy);
  copy.name = meetup.name;
  copy.SetActive(true);
  copy.GetDownwards<engine::Label>(engine::Seen::All)->text =
      rooms::PrivateMeetupData::Named(meetup.name).SceneName + "   " + LocalDateText(*start);
  ui::ClickRelay::Add(copy.Need<engine::Button>(), this,
                      [this, link = MeetupLink(meetup.name)] { OnChosen.Raise(link); });
}

}  // namespace zevrin::app
