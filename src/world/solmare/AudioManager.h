#pragma once
#include <boost/describe/class.hpp>

#include "engine/media/AudioListener.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::world::solmare {

/// Lets either the player or the drone hear. A second one in a scene removes its object.
class AudioManager : public engine::Component {
 public:
  inline static engine::Ref<AudioManager> Instance;

  engine::Ref<engine::AudioListener> playerAudioListener, droneAudioListener;

  void SwitchToDroneAudio();
  void SwitchToPlayerAudio();

 protected:
  void WhenCreated() override;

 private:
  void MakeSureSomebodyHears();
};
BOOST_DESCRIBE_STRUCT(AudioManager, (),
                      (playerAudioListener, droneAudioListener, SwitchToDroneAudio,
                       SwitchToPlayerAudio))

}  // namespace zevrin::world::solmare
