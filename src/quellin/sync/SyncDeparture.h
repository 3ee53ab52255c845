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
///  off for oneself     | others take over what is of the  | it follows, and takes over
///                      | scene, and get the rest if they  | nothing
///                      | ask for it; what is only for     |
///                      | this visit ends for all          |
///  off with what it    | the same, but nothing ends       | the same
///  hangs on            |                                  |
///  on again            | it goes on, or follows its new   | it is as they have it
///                      | owner, or joins anew             |
///  thrown away         | it ends for all                  | it is gone here alone; what is his
///                      |                                  | own ends as soon as he has it back
///  gone with its scene | others take it over; what is     | it waits for the scene to
///                      | only for this visit ends for all | come back
///  cut off             | it stays, and joins again once   | what is of the scene does
///                      | it is on                         | likewise, the rest goes
///
/// Of the scene is what everybody's scene has under the same id. The rest somebody has made in the
/// run: it must end with him who throws it away, however long he had it off before. It is his own
/// until somebody else asks for it, to take it in hand. While he is cut off others look after it,
/// and he asks for it as soon as he is back.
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
  bool IsOfScene() const;
  /// By this client or by others; or the one that it is a part of is.
  bool isMadeInRun = false;

  /// For a thing of a scene that isn't open here. It carries what hangs on that, and nobody sees
  /// it.
  void HideStandIn();

  /// This client has made the object in the run, or has it in hand since.
  bool IsOwn() const { return isOwn_; }
  void SetOwn(bool isOwn);
  /// Before an own object goes that somebody else may be looking after.
  void ThrowAway();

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
  bool isOwn_ = false;
  bool isStandIn_ = false;
};

}  // namespace quellin::sync
