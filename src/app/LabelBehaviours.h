#pragma once
#include <string>

#include "engine/scene/Types.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"

namespace zevrin::app {

/// Turns its object the way the main camera looks, so that a text on it can be read.
class FacesCamera : public engine::Component {
 protected:
  void EachFrameLate() override;
};

/// Shows what lies behind a text, or tells what it is, only while there is one.
class BehindText : public engine::Component {
 public:
  engine::Ref<engine::Label> label;

 protected:
  void EachFrameLate() override;
};
BOOST_DESCRIBE_STRUCT(BehindText, (), (label))

/// Gives the text of its object another entry while a toggle is on.
class ToggledText : public engine::Component {
 public:
  engine::Ref<engine::Toggle> toggle;
  std::string on, off;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(ToggledText, (), (toggle, on, off))

/// Counts, and writes on the label of its object how far it has come.
class Counter : public engine::Component {
 public:
  std::string text = "Counted: ";
  int count = 0;

  void Add(int amount);
};
BOOST_DESCRIBE_STRUCT(Counter, (), (text, count, Add))

}  // namespace zevrin::app
