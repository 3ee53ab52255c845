#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "ui/utility/Openers.h"

namespace zevrin::world::props {

/// Opens a page in the user's browser.
class Hyperlink : public ui::utility::OpenLinkBehaviour {};
BOOST_DESCRIBE_STRUCT(Hyperlink, (ui::utility::OpenLinkBehaviour), ())

/// Asks the page that embeds the program to open one of its games.
class Kestrahub : public engine::Component {
 public:
  engine::Event<> CloseGameEvent;

  void OpenGameWindow(const std::string& name);
  void CloseGame() { CloseGameEvent.Raise(); }
};
BOOST_DESCRIBE_STRUCT(Kestrahub, (), (CloseGameEvent, OpenGameWindow, CloseGame))

}  // namespace zevrin::world::props
