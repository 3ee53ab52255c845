#pragma once
#include <cstdint>
#include <string>

struct SDL_AudioSpec;

namespace engine {

/// Comes before any use of the machine's sound devices. False when it has no sound system; after a
/// while that is asked anew.
bool StartSoundSystem();

/// An open device of the machine's sound system. Main thread only.
class SoundDevice {
 public:
  enum class Use { Play, Record };

  /// Without a name it is the standard one, which the system may exchange for another meanwhile.
  /// Once none runs any more, or where the system offers none, it is begun anew: servers of sound
  /// come late, end, and come back.
  SoundDevice(Use use, const std::string& name, const SDL_AudioSpec& form);
  ~SoundDevice();
  SoundDevice(const SoundDevice&) = delete;
  SoundDevice& operator=(const SoundDevice&) = delete;

  /// False when it could not be opened, and once the system has taken it away.
  bool Runs() const;
  std::uint32_t Id() const { return id_; }

 private:
  static void BeginAnew();
  static bool DoesAnyRun();

  std::uint32_t id_ = 0;
};

}  // namespace engine
