#pragma once
#include <boost/describe/class.hpp>
#include <set>
#include <string>

#include "engine/scene/Scene.h"
#include "engine/scene/Types.h"
#include "session/UserProfile.h"

namespace zevrin::app {

/// Tells who sits at the terminal what happens, a line each, and at the end what it came to.
class Journal : public engine::Component {
 public:
  /// A line for the person, whatever the log shows.
  static void Say(const std::string& line);

  /// "1 space, 2 people, 3 messages; 600 frames, the longest took 21 ms"
  static std::string Summary();

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  void TellName(session::UserProfile profile);
  void TellSpace(engine::Scene scene, engine::LoadMode mode);
};
BOOST_DESCRIBE_STRUCT(Journal, (), ())

}  // namespace zevrin::app
