/*
 * Fetches the balance and hands it out as a decimal, as texts and as a float. UpdateBalance()
 * starts Fetch(), which passes a readable answer to OnBalanceUpdate(); answers fetched elsewhere
 * can enter there too. A failed request leaves the last known balance in place.
 */
#include "commerce/GetBalanceApiRequest.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/ReadAnswer.h"
#include "session/Reading.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce {

using engine::LogError, engine::LogInfo;

namespace {

constexpr auto kCurrency = " ZVN";

}  // namespace

void GetBalanceApiRequest::UpdateBalance() {
  // Stopped even when the object is inactive, so at most one Fetch() loop goes on asking.
  StopRoutines();
  if (Owner().IsActiveInHierarchy()) StartRoutine(Fetch());
}

engine::Routine GetBalanceApiRequest::Fetch() {
  if (!session::ZevConfig::IsTokenSet()) {
    engine::LogWarning("[GetBalanceApiRequest] ZevAuthorizationToken empty", this);
    co_return;
  }
  // The delay stands in the loop's step, so the first request goes out at once and only repeats
  // wait.
  for (;; co_await engine::Delay(session::kReadAgain)) {
    const auto request = session::BearerGet(session::ApiUrl("/api/v1/user/balance"));
    LogInfo("[GetBalanceApiRequest] sent request", this);
    co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
    const auto outcome = session::Outcome::OfRecord(request);
    if (const auto answer = session::ReadAnswer<BalanceResponse>(request)) {
      LogInfo("[GetBalanceApiRequest] finished successfully ", this);
      co_return OnBalanceUpdate(*answer);
    }
    if (session::HasSucceeded(request)) {
      LogError("[GetBalanceApiRequest] result == null", this);
    } else {
      session::NoteFailure(outcome,
                           "[GetBalanceApiRequest] finished with error: " + request.Error(), this);
      OnError.Raise(request.Error());
    }
    // Asks again only if TellOfMissing() answers true; otherwise the routine ends here.
    if (!session::TellOfMissing(outcome)) co_return;
  }
}

void GetBalanceApiRequest::OnBalanceUpdate(const BalanceResponse& response) {
  const std::string& text = response.data.balance.balance;
  const auto balance = engine::Decimal::Parse(text);
  // Set before the events, so their listeners read the new value from balance(). An unreadable
  // text makes it 0 and raises "ERROR", while balanceStr_ keeps the previous text.
  balance_ = balance.value_or(0);
  if (!balance) {
    LogError("[GetBalanceApiRequest] couldn't parse balance " + text, this);
    return onBalanceUpdate.Raise("ERROR");
  }
  LogInfo("[GetBalanceApiRequest] result.data.balance.balance: " + text, this);
  SetBalanceStr(text);
  onBalanceUpdate.Raise(FormatNumber(balance_, "0.0#", engine::Culture::Current()) + kCurrency);
  OnBalanceUpdateFloat.Raise(engine::ParseNumber<float>(text).value_or(0));
  OnResponse.Raise(response);
}

void GetBalanceApiRequest::SetBalanceStr(const std::string& balance) {
  // The same text again raises nothing, unlike the other balance events, which come with each
  // readable answer.
  if (balance == balanceStr_) return;
  balanceStr_ = balance;
  OnWholeBalanceUpdate.Raise(ParseBalance(balance, 3) + kCurrency);
  LogInfo("[GetBalanceApiRequest] OnWholeBalanceUpdate Invoke", this);
}

// Cuts and doesn't round: "12.503900" with 3 decimals loses its zeros, giving "12.5039", and
// becomes "12.503...". "5.000" shrinks to "5." and then to "5". A text without a point returns
// first, or "100" would lose its zeros too.
std::string GetBalanceApiRequest::ParseBalance(std::string wholeBalance, int decimals) {
  const auto point = wholeBalance.find('.');
  if (point == wholeBalance.npos) return wholeBalance;
  wholeBalance.erase(wholeBalance.find_last_not_of('0') + 1);
  if (wholeBalance.size() == point + 1) return wholeBalance.substr(0, point);
  const std::size_t length = point + 1 + static_cast<std::size_t>(decimals);
  return length < wholeBalance.size() ? wholeBalance.substr(0, length) + "..." : wholeBalance;
}

}  // namespace zevrin::commerce
