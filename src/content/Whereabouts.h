#pragma once
#include <string>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::content {

class SceneNameData : public engine::Component {
 public:
  std::string SceneName() const;  // of the scene that it is in
};
BOOST_DESCRIBE_STRUCT(SceneNameData, (), ())

/// The room that the player is in, for whoever shows it.
class CurrentRoomData : public engine::Component {
 public:
  inline static std::string RoomName;
  inline static int PlayerCount = 0;
};
BOOST_DESCRIBE_STRUCT(CurrentRoomData, (), ())

}  // namespace zevrin::content
