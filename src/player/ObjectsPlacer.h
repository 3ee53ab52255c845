#pragma once
#include "engine/scene/Component.h"

namespace zevrin::player {

/// What the player's input needs of the one who builds for him, see building::AvatarObjectsPlacer.
class ObjectsPlacer : public engine::Component {
 public:
  virtual bool HasPlaceableObject() const = 0;  // in his hand
  virtual bool HasTargetedObject() const = 0;
  virtual bool IsBuildObjectSelecting() const = 0;

  virtual void GrabTargetedObject() = 0;
  /// Turns what he holds about the surface that it stands on.
  virtual void RotateObject(float angle) = 0;
  /// Puts it down, if it fits there.
  virtual void AccomodateObject() = 0;
};

}  // namespace zevrin::player
