/*
 * Reads, buys and uses boosters through the backend and reports by events. Reading is a routine:
 * it fetches the catalogue if the wanted id isn't known yet, keeps it in idToBoosterInfo_, and
 * then asks for the amount by the type_id found there. Buying and using each send a form through
 * Transact and raise their events once the outcome is known.
 */
#include "games/race/BoosterRequests.h"

#include "engine/text/Format.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"
#include "session/Reading.h"

namespace zevrin::games::race {

using engine::Format, engine::Routine, engine::ToText, engine::WebForm;
using session::AbstractZevAPIRequest;

namespace {

const std::string kBoosters = "/api/v1/skyrush/boosters";

std::string UrlOf(const std::string& path) {
  return session::ApiUrl(kBoosters + path);
}

/// Keeps a flag set for as long as a routine runs, however that ends.
class WhileRunning {
 public:
  explicit WhileRunning(bool& flag) : flag_(flag) { flag_ = true; }
  // Also resets the flag when the routine is stopped halfway; otherwise each later Read would wait
  // for the catalogue for ever.
  ~WhileRunning() { flag_ = false; }

 private:
  bool& flag_;
};

}  // namespace

void GetBoostersRequest::GetBoostersAmount() {
  // A new call replaces the reading under way, so two never report side by side.
  StopRoutines();
  if (IsActiveAndEnabled()) StartRoutine(Read());
}

Routine GetBoostersRequest::Read() {
  // The delay stands in the loop's step, so the first pass starts at once and only a repeat waits.
  // It repeats as long as Miss has set isMissing_ during the pass.
  for (;; co_await engine::Delay(session::kReadAgain)) {
    isMissing_ = false;
    while (isUpdatingBoostersList_) co_await engine::NextFrame();
    if (!idToBoosterInfo_.contains(id)) co_await ReadCatalogue();
    // After a failed catalogue the id is still unknown, so the amount is skipped and isMissing_
    // alone decides about another pass.
    if (idToBoosterInfo_.contains(id)) co_await ReadAmount(idToBoosterInfo_.at(id));
    if (!isMissing_) co_return;
  }
}

Routine GetBoostersRequest::ReadCatalogue() {
  const WhileRunning loading(isUpdatingBoostersList_);
  LogInfo("Get boosters list...");
  const auto request = session::BearerGet(UrlOf("/list"));
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  const auto answer = session::ReadAnswer<BoostersListResponse>(request);
  if (!answer) {
    co_return Miss(request, "Get boosters list failed!");
  }
  std::string list = "Booster List: \n";
  for (const BoostersInfo& booster : answer->data) {
    // An id that is already known keeps its first entry, as emplace doesn't overwrite.
    idToBoosterInfo_.emplace(booster.id, booster);
    list += Format("id {0} = type_id {1} \n", booster.id, booster.type_id);
  }
  LogInfo(list);
}

// The booster is taken by value so that the routine has its own copy across the wait, whatever
// happens to the map.
Routine GetBoostersRequest::ReadAmount(BoostersInfo booster) {
  BoosterInfoVar = booster;
  const auto which = Format("type_id '{0}' (booster_id '{1}')", booster.type_id, booster.id);
  LogInfo("Get boosters amount of " + which + "...");
  const auto request = session::BearerGet(UrlOf("/by-type?type_id=" + ToText(booster.type_id)));
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (const auto answer = session::ReadAnswer<BoostersAmountResponse>(request)) {
    LogInfo("Get boosters with " + which + " success! Amount: " + ToText(answer->data));
    onSuccess.Raise(answer->data);
    onSuccessPrice.Raise(ToText(booster.price) + " ZVN");
  } else {
    Miss(request, "Get boosters with " + which + " failed!");
  }
}

void GetBoostersRequest::Miss(const engine::WebRequest& request, const std::string& what) {
  const auto outcome = session::Outcome::OfRecord(request);
  LogFailure(outcome, what + " Error: " + request.Error());
  onError.Raise();
  isMissing_ = session::TellOfMissing(outcome);
}

void BuyBoostersRequest::BuyBooster(int amount) {
  // While the component is off nothing is sent, and the offline event gets ten times the amount: 3
  // gives 30.
  if (!IsEnabled()) return onSuccessOffline.Raise(amount * 10);
  if (room_uid.empty()) return LogError("room_uid is not set");
  // One purchase at a time: a second press is refused and not queued, so it can't buy twice.
  if (purchase_.IsRunning()) return RefuseMeanwhile();
  const auto what = Format("Buy {0} boosters with booster_id '{1}'", amount, booster_id);
  LogInfo(what + " for room_uid: " + room_uid + "...");
  const WebForm form = {
      {"room_uid", room_uid}, {"booster_id", ToText(booster_id)}, {"amount", ToText(amount)}};
  const auto request = session::BearerPost(UrlOf("/set"), form, session::SpacesMay::Send);
  // The text and the amount are captured by value, since the answer comes after BuyBooster has
  // returned.
  purchase_ = Transact(*this, request, [this, what, amount] {
    if (outcome().IsDone()) {
      LogInfo(what + " success!");
      onSuccess.Raise(amount);
    } else {
      LogFailure(outcome(), what + " failed! Error: " + outcome().error);
      onError.Raise();
    }
  });
}

const char* BuyBoostersRequest::RefusalKey() const {
  return session::KeyOfRefusedPurchase(outcome(), MayBeDone());
}

std::string PostBoostersApiRequest::CreateUrl() {
  engine::LogInfo("[PostBoostersApiRequest] " + kBoosters + "/set");
  return UrlOf("/set");
}

WebForm PostBoostersApiRequest::CreateForm() {
  engine::LogInfo("Post Boosters Set Api Request");
  return {{"booster_id", ToText(booster_id)}, {"amount", amount}, {"room_uid", room_uid}};
}

void PostBoostersApiRequest::OnSuccessCallback(const BoosterResponse& response) {
  onSuccess.Raise(response);
  const std::string& text = response.data.amount;
  // The amount arrives as text: "3" raises OnAmountResponse with 3, while "x" is only logged.
  // onSuccess has been raised by then in both cases.
  if (const auto bought = engine::ParseNumber<int>(text)) return OnAmountResponse.Raise(*bought);
  engine::LogError("[PostBoostersApiRequest] responseData.data.amount is invalid " + text, this);
}

void UseBoosterRequest::UseBooster(int typeId) {
  if (!IsEnabled()) return;
  LogInfo(Format("Use booster of type_id '{0}'", typeId));
  const WebForm form = {{"type_id", ToText(typeId)}};
  const auto request = session::BearerPost(UrlOf("/use"), form, session::SpacesMay::Send);
  Transact(*this, request, [this, request, typeId] {
    if (outcome().IsDone()) {
      // The answer's data is the number left after the use, not the number used, and is read only
      // when the outcome is done.
      const int left = engine::FromJson<BoostersAmountResponse>(session::ObjectIn(request)).data;
      LogInfo(Format("Used booster of type_id '{0}'. Remains {1}", typeId, left));
      onSuccessRemainsAmount.Raise(left);
    } else {
      LogInfo(Format("Couldn't use booster of type_id '{0}'. Error: {1}", typeId, outcome().error));
      onError.Raise();
    }
  });
}

}  // namespace zevrin::games::race
