#include "quellin/bridge/ThrownAway.h"

#include <algorithm>

#include "engine/loop/Clock.h"
#include "quellin/sync/AuthorityManager.h"

namespace quellin::bridge {

ThrownAway::ThrownAway(core::IClient& client) : client_(client) {
  client.OnAuthorityRequestRejected.Add(this, &ThrownAway::HandleRejected);
}

void ThrownAway::Add(std::string id, const Entity& entity) {
  constexpr std::size_t kMost = 1000;
  if (things_.size() >= kMost) things_.erase(things_.begin());
  things_.push_back({.id = std::move(id), .entity = entity});
}

bool ThrownAway::Take(const std::string& id, const Entity& entity) {
  const auto found = std::ranges::find(things_, id, &Thing::id);
  if (id.empty() || found == things_.end()) return false;
  found->entity = entity;
  return true;
}

void ThrownAway::Step() {
  for (Thing& each : things_) {
    if (each.entity.IsValid()) End(each);
  }
}

/// As soon as this client has it. That isn't the last word: the line may break before it is heard.
void ThrownAway::End(Thing& thing) {
  constexpr double kSecondsBetweenRequests = 0.5;
  const double now = engine::Clock::UnscaledNow();
  if (!client_.EntityExists(thing.entity)) {
    thing.entity = Entity();
  } else if (client_.HasAuthorityOverEntity(thing.entity, AuthorityType::State)) {
    client_.DestroyEntity(std::exchange(thing.entity, Entity()));
  } else if (now - thing.askedAt >= kSecondsBetweenRequests) {
    thing.askedAt = now;
    sync::AuthorityManager::AskBack(client_, thing.entity);
    client_.SendAdoptOrphanRequest(thing.entity);  // whichever it is: that changes
  }
}

/// Somebody has taken it in hand meanwhile: it is his.
void ThrownAway::HandleRejected(core::AuthorityRequestRejection rejection) {
  std::erase_if(things_, [&](const Thing& each) { return each.entity == rejection.entityID; });
}

void ThrownAway::HandleDisconnected() {
  for (Thing& each : things_) each = {.id = std::move(each.id)};
}

}  // namespace quellin::bridge
