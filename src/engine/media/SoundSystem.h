#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct SDL_AudioSpec;

namespace engine {

enum class SoundUse { Play, Record };

/// The machine's sound devices: those that play or those that record. While the sound server hangs,
/// those that there were before. Main thread only, as all below.
std::vector<std::string> SoundDevices(SoundUse use);
/// The one that the system takes when it isn't told any; "" if that is unknown.
std::string StandardSoundDevice(SoundUse use);
/// Why there is no sound, for the log.
std::string SoundFailure();

/// An open device of the machine's sound system. A server that hangs holds nobody up for long: then
/// it is opened, or closed, once that goes on.
class SoundDevice {
 public:
  /// Without a name it is the standard one, which the system may exchange for another meanwhile.
  /// Once none runs any more, or where the system offers none, it is begun anew: servers of sound
  /// come late, end, and come back. The form's callback may be called a little longer than this
  /// lives.
  SoundDevice(SoundUse use, const std::string& name, const SDL_AudioSpec& form);
  ~SoundDevice();
  SoundDevice(const SoundDevice&) = delete;
  SoundDevice& operator=(const SoundDevice&) = delete;

  bool Runs() const;
  /// It could not be opened, or the system has taken it away.
  bool HasGone() const;
  std::uint32_t Id() const;

 private:
  struct Opened;

  static void BeginAnew();
  static bool DoesAnyRun();

  std::shared_ptr<Opened> opened_;
};

}  // namespace engine
