#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <span>

#include "engine/text/Enumeration.h"

namespace engine {

class MixerStrip;

enum class SpeakerMode { Mono = 1, Stereo = 2 };
BOOST_DESCRIBE_ENUM(SpeakerMode, Mono, Stereo)

/// Where all sounds come together. The machine's sound card plays them and keeps their time, on a
/// thread of its own; without one, or before it is asked for, the frame does: nothing is heard, but
/// sounds go on and end just the same. Main thread only.
class AudioOutput {
 public:
  /// Moments in a second, for everybody who makes or hears sound.
  static int SampleRate();

  /// Lets the sound card play from now on, and again when it comes back. False, with a warning,
  /// when the machine has none yet.
  static bool UseSoundCard();
  /// Lets the frame keep the time again.
  static void LeaveSoundCard();

  static SpeakerMode GetSpeakerMode();
  static void SetSpeakerMode(SpeakerMode mode);

  /// Writes what is heard to a WAV file, until StopRecording() or the end of the program. Throws
  /// std::runtime_error when it can't.
  static void RecordTo(const std::filesystem::path& file);
  static void StopRecording();

  /// Hears all that is played, left and right in turn, on the thread that mixes.
  using Listener = std::function<void(std::span<const float> heard)>;
  static int AddListener(Listener listener);
  /// Waits for a running call.
  static void RemoveListener(int listener);

  static void Add(std::shared_ptr<MixerStrip> strip);
  static void Remove(const MixerStrip& strip);

  /// Lets this frame's time pass where no sound card does. The frame calls this.
  static void Step();
};

}  // namespace engine
