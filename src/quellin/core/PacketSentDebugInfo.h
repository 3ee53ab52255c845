#pragma once
#include <utility>
#include <vector>

#include "quellin/core/ChangeBuffer.h"
#include "quellin/foundation/Channel.h"

namespace quellin::core {

/// What a packet carried. Good only as long as the event is raised.
struct PacketSentDebugInfo {
  std::vector<std::pair<ChannelID, const ChangeBuffer::Updates*>> changesSentPerChannel;
  int totalChanges = 0;
  int octetCount = 0;
};

}  // namespace quellin::core
