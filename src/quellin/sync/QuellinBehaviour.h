#pragma once
#include "engine/scene/Component.h"
#include "quellin/foundation/Signal.h"

namespace quellin::sync {

/// The base of the replication layer's components.
class QuellinBehaviour : public engine::Component {
 public:
  /// For tools that edit scenes: a component has gone back to its defaults.
  static inline Signal<QuellinBehaviour&> OnReset;
  virtual void Reset() { OnReset.Raise(*this); }
};

}  // namespace quellin::sync
