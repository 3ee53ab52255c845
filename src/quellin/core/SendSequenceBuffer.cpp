/*
 * Moves each message through Waiting, Sent and Acked, in the places between nextAckID_ and
 * currentID_. A message reported lost goes back to Waiting and is listed again under its old
 * number, ahead of newer ones.
 */
#include "quellin/core/SendSequenceBuffer.h"

namespace quellin::core {

void SendSequenceBuffer::AppendMessage(wire::SerializedEntityMessage message) {
  entries_[currentID_] = {State::Waiting, std::move(message)};
  currentID_ = currentID_.Next();
}

void SendSequenceBuffer::GetMessagesToSend(std::vector<wire::OrderedMessage>& messages) const {
  messages.clear();
  for (wire::MessageID id = nextAckID_; id != currentID_; id = id.Next()) {
    const Entry& entry = entries_[id];
    if (entry.state == State::Waiting) messages.push_back({id, &entry.message});
  }
}

void SendSequenceBuffer::OnMessagesSent(std::span<const wire::MessageID> ids) {
  for (const wire::MessageID id : ids) entries_[id].state = State::Sent;
}

void SendSequenceBuffer::OnMessagesDelivered(std::span<const wire::MessageID> ids,
                                             bool wasDelivered) {
  for (const wire::MessageID id : ids) {
    entries_[id].state = wasDelivered ? State::Acked : State::Waiting;
  }
  // Deliveries may come out of order: if 5 is still Sent when 6 is Acked, nothing moves; once 5
  // arrives, both places are freed.
  while (!IsEmpty() && entries_[nextAckID_].state == State::Acked) {
    entries_[nextAckID_].message = {};
    nextAckID_ = nextAckID_.Next();
  }
}

void SendSequenceBuffer::Clear() {
  for (; !IsEmpty(); nextAckID_ = nextAckID_.Next()) entries_[nextAckID_].message = {};
  currentID_ = nextAckID_ = {};
}

}  // namespace quellin::core
