#include <algorithm>

#include "engine/text/Passwords.h"
#include "local/backend/Paths.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

const Meetup& Find(const BackendData& data, const std::string& name) {
  const auto found = std::ranges::find(data.meetups, name, &Meetup::name);
  if (found == data.meetups.end()) throw Refusal(404, "There is no such meetup");
  return *found;
}

Json GetMeetup(BackendData& data, const HttpRequest& request) {
  const Meetup& meetup = Find(data, request.wildcards[0]);
  Json answer;
  answer.Set("id", meetup.id);
  answer.Set("name", meetup.name);
  answer.Set("is_public", meetup.is_public);
  answer.Set("event_start", meetup.event_start);
  answer.Set("event_end", meetup.event_end);
  return answer;
}

Json CheckPassword(BackendData& data, Person&, const HttpRequest& request) {
  const auto password = Needed(request.Form(), "password");
  return engine::IsPassword(password, Find(data, request.wildcards[0]).password);
}

/// Everybody takes part in a public meetup.
Json CheckParticipant(BackendData& data, Person& self, const HttpRequest& request) {
  const Meetup& meetup = Find(data, Needed(request.Form(), "name"));
  const auto found =
      std::ranges::find(meetup.participants, self.profile.user_id, &Participant::user_id);
  const bool isInvited = found != meetup.participants.end();
  Json answer;
  answer.Set("isParticipating", isInvited || meetup.is_public);
  answer.Set("rights", isInvited ? found->rights : meetup.is_public ? "event participant" : "");
  answer.Set("streaming_rights", isInvited ? found->streaming_rights : "streaming restricted");
  return answer;
}

}  // namespace

void AddMeetupPaths(Backend& backend) {
  backend.Answer("GET /api/v1/events/byname/*", GetMeetup);
  backend.AnswerMembers("POST /api/v1/events/*/password", CheckPassword);
  backend.AnswerMembers("POST /api/v1/events/checkParticipant", CheckParticipant);
}

}  // namespace zevrin::local
