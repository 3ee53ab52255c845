#include "session/Outcome.h"

#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "session/PlainRequests.h"

namespace zevrin::session {

using engine::Json, engine::WebRequest;

namespace {

constexpr int kNoValidToken = 401, kForbidden = 403;

bool IsForLater(int status) {
  return status == Outcome::kTooMany || status == Outcome::kFullDisk;
}

/// It comes from something between here and the backend, such as a hotel's network that wants
/// somebody to sign in there first.
bool IsWebPage(const std::string& answer) {
  const auto first = answer.find_first_not_of(" \t\r\n");
  return first != answer.npos && answer[first] == '<';
}

bool SaysNo(const Json& answer) {
  return answer["result"] == Json("error") || answer["success"] == Json(false);
}

}  // namespace

Outcome Outcome::Of(const WebRequest& request) {
  Outcome outcome{.status = request.Status(), .error = request.Error()};
  const Json answer = ObjectIn(request);
  const Json& verdict = SaysNo(answer) ? answer : answer["data"];
  if (outcome.status / 100 == 4) outcome.reason = answer["message"].Text();
  const bool asksWhoHeIs = outcome.status == kNoValidToken || outcome.status == kForbidden;
  if (asksWhoHeIs && IsWebPage(request.Body())) {
    outcome.kind = Later;  // the backend hasn't heard him yet
  } else if (outcome.status == kNoValidToken && request.IsSigned()) {
    outcome.kind = SignedOut;
  } else if (IsForLater(outcome.status) || !request.WasSent()) {
    outcome.kind = Later;
  } else if (SaysNo(verdict)) {
    outcome.Overrule(Refused, verdict["message"].Text());
  } else if (HasSucceeded(request) && (outcome.status / 100 != 2 || IsWebPage(request.Body()))) {
    outcome.Overrule(Unknown, "Somebody else has answered");
  } else if (HasSucceeded(request)) {
    outcome.kind = Done;
  } else if (outcome.status / 100 == 4) {
    outcome.kind = Refused;
  }
  return outcome;
}

Outcome Outcome::OfRecord(const WebRequest& request, bool isVerdict) {
  auto outcome = Of(request);
  if (!HasSucceeded(request)) return outcome;
  if (ObjectIn(request).IsNull()) {
    outcome.Overrule(Unknown, "The answer can't be read");
  } else if (isVerdict && outcome.kind == Refused) {
    outcome = {.kind = Done, .status = request.Status()};
  }
  return outcome;
}

Outcome Outcome::Of(engine::WebResult result, const std::string& error) {
  Outcome outcome{.error = error};
  if (result != engine::WebResult::ProtocolError) return outcome;
  // The error is the status line, "HTTP/1.1 404 Not Found", or the reason in an answer that says
  // no.
  const bool hasStatus = error.starts_with("HTTP/");
  if (hasStatus) {
    outcome.status = engine::ParseNumber<int>(error.substr(error.find(' ') + 1, 3)).value_or(0);
  }
  if (!hasStatus || outcome.status / 100 == 4) outcome.kind = Refused;
  if (IsForLater(outcome.status)) outcome.kind = Later;
  return outcome;
}

bool Outcome::IsBalanceTooLow() const {
  constexpr int kTooLow = 400;
  if (reason.empty()) return status == kTooLow;
  return engine::ToLower(reason).find("balance") != reason.npos;
}

bool Outcome::IsTurnedAway() const {
  if (kind != Refused) return kind == SignedOut;
  const bool hasFailed = status / 100 == 5;  // whatever it says then, as during maintenance
  return !hasFailed &&
         (status == kNoValidToken || status == kForbidden || saysNo || !reason.empty());
}

void Outcome::Overrule(Kind instead, const std::string& reason) {
  kind = instead;
  error = reason.empty() ? "Refused" : reason;
  if (kind != Refused) return;
  saysNo = true;
  this->reason = reason;
}

}  // namespace zevrin::session
