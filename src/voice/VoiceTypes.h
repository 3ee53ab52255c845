#pragma once

namespace zevrin::voice {

/// Makes the module's components known and lets voices live with the frame. The engine's sound
/// comes first.
void RegisterVoiceTypes();

}  // namespace zevrin::voice
