#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/ui/Label.h"
#include "rooms/presentations/PdfRequests.h"
#include "rooms/presentations/UIPrefab.h"
#include "ui/media/RawImageDownloader.h"

// What a presenter has before him: the list of his documents, and a panel to turn pages with.

namespace zevrin::rooms::presentations {

/// A document in the list, with a picture of its first page.
class PresentationPrefab : public UIPrefab {
 public:
  static constexpr int kDeleted = -1;

  int _presentationID = 0;  // 0: it has no document yet
  engine::Ref<engine::RawImage> _rawImage;
  engine::Ref<ui::media::RawImageDownloader> _rawImageDownloader;
  engine::Ref<GetPdfPageApiRequest> _getPdfPageApiRequest;
  engine::Ref<DeletePdfApiRequest> _deletePdfApiRequest;

  int ID() const { return _presentationID; }
  /// Another document's picture goes.
  void SetID(int id);

  /// Asks for its picture.
  void SendGetRequest();
  void OnPageSuccess(const PDFPageResponse& response);
  void OnPageError(engine::WebResult result, const std::string& errorText);

  engine::Routine SetPrefabActiveDelaed(bool active) override;
  void DeleteMarkedPrefabContent() override;
  /// Whether the backend still has the document that he wanted to lose.
  bool HasFailedToDelete() const;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Mark();

  std::optional<bool> willBeSelected_;
};
BOOST_DESCRIBE_STRUCT(PresentationPrefab, (UIPrefab),
                      (_presentationID, _rawImage, _rawImageDownloader, _getPdfPageApiRequest,
                       _deletePdfApiRequest, SetID, SendGetRequest))

/// Gives its items the user's documents while it is enabled, the last item the last document. Where
/// there are more documents than items, the first are left out.
class PresentationPrefabHandler : public UiPrefabHandler {
 public:
  static constexpr std::size_t kMostItems = 30;  // each keeps a picture
  static constexpr double kPause = 10;           // seconds until it asks for them again

  engine::Ref<GetPdfApiRequest> _getPdfApiRequest;
  /// If it is set, there are as many items as documents, up to kMostItems: copies of this one,
  /// which is an item itself.
  engine::Ref<PresentationPrefab> _itemTemplate;

  void OnPdfSuccess(const PDFResponse& response);
  void OnPdfError(engine::WebResult result, const std::string& errorText);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  engine::Routine Follow();
  PresentationPrefab& Item(std::size_t place) const;
  int SelectedID() const;
  void MakeItems(std::size_t documents);
  void ShowItems();

  engine::RunningRoutine following_;
  std::optional<std::vector<int>> listed_;  // none until an answer has come
};
BOOST_DESCRIBE_STRUCT(PresentationPrefabHandler, (UiPrefabHandler),
                      (_getPdfApiRequest, _itemTemplate))

/// Turns the pages on the PresentationCanvas. The presentation ends when this is hidden, and this
/// is hidden when it has ended otherwise, or somebody else presents.
class PresentationHandler : public engine::Component {
 public:
  engine::Ref<engine::Label> _pageCount;
  engine::Ref<engine::Button> _previousButton;

  void StartPresentation(engine::Ref<PresentationPrefab> document);
  /// Also beyond the last one: only the backend knows which that is.
  void NextPage();
  void PreviousPage();
  void StopPresentation();

 protected:
  void EachFrame() override;
  void WhenDisabled() override { StopPresentation(); }

 private:
  void TurnTo(int page);
  void ShowNumber();
};
BOOST_DESCRIBE_STRUCT(PresentationHandler, (),
                      (_pageCount, _previousButton, StartPresentation, NextPage, PreviousPage,
                       StopPresentation))

}  // namespace zevrin::rooms::presentations
