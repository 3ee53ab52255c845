/*
 * Works out what members earn from paid land and from batteries, and pays it into their balance.
 * Nothing grows in the background: the amounts are computed from stored times whenever somebody
 * asks. Land counts from its payment or from profitCollected, a battery from its activation or the
 * latest harvest. The two handlers that pay out therefore compute the sum first, move those times
 * next and add to the balance last, while the handlers that list things change nothing.
 */
#include "engine/text/Format.h"
#include "local/backend/Paths.h"
#include "local/backend/WebPage.h"

// Two ways to earn tokens by waiting: land and batteries.
namespace zevrin::local {

using engine::Format;
using engine::HttpRequest;
using engine::Json;

namespace {

constexpr std::int64_t kSecondsADay = 24 * 60 * 60;

// What somebody has paid for land is stacked in a generator on it.

constexpr double kYearlyRate = 0.1;
constexpr int kGeneratorCapacity = 2000;

// Simple interest, for each order from the later of its payment and the last collection, so that
// no time is paid twice. An order of 1000 that has waited 3153600 seconds, a tenth of a year,
// brings 1000 * 0.1 * 0.1 = 10.
double ProfitOf(const BackendData& data, const Person& owner) {
  double profit = 0;
  for (const auto& order : PaidOrders(data, owner)) {
    const auto seconds = Now() - std::max(order.paid, owner.wallet.profitCollected);
    profit += order.amount * kYearlyRate * static_cast<double>(seconds) / (365 * kSecondsADay);
  }
  return profit;
}

// Tokens and dollars are the same number here and differ in their format alone. The profit is that
// of a whole year: 1500 stacked gives 150.
Json DescribeStake(double stacked) {
  Json stake;
  stake.Set("balance", Format("{0:N8}", stacked));
  stake.Set("balance_usd", Format("{0:F2}", stacked));
  stake.Set("profit", Format("{0:N8}", stacked * kYearlyRate));
  stake.Set("profit_usd", Format("{0:F2}", stacked * kYearlyRate));
  return stake;
}

Json GetStacking(BackendData& data, Person& self, const HttpRequest&) {
  double stacked = 0;
  for (const auto& order : PaidOrders(data, self)) stacked += order.amount;
  Json answer;
  answer.Set("my", DescribeStake(stacked));
  answer.Set("other", DescribeStake(0));
  answer.Set("profit_accumulated", Format("{0:N8}", ProfitOf(data, self)));
  return answer;
}

// The profit has to be worked out before profitCollected moves: ProfitOf counts from there and
// would find next to nothing afterwards.
Json CollectProfit(BackendData& data, Person& self, const HttpRequest&) {
  const double profit = ProfitOf(data, self);
  if (profit <= 0) throw Refusal(400, "There is nothing to harvest");
  self.wallet.profitCollected = Now();
  AddToBalance(self, profit, "Stacking");
  return Success();
}

Json GetGenerators(BackendData& data, Person& self, const HttpRequest&) {
  Json::List plots;
  for (const auto& order : PaidOrders(data, self)) {
    // The amount is split evenly among the order's plots and cut to a whole number. An order must
    // have at least one plot, or this divides by zero. 3500 for two plots makes 1750 on each, and
    // a fullness of 175000 / 2000 = 87 %.
    const int stacked = order.amount / static_cast<int>(order.plots.size());
    Json generator;
    generator.Set("fullness", Format("{0} %", std::min(100 * stacked / kGeneratorCapacity, 100)));
    for (const int id : order.plots) {
      plots.emplace_back().Set("id", id);
      plots.back().Set("amount_stacked", stacked);
      plots.back().Set("generators", Json::List(1, generator));
    }
  }
  return plots;
}

// Batteries. Each has its own share of the storage.

constexpr int kBatteryTokens = 500, kStorageShare = 50;
// It takes 50 / 0.03125 = 1600 seconds to fill a battery's share. The rate is 1/32, which a double
// holds exactly.
constexpr double kEnergyPerSecond = 0.03125;

// A battery has 0 as its activation time until it is put to work. One whose tokens are all
// harvested is neither working nor inactive, so GetBatteries counts it in neither number.
bool IsWorking(const Battery& battery) {
  return battery.activated != 0 && battery.harvested < kBatteryTokens;
}

// Energy gathered by the moment `at`, counted from the activation or the latest harvest up to
// then. 800 seconds make 25, and 1600 or more make 50. With 490 of the 500 tokens harvested, it is
// 10 at most.
double StoredBy(const Battery& battery, const Wallet& wallet, std::int64_t at) {
  if (!IsWorking(battery) || at < battery.activated) return 0;
  std::int64_t since = battery.activated;
  for (const auto harvest : wallet.harvests) {
    // GetStatistics asks about past moments, for which later harvests must not count.
    if (harvest <= at) since = std::max(since, harvest);
  }
  return std::min({kEnergyPerSecond * static_cast<double>(at - since), double{kStorageShare},
                   kBatteryTokens - battery.harvested});
}

double Stored(const Wallet& wallet, std::int64_t at) {
  double stored = 0;
  for (const auto& battery : wallet.batteries) stored += StoredBy(battery, wallet, at);
  return stored;
}

int CountWorking(const Wallet& wallet) {
  return static_cast<int>(std::ranges::count_if(wallet.batteries, IsWorking));
}

Json GetBatteries(BackendData&, Person& self, const HttpRequest&) {
  const Wallet& wallet = self.wallet;
  Json active, inactive, balance, factory, totals, answer;
  active.Set("units", CountWorking(wallet));
  inactive.Set("units", std::ranges::count(wallet.batteries, 0, &Battery::activated));
  balance.Set("energy_per_second", CountWorking(wallet) * kEnergyPerSecond);
  balance.Set("energy_produced", Stored(wallet, Now()));
  factory.Set("capacity", CountWorking(wallet) * kStorageShare);
  totals.Set("active", active);
  totals.Set("inactive", inactive);
  totals.Set("balance", balance);
  totals.Set("factory", factory);
  answer.Set("data", totals);
  return answer;
}

/// Of the last week.
Json GetStatistics(BackendData&, Person& self, const HttpRequest&) {
  const Wallet& wallet = self.wallet;
  Json::List days;
  for (std::int64_t ago = 6; ago >= 0; --ago) {
    const std::int64_t end = Now() - ago * kSecondsADay;
    // A day is the 24 hours up to the present time of day, not a calendar day. Its start is left
    // out, so that a harvest on the border doesn't mark two days.
    const auto isThatDay = [end](std::int64_t at) { return at > end - kSecondsADay && at <= end; };
    days.emplace_back().Set("energy_produced", Stored(wallet, end));
    days.back().Set("is_harvest_day", std::ranges::any_of(wallet.harvests, isThatDay));
    days.back().Set("storage_capacity", CountWorking(wallet) * kStorageShare);
  }
  Json answer;
  answer.Set("data", days);
  return answer;
}

// The fullness is the share of tokens still to be harvested: with 125 of 500 gone it is 75.
Json Describe(const Battery& battery, int id) {
  Json entry;
  entry.Set("id", id);
  entry.Set("tokens", kBatteryTokens);
  entry.Set("tokens_harvested", battery.harvested);
  entry.Set("fullness", 100 - 100 * battery.harvested / kBatteryTokens);
  entry.Set("is_activated", battery.activated != 0);
  return entry;
}

Json GetBatteryPage(BackendData&, Person& self, const HttpRequest& request) {
  // Whatever isn't exactly "True" asks for the batteries not yet activated.
  const bool isActive = request.Query().Get("is_active") == "True";
  Json::List all;
  int id = 0;
  for (const auto& battery : self.wallet.batteries) {
    // Counted before the choice below, so an id is the place among all batteries, from 1 on, as
    // ActivateOne expects it. The batteries must keep their order for that.
    ++id;
    if (isActive ? IsWorking(battery) : battery.activated == 0)
      all.push_back(Describe(battery, id));
  }
  Json answer;
  answer.Set("data", PageOf(all, request));
  return answer;
}

Json Harvest(BackendData&, Person& self, const HttpRequest&) {
  Wallet& wallet = self.wallet;
  // One moment for the whole harvest, so that the sum paid agrees with what is taken from the
  // batteries.
  const std::int64_t now = Now();
  const double energy = Stored(wallet, now);
  if (energy <= 0) return Success(false);
  for (auto& battery : wallet.batteries) battery.harvested += StoredBy(battery, wallet, now);
  // Must come after the loop: once this harvest is in the list, StoredBy counts from it and finds
  // 0.
  wallet.harvests.push_back(now);
  AddToBalance(self, energy, "Energy");
  return Success();
}

Json ActivateAll(BackendData&, Person& self, const HttpRequest&) {
  for (auto& battery : self.wallet.batteries) {
    // Batteries at work keep their time, since a new one would throw away what they have stored.
    if (battery.activated == 0) battery.activated = Now();
  }
  return Success();
}

Json ActivateOne(BackendData&, Person& self, const HttpRequest& request) {
  // What isn't a number becomes 0, which is refused like an id out of range.
  const int id = engine::ParseNumber<int>(request.wildcards[0]).value_or(0);
  if (id < 1 || id > std::ssize(self.wallet.batteries)) throw Refusal(404, "No such battery");
  Battery& battery = self.wallet.batteries[static_cast<std::size_t>(id - 1)];
  if (battery.activated == 0) battery.activated = Now();
  return Describe(battery, id);
}

/// Where people get batteries. A browser doesn't tell who asks: everybody gets one.
engine::HttpResponse GiveBattery(BackendData& data, const HttpRequest& request) {
  // It takes a POST to give something; other methods get a page and change nothing.
  if (request.method != "POST") return WebPage{"A battery", "", "Get it"}.For(request);
  for (auto& person : data.people) person.wallet.batteries.emplace_back();
  return WebPage{"A battery", "It is yours. You can go back to Zevrin.", ""}.For(request);
}

}  // namespace

// The star in a path is what ActivateOne reads as wildcards[0]. GiveBattery is added raw: it is
// handed no person and makes the whole response itself.
void AddEarningPaths(Backend& backend) {
  backend.AnswerMembers("GET /api/v1/user/balance/stacking", GetStacking);
  backend.AnswerMembers("POST /api/v1/user/balance/stacking/collect", CollectProfit);
  backend.AnswerMembers("GET /api/v1/user/parcels/generators", GetGenerators);
  backend.AnswerMembers("GET /api/v1/user/batteries", GetBatteries);
  backend.AnswerMembers("GET /api/v1/user/batteries/statistics", GetStatistics);
  backend.AnswerMembers("GET /api/v1/user/batteries/more", GetBatteryPage);
  backend.AnswerMembers("POST /api/v1/user/batteries/harvest", Harvest);
  backend.AnswerMembers("POST /api/v1/user/batteries/activate", ActivateAll);
  backend.AnswerMembers("POST /api/v1/user/batteries/*/activate", ActivateOne);
  backend.AnswerRaw("/batteries", GiveBattery);
}

}  // namespace zevrin::local
