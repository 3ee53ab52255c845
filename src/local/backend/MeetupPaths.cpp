#include <algorithm>

#include "engine/text/Passwords.h"
#include "local/backend/Meetups.h"
#include "local/backend/Paths.h"
#include "local/backend/WebPage.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

const Meetup& Find(const BackendData& data, const std::string& name) {
  const auto isIt = [&](const Meetup& meetup) { return meetup.IsCalled(name); };
  const auto found = std::ranges::find_if(data.meetups, isIt);
  if (found == data.meetups.end()) throw Refusal(404, "There is no such meetup");
  return *found;
}

/// What anybody may know of it.
Json Told(const Meetup& meetup) {
  Json answer;
  answer.Set("id", meetup.id);
  answer.Set("name", meetup.name);
  answer.Set("is_public", meetup.is_public);
  answer.Set("event_start", meetup.event_start);
  answer.Set("event_end", meetup.event_end);
  return answer;
}

Json GetMeetup(BackendData& data, const HttpRequest& request) {
  return Told(Find(data, request.wildcards[0]));
}

/// The hour that begins now.
Meetup ThisHour() {
  return HourFrom(engine::DateTime(std::chrono::system_clock::now()));
}

/// Those that he takes part in and that aren't over, the next first.
Json GetOwnMeetups(BackendData& data, Person& self, const HttpRequest&) {
  auto own = data.meetups;
  std::erase_if(own, [&, now = ThisHour().event_start](const Meetup& meetup) {
    return meetup.event_end <= now ||
           !std::ranges::count(meetup.participants, self.profile.user_id, &Participant::user_id);
  });
  std::ranges::sort(own, {}, &Meetup::event_start);
  Json answer = Json::List();
  for (const Meetup& meetup : own) answer.Add(Told(meetup));
  return answer;
}

/// Whoever is the first to keep one that was made on the spot has most likely made it.
Json KeepMeetup(BackendData& data, Person& self, const HttpRequest& request) {
  const std::string name = Needed(request.Form(), "name");
  const auto found = std::ranges::find(data.meetups, name, &Meetup::name);
  if (found == data.meetups.end() || !found->is_timed)
    throw Refusal(404, "There is no such meetup");
  const int id = self.profile.user_id;
  if (std::ranges::count(found->participants, id, &Participant::user_id)) return Success();
  const bool isMaker = found->participants.empty();
  found->participants.push_back(
      {.user_id = id,
       .rights = isMaker ? "event administrator" : "event participant",
       .streaming_rights = isMaker ? "streaming allowed" : "streaming restricted"});
  return Success();
}

/// A meetup for an hour, for all who get to know its name. Clients ask for many and use few, so
/// those that are over are forgotten.
Json CreateTimedEvent(BackendData& data, const HttpRequest& request) {
  const std::string space = Needed(request.Form(), "prefix");
  if (!std::ranges::all_of(space, [](unsigned char c) { return std::isalnum(c); })) {
    throw Refusal(422, "That is no name of a space");
  }
  Meetup meetup = ThisHour();
  meetup.is_public = meetup.is_timed = true;
  Name(meetup, space, data.meetups);
  std::erase_if(data.meetups, [&](const Meetup& other) {
    return other.is_timed && other.event_end < meetup.event_start;
  });
  data.meetups.push_back(meetup);
  return Told(meetup);
}

Json CheckPassword(BackendData& data, Person&, const HttpRequest& request) {
  const Meetup& meetup = Find(data, request.wildcards[0]);
  return meetup.password.empty() ||
         engine::IsPassword(request.Form().Get("password"), meetup.password);
}

/// Everybody takes part in a public meetup, and in what goes on in a space's public room. That is
/// asked about by the space's name; only a record of that name gives somebody rights there.
Json CheckParticipant(BackendData& data, Person& self, const HttpRequest& request) {
  const std::string name = Needed(request.Form(), "name");
  const bool isPublicRoom =
      name.find('_') == name.npos && std::ranges::count(data.meetups, name, &Meetup::name) == 0;
  const Meetup meetup = isPublicRoom ? Meetup{.is_public = true} : Find(data, name);
  const auto found =
      std::ranges::find(meetup.participants, self.profile.user_id, &Participant::user_id);
  const bool isInvited = found != meetup.participants.end();
  Json answer;
  answer.Set("isParticipating", isInvited || meetup.is_public);
  answer.Set("rights", isInvited ? found->rights : meetup.is_public ? "event participant" : "");
  answer.Set("streaming_rights", isInvited ? found->streaming_rights : "streaming restricted");
  return answer;
}

/// Where a link leads whoever clicks it outside the program.
engine::HttpResponse ShowTheWay(BackendData&, const HttpRequest& request) {
  return WebPage{"A meetup",
                 "In Zevrin, choose “Meetup” in the menu, then “New, rented or by link”, and paste "
                 "this page's address.",
                 ""}
      .For(request);
}

}  // namespace

void AddMeetupPaths(Backend& backend) {
  backend.Answer("GET /api/v1/events/byname/*", GetMeetup);
  backend.Answer("POST /api/v1/events/createTimedEvent", CreateTimedEvent);
  backend.AnswerMembers("GET /api/v1/events/mine", GetOwnMeetups);
  backend.AnswerMembers("POST /api/v1/events/mine", KeepMeetup);
  backend.AnswerMembers("POST /api/v1/events/*/password", CheckPassword);
  backend.AnswerMembers("POST /api/v1/events/checkParticipant", CheckParticipant);
  backend.AnswerRaw("/en/try-demo", ShowTheWay);
}

}  // namespace zevrin::local
