#include "commerce/GetBalanceApiRequest.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/ReadAnswer.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce {

using engine::LogError, engine::LogInfo;

namespace {

constexpr auto kCurrency = " ZVN";

}  // namespace

void GetBalanceApiRequest::UpdateBalance() {
  StopRoutines();
  if (Owner().IsActiveInHierarchy()) StartRoutine(Fetch());
}

engine::Routine GetBalanceApiRequest::Fetch() {
  if (!session::ZevConfig::IsTokenSet()) {
    engine::LogWarning("[GetBalanceApiRequest] ZevAuthorizationToken empty", this);
    co_return;
  }
  engine::WebRequest request("GET", session::ApiUrl("/api/v1/user/balance"));
  session::AddBearer(request);
  session::AddLanguage(request);
  LogInfo("[GetBalanceApiRequest] sent request", this);
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() != engine::WebResult::Success) {
    session::NoteFailure(session::Outcome::Of(request),
                         "[GetBalanceApiRequest] finished with error: " + request.Error(), this);
    co_return OnError.Raise(request.Error());
  }
  const auto answer = session::ReadAnswer<BalanceResponse>(request);
  if (!answer) co_return LogError("[GetBalanceApiRequest] result == null", this);
  LogInfo("[GetBalanceApiRequest] finished successfully ", this);
  OnBalanceUpdate(*answer);
}

void GetBalanceApiRequest::OnBalanceUpdate(const BalanceResponse& response) {
  const std::string& text = response.data.balance.balance;
  if (!engine::IsPlainNumber(text)) {
    balance_ = 0;
    LogError("[GetBalanceApiRequest] couldn't parse balance " + text, this);
    return onBalanceUpdate.Raise("ERROR");
  }
  balance_ = engine::ParseNumber<float>(text).value_or(0);
  LogInfo("[GetBalanceApiRequest] result.data.balance.balance: " + text, this);
  SetBalanceStr(text);
  onBalanceUpdate.Raise(FormatNumber(balance_, "0.0#", engine::Culture::Current()) + kCurrency);
  OnBalanceUpdateFloat.Raise(balance_);
}

void GetBalanceApiRequest::SetBalanceStr(const std::string& balance) {
  if (balance == balanceStr_) return;
  balanceStr_ = balance;
  OnWholeBalanceUpdate.Raise(ParseBalance(balance, 3) + kCurrency);
  LogInfo("[GetBalanceApiRequest] OnWholeBalanceUpdate Invoke", this);
}

std::string GetBalanceApiRequest::ParseBalance(std::string wholeBalance, int decimals) {
  const auto point = wholeBalance.find('.');
  if (point == wholeBalance.npos) return wholeBalance;
  wholeBalance.erase(wholeBalance.find_last_not_of('0') + 1);
  if (wholeBalance.size() == point + 1) return wholeBalance.substr(0, point);
  const std::size_t length = point + 1 + static_cast<std::size_t>(decimals);
  return length < wholeBalance.size() ? wholeBalance.substr(0, length) + "..." : wholeBalance;
}

}  // namespace zevrin::commerce
