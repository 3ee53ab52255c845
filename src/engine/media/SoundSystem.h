#pragma once

namespace engine {

/// Comes before any use of the machine's sound devices. False when it has no sound system.
bool StartSoundSystem();

}  // namespace engine
