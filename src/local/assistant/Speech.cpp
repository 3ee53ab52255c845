/*
 * Has eSpeak NG turn a text into samples, which the library hands piece by piece to Collect and
 * which add up in the string that ReadAloud returns.
 */
#include "local/assistant/Speech.h"

#include <espeak-ng/speak_lib.h>

#include <mutex>
#include <stdexcept>

namespace zevrin::local {
namespace {

int Collect(short* samples, int count, espeak_EVENT* events) {
  auto& collected = *static_cast<std::string*>(events->user_data);
  // The library counts samples, not octets, and its last call brings none.
  if (samples) collected.append(reinterpret_cast<const char*>(samples), count * sizeof *samples);
  return 0;  // go on
}

/// The library makes 22050 samples a second. Heard at 24000 the voice is a little younger.
bool Begin() {
  if (espeak_Initialize(AUDIO_OUTPUT_SYNCHRONOUS, 0, nullptr, espeakINITIALIZE_DONT_EXIT) < 0) {
    throw std::runtime_error("There is no voice to speak with");
  }
  espeak_SetSynthCallback(Collect);
  espeak_SetParameter(espeakRATE, 150, 0);
  return true;
}

}  // namespace

std::string ReadAloud(const std::string& text, const char* language) {
  // The library keeps one voice for the whole process, so choosing it and speaking must not be
  // interrupted by another thread.
  static std::mutex oneVoice;
  const std::lock_guard alone(oneVoice);
  // If this throws, the next call tries again.
  [[maybe_unused]] static const bool hasBegun = Begin();
  espeak_SetVoiceByName(language);
  std::string pcm16;
  espeak_Synth(text.c_str(), text.size() + 1, 0, POS_CHARACTER, 0, espeakCHARS_UTF8, nullptr,
               &pcm16);
  return pcm16;
}

}  // namespace zevrin::local
