#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/SceneObject.h"

namespace zevrin::app {

/// Puts what belongs to a person's stay in a space (room, voice, chat, menu and their screens) into
/// each space that opens while somebody is signed in, as if the space had brought it along: it is
/// there before the space's first callback and ends with the space.
class Stays : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> stay;  // the template

 protected:
  void WhenCreated() override;

 private:
  void Begin(engine::Scene scene, engine::LoadMode mode);
  void SetOut();
  void GoOn();  // where he is

  std::string space_;  // the present one's address
};
BOOST_DESCRIBE_STRUCT(Stays, (), (stay))

}  // namespace zevrin::app
