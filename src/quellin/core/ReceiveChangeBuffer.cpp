/*
 * Holds received updates, commands and inputs until the entities they need are there. In each pass
 * GetRefsInfos() shows the updates to the resolver, and after that has resolved them,
 * TakeUpdates() moves out those it lets through. Commands and inputs go through Take(), which asks
 * messageResolver_ and also settles those whose time is up. AddChange() ties the two sides
 * together: a destruction, or the loss of state authority, changes what becomes of the messages
 * already waiting.
 */
#include "quellin/core/ReceiveChangeBuffer.h"

#include <algorithm>
#include <tuple>

namespace quellin::core {
namespace {

int RankOf(EntityOperation operation) {
  switch (operation) {
    case EntityOperation::Create:
      return 3;
    case EntityOperation::Destroy:
      return 2;
    case EntityOperation::Update:
      return 1;
    default:
      return 0;
  }
}

/// Messages to the entity go, and the others forget it.
template <class Message>
void RemoveEntity(std::vector<ExpirableMessage<Message>>& messages, const Entity& entity) {
  std::erase_if(messages, [&](const auto& waiting) { return waiting.message->entity == entity; });
  for (auto& waiting : messages) waiting.message->NullEntityRefs(entity);
}

}  // namespace

void ReceiveChangeBuffer::AddChange(Rented<IncomingEntityUpdate> update) {
  if (!update->meta.hasMeta) return;  // nobody can tell whose it is
  const Entity entity = update->GetEntity();
  if (update->IsDestroy()) {
    RemoveEntity(commands_, entity);
    RemoveEntity(inputs_, entity);
  } else if (!update->meta.hasStateAuthority && !update->meta.isOrphan) {
    for (auto& waiting : commands_) {  // what this client was told as the owner
      const bool isForOwner = waiting.message->routing == MessageTarget::StateAuthorityOnly;
      // A default date has long passed, so the next TakeCommands() settles the command instead of
      // waiting on: it is handed over if it can be resolved or IsForNextOwner() holds, and dropped
      // otherwise.
      if (isForOwner && waiting.message->entity == entity) waiting.expirationDate = {};
    }
  }
  auto& waiting = updates_[entity];
  if (waiting) {
    waiting->Merge(*update);
  } else {
    waiting = std::move(update);
  }
}

void ReceiveChangeBuffer::AddCommand(std::shared_ptr<IEntityCommand> command) {
  constexpr std::chrono::milliseconds kUntilItsOwnerIsKnown{500};
  const UtcTime now = clock_.UtcNow();
  // A command for the next owner gets the shorter time because Take() hands it over at the end of
  // it, resolvable or not. Received at 10.0 s, it waits until 10.5 s at the latest before a pass
  // releases it, not until 15 s.
  const auto until = IsForNextOwner(*command) ? now + kUntilItsOwnerIsKnown : now + kMessageTTL;
  commands_.push_back({std::move(command), until});
}

void ReceiveChangeBuffer::AddInput(std::shared_ptr<IEntityInput> input) {
  inputs_.push_back({std::move(input), clock_.UtcNow() + kMessageTTL});
}

bool ReceiveChangeBuffer::IsPartial(const IncomingEntityUpdate& update) const {
  return !update.IsCreate() && !update.IsDestroy() &&
         !entityRegistry_.EntityExists(update.GetEntity());
}

void ReceiveChangeBuffer::GetRefsInfos(RefsResolver& resolver) const {
  for (const auto& [entity, update] : updates_) {
    // Partial updates are left out so that nobody who refers to their entity takes it for one that
    // comes with the batch. Destructions are left out too, so IsResolvable() is false for them and
    // TakeUpdates() must let them pass without asking.
    if (!update->IsDestroy() && !IsPartial(*update)) resolver.Add(*update);
  }
}

void ReceiveChangeBuffer::TakeUpdates(std::vector<Rented<IncomingEntityUpdate>>& output,
                                      const RefsResolver& resolver) {
  taken_.clear();
  for (std::size_t place = 0; place < updates_.Count(); ++place) {
    const auto& [entity, update] = updates_.begin()[place];
    if (!update->IsDestroy() && (IsPartial(*update) || !resolver.IsResolvable(entity))) continue;
    refs_.clear();
    GetEntityRefs(update->components, refs_);
    taken_.push_back({RankOf(update->meta.operation), refs_.size(), place});
  }
  // The rank is negated to put the highest first: a creation with no references gives (-3, 0,
  // place) and goes before one with two, (-3, 2, place), and both before any update, (-1, ...).
  // The place settles ties, as this sort is not stable.
  std::ranges::sort(taken_, {}, [](const Taken& taken) {
    return std::tuple(-taken.rank, taken.refCount, taken.place);
  });
  // Works with places in updates_, so no entry may be removed before the loop is through. Entries
  // that were moved out stay behind as null until RemoveIf() sweeps them away.
  for (const Taken& taken : taken_) {
    auto& [entity, update] = updates_.begin()[taken.place];
    auto moved = std::move(update);
    // The destruction of an entity that the registry does not know is taken out of the buffer as
    // well, but goes nowhere.
    if (!moved->IsDestroy() || entityRegistry_.EntityExists(entity)) {
      output.push_back(std::move(moved));
    }
  }
  updates_.RemoveIf([](const auto& entry) { return !entry.value; });
}

/// It has come to an owner who is none any more. He hears of it all the same, and tells the next.
bool ReceiveChangeBuffer::IsForNextOwner(const IEntityCommand& command) const {
  return command.routing == MessageTarget::StateAuthorityOnly &&
         entityRegistry_.EntityExists(command.entity) &&
         !entityRegistry_.HasAuthorityOverEntity(command.entity, AuthorityType::State);
}

template <class Message>
void ReceiveChangeBuffer::Take(std::vector<ExpirableMessage<Message>>& messages,
                               std::vector<std::shared_ptr<Message>>& output) {
  if (messages.empty()) return;
  const UtcTime now = clock_.UtcNow();
  // Runs backwards so that erasing does not disturb what is still to be visited: erase() returns
  // the place behind the gap, and the next decrement leads to the element before it.
  for (auto waiting = messages.end(); waiting != messages.begin();) {
    --waiting;
    const bool isResolvable = messageResolver_.IsResolvable(*waiting->message);
    if (!isResolvable && !waiting->HasExpired(now)) continue;
    // Reached only by messages that are resolvable or expired. For inputs IsForNextOwner() is
    // always false, so an expired one that cannot be resolved is dropped.
    if (isResolvable || IsForNextOwner(*waiting->message)) {
      output.push_back(std::move(waiting->message));
    }
    waiting = messages.erase(waiting);
  }
}

void ReceiveChangeBuffer::TakeCommands(std::vector<std::shared_ptr<IEntityCommand>>& output) {
  Take(commands_, output);
}

void ReceiveChangeBuffer::TakeInputs(std::vector<std::shared_ptr<IEntityInput>>& output) {
  Take(inputs_, output);
}

void ReceiveChangeBuffer::Clear() {
  updates_.Clear();
  commands_.clear();
  inputs_.clear();
}

}  // namespace quellin::core
