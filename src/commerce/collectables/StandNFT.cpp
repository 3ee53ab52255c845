/*
 * Puts the picture of one collection item on a surface in the scene and opens its card on demand,
 * while a second component reads a list of ids from the web and deals them out to a row of such
 * surfaces. An enabled stand looks its item up again whenever the collection reports an update and
 * keeps a copy in displayedItem. The picture comes later, through OnTextureDownloaded, which also
 * fits the surface to it. The card is filled from the same copy, so a lookup has to succeed before
 * the card can open.
 */
#include "commerce/collectables/StandNFT.h"

#include "content/AddressablesConfig.h"
#include "engine/text/Format.h"
#include "engine/ui/Canvas.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"

namespace zevrin::commerce::collectables {

using engine::Format, engine::LogError, engine::LogWarning;
using engine::Ref, engine::Seen, engine::Texture;

void StandNFT::WhenEnabled() {
  nftCollectionHolder->onCollectionUpdated.Add(this, &StandNFT::UpdateDisplayedImage);
  // OpenNFTItemMenu climbs from the card to this object and switches on what it passes. From a
  // card elsewhere it would climb to the root, so such a card is given up for one found below.
  if (imageWithDescription && !imageWithDescription->GetTransform().IsBelowOrSame(GetTransform())) {
    LogWarning(Format("[StandNFT] imageWithDescription {0} is not a child of {1}. Please fix this "
                      "in the inspector.",
                      imageWithDescription->Owner().name, Owner().name),
               this);
    imageWithDescription = Owner().GetDownwards<NFTImageWithDescription>(Seen::All);
  }
  // A collection that is ready already may not report again soon, so the stand doesn't wait for
  // it.
  if (nftCollectionHolder->initialized()) UpdateDisplayedImage();
}

void StandNFT::WhenDisabled() {
  if (!nftCollectionHolder) return;
  nftCollectionHolder->onCollectionUpdated.Remove(this, &StandNFT::UpdateDisplayedImage);
}

void StandNFT::UpdateDisplayedImage() {
  const auto* item = collectionItemName.empty() ? nftCollectionHolder->GetItem(collectionItemID)
                                                : nftCollectionHolder->GetItem(collectionItemName);
  // Listeners of OnUpdated find the new value here already, and it is empty when the lookup
  // failed.
  displayedItem = item ? std::optional(*item) : std::nullopt;
  OnUpdated.Raise(displayedItem.has_value());
  if (!displayedItem) {
    return LogError(Format("[StandNFT] couldn't find item to display id:{0} name:{1}",
                           collectionItemID, collectionItemName),
                    this);
  }
  // Taken off before it is added, so that repeated updates don't leave it listening several times
  // over.
  textureDownloader->onDownloaded.Remove(this, &StandNFT::OnTextureDownloaded);
  textureDownloader->onDownloaded.Add(this, &StandNFT::OnTextureDownloaded);
  textureDownloader->StopRoutines();  // the picture of the item before must not come after this
  textureDownloader->DownloadOrApplyFromCache(displayedItem->picture);
  if (textName && !displayedItem->name.empty()) textName->text = displayedItem->name;
}

void StandNFT::OnTextureDownloaded(Ref<Texture> texture) {
  TakeShapeOf(*texture);
  displayRenderer->OwnMaterial().textures["_MainTex"] = texture;
}

// The black base leaves the picture to the emission map alone, and white keeps its colours as they
// are. The keyword switches emission on in the shader and is added once.
void StandNFT::SetTextureToDisplay(Ref<Texture> texture) {
  auto& material = displayRenderer->OwnMaterial();
  material.textures["_EmissionMap"] = texture;
  if (!material.Has("_EMISSION")) material.keywords.emplace_back("_EMISSION");
  material.colors["_EmissionColor"] = engine::Color::white;
  material.colors["_BaseColor"] = engine::Color::black;
}

void StandNFT::FixAspect() {
  TakeShapeOf(*Ref(displayRenderer->sharedMaterials.at(0)->FindTexture("_MainTex")));
}

void StandNFT::TakeShapeOf(const Texture& texture) {
  // A side of 0 would end in a division by zero, here or in the scale below.
  if (texture.Width() < 1 || texture.Height() < 1) return;
  const float aspect = static_cast<float>(texture.Width()) / static_cast<float>(texture.Height());
  engine::LogInfo(
      Format("[StandNFT] aspectRatio {0}/{1} = {2} ", texture.Width(), texture.Height(), aspect),
      this);
  auto& display = displayRenderer->GetTransform();
  const auto scale = display.LocalScale();
  // With a width of 3, a picture of 1024 by 512 has an aspect of 2 and gets a height of 1.5.
  display.SetLocalScale({scale.x, scale.x / aspect, scale.z});
}

void StandNFT::ResetAspect() {
  auto& display = displayRenderer->GetTransform();
  const float width = display.LocalScale().x;
  // Depth becomes the width too, whereas TakeShapeOf leaves it alone.
  display.SetLocalScale({width, width, width});
}

void StandNFT::OpenNFTItemMenu() {
  if (!displayedItem) {  // its card would be an empty one
    session::ShowToast(ui::NotificationType::Failed, "notread");
    return LogWarning("[StandNFT] displayedItem is NULL", this);
  }
  // One inactive parent is enough to hide the card, so each one between it and this object is
  // switched on.
  for (auto* above = imageWithDescription->GetTransform().Parent();
       above && above != &GetTransform(); above = above->Parent()) {
    above->Owner().SetActive(true);
  }
  ShowCanvas();
  imageWithDescription->SetNFTItem(NFTInventoryItem(*displayedItem));
}

void StandNFT::ShowCanvas() {
  const auto& card = imageWithDescription->Owner();
  if (auto* canvas = card.GetUpwards<engine::Canvas>(Seen::All)) {
    return canvas->Owner().SetActive(true);
  }
  LogError(Format("[StandNFT] canvas in {0} parent not found!", card.name), this);
}

namespace {

/// Tells a list without entries from something else, such as the page of an error.
struct StandFile {
  std::optional<std::vector<DataStandNFT>> stands;
};
BOOST_DESCRIBE_STRUCT(StandFile, (), (stands))

}  // namespace

engine::Routine UploadStandId::Read(std::string url) {
  engine::WebRequest request("GET", content::AddressablesConfig::AddressOf(url));
  request.Send();
  co_await request.Completion();
  const auto file = session::ReadAnswer<StandFile>(request);
  // A failed read changes nothing: the stands keep their ids, and their parent stays hidden or
  // shown as it was.
  if (!file || !file->stands) {
    engine::LogInfo("Error getting request", this);
    co_return;
  }
  standArray = {*file->stands};
  HandOut();
}

void UploadStandId::HandOut() {
  // Pairs them by position until the shorter list ends: with five stands and three entries, the
  // last two stands keep the ids they had.
  for (std::size_t i = 0; i < std::min(standNFTs.size(), standArray.stands.size()); ++i) {
    auto& stand = *standNFTs[i];
    stand.collectionItemID = standArray.stands[i].id;
    // One that is hidden looks for its item when it is shown.
    if (stand.IsActiveAndEnabled() && stand.nftCollectionHolder->initialized()) {
      stand.UpdateDisplayedImage();
    }
  }
  // Comes after the ids, because stands that this enables look for their item at once.
  NFTCollectionStands->SetActive(true);
  OnLoaded.Raise();
}

}  // namespace zevrin::commerce::collectables
