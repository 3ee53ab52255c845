#pragma once
#include <string>

#include "engine/math/Vector.h"
#include "engine/scene/Event.h"
#include "engine/scene/Types.h"

namespace zevrin::app {

/// Raises an event every few seconds.
class Timer : public engine::Component {
 public:
  float interval = 1;
  engine::Event<> OnElapsed;

 protected:
  void WhenEnabled() override;

 private:
  engine::Routine Tick();
};
BOOST_DESCRIBE_STRUCT(Timer, (), (interval, OnElapsed))

/// Moves its object back and forth between where it is and a place beside it.
class Mover : public engine::Component {
 public:
  engine::Vector3 way{0, 1, 0};
  float seconds = 2;

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector3 start_;
};
BOOST_DESCRIBE_STRUCT(Mover, (), (way, seconds))

/// Counts, and says how far it has come.
class Counter : public engine::Component {
 public:
  std::string label = "Counted";
  int count = 0;

  void Add(int amount);
};
BOOST_DESCRIBE_STRUCT(Counter, (), (label, count, Add))

void RegisterFirstComponents();

}  // namespace zevrin::app
