/*
 * Puts the key of a component's preference together: the bare name for the program's own, or the
 * space's place, "//" and the name for a stranger's, which also has limits.
 */
#include "engine/scene/SceneKey.h"

#include "engine/core/Console.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/Component.h"
#include "engine/scene/Foreign.h"

namespace engine {

SceneKey::SceneKey(const Component& keeper, std::string_view name)
    : keeper_(keeper),
      start_(Foreign::Is(keeper) ? keeper.ActsFor().WhichSpace()->place + "//" : ""),
      key_(start_ + std::string(name)),
      isFree_(!Preferences::IsReserved(name)) {}

bool SceneKey::HasRoom(std::size_t octets) const {
  constexpr std::size_t kLongest = 10'000;
  constexpr int kMost = 100;
  // A key that exists can be written again even at the limit of 100.
  const bool hasRoom =
      !Foreign::Is(keeper_) ||
      (octets <= kLongest && (Preferences::Has(key_) || Preferences::Count(start_) < kMost));
  if (!hasRoom) LogWarning("A space can't keep so much: " + key_, &keeper_);
  return hasRoom;
}

}  // namespace engine
