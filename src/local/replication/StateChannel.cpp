/*
 * Fills packets for one client with destroyed entities, commands, inputs and entity changes, in
 * this order, and corrects its own records once the fate of a packet is known. Each step that got
 * something into the packet adds a callback to its outcomes, which on a loss makes the same things
 * due again. For entities this goes through views_: EntitiesInTurn chooses by it, WriteNews moves
 * told ahead, and Settle raises known or takes told back. The callbacks refer to this channel, so
 * it must outlive them.
 */
#include "local/replication/StateChannel.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <ranges>

#include "local/replication/ReplicationRoom.h"
#include "quellin/wire/Serialize.h"

namespace zevrin::local {

using namespace quellin;

namespace {

constexpr std::size_t kEntitiesAtOnce = 32;  // so few are prepared in vain when the packet is full

/// Writes as many as fit and returns their number.
std::size_t WriteChanges(std::span<const EntityChange> changes, const IDefinition& schema,
                         PacketDraft& packet) {
  // Both callers take the returned number as a prefix: the first so many changes count as sent,
  // the rest as not.
  std::vector<Entity> written;
  wire::WriteEntityUpdates(written, changes, packet.frame, schema, packet.ctx);
  return written.size();
}

}  // namespace

void StateChannel::Add(MessageType type, wire::SerializedEntityMessage message) {
  (type == MessageType::Input ? inputs_ : commands_).push_back(std::move(message));
}

// An entity that was sent but not yet confirmed is not known, since told alone has moved.
bool StateChannel::Knows(Entity entity) const {
  const auto view = views_.find(entity);
  return view != views_.end() && view->second.known > 0;
}

void StateChannel::Remove(const RoomEntity& entity, DestroyReason reason) {
  // Without a view the entity was neither offered to this client nor made by it, so there is
  // nothing to take back.
  if (views_.erase(entity.id) > 0) Refuse(ids_.ToRelative(entity.id), reason);
}

// Commands come before news of entities, which may go on for ever.
bool StateChannel::Write(PacketDraft& packet) {
  const auto endOfMessages = wire::NewEndOfMessagesReservationScope(packet.ctx);
  const std::size_t outcomesBefore = packet.outcomes.size();
  WriteFarewells(packet);
  WriteMessages(MessageType::Command, commands_, packet);
  WriteMessages(MessageType::Input, inputs_, packet);
  WriteNews(packet);
  // Each writer that wrote something has added an outcome. The number from before is needed
  // because the packet may come with outcomes already in it.
  if (packet.outcomes.size() == outcomesBefore) return false;
  wire::WriteEndOfMessages(packet.ctx);
  return true;
}

void StateChannel::WriteMessages(MessageType type, Messages& queue, PacketDraft& packet) {
  const auto written = std::make_shared<Messages>();
  wire::WriteMessages(*written, type, queue, packet.ctx);
  if (written->empty()) return;
  packet.outcomes.push_back([&queue, written](bool hasArrived) {
    // Lost messages return to the front in their old order, ahead of those added since. The list
    // is shared because the outcome runs after this function has returned.
    if (!hasArrived) std::ranges::move(*written, std::inserter(queue, queue.begin()));
  });
}

void StateChannel::WriteFarewells(PacketDraft& packet) {
  static const OutgoingEntityUpdate destroyed{.operation = EntityOperation::Destroy};
  std::vector<EntityChange> changes;
  for (const auto& [entity, reason] : farewells_) {
    changes.push_back({entity,
                       &destroyed,
                       {.version = entity.version,
                        .operation = EntityOperation::Destroy,
                        .destroyReason = reason}});
  }
  const auto count = static_cast<std::ptrdiff_t>(WriteChanges(changes, room_.schema, packet));
  if (count == 0) return;
  // Copied before they leave the queue, for the outcome needs them if the packet is lost. Those
  // that did not fit stay for a later packet.
  const std::vector written(farewells_.begin(), farewells_.begin() + count);
  farewells_.erase(farewells_.begin(), farewells_.begin() + count);
  packet.outcomes.push_back([this, written](bool hasArrived) {
    if (!hasArrived) std::ranges::copy(written, std::back_inserter(farewells_));
  });
}

void StateChannel::WriteNews(PacketDraft& packet) {
  const auto entities = EntitiesInTurn();
  std::vector<News> written;
  // A hundred entities are offered as 32, 32, 32 and 4. The first group that does not fit whole
  // ends the loop, but its part that did fit is in written.
  for (std::span<const RoomEntity* const> rest = entities; !rest.empty();) {
    const auto some = rest.first(std::min(rest.size(), kEntitiesAtOnce));
    if (!WriteNews(some, written, packet)) break;
    rest = rest.subspan(some.size());
  }
  if (written.empty()) return;
  packet.outcomes.push_back([this, written](bool hasArrived) { Settle(written, hasArrived); });
}

/// Those that have changed; first the ones that the client has not heard of for longest. A newcomer
/// hears of all in the order in which they came.
std::vector<const RoomEntity*> StateChannel::EntitiesInTurn() const {
  std::vector<std::pair<Revision, const RoomEntity*>> changed;
  for (const auto& [id, entity] : room_.Entities()) {
    if (entity.channel != id_ || entity.IsQuery()) continue;
    const auto view = views_.find(id);
    const Revision told = view == views_.end() ? 0 : view->second.told;
    if (entity.LastChange() > told) changed.emplace_back(told, &entity);
  }
  std::ranges::sort(changed, {},
                    [](const auto& each) { return std::pair(each.first, each.second->created); });
  const auto entities = changed | std::views::values;
  return {entities.begin(), entities.end()};
}

/// False when the packet is full.
bool StateChannel::WriteNews(std::span<const RoomEntity* const> entities,
                             std::vector<News>& written, PacketDraft& packet) {
  // Owns what changes points to, so it has to live until WriteChanges has returned.
  std::vector<Rented<OutgoingEntityUpdate>> updates;
  std::vector<EntityChange> changes;
  std::vector<News> news;
  for (const RoomEntity* entity : entities) {
    const View view = views_[entity->id];
    auto update = OutgoingEntityUpdate::New();
    DeltaComponents& components = update->components;
    if (!entity->AddChanges(components, client_, view.told, view.known, packet.floatingOrigin)) {
      continue;  // it has made all changes itself
    }
    for (const auto& change : components.Updates().SortedValues()) change.data->MapToRelative(ids_);
    // If the packet that creates an entity is lost, Settle takes told back to 0, and the next
    // attempt is a Create again.
    update->operation = view.told == 0 ? EntityOperation::Create : EntityOperation::Update;
    const AuthorityType authority = entity->AuthorityOf(client_);
    const Entity relative = ids_.ToRelative(entity->id);
    changes.push_back({relative,
                       update.get(),
                       {.version = relative.version,
                        .hasStateAuthority = ControlsState(authority),
                        .hasInputAuthority = ControlsInput(authority),
                        .isOrphan = entity->IsOrphan(),
                        .operation = update->operation}});
    // Grows in step with changes, one entry each for the same entity, so cutting it to the number
    // written leaves exactly those that were sent.
    news.push_back({entity->id, view.told, entity->LastChange()});
    updates.push_back(std::move(update));
  }
  news.resize(WriteChanges(changes, room_.schema, packet));
  for (const auto& [entity, since, upTo] : news) views_[entity].told = upTo;
  std::ranges::copy(news, std::back_inserter(written));
  return news.size() == changes.size();
}

void StateChannel::Settle(const std::vector<News>& news, bool hasArrived) {
  for (const auto& [entity, since, upTo] : news) {
    const auto found = views_.find(entity);
    if (found == views_.end()) continue;  // it has gone
    View& view = found->second;
    if (!hasArrived) {
      // The earliest start wins, in whatever order the losses are reported: with 3 to 5 and 5 to 8
      // both lost, told ends at 3.
      view.told = std::min(view.told, since);
    } else if (since <= view.known) {
      // News counts as known only if it joins on without a gap. With known at 3, the arrival of 5
      // to 8 changes nothing, because 3 to 5 is still missing.
      view.known = std::max(view.known, upTo);
    }
  }
}

}  // namespace zevrin::local
