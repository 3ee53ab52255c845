/*
 * Checks a message against the entity registry at the moment of the call and keeps no verdict, so
 * one that fails now may pass later.
 */
#include "quellin/core/MessageResolver.h"

#include <algorithm>

namespace quellin::core {

bool MessageResolver::IsResolvable(const IEntityCommand& command) {
  if (command.routing == MessageTarget::StateAuthorityOnly &&
      !entityRegistry_.HasAuthorityOverEntity(command.entity, AuthorityType::State)) {
    return false;
  }
  return AreEntitiesKnown(command);
}

bool MessageResolver::AreEntitiesKnown(const IEntityMessage& message) {
  refs_.assign(1, message.entity);
  message.GetEntityRefs(refs_);
  return entityRegistry_.EntityExists(message.entity) &&
         std::ranges::all_of(refs_, [&](const Entity& ref) {
           // An invalid reference holds nothing up, but the message's own entity must exist.
           return !ref.IsValid() || entityRegistry_.EntityExists(ref);
         });
}

}  // namespace quellin::core
