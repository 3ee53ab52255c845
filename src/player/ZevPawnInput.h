#pragma once
#include "player/ObjectsPlacer.h"
#include "player/PawnInput.h"

namespace zevrin::player {

/// The player's input in this program: it can be locked, builds, and tells of the digit keys.
/// Without the focus it does nothing, and the pawn goes on as it was told last.
class ZevPawnInput : public PawnInput {
 public:
  engine::Event<int> onActionTriggered;  // 1 to 9, and 10 for the key 0

  bool isActive = false;
  engine::Ref<ObjectsPlacer> buildingBehaviour;  // may be none
  /// While he holds it and stands still, looking sideways turns the thing in his hand instead.
  std::string buildRotateButtonName = "RightMouse";
  std::string placeObjectActionName = "Build";  // takes a thing up, or puts it down

  /// Stops the pawn and all actions, or lets them go on.
  void LockInput(bool locked);
  void PerformAction(int id);
  /// Whoever builds takes up what he aims at, or puts down what he holds.
  void OnObjectPlace();

 protected:
  void WhenCreated() override;
  void EachFrame() override;
  engine::Vector2 GetLookInputDelta() override;

 private:
  void ReadDigits();
};
BOOST_DESCRIBE_STRUCT(ZevPawnInput, (PawnInput),
                      (onActionTriggered, isActive, buildingBehaviour, buildRotateButtonName,
                       placeObjectActionName, LockInput, PerformAction))

}  // namespace zevrin::player
