/*
 * Looks the chosen value up in the list; an empty one blocks every value. `OnBlocked` listeners
 * still see `isBlocked` false.
 */
#include "avatar/AllowedVariantsSetup.h"

namespace zevrin::avatar {

void AllowedVariantsSetup::UpdateBlock() {
  const bool isAllowed = std::ranges::count(allowedVariants, Variable->Get()) > 0;
  if (isAllowed) {
    isBlocked = false;
    OnAllowed.Raise();
  } else if (!isBlocked) {
    OnBlocked.Raise();
    isBlocked = true;
  }
}

}  // namespace zevrin::avatar
