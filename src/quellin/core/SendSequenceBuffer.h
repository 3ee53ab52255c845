#pragma once
#include <span>
#include <vector>

#include "quellin/core/SequenceBuffer.h"
#include "quellin/wire/MessageSerializer.h"

namespace quellin::core {

/// Numbers messages and keeps them until they have arrived.
class SendSequenceBuffer {
 public:
  explicit SendSequenceBuffer(int size = kOrderedWindowSize) : entries_(size) {}

  bool IsEmpty() const { return Count() == 0; }
  /// Too many messages have not arrived yet.
  bool IsFull() const { return Count() >= entries_.Size(); }

  /// Gives the message the next number. Only while the buffer is not full.
  void AppendMessage(wire::SerializedEntityMessage message);

  /// Lists, in order, those that are neither on their way nor have arrived.
  void GetMessagesToSend(std::vector<wire::OrderedMessage>& messages) const;
  void OnMessagesSent(std::span<const wire::MessageID> ids);
  void OnMessagesDelivered(std::span<const wire::MessageID> ids, bool wasDelivered);

  void Clear();

 private:
  enum class State { Waiting, Sent, Acked };
  struct Entry {
    State state = State::Waiting;
    wire::SerializedEntityMessage message;
  };

  int Count() const { return nextAckID_.Distance(currentID_); }

  SequenceBuffer<Entry> entries_;
  wire::MessageID currentID_;  // of the next message
  wire::MessageID nextAckID_;  // of the oldest one that has not arrived
};

}  // namespace quellin::core
