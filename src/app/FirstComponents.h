#pragma once
#include <string>

#include "engine/input/PlayerInput.h"
#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"

namespace zevrin::app {

/// Leaves the keys of the player on its object to text fields while he writes.
class PlayerKeys : public engine::Component {
 protected:
  void EachFrame() override;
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

/// Counts, and writes on the label of its object how far it has come.
class Counter : public engine::Component {
 public:
  std::string text = "Counted: ";
  int count = 0;

  void Add(int amount);
};
BOOST_DESCRIBE_STRUCT(Counter, (), (text, count, Add))

void RegisterFirstComponents();

}  // namespace zevrin::app
