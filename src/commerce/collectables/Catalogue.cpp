/*
 * Reads the catalogue and the person's inventory, and keeps a scene's list of items. Both reads
 * are loops: a readable answer is passed on and ends the routine, while after a failure
 * TellOfMissing decides whether to wait and ask again. The scene's list is replaced as a whole by
 * UpdateCollection and searched by name or by id.
 */
#include "commerce/collectables/Catalogue.h"

#include "engine/text/Format.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"
#include "session/Reading.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce::collectables {

using engine::Format, engine::LogError, engine::LogInfo;
using session::AbstractZevAPIRequest;

void GetNFTCollectionRequest::SendRequest() {
  // This also ends an earlier loop that is only waiting for its next attempt, so two of them never
  // run side by side.
  StopRoutines();
  StartRoutine(Read());
}

engine::Routine GetNFTCollectionRequest::Read() {
  // The wait stands in the loop's step, so the first request goes out at once and the delay falls
  // only between attempts.
  for (;; co_await engine::Delay(session::kReadAgain)) {
    const auto request = session::BearerGet(session::ApiUrl(path));
    LogInfo("[GetNFTCollectionRequest] sent to " + request.Address(), this);
    co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
    LogInfo("[GetNFTCollectionRequest] returned " + ToText(request.Result()), this);
    if (!session::HasSucceeded(request)) {
      OnError.Raise(request.Error());
    } else if (const auto answer = session::ReadAnswer<NFTCollectionResponse>(request)) {
      LogInfo(Format("[GetNFTCollectionRequest] update {0}", answer->data.size()), this);
      co_return onUpdate.Raise(answer->data);
    } else {
      LogError("[GetNFTCollectionRequest] result == null", this);
    }
    if (!session::TellOfMissing(session::Outcome::OfRecord(request))) co_return;
  }
}

engine::Routine GetNFTInventoryRequest::Read() {
  if (session::ZevConfig::ZevAuthorizationToken.empty()) {
    engine::LogWarning("[GetNFTInventoryRequest] ZevConfig.ZevAuthorizationToken is empty", this);
    co_return;
  }
  for (;; co_await engine::Delay(session::kReadAgain)) {
    const auto request = session::BearerGet(session::ApiUrl(path));
    LogInfo("[GetNFTInventoryRequest] sent to " + request.Address(), this);
    co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
    const auto outcome = session::Outcome::OfRecord(request);
    const auto line = "[GetNFTInventoryRequest] returned " + request.Body();
    if (!session::HasSucceeded(request)) {
      session::NoteFailure(outcome, line, this);
      OnError.Raise(request.Error());
    } else if (const auto answer = session::ReadAnswer<NFTInventoryResponse>(request)) {
      LogInfo(line, this);
      // This keeps the answer as it came: Update gets a copy, and renames deleted items only
      // there.
      debugResponse = *answer;
      co_return Update(answer->data);
    } else {
      LogError("[GetNFTInventoryRequest] result == null", this);
    }
    if (!session::TellOfMissing(outcome)) co_return;
  }
}

void GetNFTInventoryRequest::Update(std::vector<NFTInventoryItem> items) {
  // Raised with false as well, so that listeners can take back what they showed for an empty
  // inventory. It comes before onUpdate.
  OnNullData.Raise(items.empty());
  if (items.empty()) return;
  for (auto& item : items) {
    // An id of 0 marks an entry whose item is gone. The name given here also gets it past
    // NFTGallery, which leaves out nameless entries.
    if (item.id == 0) item.catalog_nft.name = "[DELETED]";
  }
  LogInfo(Format("[GetNFTInventoryRequest] update {0}", items.size()), this);
  onUpdate.Raise(items);
}

void NFTCollectionBehaviour::UpdateCollection(const std::vector<NFTCollectionItem>& items) {
  nftCollection = items;
  // The flag is set before the event, so a listener that asks initialized() already gets true.
  _initialized = true;
  onCollectionUpdated.Raise();
}

const NFTCollectionItem* NFTCollectionBehaviour::GetItem(const std::string& name) const {
  // AddItem appends, so when two items share a name or an id, the one that was in the list earlier
  // is found.
  const auto found = std::ranges::find(nftCollection, name, &NFTCollectionItem::name);
  return found == nftCollection.end() ? nullptr : &*found;
}

const NFTCollectionItem* NFTCollectionBehaviour::GetItem(int id) const {
  const auto found = std::ranges::find(nftCollection, id, &NFTCollectionItem::id);
  return found == nftCollection.end() ? nullptr : &*found;
}

void NFTCreateBehaviour::SetNFTPrice(const std::string& text) {
  // "12" sets the price to 12; "abc" gives no number, and value_or puts the old price back.
  price = engine::ParseNumber<int>(text).value_or(price);
}

}  // namespace zevrin::commerce::collectables
