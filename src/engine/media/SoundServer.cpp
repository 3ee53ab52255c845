/*
 * Finds out within about half a second whether a PulseAudio server answers and has both a default
 * output and a default input. It drives a main loop by hand on the calling thread: connect, wait
 * until ready, ask once, and let the callback fill in hasDevices.
 */
#include "engine/media/SoundServer.h"

#include <pulse/context.h>
#include <pulse/introspect.h>
#include <pulse/mainloop.h>

#include <chrono>
#include <memory>
#include <optional>
#include <utility>

namespace engine {

SoundServer AskSoundServer() {
  using Clock = std::chrono::steady_clock;
  constexpr std::chrono::milliseconds kPatience{500};
  // Declared before the context, which uses it and so has to be released first.
  const std::unique_ptr<pa_mainloop, decltype(&pa_mainloop_free)> loop(pa_mainloop_new(),
                                                                       pa_mainloop_free);
  if (!loop) return SoundServer::Unfit;  // there are no files left to open
  const std::unique_ptr<pa_context, decltype(&pa_context_unref)> server(
      pa_context_new(pa_mainloop_get_api(loop.get()), "Zevrin"), pa_context_unref);
  if (pa_context_connect(server.get(), nullptr, PA_CONTEXT_NOFLAGS, nullptr) < 0) {
    return SoundServer::Missing;
  }

  // Empty until the server answers, which keeps the loop below going; false when a default device
  // is missing or the question failed.
  std::optional<bool> hasDevices;
  const auto note = [](pa_context*, const pa_server_info* info, void* into) {
    *static_cast<std::optional<bool>*>(into) =
        info && info->default_sink_name && info->default_source_name;
  };
  bool isAsked = false;
  for (const auto end = Clock::now() + kPatience; !hasDevices && Clock::now() < end;) {
    constexpr int kStep = 50'000;  // microseconds
    // Each round waits 50 ms at most, so the deadline is overrun by little.
    if (pa_mainloop_prepare(loop.get(), kStep) < 0 || pa_mainloop_poll(loop.get()) < 0 ||
        pa_mainloop_dispatch(loop.get()) < 0) {
      break;
    }
    const pa_context_state_t state = pa_context_get_state(server.get());
    if (!PA_CONTEXT_IS_GOOD(state)) return SoundServer::Missing;
    if (state == PA_CONTEXT_READY && !std::exchange(isAsked, true)) {
      // Giving up the operation handle doesn't cancel the question; note still gets its answer.
      pa_operation_unref(pa_context_get_server_info(server.get(), note, &hasDevices));
    }
  }
  pa_context_disconnect(server.get());
  return hasDevices.value_or(false) ? SoundServer::Fit : SoundServer::Unfit;
}

}  // namespace engine
