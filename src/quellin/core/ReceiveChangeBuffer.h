#pragma once
#include <memory>
#include <vector>

#include "quellin/core/EntityMap.h"
#include "quellin/core/MessageResolver.h"
#include "quellin/core/RefsResolver.h"
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/foundation/EntityUpdates.h"

namespace quellin::core {

/// A received command or input, and until when it may wait for its entities.
template <class Message>
struct ExpirableMessage {
  std::shared_ptr<Message> message;
  UtcTime expirationDate;

  bool HasExpired(UtcTime now) const { return now >= expirationDate; }
};

/// How long a command or input waits for its entities before it is dropped.
inline constexpr std::chrono::seconds kMessageTTL{5};

/// What a channel has received and the client cannot use yet. Updates wait for the creation of
/// their entity and for the entities that they refer to; meanwhile they are merged. Commands and
/// inputs wait as well, but not for ever.
class ReceiveChangeBuffer {
 public:
  ReceiveChangeBuffer(const IEntityRegistry& entityRegistry, const IDateTimeProvider& clock)
      : entityRegistry_(entityRegistry), clock_(clock), messageResolver_(entityRegistry) {}

  void AddChange(Rented<IncomingEntityUpdate> update);
  void AddCommand(std::shared_ptr<IEntityCommand> command);
  void AddInput(std::shared_ptr<IEntityInput> input);

  /// Shows the resolver all updates whose entity is known or to be created.
  void GetRefsInfos(RefsResolver& resolver) const;

  /// Moves what can be applied to the list: creations first, then destructions, then updates, and
  /// those that refer to fewer entities first.
  void TakeUpdates(std::vector<Rented<IncomingEntityUpdate>>& output, const RefsResolver& resolver);
  // Move those that can be delivered to the list, the newest first. So can what was told to this
  // client as the owner of an entity that somebody else has by now.
  void TakeCommands(std::vector<std::shared_ptr<IEntityCommand>>& output);
  void TakeInputs(std::vector<std::shared_ptr<IEntityInput>>& output);

  void Clear();

 private:
  /// An update that waits for the creation of its entity.
  bool IsPartial(const IncomingEntityUpdate& update) const;
  bool IsForNextOwner(const IEntityCommand& command) const;
  static bool IsForNextOwner(const IEntityInput&) { return false; }
  template <class Message>
  void Take(std::vector<ExpirableMessage<Message>>& messages,
            std::vector<std::shared_ptr<Message>>& output);

  const IEntityRegistry& entityRegistry_;
  const IDateTimeProvider& clock_;
  MessageResolver messageResolver_;

  EntityMap<Rented<IncomingEntityUpdate>> updates_;
  std::vector<ExpirableMessage<IEntityCommand>> commands_;
  std::vector<ExpirableMessage<IEntityInput>> inputs_;

  struct Taken {
    int rank;
    std::size_t refCount;
    std::size_t place;  // in updates_
  };
  std::vector<Taken> taken_;  // scratch, like the next
  std::vector<Entity> refs_;
};

}  // namespace quellin::core
