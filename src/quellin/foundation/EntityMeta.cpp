/*
 * Puts an entity's meta record on one line for reading: a dash without meta, the destroy reason
 * once destroyed, orphan state and LOD otherwise.
 */
#include "quellin/foundation/EntityMeta.h"

#include "quellin/foundation/Text.h"

namespace quellin {

std::string EntityWithMeta::ToString() const {
  if (!hasMeta) return "-";
  const auto text =
      TextOf("(", operation, ") EntityId: ", entityId, ", HasStateAuthority: ", hasStateAuthority,
             ", HasInputAuthority: ", hasInputAuthority);
  if (IsDestroyed()) return TextOf(text, ", DestroyReason: ", destroyReason);
  return TextOf(text, ", IsOrphan: ", isOrphan, ", LOD: ", lod);
}

}  // namespace quellin
