#include "engine/media/SoundSystem.h"

#include <SDL.h>

namespace engine {

bool StartSoundSystem() {
  if (SDL_WasInit(SDL_INIT_AUDIO)) return true;
  SDL_SetHint(SDL_HINT_AUDIO_INCLUDE_MONITORS, "1");  // see Microphone::ListenToOutput
  return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
}

}  // namespace engine
