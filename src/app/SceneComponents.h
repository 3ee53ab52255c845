#pragma once
#include <optional>
#include <string>

#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"
#include "engine/ui/Label.h"

// Small components that the program's own scenes are made of.

namespace zevrin::app {

/// Stands in for a large screen, whose template is read when somebody first asks for it.
class ScreenOnDemand : public engine::Component {
 public:
  std::string key;          // "templates/Wallet"
  bool startsAnew = false;  // each time, also when it has only been hidden

  /// A copy of the template, below its own object.
  void Open();
  /// The next Open() begins afresh.
  void Close();

 private:
  engine::Ref<engine::SceneObject> screen_;
};
BOOST_DESCRIBE_STRUCT(ScreenOnDemand, (), (key, startsAnew, Open, Close))

/// Leaves the keys of the player on its object to text fields while he writes, to open screens and
/// to other windows; and the wheel to what it is over.
class PlayerKeys : public engine::Component {
 protected:
  void EachFrame() override;
};

/// The player looks around by dragging the picture. At other times the pointer is free for what is
/// on the screen.
class DragToLook : public engine::Component {
 protected:
  void EachFrame() override;
  void WhenDisabled() override { Let(); }

 private:
  void Let();

  std::optional<engine::Vector2> pressed_;  // where he has taken hold of the picture
  bool isDragging_ = false;
};

/// Keeps its object where it is beside another, a little behind its movements.
class Companion : public engine::Component {
 public:
  engine::Ref<engine::Transform> leader;

 protected:
  void WhenStarted() override;
  void EachFrameLate() override;

 private:
  engine::Vector3 beside_, velocity_;
};
BOOST_DESCRIBE_STRUCT(Companion, (), (leader))

/// Turns its object the way the main camera looks, so that a text on it can be read.
class FacesCamera : public engine::Component {
 protected:
  void EachFrameLate() override;
};

/// Lets the player see himself from the front, to choose his clothes.
class Fitting : public engine::Component {
 protected:
  void WhenEnabled() override { Turn(true); }
  void WhenDisabled() override { Turn(false); }

 private:
  static void Turn(bool isFaced);
};

/// Shows what lies behind a text only while there is one.
class BehindText : public engine::Component {
 public:
  engine::Ref<engine::Label> label;

 protected:
  void EachFrameLate() override;
};
BOOST_DESCRIBE_STRUCT(BehindText, (), (label))

/// Counts, and writes on the label of its object how far it has come.
class Counter : public engine::Component {
 public:
  std::string text = "Counted: ";
  int count = 0;

  void Add(int amount);
};
BOOST_DESCRIBE_STRUCT(Counter, (), (text, count, Add))

void RegisterSceneComponents();

}  // namespace zevrin::app
