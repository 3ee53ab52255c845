#pragma once
#include "engine/scene/Listed.h"

namespace engine {

/// The ears: sounds are heard from where its object is. Without one that is switched on, nothing is
/// heard.
class AudioListener : public Listed<AudioListener> {
 public:
  /// The first that is switched on; none if there is none.
  static AudioListener* Current() { return All().empty() ? nullptr : All().front(); }
};

}  // namespace engine
