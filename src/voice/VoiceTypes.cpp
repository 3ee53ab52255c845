#include "voice/VoiceTypes.h"

#include <utility>

#include "engine/loop/Frame.h"
#include "voice/RtcEngineEx.h"

namespace zevrin::voice {

void RegisterVoiceTypes() {
  static bool done = false;
  if (std::exchange(done, true)) return;
  engine::Frame::InsertAfter("Render", "Sound", {"Voice", RtcEngineEx::StepAll});
}

}  // namespace zevrin::voice
