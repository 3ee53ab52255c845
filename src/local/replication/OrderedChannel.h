#pragma once
#include <deque>

#include "local/replication/OutChannel.h"

namespace zevrin::local {

/// Commands that a client is to hear in their order.
class OrderedChannel final : public OutChannel {
 public:
  void Add(quellin::MessageType type, quellin::wire::SerializedEntityMessage message) override;
  bool Write(PacketDraft& packet) override;

 private:
  enum class State { Waiting, OnItsWay, Arrived };
  struct Command {
    quellin::wire::SerializedEntityMessage message;
    State state = State::Waiting;
  };

  void Settle(const std::vector<quellin::wire::MessageID>& ids, bool hasArrived);

  std::deque<Command> commands_;
  quellin::wire::MessageID first_;  // of the first of them; the others follow without gaps
};

}  // namespace zevrin::local
