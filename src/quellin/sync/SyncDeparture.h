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
///                      |                                  | own ends as soon as he has it back,
///                      |                                  | and what is of the scene waits for
///                      |                                  | the next object here with its id
///  gone with its scene | others take it over; what is     | it waits for the next object here
///                      | only for this visit ends for all | with its id
///  in hand as he       | it ends for all if he has just   | it stays
///  leaves the room     | made it and not put it down yet  |
///  cut off             | it stays, and joins again once   | what is of the scene does
///                      | it is on                         | likewise, the rest goes
///
/// Of the scene is what everybody's scene has under the same id. Once it has ended for all, it
/// comes again with whoever comes or loads it anew, and when the part of the scene that it is in
/// has been off: in a game's next round, say. The next object with its id takes its place as others
/// have it, also in the frame in which the one before ends.
///
/// The rest somebody has made in the run: it must end with him who throws it away, however long he
/// had it off before. It is his own until somebody else asks for it, to take it in hand. While he
/// is cut off others look after it, and he asks for it as soon as he is back. If they have thrown
/// it away by then, it is gone for him, too.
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

  /// Somebody has made it in the run, and it can be his also while others look after it.
  bool CanBeOwn() const;
  /// This client has made the object in the run, or has it in hand since.
  bool IsOwn() const { return claim_ != Claim::None; }
  void SetOwn(bool isOwn);
  /// Whoever was cut off gives way to those who were there.
  bool IsKeptFromOthers() const { return claim_ > Claim::Old; }
  /// It has yet to be put down: when this client leaves, it takes the object along.
  bool IsJustMade() const { return claim_ == Claim::New; }
  void SetJustMade(bool isJustMade);
  /// Before an own object goes that somebody else may be looking after.
  void ThrowAway();

  /// Gives the object back to its template's instantiator.
  void Release();
  /// Not for one that somebody has switched off for himself: it stays so.
  bool CanStandInFor(const SpawnInfo& info) const;
  /// From now on the object stands for another entity.
  void InitializeReplacedUniqueObject(const SpawnInfo& info);

  /// Once a frame: what others have ended comes again with the part of the scene that it is in.
  void ComeAgain();

  /// Takes the object out of the network and switches it off, or on again. Children that are to
  /// outlive it leave it first.
  void SetActive(bool active);

 private:
  enum class Cause { Disabled, Destroyed };
  enum class Claim : char {
    None,
    Old,  // its own before an outage: others may have thrown it away meanwhile
    Own,
    New,
  };

  void LeaveNetwork(Cause cause);
  bool IsEnding() const;
  void LeaveBehind();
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
  Claim claim_ = Claim::None;
  bool isStandIn_ = false;
};

}  // namespace quellin::sync
