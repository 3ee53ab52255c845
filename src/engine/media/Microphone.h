#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/media/AudioClip.h"

namespace engine {

/// What a microphone records, for one who listens to it. Closes with its end. Main thread only.
class MicrophoneStream {
 public:
  virtual ~MicrophoneStream() = default;
  /// The samples since the last call, one channel.
  virtual std::vector<float> Take() = 0;
};

/// The machine's microphones, by name. Main thread only.
class Microphone {
 public:
  /// Those that are there now, the standard one first.
  static std::vector<std::string> Devices();

  /// Listens to a device, or to the first one, whoever else does so too. None when it can't be
  /// used.
  static std::unique_ptr<MicrophoneStream> Listen(const std::string& device, int sampleRate);

  /// Listens to what the machine's loudspeakers play. None where the system doesn't offer that.
  static std::unique_ptr<MicrophoneStream> ListenToOutput(int sampleRate);

  /// Records from a device, or from the first one, into a new clip of one channel. Once the clip is
  /// full, it goes on from its start. None when the device can't be used. Whoever starts it
  /// releases the clip.
  static AudioClip* Start(const std::string& device, int seconds, int sampleRate);
  static void End(const std::string& device);
  static bool IsRecording(const std::string& device);

  /// The moment of the clip that is recorded next; -1 when the device doesn't record.
  static int Position(const std::string& device);

  /// Makes a sound into a further device, which speaks it over and over: where there is no
  /// microphone, or nobody to speak. One that is called "Monitor of ..." stands in for the output.
  static void AddStandIn(const std::string& device, Sound sound);

  /// Takes what was recorded since the last frame. The frame calls this.
  static void Step();
};

}  // namespace engine
