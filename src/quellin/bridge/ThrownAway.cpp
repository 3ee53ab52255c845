#include "quellin/bridge/ThrownAway.h"

#include <algorithm>

#include "engine/loop/Clock.h"

namespace quellin::bridge {

ThrownAway::ThrownAway(core::IClient& client) : client_(client) {
  client.OnAuthorityRequestRejected.Add(this, &ThrownAway::HandleRejected);
}

void ThrownAway::Add(std::string id, const sync::NetworkEntityState* state) {
  things_.push_back({.id = std::move(id)});
  if (!state) return;
  things_.back().entity = state->entityID;
  things_.back().isOrphan = state->isOrphaned;
}

bool ThrownAway::Take(const std::string& id, const EntityWithMeta& meta) {
  const auto found = std::ranges::find(things_, id, &Thing::id);
  if (id.empty() || found == things_.end()) return false;
  found->entity = meta.entityId;
  found->isOrphan = meta.isOrphan;
  return true;
}

void ThrownAway::Step() {
  std::erase_if(things_, [&](Thing& each) { return each.entity.IsValid() && End(each); });
}

/// False while somebody else has it.
bool ThrownAway::End(Thing& thing) {
  constexpr double kSecondsBetweenRequests = 0.5;
  if (!client_.EntityExists(thing.entity)) return true;
  if (client_.HasAuthorityOverEntity(thing.entity, AuthorityType::State)) {
    client_.DestroyEntity(thing.entity);
    return true;
  }
  const double now = engine::Clock::UnscaledNow();
  if (now - thing.askedAt < kSecondsBetweenRequests) return false;
  thing.askedAt = now;
  if (thing.isOrphan) {
    client_.SendAdoptOrphanRequest(thing.entity);
  } else {
    client_.SendAuthorityRequest(thing.entity, AuthorityType::Full);
  }
  return false;
}

/// Somebody has taken it in hand meanwhile: it is his.
void ThrownAway::HandleRejected(core::AuthorityRequestRejection rejection) {
  std::erase_if(things_, [&](const Thing& each) { return each.entity == rejection.entityID; });
}

void ThrownAway::HandleDisconnected() {
  for (Thing& each : things_) each = {.id = std::move(each.id)};
}

}  // namespace quellin::bridge
