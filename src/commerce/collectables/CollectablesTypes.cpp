/*
 * Registers the module's components with the engine's type table. RegisterCollectablesTypes adds
 * the catalogue classes itself and leaves cards, lootboxes and stands to one helper each. Where a
 * class needs more than Types::Add does by itself, properties and methods are chained on by hand.
 */
#include "commerce/collectables/CollectablesTypes.h"

#include "commerce/collectables/Lootboxes.h"
#include "commerce/collectables/StandRent.h"
#include "commerce/collectables/ZevNFTCatalogName.h"
#include "engine/scene/ForSpaces.h"

namespace zevrin::commerce::collectables {

using engine::Types;

namespace {

void RegisterCards() {
  using Card = NFTImageWithDescription;
  // SetNFTItem is overloaded, so its bare address would be ambiguous. The cast picks the version
  // for inventory entries; the one that takes a picture isn't registered.
  Types::Add<Card>()
      .Method<static_cast<void (Card::*)(const NFTInventoryItem&)>(&Card::SetNFTItem)>(
          "SetNFTItem");
  Types::Add<NFTBuyButton>();
  Types::Add<NFTGallery>();
  Types::Add<ProductsCollection>();
}

void RegisterLootboxes() {
  Types::Add<GetLootboxRequest>();
  Types::Add<LootboxPoolsGetRequest>();
  Types::Add<LootBoxBuyApiRequest>();
  Types::Add<OpenLootBoxRequest>();
  Types::Add<LootBoxZvnPricingInvoker>();
  Types::Add<ZevLootboxPool>();
  Types::Add<ZevLootboxBuy>();
  Types::Add<LootBoxItemPopup>();
  Types::Add<LootBoxesGallery>();
  Types::Add<ZevLootbox>();
}

void RegisterStands() {
  using Stand = StandNFTRentBehaviour;
  Types::Add<NFTStandsCollectionRequest>();
  Types::Add<NFTMyStandsRequest>();
  Types::Add<StandNFT>();
  Types::Add<UploadStandId>();
  // The names are given as text, so renaming a member in C++ doesn't change the name it is
  // registered under.
  Types::Add<Stand>()
      .Property<&Stand::owner_id>("owner_id")
      .Property<&Stand::isActive>("isActive")
      .Property<&Stand::isRented>("isRented")
      .Property<&Stand::rentPrice>("rentPrice")
      .Method<&Stand::SetRentPrice>("SetRentPrice");
  Types::Add<NFTStandRentUI>();
}

}  // namespace

void RegisterCollectablesTypes() {
  // It has a name so that it lasts until the function ends, through the helpers too. An unnamed
  // temporary would be gone before the first Add.
  const engine::ForSpaces all;
  Types::Add<GetNFTCollectionRequest>();
  Types::Add<NFTGetCatalogNameRequest>();
  Types::Add<ZevNFTCatalogName>();
  Types::Add<GetNFTInventoryRequest>();
  Types::Add<NFTCollectionBehaviour>();
  Types::Add<NFTCreateBehaviour>();
  RegisterCards();
  RegisterLootboxes();
  RegisterStands();
}

}  // namespace zevrin::commerce::collectables
