/*
 * Builds catalogue and inventory items locally, stamping a catalogue item with the current UTC
 * time.
 */
#include "commerce/BuyRecords.h"

#include "engine/loop/Clock.h"

namespace zevrin::commerce {

NFTCollectionItem::NFTCollectionItem(int id, std::string name, std::string description,
                                     std::string picture, std::string video, int price)
    : id(id),
      name(std::move(name)),
      description(std::move(description)),
      picture(std::move(picture)),
      video(std::move(video)),
      price(price),
      created_at(engine::Clock::Utc()),
      updated_at(created_at) {}

// Both ids are copied before the item is moved, since members are initialised in the order of
// their declaration.
NFTInventoryItem::NFTInventoryItem(NFTCollectionItem item)
    : id(item.id), catalog_nft_id(item.id), catalog_nft(std::move(item)) {}

}  // namespace zevrin::commerce
