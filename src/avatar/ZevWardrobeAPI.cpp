/*
 * Keeps the list of items that the player owns and switches the wardrobe's objects on or off by
 * it. At start, Initialize waits for the catalog and then for the backpack, which gives only ids;
 * their titles come from the catalog. The titles found go to SetItemsAvailable, which announces
 * each item and then updates the objects, matched by name. A component that is by itself goes by
 * its own list, the others by that of the shared instance.
 */
#include "avatar/ZevWardrobeAPI.h"

#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Encoding.h"
#include "engine/ui/Button.h"
#include "session/BaseZevApiRequest.h"
#include "session/ZevConfig.h"

namespace zevrin::avatar {

using namespace engine;
using session::ZevConfig;

namespace {

struct ItemInCatalog {
  int id = 0;
  std::string title;
};
BOOST_DESCRIBE_STRUCT(ItemInCatalog, (), (id, title))

struct ItemInBackpack {
  int catalog_id = 0;
};
BOOST_DESCRIBE_STRUCT(ItemInBackpack, (), (catalog_id))

template <class Item>
std::vector<Item> ItemsIn(const std::string& body) {
  using Response = session::ZevResponse<std::optional<std::vector<Item>>>;
  const auto response = FromJson<Response>(ParseJson(body));
  // An empty list is a valid answer and gives no items; only a missing one throws.
  if (!response.data) throw std::runtime_error("The answer has no data");
  return *response.data;
}

}  // namespace

void ZevWardrobeAPI::WhenCreated() {
  if (isByItself) return;
  // The first one created stays the shared one. A later one still runs, but UpdateAvailability
  // goes by the first one's list.
  if (instance) return LogError(Describe() + " instance already exists!", this);
  instance = this;
}

void ZevWardrobeAPI::WhenStarted() {
  // Done before any answer is there, so that objects not yet known to be owned are hidden during
  // the requests, or when nobody is logged in.
  UpdateAvailability();
  StartRoutine(Initialize());
}

Routine ZevWardrobeAPI::Initialize() {
  if (!ZevConfig::IsLoggedIn()) {
    LogWarning("[ZevWardrobeAPI] User Profile NOT found! (user_id == 0) ", this);
    co_return;
  }
  // Ask only logs a failed request and then ends normally, so the backpack is requested in any
  // case.
  co_await Ask(session::ApiUrl("/api/v1/catalog"), &ZevWardrobeAPI::TakeCatalog);
  // Read after the wait, so a profile that has changed during it counts.
  const auto profile = ZevConfig::userProfile().value_or(session::UserProfile());
  LogInfo("[ZevWardrobeAPI] Profile found. user_id = " + ToText(profile.user_id) +
              "; email = " + profile.email,
          this);
  co_await Ask(session::ApiUrl("/api/v1/backpack-common?email=") + PercentEncode(profile.email),
               &ZevWardrobeAPI::TakeBackpack);
}

// The url is taken by value, so the routine has its own copy across the wait.
Routine ZevWardrobeAPI::Ask(std::string url, Answer answer) {
  WebRequest request("GET", url);
  session::AddBearer(request);
  request.Send();
  co_await request.Completion();
  if (request.Result() == WebResult::Success) {
    Guarded(url, this, [&] { (this->*answer)(request); });
  } else {
    // A protocol error means that the server did answer, but with an error status.
    const bool isAnswer = request.Result() == WebResult::ProtocolError;
    LogError(url + (isAnswer ? ": HTTP Error: " : ": Error: ") + request.Error(), this);
  }
}

void ZevWardrobeAPI::TakeCatalog(const WebRequest& request) {
  // The map is static and may hold the titles from an earlier component, whose ids would be taken
  // for duplicates below.
  itemsIDs_.clear();
  for (const auto& item : ItemsIn<ItemInCatalog>(request.Body())) {
    const std::string id = ToText(item.id);
    LogInfo("[ZevWardrobeAPI] Catalog Item.id '" + id + "' == " + item.title, this);
    // emplace leaves an existing entry alone and reports false. The exception ends the reading
    // there, and the titles taken so far stay.
    if (!itemsIDs_.emplace(item.id, item.title).second) {
      throw std::runtime_error("The catalog has the id " + id + " twice");
    }
  }
}

void ZevWardrobeAPI::TakeBackpack(const WebRequest& request) {
  LogInfo(request.Address() + ":\nReceived! \n" + request.Body(), this);
  // Gathered first and handed over together, so the objects are updated once and not for each
  // item.
  std::vector<std::string> owned;
  for (const auto& item : ItemsIn<ItemInBackpack>(request.Body())) {
    const auto found = itemsIDs_.find(item.catalog_id);
    if (found == itemsIDs_.end()) {
      LogWarning(
          "[ZevWardrobeAPI] Item.id '" + ToText(item.catalog_id) + "' is not found in itemsIDs",
          this);
      continue;
    }
    LogInfo("[ZevWardrobeAPI] " + found->second + " was found in common backpack", this);
    owned.push_back(found->second);
  }
  SetItemsAvailable(owned);
}

bool ZevWardrobeAPI::IsItemAvailable(const std::string& itemID) {
  return instance && instance->Has(itemID);
}

void ZevWardrobeAPI::AddItem(const std::string& itemID) {
  // Listed before the event is raised, so a listener that looks into the list finds the item
  // there.
  availableItems.push_back(itemID);
  LogInfo(itemID + " item available!", this);
  onItemAdded.Raise(itemID);
}

void ZevWardrobeAPI::SetItemAvailable(const std::string& itemID) {
  AddItem(itemID);
  UpdateAvailability();
}

void ZevWardrobeAPI::SetItemsAvailable(const std::vector<std::string>& itemsList) {
  for (const auto& item : itemsList) AddItem(item);
  UpdateAvailability();
}

// Takes out one entry at most: an item that was added twice is still in the list after the first
// call.
void ZevWardrobeAPI::SetItemUnavailable(const std::string& itemID) {
  const auto found = std::ranges::find(availableItems, itemID);
  if (found != availableItems.end()) availableItems.erase(found);
  LogInfo(itemID + " item no longer available!", this);
  onItemRemoved.Raise(itemID);
  UpdateAvailability();
}

void ZevWardrobeAPI::SetAllItemsAvailable() {
  for (const auto& item : std::vector(gameObjectsList)) {
    if (item) SetItemAvailable(item->name);
  }
}

void ZevWardrobeAPI::UpdateAvailability() {
  // Goes over a copy, because the clicks in WearIfSpecial run listeners, and a change they made to
  // gameObjectsList would invalidate the loop's iterators.
  for (const auto& item : std::vector(gameObjectsList)) {
    if (!item) continue;
    const bool isAvailable = isByItself ? Has(item->name) : IsItemAvailable(item->name);
    item->SetActive(isAvailable);
    if (isAvailable) WearIfSpecial(*item);
  }
  LogInfo("[ZevWardrobeAPI] UpdateAvailability", this);
  // Raised last, when all objects have been switched.
  onItemsAvailabilityChanged.Raise();
}

// Who owns a special avatar wears it.
void ZevWardrobeAPI::WearIfSpecial(SceneObject& item) {
  auto* button = item.Get<Button>();
  if (!button) return;
  // Looks through everything above the item, at any depth, but not at the item itself. If no panel
  // of that name is found, the button isn't clicked.
  for (auto* at = item.GetTransform().Parent(); at; at = at->Parent()) {
    if (at->Owner().name != "Special Avatar Subtype Panel") continue;
    OnSpecialAvatarsAvailable.Raise(true);
    button->OnClick.Raise();
    return;
  }
}

}  // namespace zevrin::avatar
