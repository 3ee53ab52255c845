#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace zevrin::games::course {

/// A part of a course that sets its traps when it is switched on, again every so often, and has
/// none while it is switched off.
class TrapRounds : public engine::Component {
 public:
  float resetTrapsTime = 20;  // seconds
  std::vector<int> activeTraps;
  float timer = 0;  // seconds of this round

  void ResetTimer() { timer = 0; }
  virtual void ResetActiveTraps();

 protected:
  virtual void Begin() = 0;

 private:
  void WhenEnabled() final;
  void EachFrame() final;
  void WhenDisabled() final;
};
BOOST_DESCRIBE_STRUCT(TrapRounds, (),
                      (resetTrapsTime, activeTraps, timer, ResetTimer, ResetActiveTraps))

/// About twice a second one of the columns gets the trigger "columnAnim1" for its animator, and
/// plays its sound. That goes on until the object is deactivated.
class ColumnsController : public TrapRounds {
 public:
  std::vector<engine::Ref<engine::SceneObject>> columns;

 private:
  void Begin() override;
  engine::Routine MoveColumns();
};
BOOST_DESCRIBE_STRUCT(ColumnsController, (TrapRounds), (columns))

/// Plates in rows, each with a TrapPlatform. One of each row is drawn to be a trap, and stays one
/// until the field is switched off. A trap that goes off starts the round anew.
class TrapField : public TrapRounds {
 public:
  std::vector<engine::Ref<engine::SceneObject>> plates;  // row after row

  void ResetActiveTraps() override;

 protected:
  void DrawTraps(int rows, int width);
};
BOOST_DESCRIBE_STRUCT(TrapField, (TrapRounds), (plates))

/// Nine rows of four plates, and four rows of four walls: one wall of each row gets the message
/// "SetIsKinematic" with false, so that its body comes loose.
class LevelController : public TrapField {
 public:
  std::vector<engine::Ref<engine::SceneObject>> rbWalls;

 private:
  void Begin() override;
};
BOOST_DESCRIBE_STRUCT(LevelController, (TrapField), (rbWalls))

/// A field of any size.
class LevelControllerCastomized : public TrapField {
 public:
  int lengthPlates = 0;  // rows
  int widthPlates = 0;   // how many plates from the start of a row may be the trap

 private:
  void Begin() override { DrawTraps(lengthPlates, widthPlates); }
};
BOOST_DESCRIBE_STRUCT(LevelControllerCastomized, (TrapField), (lengthPlates, widthPlates))

}  // namespace zevrin::games::course
