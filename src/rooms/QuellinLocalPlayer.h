#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"

namespace zevrin::rooms {

/// Lets scenes say what the local player is called. New rooms are named after him.
class QuellinLocalPlayer : public engine::Component {
 public:
  inline static std::string PlayerName;

  void SetPlayerName(const std::string& name) { PlayerName = name; }
};
BOOST_DESCRIBE_STRUCT(QuellinLocalPlayer, (), (SetPlayerName))

}  // namespace zevrin::rooms
