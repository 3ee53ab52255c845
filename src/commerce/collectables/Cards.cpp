/*
 * Fills cards from inventory entries, catalogue items or products, and builds the lists of such
 * cards. Both ways of setting a card go through Show, which keeps a copy of the item; the picture
 * then reaches the card through the downloader's event, after a download or raised by hand with a
 * texture that is already there. The kept copy is what the film, the purchase and the buy button
 * read later. The gallery and the product list clear their old cards before they add new ones.
 */
#include "commerce/collectables/Cards.h"

#include "commerce/ZevOrdersRequest.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "session/AuthPopUp.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"
#include "session/ZevConfig.h"
#include "ui/ClickRelay.h"
#include "ui/media/RawImageExtensions.h"

namespace zevrin::commerce::collectables {

using engine::Format, engine::LogInfo, engine::Ref;
using session::AuthPopUp, session::ZevConfig;

namespace {

using ProductsResponse = session::ZevResponse<std::vector<Product>>;

void Write(const Ref<engine::Label>& label, const std::string& text) {
  if (label) label->text = text;
}

/// What is no web address lies in the backend's storage.
void CompleteAddress(std::string& address, const char* what) {
  // Empty stays empty, and OfferVideo relies on that when it tests the address afterwards. The
  // test for "http" lets "https" through as well; "a/b.png" becomes the API address of
  // "/storage/a/b.png".
  if (address.empty() || address.starts_with("http")) return;
  engine::LogWarning(
      Format("[NFTImageWithDescription] NFTCollectionItem item.{0} url seems to be incorrect: {1}",
             what, address));
  address = session::ApiUrl("/storage/" + address);
}

}  // namespace

void NFTImageWithDescription::WhenEnabled() {
  imageDownloader->onDownloaded.Add(this, &NFTImageWithDescription::OnItemPictureDownloaded);
}

void NFTImageWithDescription::WhenDisabled() {
  if (!imageDownloader) return;
  imageDownloader->onDownloaded.Remove(this, &NFTImageWithDescription::OnItemPictureDownloaded);
}

void NFTImageWithDescription::SetNFTItem(const NFTInventoryItem& item) {
  // Show must come first, because it fills the copy that the next line refers to. The addresses
  // are then completed in that copy, and the caller's item stays as it was.
  Show(item.catalog_nft);
  auto& shown = *_displayedItem;
  CompleteAddress(shown.picture, "picture");
  imageDownloader->DownloadOrApplyFromCache(shown.picture);
  OfferVideo();
  // An item without a token price shows its price in dollars, over the "0 ZVN" that Show has just
  // written.
  if (shown.price == 0) Write(priceText, engine::ToText(shown.price_usd) + " USD");
  if (date) ShowDate(*date, item.created_at, "dd MMMM yyyy, H:mm");
  if (item.amount > 1) Write(amount, Format("{0} pcs", item.amount));
  if (paymentHandler) paymentHandler->SetId(shown.id);
}

void NFTImageWithDescription::SetNFTItem(const NFTCollectionItem& item,
                                         Ref<engine::Texture> picture) {
  Show(item);
  // Raising the event by hand sends a ready texture down the same path as a downloaded one, so
  // OnItemPictureDownloaded fits it too.
  imageDownloader->onDownloaded.Raise(picture);
}

void NFTImageWithDescription::Show(const NFTCollectionItem& item) {
  // The card listens to the downloader only while it is enabled, so it is activated before a
  // picture can be announced.
  Owner().SetActive(true);
  imageDownloader->StopRoutines();  // the picture of the item before must not come after this one's
  _displayedItem = item;
  Write(description, item.description);
  Write(title, item.name);
  // This is only the first text for the price: SetNFTItem and SetNFTItemPriceString may write over
  // it, and so have to run after Show.
  Write(priceText, Format("{0} ZVN", item.price));
}

void NFTImageWithDescription::SetNFTItemPriceString(const std::string& text) {
  Write(priceText, text);
}

void NFTImageWithDescription::OfferVideo() {
  auto& video = _displayedItem->video;
  // The search by name happens only while the field is empty; what it finds is kept for the items
  // that follow.
  if (!videoPlayButtonTransform) {
    videoPlayButtonTransform = imageDownloader->GetTransform().Find("Play");
  }
  if (videoPlayButtonTransform) videoPlayButtonTransform->Owner().SetActive(!video.empty());
  CompleteAddress(video, "video");
  if (video.empty() || !videoPlayer) return;
  videoPlayer->SetUrl(video);
  if (auto* button = imageDownloader->Owner().Get<engine::Button>()) {
    // Removing before adding keeps the handler registered once, however many items the card shows
    // in turn. Otherwise one click would call it several times.
    button->OnClick.Remove(this, &NFTImageWithDescription::OpenVideo);
    button->OnClick.Add(this, &NFTImageWithDescription::OpenVideo);
  }
}

void NFTImageWithDescription::OpenVideo() {
  // The handler stays on the button when a later item has no film, since OfferVideo returns before
  // it touches the button. This test makes such a click do nothing.
  if (!_displayedItem->video.empty()) videoPlayer->Owner().SetActive(true);
}

void NFTImageWithDescription::OnItemPictureDownloaded(Ref<engine::Texture> picture) {
  // The texture goes in first, because both calls below work on the image that holds it.
  rawImage->texture = picture;
  ui::media::RestoreAspectRatio(*rawImage);
  ui::media::FitInParent(*rawImage);
}

void NFTImageWithDescription::Buy() {
  // The attempt isn't remembered: after signing in, the person has to press the button again.
  if (!ZevConfig::IsLoggedIn()) {
    AuthPopUp::Instance->EnablePanel(0);
    return AuthPopUp::Instance->SetPanel(true);
  }
  if (!paymentHandler) {
    return engine::LogError(
        "[NFTImageWithDescription] " + Owner().name + " payment handler is missing", this);
  }
  if (_displayedItem && paymentHandler->CurrentId() != _displayedItem->id) {
    paymentHandler->SetId(_displayedItem->id);  // other cards may share it
  }
  paymentHandler->RequestPayment();
}

void NFTBuyButton::EachFrame() {
  if (!nftItem || !nftItem->paymentHandler || !ZevConfig::IsLoggedIn()) return;
  const auto& item = nftItem->displayedItem();
  const bool isFromBalance = nftItem->paymentHandler->paymentType == PaymentType::ZVN;
  // The balance counts only when tokens are the way to pay. With a price of 50 and a balance of 40
  // the button is locked for ZVN and free for another payment type. Without an item it is locked
  // either way.
  btn->interactable = item && (!isFromBalance || balanceRequest->balance() >= item->price);
}

void NFTGallery::CreateGalleryFromCollection(const std::vector<NFTInventoryItem>& items) {
  Clear();
  for (const auto& item : items) {
    // Entries without a name get no card. Those with id 0 do get one, since GetNFTInventoryRequest
    // names them "[DELETED]".
    if (item.catalog_nft.name.empty()) continue;
    auto& card = AddElement(*galleryElementTemplate, item.catalog_nft.name);
    Ref(card.Get<NFTImageWithDescription>())->SetNFTItem(item);
    if (auto* button = card.Get<engine::Button>()) {
      // The item is captured by value, because the click comes long after the loop's reference has
      // ended.
      ui::ClickRelay::Add(*button, this,
                          [this, item] { nftItemWithDescription->SetNFTItem(item); });
    }
  }
}

engine::Routine ProductsCollection::Read() {
  const auto request = session::BearerGet(
      session::ApiUrl("/api/v1/products?prefix=" + engine::PercentEncode(prefix)));
  co_await session::SendAndLog(request);
  const auto answer = session::ReadAnswer<ProductsResponse>(request);
  // Leaving before Clear is what keeps the old cards after a failure.
  if (!answer) co_return;
  LogInfo("[ProductsCollection] " + request.Body(), this);
  LogInfo(Format("[ProductsCollection] {0} products", answer->data.size()), this);
  Clear();
  for (const auto& product : answer->data) {
    LogInfo(Format("[ProductsCollection] {0} price: {1} amount: {2}", product.name, product.price,
                   product.amount),
            this);
    const Ref card = AddElement(*itemDescriptionTemplate, product.name)
                         .GetDownwards<NFTImageWithDescription>(engine::Seen::All);
    // A product is dressed up as an inventory entry so that the card can be filled in the usual
    // way. It has no film, and its token price is 0.
    card->SetNFTItem(NFTInventoryItem(
        NFTCollectionItem(product.id, product.name, product.description, product.img, "", 0)));
    // This has to follow SetNFTItem, which writes a price of its own. A price of "4.99" reads
    // "$4.99".
    card->SetNFTItemPriceString('$' + product.price);
  }
}

}  // namespace zevrin::commerce::collectables
