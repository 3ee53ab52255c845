/*
 * Translates between the ids that a client uses and those of the room. Only entities that the
 * client has made need an entry in the two maps; others keep index and version and just change
 * their kind. When a client names one of its own before it has been added, ToAbsolute sets an id
 * of the room aside, which Add later claims or the destructor gives back.
 */
#include "local/replication/ClientEntityIDs.h"

namespace zevrin::local {

using quellin::Entity;

namespace {

constexpr std::size_t kMostSetAside = 1000;

}  // namespace

ClientEntityIDs::~ClientEntityIDs() {
  for (const Entity& entity : setAside_) room_.Release(entity);
}

std::optional<Entity> ClientEntityIDs::Add(Entity relative) {
  const auto known = absolutes_.find(relative);
  // An id that was set aside is kept, so messages relayed in the meantime name the right entity. A
  // known one that isn't set aside gets a fresh id.
  if (known != absolutes_.end() && setAside_.erase(known->second) > 0) return known->second;
  const auto absolute = room_.Take();
  if (!absolute) return {};
  absolutes_[relative] = *absolute;
  relatives_[*absolute] = relative;
  return absolute;
}

void ClientEntityIDs::Remove(Entity absolute) {
  const auto relative = relatives_.extract(absolute);
  // The client's id stays, leading to nothing. Were it erased, a late message that names it would
  // make ToAbsolute set an id aside for an entity that is gone.
  if (relative) absolutes_[relative.mapped()] = Entity::InvalidAbsolute;
}

Entity ClientEntityIDs::ToAbsolute(Entity relative) {
  if (!relative.IsClientCreated()) return {relative.index, relative.version, Entity::Absolute};
  if (const auto known = absolutes_.find(relative); known != absolutes_.end()) return known->second;
  // Each of these takes an id from the room, so one client can hold only so many without making
  // the entities.
  if (setAside_.size() == kMostSetAside) return Entity::InvalidAbsolute;
  const auto absolute = Add(relative);
  if (!absolute) return Entity::InvalidAbsolute;
  setAside_.insert(*absolute);
  return *absolute;
}

Entity ClientEntityIDs::ToRelative(Entity absolute) const {
  const auto own = relatives_.find(absolute);
  if (own != relatives_.end()) return own->second;
  return {absolute.index, absolute.version, Entity::Relative};
}

bool ClientEntityIDs::HasRelativeEntityMapped(Entity relative) const {
  return FindAbsoluteEntity(relative).has_value();
}

// Sets nothing aside, unlike ToAbsolute. An entity that was removed is still found, as
// InvalidAbsolute.
std::optional<Entity> ClientEntityIDs::FindAbsoluteEntity(Entity relative) const {
  if (!relative.IsClientCreated())
    return Entity{relative.index, relative.version, Entity::Absolute};
  const auto known = absolutes_.find(relative);
  if (known == absolutes_.end()) return {};
  return known->second;
}

std::optional<Entity> ClientEntityIDs::FindRelativeEntity(Entity absolute) const {
  return ToRelative(absolute);
}

ClientEntityIDs::Error ClientEntityIDs::MapToAbsoluteEntity(Entity relative, bool,
                                                            Entity& absolute) {
  absolute = ToAbsolute(relative);
  return Error::None;
}

ClientEntityIDs::Error ClientEntityIDs::MapToRelativeEntity(Entity absolute, bool,
                                                            Entity& relative) {
  relative = ToRelative(absolute);
  return Error::None;
}

ClientEntityIDs::Error ClientEntityIDs::UnmapRelativeEntity(Entity relative, std::string_view) {
  const auto absolute = FindAbsoluteEntity(relative);
  if (!absolute) return Error::EntityNotFound;
  // Does nothing for an entity that the client hasn't made, as that has no entry; the result is
  // still None.
  Remove(*absolute);
  return Error::None;
}

}  // namespace zevrin::local
