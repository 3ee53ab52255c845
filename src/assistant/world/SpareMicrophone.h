#pragma once
#include "assistant/MicAudioStreamer.h"

namespace zevrin::assistant::world {

/// Lets the player be heard where the voice chat records nothing, as it has no channel for him:
/// then the MicAudioStreamer beside this records, for as long as his microphone is on.
class SpareMicrophone : public engine::Component {
 protected:
  void EachFrame() override;
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(SpareMicrophone, (), ())

}  // namespace zevrin::assistant::world
