/*
 * Makes its button usable only while the wardrobe has the item zevButtonID, first by asking at
 * start and then by following the wardrobe's events.
 */
#include "avatar/ZevButtonVariantBehaviour.h"

#include "avatar/ZevWardrobeAPI.h"
#include "engine/ui/Button.h"

namespace zevrin::avatar {

// The wardrobe's instance is set when that is created, which must have happened by now.
void ZevButtonVariantBehaviour::WhenStarted() {
  ZevWardrobeAPI::instance->onItemAdded.Add(this, &ZevButtonVariantBehaviour::WhenAdded);
  ZevWardrobeAPI::instance->onItemRemoved.Add(this, &ZevButtonVariantBehaviour::WhenRemoved);
  // On a tab that is opened late, it has missed the news.
  Follow(zevButtonID, isAvailable || ZevWardrobeAPI::IsItemAvailable(zevButtonID));
}

void ZevButtonVariantBehaviour::Follow(const std::string& item, bool available) {
  // The events tell of any item, not just this one.
  if (item != zevButtonID) return;
  isAvailable = available;
  UpdateButton();
}

void ZevButtonVariantBehaviour::UpdateButton() {
  engine::Ref(Owner().Get<engine::Button>())->interactable = isAvailable;
}

}  // namespace zevrin::avatar
