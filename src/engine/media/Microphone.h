#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/media/AudioClip.h"

namespace engine {

/// What a microphone records, for one who listens to it. When it is unplugged, another one takes
/// its place until it is back. Closes with its end. Main thread only.
class MicrophoneStream {
 public:
  virtual ~MicrophoneStream() = default;
  /// The samples since the last call, one channel.
  virtual std::vector<float> Take() = 0;
  /// False while there is no device.
  virtual bool Records() const = 0;
  /// Whether it hears the room, with what the loudspeakers play there; a stand-in doesn't.
  virtual bool HearsRoom() const = 0;
};

/// The machine's microphones, by name. Main thread only.
class Microphone {
 public:
  /// Those that are there now, the standard one first.
  static std::vector<std::string> Devices();

  /// Listens to a device, or without a name to the standard one, whoever else does so too. It may
  /// still have to come.
  static std::unique_ptr<MicrophoneStream> Listen(const std::string& device, int sampleRate);

  /// Listens to what the machine's loudspeakers play. None where the system doesn't offer that.
  static std::unique_ptr<MicrophoneStream> ListenToOutput(int sampleRate);
  static bool CanListenToOutput();

  /// Records from a device, or without a name from the standard one, into a new clip of one
  /// channel. Once the clip is full, it goes on from its start. None when there is no microphone.
  /// Whoever starts it releases the clip, and names the device to the others below as he did here.
  static AudioClip* Start(const std::string& device, int seconds, int sampleRate);
  static void End(const std::string& device);
  static bool IsRecording(const std::string& device);

  /// The moment of the clip that is recorded next; -1 when the device doesn't record.
  static int Position(const std::string& device);

  /// Makes a sound into a further device, which speaks it over and over: where there is no
  /// microphone, or nobody to speak. One that is called "Monitor of ..." stands in for the output.
  static void AddStandIn(const std::string& device, Sound sound);
  static void RemoveStandIn(const std::string& device);

  /// Takes what was recorded since the last frame. The frame calls this.
  static void Step();
};

}  // namespace engine
