/*
 * Reports collected coins to the partner's service and reads the person's balance and viewing
 * session from it. A coin enters the queue coins_ through PostDate, and ReportNext sends a signed
 * report for the one in front; Succeed and Fail decide whether it leaves the queue and see to the
 * next. The two readers share the routine Read, which fetches an answer and hands it to their
 * Take. Results leave through events, and the balance reader also updates the session's profile.
 */
#include "games/campaigns/BrinelRequests.h"

#include "engine/loop/Clock.h"
#include "engine/platform/Application.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Hash.h"
#include "games/Partner.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/ReadAnswer.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::games::campaigns {

using namespace engine;
using session::ReadAnswer, session::ZevConfig, session::ZevResponse;

namespace {

struct CoinPostRequestData {
  std::string timestamp;  // Unix seconds
  int coins = 1;
  int add_id = 0;  // the advertiser
  std::string email;
};
BOOST_DESCRIBE_STRUCT(CoinPostRequestData, (), (timestamp, coins, add_id, email))

struct CoinResponseItem {
  std::string coins;
};
BOOST_DESCRIBE_STRUCT(CoinResponseItem, (), (coins))
using CoinResponse = ZevResponse<CoinResponseItem>;

// Read from the body of a failed report. When is_finished is set, Fail opens PopUp.
struct CoinResponseError {
  std::string message;
  bool is_finished = false;
};
BOOST_DESCRIBE_STRUCT(CoinResponseError, (), (message, is_finished))

struct BalanceResponseItem {
  std::string balance;
  int kyc = 0;
};
BOOST_DESCRIBE_STRUCT(BalanceResponseItem, (), (balance, kyc))
using BalanceResponse = ZevResponse<std::optional<BalanceResponseItem>>;

struct SessionResponse {
  int coins = 0;
  std::string max_limit, min_limit;  // in coins
  int progress = 0;                  // percent
};
BOOST_DESCRIBE_STRUCT(SessionResponse, (), (coins, max_limit, min_limit, progress))
using SessionResponseData = ZevResponse<std::optional<SessionResponse>>;

/// Whose each film of the room's list is.
constexpr std::array kAdvertisers{1, 1, 1, 1, 1, 1, 1, 2, 2, 2, 3, 3, 4, 4};

// Joins two MD5 hashes in hex, 32 digits each and 64 in all. The second comes from a fresh random
// text and also goes into the first, so a receiver who has the secret can take it from the end and
// compute the first again.
std::string Signature(const std::string& email) {
  const std::string nonceHash = BrinelPost::GetMD5Hash(BrinelPost::GenerateRandomString(10));
  return BrinelPost::GetMD5Hash(email + ';' + BrinelPost::signingSecret + ';' + nonceHash) +
         nonceHash;
}

/// Asks the service about the person. `take` says whether the answer made sense.
Routine Read(std::string what, std::function<bool(const Json&)> take) {
  if (!HasPartner()) co_return;
  LogInfo("[BrinelGet] Request " + what);
  // The word serves as path and as log text: "balance" asks for /balance?email=... The address is
  // encoded because a '&' or '+' in it would otherwise change the query.
  const WebRequest request =
      session::BearerGet(PartnerUrl('/' + what + "?email=" + PercentEncode(PartnerEmail())));
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() != WebResult::Success) {
    session::NoteFailure(session::Outcome::Of(request),
                         "[BrinelGet] " + request.Error() + ' ' + request.Body());
  } else if (const auto answer = ReadAnswer<Json>(request); !answer || !take(*answer)) {
    LogError("[BrinelGet] " + request.Body());
  }
}

}  // namespace

std::string BrinelPost::signingSecret;

std::string BrinelPost::GetMD5Hash(std::string_view text) {
  return ToHex(Md5(text));
}

std::string BrinelPost::GenerateRandomString(int length) {
  constexpr std::string_view kSymbols =
      "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
  std::string text;
  while (std::ssize(text) < length) text += kSymbols[SecureRandom(kSymbols.size())];
  return text;
}

// Positions count from 0: 0 to 6 belong to advertiser 1, 7 to 9 to 2, 10 and 11 to 3, 12 and 13 to
// 4.
void BrinelPost::GetCoinPost(int position) {
  if (position >= 0 && position < std::ssize(kAdvertisers)) {
    videoId = kAdvertisers[position];
  } else {
    LogWarning("Incorrect video id", this);
  }
  PostDate(videoId);
}

// While the coin in front is late, a new one joins the queue without asking MayStart, so it isn't
// turned away during the retries. The field coins keeps its default, so each report stands for one
// coin.
void BrinelPost::PostDate(int idVideo) {
  if (!HasPartner() || (!IsAnyLate() && !MayStart())) return;
  const CoinPostRequestData report{
      .timestamp = std::to_string(std::chrono::system_clock::to_time_t(Clock::Utc())),
      .add_id = idVideo,
      .email = PartnerEmail()};
  // The address is kept beside the report so that a later attempt is signed for the address it
  // contains, even if PartnerEmail() gives another by then.
  coins_.push_back({.report = ToJson(report), .email = report.email});
  ReportNext();
}

// Drops the coins whose finder is gone, then reports the one in front, which stays queued until
// its outcome is known. With an empty queue or a request under way it sends nothing, so a delayed
// call does no harm.
void BrinelPost::ReportNext() {
  std::erase_if(coins_, [](const Coin& coin) { return !coin.finder.IsHere(); });
  if (coins_.empty() || IsBusy()) return;
  const Coin& coin = coins_.front();
  WebRequest request =
      session::BearerPostJson(PartnerUrl("/watch"), coin.report, session::SpacesMay::Send);
  request.SetHeader("AppVersion", Application::Version());
  request.SetHeader("Signature", Signature(coin.email));
  Start(request);
}

void BrinelPost::Succeed(const WebRequest& request) {
  coins_.pop_front();
  // The next report starts before this answer is read, so an answer without a number can't hold up
  // the queue.
  ReportNext();
  const auto answer = ReadAnswer<CoinResponse>(request);
  const auto coins = answer ? ParseNumber<int>(answer->data.coins) : std::nullopt;
  if (!coins) return LogError("[BrinelPost]" + request.Body(), this);
  currentLocalBalance += *coins;
  LogInfo("[BrinelPost] local balance is " + ToText(currentLocalBalance));
  onBalanceUpdate.Raise(ToText(currentLocalBalance));
}

void BrinelPost::Fail(const WebRequest& request) {
  constexpr double kPause = 5;  // seconds
  // A refused coin would be refused again, so it leaves the queue. Any other failure keeps it in
  // front and marks it late. Either way the queue goes on after the pause.
  if (outcome().kind == session::Outcome::Refused) {
    coins_.pop_front();
  } else {
    coins_.front().isLate = true;
  }
  CallLater(&BrinelPost::ReportNext, kPause);
  session::NoteFailure(outcome(), "[BrinelPost] " + request.Error() + ' ' + request.Body(), this);
  const Json answer = session::ObjectIn(request);
  if (answer.IsNull()) return;
  const auto refusal = FromJson<CoinResponseError>(answer);
  if (refusal.is_finished) PopUp->SetActive(true);
  EventNotStart->text = outcome().saysNo ? outcome().reason : refusal.message;
}

void BrinelGet::EachFrame() {
  if (Clock::Now() - lastUpdateTime_ > updateTimerPeriod) SendRequest();
}

void BrinelGet::SendRequest() {
  // Set when the request is sent, not when the answer comes; otherwise EachFrame would send
  // another one every frame while waiting.
  lastUpdateTime_ = Clock::Now();
  StartRoutine(Read("balance", std::bind_front(&BrinelGet::Take, this)));
}

bool BrinelGet::Take(const Json& answer) {
  const auto data = FromJson<BalanceResponse>(answer).data;
  if (!data) return false;
  LogInfo("[BrinelGet] Quarrow balance is " + data->balance);
  // SetProfile takes a whole profile, so the present one is copied and only kyc is changed.
  auto profile = ZevConfig::userProfile().value_or(session::UserProfile());
  profile.kyc = data->kyc;
  ZevConfig::SetProfile(profile);
  onBalanceUpdate.Raise(data->balance);
  return true;
}

void BrinelGetSession::SendRequest() {
  StartRoutine(Read("session", std::bind_front(&BrinelGetSession::Take, this)));
}

bool BrinelGetSession::Take(const Json& answer) {
  const auto data = FromJson<SessionResponseData>(answer).data;
  // No data is a valid answer here: everything is reset to zero, and true keeps Read from logging
  // an error.
  if (!data) {
    Tell(0, 0, 0, false);
    return true;
  }
  const auto min = ParseNumber<float>(data->min_limit), max = ParseNumber<float>(data->max_limit);
  if (!min || !max) return false;
  // The share of the maximum at which the minimum lies: limits of 20 and 80 give 0.25. A maximum
  // of 0 gives 0 instead of a division by zero. With 30 coins that minimum counts as reached, as
  // 20 <= 30.
  const float minProgress = *max == 0 ? 0 : *min / *max;
  LogInfo(Format(
      "[BrinelGet] Quarrow session progress: {0}% min_limit: {1} max_limit:{2} minProgress: {3}",
      data->progress, data->min_limit, data->max_limit, minProgress));
  Tell(static_cast<float>(data->progress) / 100, minProgress, data->coins,
       *min <= static_cast<float>(data->coins));
  return true;
}

void BrinelGetSession::Tell(float progress, float minProgress, int coins, bool reached) {
  onSessionProgressUpdate.Raise(progress);
  onSessionMinUpdate.Raise(minProgress);
  onSessionCoinsUpdate.Raise(coins);
  SetMinThresholdReached(reached);
}

// Raises the event only when the value changes. The new value is stored first, so listeners
// already read it from MinThresholdReached().
void BrinelGetSession::SetMinThresholdReached(bool reached) {
  if (std::exchange(minThresholdReached_, reached) != reached) onMinThresholdReached.Raise();
}

}  // namespace zevrin::games::campaigns
