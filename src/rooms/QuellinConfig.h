#pragma once
#include <boost/describe/class.hpp>
#include <optional>
#include <string>

#include "engine/scene/Component.h"

namespace zevrin::rooms {

/// What an embedding host says about rooms. Whatever is missing stays as it is.
struct QuellinConfigData {
  std::optional<int> UserRoomLimit;
  std::string ServerURL;  // of a replication server nearby
  int ServerPort = 0;     // counts only with an address
};
BOOST_DESCRIBE_STRUCT(QuellinConfigData, (), (UserRoomLimit, ServerURL, ServerPort))

/// Passes that on to the room launcher on its object, and the limit to those of the next spaces.
class QuellinConfig : public engine::Component {
 public:
  void ApplyConfigJSON(const std::string& json);
};
BOOST_DESCRIBE_STRUCT(QuellinConfig, (), (ApplyConfigJSON))

/// Lets scenes and hosts decide whether the bridge beside it makes game time follow the server's.
class QuellinBridgeExt : public engine::Component {
 public:
  void ControlTimescale(bool control);
};
BOOST_DESCRIBE_STRUCT(QuellinBridgeExt, (), (ControlTimescale))

}  // namespace zevrin::rooms
