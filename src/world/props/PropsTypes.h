#pragma once
namespace zevrin::world::props {

void RegisterPropsTypes();
/// Among the above: those that play a little story or game.
void RegisterMiniSceneTypes();

}  // namespace zevrin::world::props
