#pragma once
#include "engine/scene/Component.h"

namespace zevrin::world::props {

/// These do nothing; scenes carry them.
class HideWall : public engine::Component {};
class LoadVideoSA : public engine::Component {};
class MouseClick : public engine::Component {};

}  // namespace zevrin::world::props
