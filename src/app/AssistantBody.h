#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/scene/SceneObject.h"

namespace zevrin::app {

/// The spark that stands for the assistant in a space, and that only the player sees. It floats,
/// through walls too, to where its tools send it; it begins at his side and follows him.
class AssistantBody : public engine::Component {
 public:
  float speed = 4;  // metres a second

  void GoTo(engine::Ref<engine::SceneObject> destination);
  /// None: it stays where it is.
  void Follow(engine::Ref<engine::SceneObject> person);
  void ComeBack();

  /// While the assistant looks around, people are called "@Ann", so that it can tell them from
  /// things.
  void MarkPeople() { CallPeople("@"); }
  void UnmarkPeople() { CallPeople(""); }

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  static void CallPeople(const std::string& mark);

  engine::Ref<engine::SceneObject> followed_;
  std::optional<engine::Vector3> goal_;
};
BOOST_DESCRIBE_STRUCT(AssistantBody, (), (speed, GoTo, Follow, ComeBack, MarkPeople, UnmarkPeople))

}  // namespace zevrin::app
