/*
 * Counts the coins that somebody earns by watching films, pays him for each, and tells how he
 * stands. The record is each person's filmCoins, where thatDay counts only together with the day
 * noted beside it. So nothing has to be reset at midnight: CoinsOfToday reads an old count as 0,
 * and the next Reward writes over it.
 */
#include <algorithm>

#include "local/backend/Paths.h"
#include "local/backend/Words.h"

// A partner who shows films at the festival, and rewards those who watch. His service lies beside
// the backend's paths.

namespace zevrin::local {

using engine::HttpRequest, engine::HttpResponse;
using engine::Json;

namespace {

constexpr int kLeastCoins = 1, kMostCoins = 4;  // a day
constexpr int kWorth = 5;                       // ZVN

int CoinsOfToday(const Person& person) {
  return person.filmCoins.day == Today() ? person.filmCoins.thatDay : 0;
}

/// He invites all who have an account here.
Json CheckInvitation(BackendData& data, const HttpRequest& request) {
  const auto email = Needed(request.Query(), "email");
  const auto isHis = [&](const Person& person) { return person.profile.email == email; };
  if (std::ranges::none_of(data.people, isHis)) throw Refusal(403, "This address is not invited");
  return true;
}

/// For each report of a coin.
HttpResponse Reward(BackendData& data, const HttpRequest& request) {
  // A raw path gets no Person handed over, so the member is looked up here, and nobody else gets
  // further.
  Person& self = Member(data, request);
  const int coins = CoinsOfToday(self) + 1;
  Json answer;
  // The fifth report of a day makes 5, which is over 4: neither the coins nor the balance change.
  if (coins > kMostCoins) {
    answer.Set("message", Say(request, "That is all for today"));
    answer.Set("is_finished", true);
    return {400, WriteJson(answer)};
  }
  // The sum of all days grows on, while thatDay is 1 again with a new day's first coin.
  self.filmCoins = {.all = self.filmCoins.all + 1, .day = Today(), .thatDay = coins};
  AddToBalance(self, kWorth, "Cinema");
  Json reward;
  reward.Set("coins", "1");
  answer.Set("data", reward);
  return WriteJson(answer);
}

Json GetFilmBalance(BackendData&, Person& self, const HttpRequest&) {
  Json answer;
  answer.Set("balance", std::to_string(self.filmCoins.all));
  answer.Set("kyc", self.profile.kyc);
  return answer;
}

Json GetSession(BackendData&, Person& self, const HttpRequest&) {
  const int coins = CoinsOfToday(self);
  Json answer;
  answer.Set("id", Today());
  answer.Set("coins", coins);
  answer.Set("min_limit", std::to_string(kLeastCoins));
  answer.Set("max_limit", std::to_string(kMostCoins));
  answer.Set("coins_left", kMostCoins - coins);
  // Multiplied first, as these are whole numbers: 3 coins give 300 / 4 = 75, but 3 / 4 would
  // already be 0.
  answer.Set("progress", 100 * coins / kMostCoins);
  // The midnight that ends this day, in seconds: on day 20000 it is 20001 * 86400.
  answer.Set("expire_at", DateOf((Today() + 1) * 24 * 60 * 60));
  return answer;
}

}  // namespace

void AddPartnerPaths(Backend& backend) {
  backend.Answer("GET /partner/is-eligible", CheckInvitation);
  backend.AnswerRaw("POST /partner/watch", Reward);
  backend.AnswerMembers("GET /partner/balance", GetFilmBalance);
  backend.AnswerMembers("GET /partner/session", GetSession);
}

}  // namespace zevrin::local
