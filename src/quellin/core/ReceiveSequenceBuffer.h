#pragma once
#include <memory>

#include "quellin/core/SequenceBuffer.h"
#include "quellin/foundation/EntityMessages.h"

namespace quellin::core {

/// Puts numbered commands back in order.
class ReceiveSequenceBuffer {
 public:
  explicit ReceiveSequenceBuffer(int size = kOrderedWindowSize) : messages_(size) {}

  /// False for one that has been released already, or lies too far ahead.
  bool InsertMessage(wire::MessageID id, std::shared_ptr<IEntityCommand> message) {
    if (nextID_.Distance(id) >= messages_.Size()) return false;
    messages_[id] = std::move(message);
    return true;
  }

  /// Releases the next command; none as long as it has not come.
  std::shared_ptr<IEntityCommand> TakeNext() {
    auto message = std::move(messages_[nextID_]);
    if (message) nextID_ = nextID_.Next();
    return message;
  }

  void Clear() { *this = ReceiveSequenceBuffer(messages_.Size()); }

 private:
  SequenceBuffer<std::shared_ptr<IEntityCommand>> messages_;
  wire::MessageID nextID_;
};

}  // namespace quellin::core
