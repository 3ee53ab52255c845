#include <algorithm>

#include "engine/text/Numbers.h"
#include "local/backend/Paths.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

/// How somebody does in the room that a form names. The room of his last race comes first.
RaceCard& CardOf(Person& self, const engine::WebForm& form) {
  const auto room = Needed(form, "room_uid");
  auto& cards = self.raceCards;
  auto found = std::ranges::find(cards, room, &RaceCard::room_uid);
  if (found == cards.end()) found = cards.insert(found, {.room_uid = room});
  std::rotate(cards.begin(), found, found + 1);
  return cards.front();
}

/// Tickets cost nothing.
Json BuyTicket(BackendData&, Person& self, const HttpRequest& request) {
  RaceCard& card = CardOf(self, request.Form());
  Json answer;
  answer.Set("message", card.hasTicket ? "Already have a tiket" : "");
  answer.Set("round_id", 1);
  answer.Set("is_have_tiket", 1);
  card.hasTicket = true;
  return answer;
}

Json StartRace(BackendData&, Person& self, const HttpRequest& request) {
  RaceCard& card = CardOf(self, request.Form());
  Json answer;
  answer.Set("result", card.hasTicket ? "success" : "error");
  answer.Set("message", card.hasTicket ? "" : "You need a ticket");
  card.hasTicket = false;
  return answer;
}

Json SetRecord(BackendData&, Person& self, const HttpRequest& request) {
  const auto form = request.Form();
  const auto result = engine::ParseNumber<int>(Needed(form, "result"));
  if (!result || *result <= 0) throw Refusal(422, "That is no time");
  RaceCard& card = CardOf(self, form);
  card.last_result = *result;
  if (card.best_result == 0 || *result < card.best_result) card.best_result = *result;
  return "saved";
}

Json GetRecords(BackendData&, Person& self, const HttpRequest&) {
  const RaceCard card = self.raceCards.empty() ? RaceCard() : self.raceCards.front();
  Json record;
  record.Set("user_id", self.profile.user_id);
  record.Set("best_result", card.best_result);
  record.Set("last_result", card.last_result);
  return Json::List{record};
}

}  // namespace

void AddRacePaths(Backend& backend) {
  const std::string office = "/api/v1/skyrush/records/user-record";
  backend.AnswerMembers("GET " + office, GetRecords);
  backend.AnswerMembers("POST " + office + "/buy-tiket", BuyTicket);
  backend.AnswerMembers("POST " + office + "/start-race", StartRace);
  backend.AnswerMembers("POST " + office + "/set", SetRecord);
}

}  // namespace zevrin::local
