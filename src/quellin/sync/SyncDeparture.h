#pragma once
#include <vector>

#include "engine/core/Ref.h"
#include "engine/loop/Task.h"
#include "quellin/foundation/Updater.h"

namespace quellin::sync {

class QuellinSync;
struct SpawnInfo;

/// How an object leaves the network, and what becomes of its entity. That doesn't depend on how it
/// came to be where it is, and switching off is no leaving: an object that is off keeps its entity,
/// and its place and values follow that unseen.
///
///  the object is       | this client decides over it      | somebody else does
///  off for a moment    | nothing happens                  | nothing happens
///  off for oneself     | others may take it over; what is | it follows, and takes over
///                      | only for this visit ends for all | nothing
///  off with what it    | others may take it over; what is | the same
///  hangs on            | only for this visit stays        |
///  on again            | it goes on, or follows its new   | it is as they have it
///                      | owner, or joins anew             |
///  thrown away         | it ends for all                  | it is gone here alone
///  gone with its scene | others take it over; what is     | it waits for the scene to
///                      | only for this visit ends for all | come back
///  cut off             | it stays, and joins again once   | the scene's own does likewise;
///                      | it is on                         | what they have brought goes
///
/// Thrown away is also what is given back to its template. Whatever hangs on an object goes with
/// it, unless it preserves its children: then they go to the root of the scene and stay where they
/// are in the world. Parts of a group stay or go with that, whoever has taken them.
class SyncDeparture : private ILateUpdatable {
 public:
  explicit SyncDeparture(QuellinSync& sync) : sync_(sync) {}

  void HandleDisabled();
  void HandleDestroyed();
  bool IsOff() const;
  /// For each frame in which the object is off, and this client decides over it.
  void StayOff();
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
  /// Not for one that somebody has switched off for himself: it stays so.
  bool CanStandInFor(const SpawnInfo& info) const;
  /// From now on the object stands for another entity.
  void InitializeReplacedUniqueObject(const SpawnInfo& info);

  /// Takes the object out of the network and switches it off, or on again. Children that are to
  /// outlive it leave it first.
  void SetActive(bool active);

 private:
  enum class Cause { Disabled, Destroyed };

  void LeaveNetwork(Cause cause);
  void LeaveWithScene();
  bool IsTakenAway() const;
  void HandleChildren(Cause cause);
  engine::Task<> ReleaseSoon();
  void LateUpdate() override;
  void UnparentChildren();
  std::vector<engine::Ref<QuellinSync>> Children() const;

  QuellinSync& sync_;
  engine::CancelSource release_;  // that is due in the next frame
  int framesOff_ = 0;
  bool isPutAway_ = false;  // it is off because the network has no use for it
};

}  // namespace quellin::sync
