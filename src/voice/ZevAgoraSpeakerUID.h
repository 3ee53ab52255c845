#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

namespace zevrin::voice {

/// Tells which voice user this client is in the channel of its room.
class ZevAgoraSpeakerUID : public engine::Component {
 public:
  std::uint32_t UID = 0;
  engine::Event<std::uint32_t> onUIDSet;

  /// As soon as that channel is joined.
  void UpdateUID() { StartRoutine(WaitForRoom()); }

 private:
  engine::Routine WaitForRoom();
};
BOOST_DESCRIBE_STRUCT(ZevAgoraSpeakerUID, (), (UID, onUIDSet, UpdateUID))

}  // namespace zevrin::voice
