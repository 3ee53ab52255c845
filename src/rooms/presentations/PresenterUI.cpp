/*
 * Fills the presenter's list of documents and drives the page that the room sees. While the list
 * is enabled, a routine asks for the documents, and the answer gives IDs to the items, which then
 * fetch their pictures. A selection waits in its item until the end of the frame. The panel keeps
 * no page number of its own: it reads and sets it on PresentationCanvas::Instance, which must
 * exist before a presentation starts.
 */
#include "rooms/presentations/PresenterUI.h"

#include <algorithm>
#include <ranges>

#include "engine/text/Format.h"
#include "rooms/presentations/PresentationCanvas.h"

namespace zevrin::rooms::presentations {

using engine::Format, engine::LogInfo;

void PresentationPrefab::WhenEnabled() {
  _getPdfPageApiRequest->onSuccess.Add(this, &PresentationPrefab::OnPageSuccess);
  _getPdfPageApiRequest->onError.Add(this, &PresentationPrefab::OnPageError);
  SendGetRequest();
}

void PresentationPrefab::WhenDisabled() {
  Mark();
  if (!_getPdfPageApiRequest) return;
  _getPdfPageApiRequest->onSuccess.Remove(this, &PresentationPrefab::OnPageSuccess);
  _getPdfPageApiRequest->onError.Remove(this, &PresentationPrefab::OnPageError);
}

void PresentationPrefab::SetID(int id) {
  if (std::exchange(_presentationID, id) == id) return;
  MarkedOnDeletion = false;  // it was another that he wanted to lose
  if (_rawImage) _rawImage->texture = nullptr;
}

void PresentationPrefab::SendGetRequest() {
  auto& request = *_getPdfPageApiRequest;
  // A request for the same document may finish. Otherwise the old one is stopped first, also for
  // an ID of 0 or -1, which then sends nothing.
  if (request.IsBusy() && request.ID == ID()) return;
  request.ForceStop();  // that is the picture of the document which it had before
  request.ID = ID();
  request.Page = 1;
  if (ID() > 0) request.Send();
}

void PresentationPrefab::OnPageSuccess(const PDFPageResponse& response) {
  _rawImageDownloader->StartDownloading(response.data.path);
}

void PresentationPrefab::OnPageError(engine::WebResult result, const std::string& errorText) {
  LogInfo(Format("[PresentationPrefab] OnPageError result {0} with error {1}", result, errorText));
}

engine::Routine PresentationPrefab::SetPrefabActiveDelaed(bool active) {
  // Stored before the wait: if the item is chosen and then dropped within one frame, the first
  // Mark() already applies the later false. If it is disabled meanwhile, WhenDisabled() still
  // finds the choice.
  willBeSelected_ = active;
  co_await engine::EndOfFrame();
  Mark();
}

/// Whoever has chosen a document may close the list with the same click.
void PresentationPrefab::Mark() {
  const auto isSelected = std::exchange(willBeSelected_, {});
  if (isSelected && _selectedSign) _selectedSign->SetActive(*isSelected);
}

void PresentationPrefab::DeleteMarkedPrefabContent() {
  if (!MarkedOnDeletion) return LogInfo("[PresentationPrefab] Not marked to delete");
  LogInfo(Format("[PresentationPrefab] Deleting {0}", ID()));
  // The request takes the ID before SetID() overwrites it with -1. The item itself stays, for a
  // later answer to fill.
  _deletePdfApiRequest->ID = ID();
  _deletePdfApiRequest->Send();
  SetID(kDeleted);
  _chooseButton->Owner().SetActive(false);
}

// An ID of -1 alone doesn't tell, as items without a document can have it too. While the request
// is on its way this is false, and an unchanged list isn't filled again.
bool PresentationPrefab::HasFailedToDelete() const {
  return ID() == kDeleted && _deletePdfApiRequest && !_deletePdfApiRequest->IsBusy() &&
         !_deletePdfApiRequest->outcome().IsDone();
}

void PresentationPrefabHandler::WhenEnabled() {
  _getPdfApiRequest->onSuccess.Add(this, &PresentationPrefabHandler::OnPdfSuccess);
  _getPdfApiRequest->onError.Add(this, &PresentationPrefabHandler::OnPdfError);
  following_ = StartRoutine(Follow());
}

/// Documents come and go elsewhere: on the web site, or by another program of his.
engine::Routine PresentationPrefabHandler::Follow() {
  for (;; co_await engine::Delay(kPause)) {
    if (!_getPdfApiRequest->IsBusy()) _getPdfApiRequest->Send();
  }
}

void PresentationPrefabHandler::WhenDisabled() {
  following_.Stop();
  // Once it is enabled again, the first answer fills the list even if the IDs are the same.
  listed_.reset();
  if (!_getPdfApiRequest) return;
  _getPdfApiRequest->onSuccess.Remove(this, &PresentationPrefabHandler::OnPdfSuccess);
  _getPdfApiRequest->onError.Remove(this, &PresentationPrefabHandler::OnPdfError);
}

PresentationPrefab& PresentationPrefabHandler::Item(std::size_t place) const {
  return dynamic_cast<PresentationPrefab&>(*uiPrefabs_[place]);
}

int PresentationPrefabHandler::SelectedID() const {
  for (std::size_t i = 0; i < uiPrefabs_.size(); ++i) {
    const auto& sign = Item(i)._selectedSign;
    if (sign && sign->IsActive()) return Item(i).ID();
  }
  return PresentationPrefab::kDeleted;
}

void PresentationPrefabHandler::OnPdfSuccess(const PDFResponse& response) {
  const auto& documents = response.data;
  LogInfo(Format("[PresentationPrefabHandler] OnPdfSuccess with pdf number{0}", documents.size()));
  std::vector<int> ids;
  for (const PDFData& document : documents) ids.push_back(document.id);
  const auto hasFailed = [](const auto& item) {
    return dynamic_cast<const PresentationPrefab&>(*item).HasFailedToDelete();
  };
  const auto filled = uiPrefabs_ | std::views::reverse | std::views::take(ids.size());
  // Or each picture would be asked for again.
  if (listed_ == ids && std::ranges::none_of(filled, hasFailed)) return;
  const auto isMarked = [](const auto& item) { return item->MarkedOnDeletion; };
  // listed_ stays as it was, so a later answer with these IDs is still taken as new once the marks
  // are gone.
  if (listed_ && std::ranges::any_of(uiPrefabs_, isMarked)) return;  // nothing moves meanwhile
  listed_ = ids;
  // Read before the IDs move: if document 3 goes from the second item to the first, its sign must
  // go with it.
  const int selected = SelectedID();
  if (_itemTemplate) MakeItems(documents.size());
  // Pairs items and documents from their ends. With IDs 7 and 8 for three items, 8 goes to the
  // last and 7 to the middle one; with 1 to 4, document 1 finds no item.
  for (std::size_t i = 1; i <= uiPrefabs_.size(); ++i) {
    auto& item = Item(uiPrefabs_.size() - i);
    const bool isFilled = i <= ids.size();
    if (isFilled) {
      item.SetID(ids[ids.size() - i]);
    } else if (item.ID() > 0) {
      item.SetID(PresentationPrefab::kDeleted);  // it has gone, or stands among those now
    }
    if (item._selectedSign) item._selectedSign->SetActive(isFilled && item.ID() == selected);
  }
  ShowItems();
}

/// New ones stand first, and the first ones go. The last stays also without a document.
void PresentationPrefabHandler::MakeItems(std::size_t documents) {
  const std::size_t wanted = std::clamp<std::size_t>(documents, 1, kMostItems);
  if (documents == 0) _itemTemplate->SetID(PresentationPrefab::kDeleted);
  while (uiPrefabs_.size() < wanted) {
    auto& item = Copy(_itemTemplate->Owner(), _itemTemplate->GetTransform().Parent());
    item.GetTransform().SetSiblingIndex(0);
    uiPrefabs_.insert(uiPrefabs_.begin(), item.Get<PresentationPrefab>());
  }
  // Items go from the front and at least one stays, so the template outlasts this as long as it is
  // the last item.
  while (uiPrefabs_.size() > wanted) {
    Destroy(&uiPrefabs_.front()->Owner());
    uiPrefabs_.erase(uiPrefabs_.begin());
  }
}

void PresentationPrefabHandler::ShowItems() {
  for (std::size_t i = 0; i < uiPrefabs_.size(); ++i) {
    auto& item = Item(i);
    item._chooseButton->Owner().SetActive(item.ID() >= 0);
    if (item.ID() < 0) continue;
    if (i > 0) Item(i - 1).Owner().SetActive(true);
    item.Owner().SetActive(true);
    // Enabling an item has asked already, in WhenEnabled(). This is for those enabled before; for
    // the same ID it returns while that request is busy.
    item.SendGetRequest();
  }
  if (!uiPrefabs_.empty()) uiPrefabs_.back()->Owner().SetActive(true);
}

void PresentationPrefabHandler::OnPdfError(engine::WebResult result, const std::string& errorText) {
  LogInfo(Format("[PresentationPrefabHandler] OnPdfError result {0} with error {1}", result,
                 errorText));
}

void PresentationHandler::StartPresentation(engine::Ref<PresentationPrefab> document) {
  // IsRendering and the ID come first, as the canvas asks for a page only while this client
  // presents a document. The panel comes last, since EachFrame() hides it while IsRendering is
  // false.
  PresentationCanvas::Instance->IsRendering = true;
  PresentationCanvas::Instance->SetPresentationID(document->ID());
  TurnTo(1);
  Owner().SetActive(true);
}

void PresentationHandler::NextPage() {
  TurnTo(PresentationCanvas::Instance->CurrentPage() + 1);
}

void PresentationHandler::PreviousPage() {
  const int page = PresentationCanvas::Instance->CurrentPage();
  if (page > 1) TurnTo(page - 1);
}

void PresentationHandler::TurnTo(int page) {
  PresentationCanvas::Instance->SetCurrentPage(page);
  // Read back from the canvas, which stays with the shown page if there is no such one.
  ShowNumber();
}

void PresentationHandler::ShowNumber() {
  const int page = PresentationCanvas::Instance->CurrentPage();
  _pageCount->text = std::to_string(page);
  _previousButton->interactable = page > 1;
}

void PresentationHandler::EachFrame() {
  PresentationCanvas::Instance->IsRendering ? ShowNumber() : Owner().SetActive(false);
}

void PresentationHandler::StopPresentation() {
  // Its scene may be on its way out.
  const auto canvas = PresentationCanvas::Instance;
  // Hiding the panel leads here through WhenDisabled(), also when another has taken over.
  // IsRendering is false then, so his presentation isn't ended.
  if (canvas && canvas->IsRendering && canvas->_getPdfPageRequest && canvas->_rawImageDownloader) {
    canvas->StopPresentation();
  }
  Owner().SetActive(false);
}

}  // namespace zevrin::rooms::presentations
