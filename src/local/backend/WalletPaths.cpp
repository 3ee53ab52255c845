/*
 * Shows and changes what a person owns: the balance, its history, the second factor and
 * withdrawals. AddToBalance() changes the balance and records the reason in one go, and the
 * balance and history pages are read from those two. Descriptions are stored in English and
 * translated by Say() only when they are shown. Withdraw() and TurnOff() pass through
 * CheckSecondFactor() before they change anything.
 */
#include <cmath>
#include <ranges>

#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "engine/text/Hash.h"
#include "local/backend/Paths.h"
#include "local/backend/Words.h"

// A token is worth a dollar here.
namespace zevrin::local {

using engine::Format;
using engine::HttpRequest;
using engine::Json;

namespace {

// Starts an object with its first key; callers add further ones with Set().
Json With(const char* key, Json value) {
  Json answer;
  answer.Set(key, std::move(value));
  return answer;
}

// The balance

Json TotalsOf(const Wallet& wallet, bool isIncome, const HttpRequest& request) {
  // Sums up by the stored English description and translates afterwards, so the entries come in
  // the order of the English names. Two entries of 5 and 2 under "Coin" become one of 7.
  std::map<std::string, double> totals;
  for (const auto& [amount, description, at] : wallet.transactions) {
    // Spending is stored as negative amounts and shown without the sign. An amount of 0 would
    // count as an expense.
    if ((amount > 0) == isIncome) totals[description] += std::abs(amount);
  }
  Json::List all;
  for (const auto& [name, total] : totals) {
    all.push_back(With("name", Say(request, name)));
    all.back().Set("amount", Format("{0:F6}", total));
  }
  return all;
}

Json GetBalance(BackendData&, Person& self, const HttpRequest& request) {
  Json balance = With("currency", "ZVN");
  const std::string amount = Format("{0:F6}", self.balance);
  balance.Set("balance", amount);
  // Cuts four of the six decimals instead of rounding: 12.349999 becomes "12.34", where rounding
  // would show 12.35, more than there is.
  balance.Set("balance_usd", amount.substr(0, amount.size() - 4));  // whole cents, never more
  Json answer = With("balance", balance);
  answer.Set("income", TotalsOf(self.wallet, true, request));
  answer.Set("expenses", TotalsOf(self.wallet, false, request));
  return answer;
}

// The id is the place in the history, counted from 1. AddToBalance() adds at the end, so earlier
// entries keep their ids.
Json Describe(const Transaction& transaction, std::size_t id, const HttpRequest& request) {
  const engine::DateTime moment(std::chrono::system_clock::from_time_t(transaction.at));
  Json entry = With("id", std::to_string(id));
  // The sign is dropped here; is_income below tells the direction.
  entry.Set("amount", Format("{0:N6}", std::abs(transaction.amount)));
  entry.Set("type", With("is_income", transaction.amount > 0 ? 1 : 0));
  entry.Set("description", Say(request, transaction.description));
  // A time of 0 stands for none and is not shown as a day in 1970.
  entry.Set("done_at", transaction.at == 0 ? "" : FormatDate(moment, "dd MMM yyyy, HH:mm"));
  return entry;
}

/// The newest first.
engine::HttpResponse GetTransactions(BackendData& data, const HttpRequest& request) {
  // This path is registered with AnswerRaw(), which passes no person, so it has to ask Member()
  // itself.
  const auto& transactions = Member(data, request).wallet.transactions;
  const auto type = request.Query().Get("type");
  Json::List all;
  // Counts from the size down to 1 and reads at id - 1, since an unsigned counter could not drop
  // below 0 to end the loop. An empty history gives no pass at all.
  for (std::size_t id = transactions.size(); id > 0; --id) {
    const auto& transaction = transactions[id - 1];
    // Without a type everything stays. "income" keeps the amounts above 0, and any other type
    // keeps the rest.
    if (!type.empty() && (type == "income") != (transaction.amount > 0)) continue;
    all.push_back(Describe(transaction, id, request));
  }
  // The filter has to run before the page is cut out, or pages would come out with gaps.
  Json answer = With("data", PageOf(all, request));
  // Counts everything that passed the filter, not just this page: a total of 23 tells the client
  // that there are three pages.
  answer.Set("meta", With("total", all.size()));
  return WriteJson(answer);
}

// The second factor. A person's code stays the same here, so it is its own secret.

Json HasSecondFactor(BackendData&, Person& self, const HttpRequest&) {
  // An empty secondFactor means that it is off; login, TurnOn() and CheckSecondFactor() go by the
  // same rule.
  return !self.secondFactor.empty();
}

// Stores nothing. The secret takes effect only when the client sends it back to TurnOn(). Small
// numbers are padded with zeros: 42 becomes "000042".
Json OfferSecret(BackendData&, Person&, const HttpRequest&) {
  return With("secret", Format("{0:D6}", engine::SecureRandom(1'000'000)));
}

Json TurnOn(BackendData&, Person& self, const HttpRequest& request) {
  // An active code can't be replaced directly. It has to be turned off first, and that takes the
  // old code.
  if (!self.secondFactor.empty()) throw Refusal(409, "It is on already");
  const auto secret = Needed(request.Form(), "secret");
  if (Needed(request.Form(), "code") != secret) throw Refusal(422, "The code is wrong");
  self.secondFactor = secret;
  return With("result", "Ok");
}

Json TurnOff(BackendData&, Person& self, const HttpRequest& request) {
  // Throws on a wrong code, so the factor stays on until the right one comes.
  CheckSecondFactor(self, Needed(request.Form(), "code"), 422);
  self.secondFactor.clear();
  return With("result", "Ok");
}

// Withdrawals

Json GetAddress(BackendData&, Person& self, const HttpRequest&) {
  Json answer = With("user_id", self.profile.user_id);
  answer.Set("bsc_address", self.wallet.address);
  return answer;
}

Json SetAddress(BackendData&, Person& self, const HttpRequest& request) {
  self.wallet.address = Needed(request.Form(), "bsc_address");
  return With("result", "ok");
}

/// The tokens arrive nowhere.
Json Withdraw(BackendData&, Person& self, const HttpRequest& request) {
  const auto form = request.Form();
  // The code is checked before the other fields, so a wrong one is counted even if the rest of the
  // form is incomplete.
  CheckSecondFactor(self, Needed(form, "code"), 422);
  // Called just for its refusal if the field is missing; the value isn't used.
  Needed(form, "destination");
  // What can't be read as a number becomes 0 and is turned down by the next line.
  const int amount = engine::ParseNumber<int>(Needed(form, "amount")).value_or(0);
  // Answers with success false instead of an error. With a balance of 9.5, 10 is turned down, and
  // 9 goes through and leaves 0.5.
  if (amount <= 0 || amount > self.balance) return Success(false);
  AddToBalance(self, -amount, "Withdrawal");
  return Success();
}

}  // namespace

// Balance and history stay in step as long as changes go through here. A negative amount is an
// expense. The limit is not checked, so callers that spend have to compare with the balance first,
// as Withdraw() does. The description should be an English text from the table of words, or it
// will be shown untranslated.
void AddToBalance(Person& person, double amount, std::string description) {
  person.balance += amount;
  person.wallet.transactions.push_back({amount, std::move(description), Now()});
}

Json Success(bool isDone) {
  return With("success", isDone);
}

// Cuts out the page that the request's query asks for, ten entries each.
Json PageOf(const Json::List& all, const HttpRequest& request) {
  constexpr std::ptrdiff_t kPerPage = 10;
  // A missing or unreadable page becomes 1, and so does 0 or a negative one, which would otherwise
  // make the number of entries to skip negative.
  const int page = std::max(engine::ParseNumber<int>(request.Query().Get("page")).value_or(1), 1);
  // Of 23 entries, page 3 skips 20 and holds the last 3. A page past the end is an empty list, not
  // an error.
  const auto part = all | std::views::drop((page - 1) * kPerPage) | std::views::take(kPerPage);
  return Json::List(part.begin(), part.end());
}

// AnswerMembers() supplies the signed-in person as "self". The transactions go through AnswerRaw()
// and look the person up themselves; the rates are fixed and need nobody signed in.
void AddWalletPaths(Backend& backend) {
  backend.AnswerMembers("GET /api/v1/user/balance", GetBalance);
  backend.AnswerRaw("GET /api/v1/user/transactions", GetTransactions);
  backend.AnswerMembers("POST /api/v1/2fa/check", HasSecondFactor);
  backend.AnswerMembers("POST /api/v1/2fa/init", OfferSecret);
  backend.AnswerMembers("POST /api/v1/2fa/on", TurnOn);
  backend.AnswerMembers("POST /api/v1/2fa/off", TurnOff);
  backend.AnswerMembers("GET /api/v1/user/bsc", GetAddress);
  backend.AnswerMembers("POST /api/v1/user/bsc", SetAddress);
  backend.AnswerMembers("POST /api/v1/user/balance/withdrawal", Withdraw);
  // The service that knows the exchange rates.
  backend.Answer("POST /index/rates/zvn/usd", [](auto&, const auto&) { return With("rate", 1); });
  backend.Answer("POST /index/rates/usdt/rub", [](auto&, const auto&) { return With("rate", 90); });
}

}  // namespace zevrin::local
