/*
 * Reads the person's boxes, and prepares and judges the orders to buy and to open them. The read
 * repeats until an answer can be read or TellOfMissing ends it. The orders only fill in steps of
 * their TransactionRequest base: the form, the verdict on the answer and the text for a refusal.
 */
#include "commerce/collectables/LootboxRequests.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"
#include "session/Reading.h"

namespace zevrin::commerce::collectables {

using engine::Format, engine::LogInfo;

void GetLootboxRequest::SendRequest() {
  StopRoutines();
  // The stop above comes before this test, so a call while hidden still cancels a read that is
  // under way.
  if (Owner().IsActiveInHierarchy()) StartRoutine(Read());
}

engine::Routine GetLootboxRequest::Read() {
  for (;; co_await engine::Delay(session::kReadAgain)) {
    const auto request = session::BearerGet(session::ApiUrl(path));
    LogInfo("[GetLootboxRequest] sent to " + request.Address(), this);
    co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
    LogInfo("[GetLootboxRequest] returned " + ToText(request.Result()), this);
    if (const auto answer = session::ReadAnswer<LootBoxResponse>(request)) {
      co_return Update(*answer);
    }
    const std::string& error = request.Error();
    // The error is empty when the request went through but its answer couldn't be read. Listeners
    // get a text in either case.
    OnError.Raise(error.empty() ? "The answer can't be read" : error);
    if (!session::TellOfMissing(session::Outcome::OfRecord(request))) co_return;
  }
}

void GetLootboxRequest::Update(const LootBoxResponse& answer) {
  debugResponse = answer;
  // Only closed boxes count: is_opened values of 1, 1 raise true and 1, 0 raise false. The full
  // list goes out below either way.
  OnNullData.Raise(std::ranges::count(answer.data, 0, &LootBoxItem::is_opened) == 0);
  LogInfo(Format("[GetLootboxRequest] update {0}", answer.data.size()), this);
  LogInfo("[GetLootboxRequest] onUpdate.Invoke LootBoxItem[]", this);
  onUpdate.Raise(answer.data);
}

engine::WebForm LootBoxBuyApiRequest::CreateForm() {
  LogInfo(Format("Buying {0} lootboxes from pool with id: {1}", Amount, ID), this);
  return {{"amount", std::to_string(Amount)}};
}

session::Outcome LootBoxBuyApiRequest::Judge(const engine::WebRequest& request) const {
  auto judged = TransactionRequest::Judge(request);
  const auto answer = engine::FromJson<LootBoxBuyResponse>(session::ObjectIn(request)).data;
  // The backend can refuse inside an answer that the base takes as done. Only such a verdict is
  // overruled; an outcome that has already failed keeps its own error.
  if (judged.IsDone() && answer.result != "success") {
    judged.Overrule(session::Outcome::Refused, answer.message);
  }
  return judged;
}

const char* LootBoxBuyApiRequest::RefusalKey() const {
  const std::string& why = outcome().error;
  // The two known refusals are recognised by a part of their text, and tested before the general
  // rules so that the person gets the more exact message.
  if (why.find("not enough lootboxes to buy") != why.npos) return ui::AppConstants::LootOver;
  if (why.find("not enough ZVN to buy") != why.npos) return ui::AppConstants::LootOverZVN;
  if (outcome().reason.empty()) return ui::AppConstants::Error;
  return session::KeyOfRefusedPurchase(outcome(), MayBeDone(), false);
}

engine::WebForm OpenLootBoxRequest::CreateForm() {
  LogInfo("Opening " + ID + " lootbox", this);
  // ID may change to another box before the answer arrives, so the one that this order is for is
  // kept apart.
  sentID_ = ID;
  return {};
}

}  // namespace zevrin::commerce::collectables
