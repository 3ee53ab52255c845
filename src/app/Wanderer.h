#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Types.h"
#include "player/AbstractPawn.h"

namespace zevrin::app {

/// Steers the person's avatar when nobody sits at this client: strolls about near where people
/// appear, turns to somebody who is there, and waves. He greets once, and says more when he is
/// spoken to or has been silent for a good while, but nothing twice.
class Wanderer : public engine::Component {
 public:
  float strollSeconds = 2.5f;
  float pauseSeconds = 3;
  float range = 4;      // metres around the place where it began
  float silence = 240;  // seconds
  /// How many lines he has said already, in the spaces before.
  std::size_t said = 0;

 protected:
  void WhenStarted() override;

 private:
  engine::Routine Live();
  engine::Routine StrollTo(engine::Vector3 place);
  void Greet();
  void Answer(const std::string& author, const std::string& line);
  void SayNext();
  void Say(const std::string& line);

  double spokeAt_ = 0;
  bool hasAnswered_ = false;
};
BOOST_DESCRIBE_STRUCT(Wanderer, (), (strollSeconds, pauseSeconds, range, silence, said))

}  // namespace zevrin::app
