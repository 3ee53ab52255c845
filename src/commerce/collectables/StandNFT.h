#pragma once
#include "commerce/collectables/Cards.h"
#include "commerce/collectables/Catalogue.h"
#include "engine/view/Renderer.h"

namespace zevrin::commerce::collectables {

/// Shows the picture of an item of a collection on a surface, and its card on demand.
class StandNFT : public engine::Component {
 public:
  int collectionItemID = -1;
  std::string collectionItemName;  // where there is one, it counts instead
  engine::Ref<engine::Renderer> displayRenderer;
  engine::Ref<engine::Label> textName;
  engine::Ref<NFTCollectionBehaviour> nftCollectionHolder;
  engine::Ref<ui::media::CachedTextureDownloader> textureDownloader;
  std::optional<NFTCollectionItem> displayedItem;
  engine::Ref<NFTImageWithDescription> imageWithDescription;  // on a canvas below its object
  engine::Event<bool> OnUpdated;                              // whether the collection has the item

  /// When the collection has no such item, the picture stays.
  void UpdateDisplayedImage();
  void OpenNFTItemMenu();  // says so when there is no item
  /// As light of its own.
  void SetTextureToDisplay(engine::Ref<engine::Texture> texture);
  /// The surface keeps its width, and takes the shape of its picture or of a square.
  void FixAspect();
  void ResetAspect();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnTextureDownloaded(engine::Ref<engine::Texture> texture);
  void TakeShapeOf(const engine::Texture& texture);
  void ShowCanvas();
};
BOOST_DESCRIBE_STRUCT(StandNFT, (),
                      (collectionItemID, collectionItemName, displayRenderer, textName,
                       nftCollectionHolder, textureDownloader, imageWithDescription, OnUpdated,
                       UpdateDisplayedImage, OpenNFTItemMenu, SetTextureToDisplay, FixAspect,
                       ResetAspect))

struct DataStandNFT {
  std::string name;
  int id = 0;  // in the catalogue
};
BOOST_DESCRIBE_STRUCT(DataStandNFT, (), (name, id))

struct DataStandNFTArray {
  std::vector<DataStandNFT> stands;
};
BOOST_DESCRIBE_STRUCT(DataStandNFTArray, (), (stands))

/// Gives a row of stands the items that a file lists: one on the web, or of the content host. They
/// are hidden until then.
class UploadStandId : public engine::Component {
 public:
  std::vector<engine::Ref<StandNFT>> standNFTs;
  engine::Ref<engine::SceneObject> NFTCollectionStands;  // their parent
  std::string urlJSON;                                   // read at its start
  DataStandNFTArray standArray;                          // the last that was read
  engine::Event<> OnLoaded;

  void SetIDsToStands(const std::string& url) { StartRoutine(Read(url)); }

 protected:
  void WhenCreated() override { NFTCollectionStands->SetActive(false); }
  void WhenStarted() override { SetIDsToStands(urlJSON); }

 private:
  engine::Routine Read(std::string url);
  void HandOut();
};
BOOST_DESCRIBE_STRUCT(UploadStandId, (),
                      (standNFTs, NFTCollectionStands, urlJSON, standArray, OnLoaded,
                       SetIDsToStands))

}  // namespace zevrin::commerce::collectables
