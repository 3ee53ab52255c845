/*
 * Shows one page picture of a document on a screen that a room shares, and mirrors it on a second
 * display. The presenter's page number becomes a request, its answer a link, and the link a
 * download; the others start at the link. Showing a page also asks for authority over the
 * networked object, and the flags for rendering and taking up decide what a change of authority
 * does to the page.
 */
#include "rooms/presentations/PresentationCanvas.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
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
  // Whoever holds the screen grants every request, so the next presenter can take it over without
  // waiting for a stop.
  sync_->OnAuthorityRequested = [](auto&&...) { return true; };
  sync_->OnAuthorityRequestRejected.Add(this, &PresentationCanvas::WhenRejected);
  sync_->OnStateAuthority.Add(this, &PresentationCanvas::WhenInAuthority);
  sync_->OnStateRemote.Add(this, &PresentationCanvas::WhenRemote);
  sync_->OnBeforeNetworkedInstantiation.Add(this, &PresentationCanvas::WhenJoining);
  _getPdfPageRequest->onError.Add(this, &PresentationCanvas::StayOnPage);
}

void PresentationCanvas::EachFrame() {
  // Comes before the orphan check, or an object without an authority would end the presentation
  // that is to be taken up.
  if (isTakingUp_) return TakeUpAgain();
  if (IsRendering && sync_->IsOrphaned()) StopPresentation();
}

void PresentationCanvas::SetPresentationID(int id) {
  _getPdfPageRequest->ID = presentationId_ = id;
}

void PresentationCanvas::SetCurrentPage(int page) {
  _getPdfPageRequest->ForceStop();  // he turns pages faster than they come
  _getPdfPageRequest->Page = currentPage_ = page;
  // Without a document or a running presentation the number is only stored, which lets
  // StopPresentation set page 0 without a request.
  if (presentationId_ != 0 && IsRendering) _getPdfPageRequest->Send();
}

void PresentationCanvas::SetCurrentLink(const std::string& link) {
  if (link == currentLink_) return;
  if (isTakingUp_) {
    // Neither an empty screen nor one of his own earlier pages means that somebody else presents;
    // another link does, and ends the attempt.
    if (link.empty() || ownLinks_.contains(link)) return;
    GiveUp();
  }
  Follow(link);
}

// Keeps the target and swaps the host: with "/p/" as pathOfPages, a link to "/p/7.png" on another
// host loads "/p/7.png" from this backend.
std::string PresentationCanvas::AtOwnBackend(const std::string& link) {
  const auto address = engine::WebAddress::Parse(link);
  const bool isThere = address && !pathOfPages.empty() && address->target.starts_with(pathOfPages);
  return isThere ? session::ApiUrl(address->target) : link;
}

void PresentationCanvas::Follow(const std::string& link) {
  if (link.empty() || session::MayLoadFrom(AtOwnBackend(link))) return Show(link);
  const std::string address(engine::WithoutQuery(link));
  engine::LogWarning("This world loads no pages from where " + address + " lies", this);
  // Remembered although refused, so that the same link coming again returns early in
  // SetCurrentLink and isn't logged twice.
  currentLink_ = link;
  Hide();
}

void PresentationCanvas::Show(const std::string& link) {
  const std::string page = AtOwnBackend(link);
  if (page == shownLink_ && link == currentLink_) return;
  currentLink_ = link;
  shownLink_ = page;
  if (link.empty()) return StopPresentation();
  _rawImageDownloader->Owner().SetActive(true);
  _rawImageDownloader->StartDownloading(page);
  if (PDFDuplicator::Instance) PDFDuplicator::Instance->Duplicate(page);
}

void PresentationCanvas::RenderPresentation(const PDFPageResponse& response) {
  IsRendering = true;
  shownPage_ = currentPage_;
  const std::string& link = response.data.path;
  ownLinks_.insert(link);
  if (session::MayLoadFrom(link)) {
    Show(link);
  } else {
    Follow(link);
    session::ShowToast(ui::NotificationType::Failed, "pagenotshown", 5);
  }
  SetOwnerId();
}

/// There is none behind the last.
void PresentationCanvas::StayOnPage(engine::WebResult, std::string) {
  // With page 5 shown and 6 failing, both numbers return to 5, and the next step forward asks for
  // 6 again.
  if (shownPage_ > 0) _getPdfPageRequest->Page = currentPage_ = shownPage_;
}

void PresentationCanvas::StopPresentation() {
  // Must be cleared before SetCurrentPage, which would otherwise send a request for page 0.
  IsRendering = isTakingUp_ = false;
  ownLinks_.clear();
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
  // While taking up, this changes nothing, and TakeUpAgain asks again after its pause.
  WhenRemote();
  engine::LogError(
      Format("{0} Authority request rejected! AuthorityType: {1}", sync_->Describe(), type), this);
}

/// The page of somebody who has left goes with him.
void PresentationCanvas::WhenInAuthority() {
  LogInfo(sync_->Describe() + " OnStateAuthority");
  isTakingUp_ = false;
  if (!IsRendering) StopPresentation();
}

void PresentationCanvas::WhenRemote() {
  if (!isTakingUp_) GiveUp();
}

/// What the room shows is heard after this, and then who decides over the screen.
void PresentationCanvas::WhenJoining(engine::Ref<QuellinSync>) {
  isTakingUp_ = IsRendering;
  asksNext_ = 0;
}

/// While he was away somebody else got the screen, or nobody did.
void PresentationCanvas::TakeUpAgain() {
  constexpr double kPause = 1;  // whoever is asked may be leaving, or be himself before the outage
  const double now = engine::Clock::UnscaledNow();
  if (now < asksNext_ || sync_->IsOrphaned()) return;
  asksNext_ = now + kPause;
  SetOwnerId();
}

/// Somebody else presents.
void PresentationCanvas::GiveUp() {
  // Unlike StopPresentation, this leaves the picture and its link, which the new presenter's link
  // replaces.
  IsRendering = isTakingUp_ = false;
  ownLinks_.clear();
  _getPdfPageRequest->ForceStop();
}

void PDFDuplicator::WhenCreated() {
  Instance = this;
  Owner().SetActive(false);
}

void PDFDuplicator::Duplicate(const std::string& link) {
  Owner().SetActive(true);
  if (!_upperClosed || !_upperClosed->IsActive()) _rawImageDownloader->Owner().SetActive(true);
  // Downloads even while _upperClosed is active and the picture's object isn't switched on here.
  _rawImageDownloader->StartDownloading(link);
}

void PDFDuplicator::DownloadCurrentPDFLink() {
  // Needs a created PresentationCanvas; shownLink_ already has the backend's host put in.
  _rawImageDownloader->StartDownloading(PresentationCanvas::Instance->shownLink_);
}

void PDFDuplicator::StopDuplicating() {
  _rawImageDownloader->Owner().SetActive(false);
  Owner().SetActive(false);
}

}  // namespace zevrin::rooms::presentations
