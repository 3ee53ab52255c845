#pragma once
#include "engine/scene/Component.h"

namespace engine {

/// The ears: sounds are heard from where its object is. Without one that is switched on, nothing is
/// heard.
class AudioListener : public Component {
 public:
  /// The first that is switched on; none if there is none.
  static AudioListener* Current();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
};

}  // namespace engine
