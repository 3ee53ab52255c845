/*
 * Finds what an entity says of one script member: the template's baked description yields
 * component and field, the arrived updates the value.
 */
#include "quellin/sync/SpawnInfo.h"

#include <stdexcept>

#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/QuellinSyncBaked.h"

namespace quellin::sync {

const interpolation::UntypedValue& SpawnInfo::GetBindingValue(std::string_view name) const {
  const auto* baked = QuellinSyncBaked::Find(templateSync->bakedScriptType);
  // A template without a baked description fails like an unknown name.
  const auto* member = baked ? baked->FindMember(name) : nullptr;
  if (!member) throw std::invalid_argument("Could not find binding: " + std::string(name));
  const auto* change = componentUpdates.Find(member->field.component);
  if (!change)
    throw std::invalid_argument("Could not find value for binding: " + std::string(name));
  return member->field.In(*change->data).value;
}

}  // namespace quellin::sync
