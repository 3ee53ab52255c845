#pragma once

namespace zevrin::voice {

/// Lets voices live with the frame. The engine's sound comes first.
void RegisterVoiceTypes();

}  // namespace zevrin::voice
