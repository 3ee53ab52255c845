#pragma once
#include <vector>

#include "engine/core/Ref.h"
#include "engine/loop/Task.h"
#include "quellin/foundation/Updater.h"

namespace quellin::sync {

class QuellinSync;
struct SpawnInfo;

/// How an object leaves the network: by itself, by its entity's end or with the connection. Also
/// how a unique one comes back.
///
/// When the connection ends, what others have brought goes: they will bring it again. What they
/// only decided over belongs to this scene, say a lamp that is in everybody's. It stays as it is,
/// is this client's own until the next connection, and then joins like in a scene that has just
/// opened. Parts of a group stay or go with that, whoever has taken them.
///
/// The networked objects below it go with it, unless it preserves its children: then they go to the
/// root of the scene and stay where they are in the world.
class SyncDeparture : private ILateUpdatable {
 public:
  explicit SyncDeparture(QuellinSync& sync) : sync_(sync) {}

  void HandleDisabled();
  void HandleDestroyed();
  /// Its entity has ended, or that of the object that it belongs to. The object goes a frame later.
  void HandleNetworkedDestruction(bool destroyedByParent);
  /// The object has no entity any more.
  void HandleDisconnected();

  /// The object that it has come as a part of; none once somebody has taken it out.
  QuellinSync* Whole() const;
  /// Whoever had taken the part has left. If the whole is this client's, the part is, too.
  void ComeBackToWhole();

  bool OutlivesConnection() const;
  /// First for all objects: what stays doesn't hang on something that goes.
  void LeaveParentThatGoes();
  void EndConnection();
  /// Others have brought the object, or the one that it is a part of.
  bool isBroughtByOthers = false;

  /// Gives the object back to its template's instantiator.
  void Release();
  /// From now on the object stands for another entity.
  void InitializeReplacedUniqueObject(const SpawnInfo& info);

  /// Switches the scene object. Children that are to outlive it leave it first.
  void SetActive(bool active);

 private:
  enum class Cause { Disabled, Destroyed };

  void LeaveNetwork(Cause cause);
  void HandleChildren(Cause cause);
  bool IsLeftToOneAbove() const;
  bool IsSwitchedOff() const;
  engine::Task<> ReleaseSoon();
  void LateUpdate() override;
  void UnparentChildren();
  std::vector<engine::Ref<QuellinSync>> Children() const;

  QuellinSync& sync_;
  engine::CancelSource release_;  // that is due in the next frame
};

}  // namespace quellin::sync
