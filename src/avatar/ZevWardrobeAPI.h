#pragma once
#include <algorithm>
#include <map>

#include "engine/scene/Types.h"
#include "engine/web/WebRequest.h"

namespace zevrin::avatar {

/// Knows which things of the wardrobe the player owns, by their titles in the catalog, and shows
/// only these. It asks the backend once, when it starts.
class ZevWardrobeAPI : public engine::Component {
 public:
  /// The one that others ask.
  inline static engine::Ref<ZevWardrobeAPI> instance;
  static bool IsItemAvailable(const std::string& itemID);
  static const std::vector<std::string>& GetItemsList() { return instance->availableItems; }

  engine::Event<> onItemsAvailabilityChanged;
  engine::Event<std::string> onItemAdded;
  engine::Event<std::string> onItemRemoved;
  /// Some are on the panel of special avatars.
  engine::Event<bool> OnSpecialAvatarsAvailable;

  /// Knows only what it has heard itself, and nobody else asks it.
  bool isByItself = false;
  std::vector<std::string> availableItems;  // as often as they were added
  /// What the wardrobe shows: objects named like their titles.
  std::vector<engine::Ref<engine::SceneObject>> gameObjectsList;

  void SetItemAvailable(const std::string& itemID);
  void SetItemsAvailable(const std::vector<std::string>& itemsList);
  void SetItemUnavailable(const std::string& itemID);
  void SetAllItemsAvailable();
  void UpdateAvailability();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  using Answer = void (ZevWardrobeAPI::*)(const engine::WebRequest& request);

  bool Has(const std::string& itemID) const {
    return std::ranges::count(availableItems, itemID) > 0;
  }
  engine::Routine Initialize();
  engine::Routine Ask(std::string url, Answer answer);
  void TakeCatalog(const engine::WebRequest& request);
  void TakeBackpack(const engine::WebRequest& request);
  void AddItem(const std::string& itemID);
  void WearIfSpecial(engine::SceneObject& item);

  inline static std::map<int, std::string> itemsIDs_;  // titles
};
BOOST_DESCRIBE_STRUCT(ZevWardrobeAPI, (),
                      (onItemsAvailabilityChanged, onItemAdded, onItemRemoved,
                       OnSpecialAvatarsAvailable, isByItself, availableItems, gameObjectsList,
                       SetItemAvailable, SetItemsAvailable, SetItemUnavailable,
                       SetAllItemsAvailable, UpdateAvailability))

}  // namespace zevrin::avatar
