/*
 * Keeps race tickets, everybody's times, and a weekly contest in each room with prizes for the
 * fastest. StartRace uses up the ticket that BuyTicket gave, and SetRecord notes a time both on
 * the member's card and in the results of the present period. A period is stored with its first
 * result. Nothing runs when its week ends: the next BuyTicket, whoever sends it, pays the winners
 * and removes it.
 */
#include <algorithm>
#include <array>

#include "engine/text/DateFormat.h"
#include "engine/text/Numbers.h"
#include "local/backend/Paths.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

constexpr int kFund = 1000;  // ZVN
// From the first place to the fifth: 500, 300, 120, 50 and 30 of the fund. Together they are 100
// percent.
constexpr std::array kPercentByPlace{50, 30, 12, 5, 3};
// Weeks are counted from the start of 1970, a Thursday, so they change on Thursdays at midnight
// UTC.
constexpr std::int64_t kWeek = 7 * 24 * 60 * 60;

// Takes the results as Enter has sorted them, the fastest first. With fewer than five racers the
// rest of the fund isn't paid, and a winner who is no longer found doesn't pass his prize on.
void PayPrizes(BackendData& data, const RacePeriod& period) {
  for (std::size_t i = 0; i < std::min(period.results.size(), kPercentByPlace.size()); ++i) {
    Person* winner = FindPerson(data, period.results[i].user_id);
    if (winner) AddToBalance(*winner, kFund * kPercentByPlace[i] / 100.0, "Race prize");
  }
}

/// Of the room that a form names, without results. Its id follows from room and week, because it is
/// asked for before anybody has raced.
RacePeriod PresentPeriod(const engine::WebForm& form) {
  const auto room = Needed(form, "room_uid");
  const std::int64_t week = Now() / kWeek;
  // The remainder is below a thousand million and so fits an int. The same room and week give the
  // same id, by which Enter and GetWinners find the period.
  const auto id = static_cast<int>((std::hash<std::string>()(room) + week) % 1'000'000'000);
  // The end is the first second of the next week: for week 2900 it is 2901 * 604800.
  return {.id = id, .room_uid = room, .end = (week + 1) * kWeek};
}

/// Pays the prizes of the periods that are over, and forgets them.
void SettlePeriods(BackendData& data) {
  // The time is read once for both passes. Otherwise a period could end between them and be erased
  // without its prizes being paid.
  const auto isOver = [now = Now()](const RacePeriod& period) { return period.end <= now; };
  for (const RacePeriod& period : data.racePeriods) {
    if (isOver(period)) PayPrizes(data, period);
  }
  std::erase_if(data.racePeriods, isOver);
}

// Puts a result into its period, and adds the period if this is the first. Each person has one
// entry with his best time: 62 and then 58 leaves 58, and 70 after that changes nothing.
void Enter(BackendData& data, const RacePeriod& present, const RaceResult& result) {
  auto period = std::ranges::find(data.racePeriods, present.id, &RacePeriod::id);
  if (period == data.racePeriods.end()) period = data.racePeriods.insert(period, present);
  auto& results = period->results;
  auto own = std::ranges::find(results, result.user_id, &RaceResult::user_id);
  if (own == results.end()) own = results.insert(own, result);
  own->best_result = std::min(own->best_result, result.best_result);
  // Stable, so of two equal times the one that was there first stays ahead, which decides who gets
  // the higher prize.
  std::ranges::stable_sort(results, {}, &RaceResult::best_result);
}

/// How somebody does in the room that a form names. The room of his last race comes first.
RaceCard& CardOf(Person& self, const engine::WebForm& form) {
  const auto room = Needed(form, "room_uid");
  auto& cards = self.raceCards;
  auto found = std::ranges::find(cards, room, &RaceCard::room_uid);
  if (found == cards.end()) found = cards.insert(found, {.room_uid = room});
  // Moves that card to the front and keeps the order of the others: A, B, C with C found becomes
  // C, A, B. The reference is good until the cards are next moved or added to.
  std::rotate(cards.begin(), found, found + 1);
  return cards.front();
}

/// Tickets cost nothing.
Json BuyTicket(BackendData& data, Person& self, const HttpRequest& request) {
  SettlePeriods(data);
  RaceCard& card = CardOf(self, request.Form());
  Json answer;
  // Read before the ticket is set below. Who has one already gets the message, and still has just
  // one.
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
  // One ticket is good for one start.
  card.hasTicket = false;
  return answer;
}

Json SetRecord(BackendData& data, Person& self, const HttpRequest& request) {
  const auto form = request.Form();
  const auto result = engine::ParseNumber<int>(Needed(form, "result"));
  // Checked before CardOf, so a refused time leaves no new card. Zero has to be kept out, as a
  // best_result of 0 means that there is none yet.
  if (!result || *result <= 0) throw Refusal(422, "That is no time");
  RaceCard& card = CardOf(self, form);
  card.last_result = *result;
  if (card.best_result == 0 || *result < card.best_result) card.best_result = *result;
  Enter(data, PresentPeriod(form), {self.profile.user_id, *result});
  return "saved";
}

Json GetRecords(BackendData&, Person& self, const HttpRequest&) {
  // The front card is that of the room used last. Who has none gets the values of a new card.
  const RaceCard card = self.raceCards.empty() ? RaceCard() : self.raceCards.front();
  Json record;
  record.Set("user_id", self.profile.user_id);
  record.Set("best_result", card.best_result);
  record.Set("last_result", card.last_result);
  return Json::List{record};
}

Json GetPeriod(BackendData&, Person&, const HttpRequest& request) {
  // Worked out and not stored, so asking leaves no empty period behind.
  const RacePeriod period = PresentPeriod(request.Query());
  const engine::DateTime end(std::chrono::system_clock::from_time_t(period.end));
  Json answer;
  answer.Set("id", period.id);
  answer.Set("room_uid", period.room_uid);
  answer.Set("fund", kFund);
  answer.Set("date_end", FormatDate(end, "yyyy-MM-dd HH:mm:ss"));
  return answer;
}

Json GetFund(BackendData&, Person&, const HttpRequest&) {
  return kFund;
}

Json GetWinners(BackendData& data, Person&, const HttpRequest& request) {
  const int id = engine::ParseNumber<int>(request.wildcards.at(0)).value_or(0);
  const auto period = std::ranges::find(data.racePeriods, id, &RacePeriod::id);
  // So it is for a week in which nobody has raced, and for a period that has been settled.
  if (period == data.racePeriods.end()) return Json::List();
  const int limit = engine::ParseNumber<int>(request.Query().Get("limit")).value_or(10);
  Json::List winners;
  for (const RaceResult& result : period->results) {
    // The results are sorted, so the limit cuts off the slowest. A signed size lets a limit of 0
    // or less give an empty list.
    if (std::ssize(winners) >= limit) break;
    const Person* person = FindPerson(data, result.user_id);
    Json profile;
    profile.Set("skyrush_name", person ? person->profile.name : "");
    winners.emplace_back(engine::ToJson(result)).Set("profile", profile);
  }
  return winners;
}

/// People race under their own names.
Json GetRaceName(BackendData&, Person& self, const HttpRequest&) {
  return self.profile.name;
}

}  // namespace

void AddRacePaths(Backend& backend) {
  const std::string office = "/api/v1/skyrush/records/user-record";
  backend.AnswerMembers("GET " + office, GetRecords);
  backend.AnswerMembers("POST " + office + "/buy-tiket", BuyTicket);
  backend.AnswerMembers("POST " + office + "/start-race", StartRace);
  backend.AnswerMembers("POST " + office + "/set", SetRecord);

  // This one holds the method too, as all paths below it are read with GET; those of the office
  // are also posted to.
  const std::string history = "GET /api/v1/skyrush/records/history";
  backend.AnswerMembers(history + "/current", GetPeriod);
  backend.AnswerMembers(history + "/reward-fund", GetFund);
  backend.AnswerMembers(history + "/winners/*", GetWinners);
  backend.AnswerMembers("GET /api/v1/user/profile/get-skyrush-name", GetRaceName);
}

}  // namespace zevrin::local
