#include "rooms/presentations/PresentationCanvas.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "engine/web/Address.h"
#include "session/Environment.h"
#include "session/Toast.h"

namespace zevrin::rooms::presentations {

using engine::Format, engine::LogInfo;
using quellin::sync::QuellinSync;

void PresentationCanvas::WhenCreated() {
  Instance = this;
  sync_ = Owner().GetUpwards<QuellinSync>();
  sync_->OnAuthorityRequested = [](auto&&...) { return true; };
  sync_->OnAuthorityRequestRejected.Add(this, &PresentationCanvas::WhenRejected);
  sync_->OnStateAuthority.Add(this, &PresentationCanvas::WhenInAuthority);
  sync_->OnStateRemote.Add(this, &PresentationCanvas::GiveUp);
  _getPdfPageRequest->onError.Add(this, &PresentationCanvas::StayOnPage);
}

void PresentationCanvas::EachFrame() {
  if (IsRendering && sync_->IsOrphaned()) StopPresentation();
}

void PresentationCanvas::SetPresentationID(int id) {
  _getPdfPageRequest->ID = presentationId_ = id;
}

void PresentationCanvas::SetCurrentPage(int page) {
  _getPdfPageRequest->ForceStop();  // he turns pages faster than they come
  _getPdfPageRequest->Page = currentPage_ = page;
  if (presentationId_ != 0 && IsRendering) _getPdfPageRequest->Send();
}

void PresentationCanvas::SetCurrentLink(const std::string& link) {
  if (link == currentLink_) return;
  if (link.empty() || session::MayLoadFrom(link)) return Show(link);
  const std::string address(engine::WithoutQuery(link));
  engine::LogWarning("This world loads no pages from where " + address + " lies", this);
  currentLink_ = link;
  Hide();
}

void PresentationCanvas::Show(const std::string& link) {
  if (link == shownLink_ && link == currentLink_) return;
  currentLink_ = shownLink_ = link;
  if (link.empty()) return StopPresentation();
  _rawImageDownloader->Owner().SetActive(true);
  _rawImageDownloader->StartDownloading(link);
  if (PDFDuplicator::Instance) PDFDuplicator::Instance->Duplicate(link);
}

void PresentationCanvas::RenderPresentation(const PDFPageResponse& response) {
  IsRendering = true;
  shownPage_ = currentPage_;
  const std::string& link = response.data.path;
  if (session::MayLoadFrom(link)) {
    Show(link);
  } else {
    SetCurrentLink(link);
    session::ShowToast(ui::NotificationType::Failed, "pagenotshown", 5);
  }
  SetOwnerId();
}

/// There is none behind the last.
void PresentationCanvas::StayOnPage(engine::WebResult, std::string) {
  if (shownPage_ > 0) _getPdfPageRequest->Page = currentPage_ = shownPage_;
}

void PresentationCanvas::StopPresentation() {
  IsRendering = false;
  SetCurrentPage(0);  // one that came later would begin it again
  shownPage_ = 0;
  currentLink_.clear();
  Hide();
}

void PresentationCanvas::Hide() {
  shownLink_.clear();
  _rawImageDownloader->Owner().SetActive(false);
  if (PDFDuplicator::Instance) PDFDuplicator::Instance->StopDuplicating();
}

void PresentationCanvas::SetOwnerId() {
  if (sync_->HasStateAuthority()) return;
  const bool isAsked = sync_->RequestAuthority(quellin::AuthorityType::Full);
  LogInfo(sync_->Describe() + (isAsked ? " RequestAuthority" : " failed to RequestAuthority"));
}

void PresentationCanvas::WhenRejected(quellin::AuthorityType type) {
  GiveUp();
  engine::LogError(
      Format("{0} Authority request rejected! AuthorityType: {1}", sync_->Describe(), type), this);
}

/// The page of somebody who has left goes with him.
void PresentationCanvas::WhenInAuthority() {
  LogInfo(sync_->Describe() + " OnStateAuthority");
  if (!IsRendering) StopPresentation();
}

/// Somebody else presents.
void PresentationCanvas::GiveUp() {
  IsRendering = false;
  _getPdfPageRequest->ForceStop();
}

void PDFDuplicator::WhenCreated() {
  Instance = this;
  Owner().SetActive(false);
}

void PDFDuplicator::Duplicate(const std::string& link) {
  Owner().SetActive(true);
  if (!_upperClosed || !_upperClosed->IsActive()) _rawImageDownloader->Owner().SetActive(true);
  _rawImageDownloader->StartDownloading(link);
}

void PDFDuplicator::DownloadCurrentPDFLink() {
  _rawImageDownloader->StartDownloading(PresentationCanvas::Instance->shownLink_);
}

void PDFDuplicator::StopDuplicating() {
  _rawImageDownloader->Owner().SetActive(false);
  Owner().SetActive(false);
}

}  // namespace zevrin::rooms::presentations
