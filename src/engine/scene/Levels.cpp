/*
 * Limits how deep a tree may grow while a stranger acts; the program itself has no limit.
 */
#include "engine/scene/Levels.h"

#include <algorithm>

#include "engine/scene/Foreign.h"
#include "engine/scene/Transform.h"

namespace engine {

static bool FitsInto(int levels, const Transform& branch) {
  return levels > 0 && std::ranges::all_of(branch.Children(), [&](const Transform* child) {
           return FitsInto(levels - 1, *child);
         });
}

bool HasRoomBelow(const Transform& place, const Transform* branch) {
  if (!Foreign::Acts()) return true;
  int levels = 1000;
  // The place counts too: below a root, 999 levels are left for the branch, its own top included.
  for (const Transform* at = &place; at && levels > 0; at = at->Parent()) --levels;
  return branch ? FitsInto(levels, *branch) : levels > 0;
}

}  // namespace engine
