#pragma once
#include "commerce/GetBalanceApiRequest.h"
#include "commerce/NftPaymentHandler.h"
#include "commerce/collectables/Gallery.h"
#include "engine/media/VideoPlayer.h"
#include "engine/ui/Image.h"
#include "ui/media/CachedTextureDownloader.h"

namespace zevrin::commerce::collectables {

/// A card that shows an item. It needs a picture; any label may be missing.
class NFTImageWithDescription : public engine::Component {
 public:
  engine::Ref<NftPaymentHandler> paymentHandler;  // is told what the card shows
  engine::Ref<engine::RawImage> rawImage;
  /// A button on its object shows the object of the video player, where the item has a film.
  engine::Ref<ui::media::CachedTextureDownloader> imageDownloader;
  engine::Ref<engine::VideoPlayer> videoPlayer;
  engine::Ref<engine::Label> title, description, priceText, date, amount;
  engine::Ref<engine::Transform> videoPlayButtonTransform;  // none: "Play" below the downloader

  const std::optional<NFTCollectionItem>& displayedItem() const { return _displayedItem; }

  /// Both activate its object.
  void SetNFTItem(const NFTInventoryItem& item);
  void SetNFTItem(const NFTCollectionItem& item, engine::Ref<engine::Texture> picture);
  void SetNFTItemPriceString(const std::string& text);
  /// Who isn't signed in is asked to.
  void Buy();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Show(const NFTCollectionItem& item);
  void OfferVideo();
  void OpenVideo();
  void OnItemPictureDownloaded(engine::Ref<engine::Texture> picture);

  std::optional<NFTCollectionItem> _displayedItem;
};
BOOST_DESCRIBE_STRUCT(NFTImageWithDescription, (),
                      (paymentHandler, rawImage, imageDownloader, videoPlayer, title, description,
                       priceText, date, amount, videoPlayButtonTransform, SetNFTItemPriceString,
                       Buy))

/// Frees the button on its object while what a card shows can be bought in the chosen way.
class NFTBuyButton : public engine::Component {
 public:
  engine::Ref<GetBalanceApiRequest> balanceRequest;
  engine::Ref<NFTImageWithDescription> nftItem;

 protected:
  void WhenCreated() override { btn = Owner().Get<engine::Button>(); }
  void EachFrame() override;

 private:
  engine::Ref<engine::Button> btn;
};
BOOST_DESCRIBE_STRUCT(NFTBuyButton, (), (balanceRequest, nftItem))

/// A card for each thing that the person owns. A click shows it on a larger one.
class NFTGallery : public Gallery {
 public:
  engine::Ref<engine::SceneObject> galleryElementTemplate;
  engine::Ref<NFTImageWithDescription> nftItemWithDescription;

  void CreateGalleryFromCollection(const std::vector<NFTInventoryItem>& items);
};
BOOST_DESCRIBE_STRUCT(NFTGallery, (),
                      (galleryElementTemplate, nftItemWithDescription, CreateGalleryFromCollection))

/// A card for each product of a kind, with its price in dollars.
class ProductsCollection : public Gallery {
 public:
  std::string prefix;  // which products
  engine::Ref<engine::SceneObject> itemDescriptionTemplate;

  /// After a failure the cards stay.
  void GetCollection() { StartRoutine(Read()); }

 protected:
  void WhenStarted() override { itemDescriptionTemplate->SetActive(false); }

 private:
  engine::Routine Read();
};
BOOST_DESCRIBE_STRUCT(ProductsCollection, (), (prefix, itemDescriptionTemplate, GetCollection))

}  // namespace zevrin::commerce::collectables
