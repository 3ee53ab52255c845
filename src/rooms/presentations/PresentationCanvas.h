#pragma once
#include <set>
#include <string>

#include "quellin/sync/QuellinSync.h"
#include "rooms/presentations/PdfRequests.h"
#include "ui/media/RawImageDownloader.h"

namespace zevrin::rooms::presentations {

/// A screen on which everybody in the room sees the page that one of them presents. It is on a
/// networked object or below one; only the link to the page's picture replicates. Whoever has
/// turned a page last decides over that object, and his page goes with him. If he comes back, so
/// does his page, unless somebody else presents by then.
class PresentationCanvas : public engine::Component {
 public:
  /// The one created last.
  inline static engine::Ref<PresentationCanvas> Instance;
  /// Where a small world's backend has the pages. Who presents may have entered by another of its
  /// addresses, so each asks for them at the one that he knows.
  inline static std::string pathOfPages;

  engine::Ref<ui::media::RawImageDownloader> _rawImageDownloader;
  /// The scene wires its success to RenderPresentation().
  engine::Ref<GetPdfPageApiRequest> _getPdfPageRequest;
  bool IsRendering = false;  // this client presents

  int PresentationID() const { return presentationId_; }
  void SetPresentationID(int id);
  int CurrentPage() const { return currentPage_; }
  /// Asks for the page, while this client presents a document. If there is no such page, it stays
  /// with the one that is shown.
  void SetCurrentPage(int page);
  const std::string& CurrentLink() const { return currentLink_; }
  /// An empty one ends the presentation. A link to a host that the world doesn't name is kept, but
  /// not followed.
  void SetCurrentLink(const std::string& link);

  void RenderPresentation(const PDFPageResponse& response);
  void StopPresentation();
  /// Asks for authority over the screen, unless this client has it.
  void SetOwnerId();

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  friend class PDFDuplicator;

  static std::string AtOwnBackend(const std::string& link);
  void Follow(const std::string& link);
  void Show(const std::string& link);
  void Hide();
  void GiveUp();
  void StayOnPage(engine::WebResult, std::string);
  void WhenRejected(quellin::AuthorityType type);
  void WhenInAuthority();
  void WhenRemote();
  void WhenJoining(engine::Ref<quellin::sync::QuellinSync>);
  void TakeUpAgain();

  engine::Ref<quellin::sync::QuellinSync> sync_;
  int presentationId_ = 0;
  int currentPage_ = 0;
  int shownPage_ = 0;
  std::string currentLink_;
  std::string shownLink_;           // empty where the other isn't followed
  std::set<std::string> ownLinks_;  // of the document that this client presents
  bool isTakingUp_ = false;  // it presents, but the room doesn't see that yet: it has just joined
  double asksNext_ = 0;
};
BOOST_DESCRIBE_STRUCT(PresentationCanvas, (),
                      (_rawImageDownloader, _getPdfPageRequest, IsRendering, SetPresentationID,
                       SetCurrentPage, SetCurrentLink, RenderPresentation, StopPresentation,
                       SetOwnerId))

/// A second screen with the same page. It is seen only during a presentation.
class PDFDuplicator : public engine::Component {
 public:
  /// The one created last.
  inline static engine::Ref<PDFDuplicator> Instance;

  engine::Ref<ui::media::RawImageDownloader> _rawImageDownloader;
  engine::Ref<engine::SceneObject> _upperClosed;  // while it is shown, the picture stays hidden

  void Duplicate(const std::string& link);
  /// For when its picture comes to be seen.
  void DownloadCurrentPDFLink();
  void StopDuplicating();

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(PDFDuplicator, (),
                      (_rawImageDownloader, _upperClosed, Duplicate, DownloadCurrentPDFLink,
                       StopDuplicating))

}  // namespace zevrin::rooms::presentations
