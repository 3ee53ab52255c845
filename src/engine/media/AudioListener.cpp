/*
 * Keeps the enabled listeners in the order they were switched on; the front one is current, and
 * the next takes over when it goes.
 */
#include "engine/media/AudioListener.h"

#include <vector>

namespace engine {
namespace {

std::vector<AudioListener*>& Listening() {
  static auto* listeners = new std::vector<AudioListener*>;
  return *listeners;
}

}  // namespace

AudioListener* AudioListener::Current() {
  return Listening().empty() ? nullptr : Listening().front();
}

void AudioListener::WhenEnabled() {
  Listening().push_back(this);
}
void AudioListener::WhenDisabled() {
  std::erase(Listening(), this);
}

}  // namespace engine
