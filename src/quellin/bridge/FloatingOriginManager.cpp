/*
 * Changes the client's floating origin and carries the networked objects along.
 * TranslateFloatingOrigin() ends in SetFloatingOrigin(), which checks the range, sets the origin,
 * lets ShiftNetworkObjects() move the objects and then tells the listeners.
 */
#include "quellin/bridge/FloatingOriginManager.h"

#include <limits>
#include <stdexcept>
#include <vector>

#include "quellin/sync/QuellinSync.h"

namespace quellin::bridge {

using sync::QuellinSync;

FloatingOriginManager::FloatingOriginManager(core::IClient& client,
                                             sync::IEntitiesManager& entities, const Logger& logger)
    : client_(client), entities_(entities), logger_(logger.With<FloatingOriginManager>()) {}

bool FloatingOriginManager::SetFloatingOrigin(const Vector3d& newOrigin) {
  constexpr double kPreciseRange = 1e13;
  constexpr float kMaxRange = std::numeric_limits<float>::max() / 2;
  if (!client_.IsConnected()) return false;
  // Beyond 1e13 there is a warning and the shift still goes ahead. Beyond half the largest float
  // it throws, before the client or an object has changed.
  if (!newOrigin.IsWithinRange(kPreciseRange)) {
    logger_.Warning(log::Warning::ToolkitFloatingOriginOutOfRange);
  }
  if (!newOrigin.IsWithinRange(kMaxRange)) {
    throw std::out_of_range(TextOf("Floating origin position is outside of the supported range [",
                                   -kMaxRange, ", ", kMaxRange, "]."));
  }
  // The old origin has to be read before the next line replaces it, or the delta would be zero.
  const FloatingOriginShiftArgs shift{client_.GetFloatingOrigin(), newOrigin};
  client_.SetFloatingOrigin(newOrigin);
  ShiftNetworkObjects(shift.Delta());
  OnFloatingOriginShifted.Raise(shift);
  OnAfterFloatingOriginShifted.Raise(shift);
  return true;
}

bool FloatingOriginManager::TranslateFloatingOrigin(const Vector3d& translation) {
  return SetFloatingOrigin(GetFloatingOrigin() + translation);
}

void FloatingOriginManager::ShiftNetworkObjects(const Vector3d& delta) {
  const engine::Vector3 way = delta.ToCoreVector3();
  // This is a copy, so the loop holds even if a call inside it changes the manager's own map.
  const auto entities = entities_.NetworkEntities();
  std::vector<engine::Ref<QuellinSync>> shifted;
  for (const auto& [entity, state] : entities) {
    QuellinSync* sync = state->sync.Get();
    if (!sync) continue;
    if (sync->place.ShouldShift()) {
      sync->place.ShiftOrigin(delta);
      shifted.push_back(sync);
    } else if (!sync->HasParentWithQuellinSync() && sync->HasStateAuthority() && sync->Updater()) {
      sync->Updater()->TryFlushPosition(true);  // it has moved in the world
    }
  }
  // Listeners are told in a second pass, when all objects have moved. One of them may destroy an
  // object further on, hence the test.
  for (const auto& sync : shifted) {
    if (!sync) continue;
    const engine::Vector3 position = sync->place.Position();
    sync->OnFloatingOriginShifted.Raise(position - way, position);
  }
}

}  // namespace quellin::bridge
