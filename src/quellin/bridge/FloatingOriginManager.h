#pragma once
#include "quellin/core/IClient.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/sync/IEntitiesManager.h"

namespace quellin::bridge {

struct FloatingOriginShiftArgs {
  Vector3d oldOrigin, newOrigin;
  Vector3d Delta() const { return newOrigin - oldOrigin; }
};

/// Moves the point of the shared world that this client's coordinates count from, and all networked
/// objects the other way, so that they stay at their place.
class FloatingOriginManager {
 public:
  FloatingOriginManager(core::IClient& client, sync::IEntitiesManager& entities,
                        const Logger& logger);

  Signal<const FloatingOriginShiftArgs&> OnFloatingOriginShifted, OnAfterFloatingOriginShifted;

  // False while the client is not connected: nothing moves then.
  bool SetFloatingOrigin(const Vector3d& newOrigin);
  bool TranslateFloatingOrigin(const Vector3d& translation);
  const Vector3d& GetFloatingOrigin() const { return client_.GetFloatingOrigin(); }

 private:
  void ShiftNetworkObjects(const Vector3d& delta);

  core::IClient& client_;
  sync::IEntitiesManager& entities_;
  Logger logger_;
};

}  // namespace quellin::bridge
