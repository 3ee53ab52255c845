#pragma once
#include <boost/describe/class.hpp>
#include <set>
#include <string>

#include "engine/scene/Types.h"
#include "player/AbstractPawn.h"

namespace zevrin::app {

/// Steers the person's avatar when nobody sits at this client: strolls about near where people
/// appear, turns to somebody who is there, waves and says something. Whoever speaks to him
/// is greeted by name.
class Wanderer : public engine::Component {
 public:
  float strollSeconds = 2.5f;
  float pauseSeconds = 3;
  float range = 4;  // metres around the place where it began

 protected:
  void WhenStarted() override;

 private:
  engine::Routine Live();
  engine::Routine StrollTo(engine::Vector3 place);
  void Greet();
  void Answer(const std::string& author, const std::string& line);

  std::size_t said_ = 0;
  std::set<std::string> answered_;
};
BOOST_DESCRIBE_STRUCT(Wanderer, (), (strollSeconds, pauseSeconds, range))

}  // namespace zevrin::app
