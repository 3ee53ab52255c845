#pragma once
#include <vector>

#include "engine/math/Shapes.h"
#include "engine/ui/RectTransform.h"

namespace engine {

class Canvas;

/// Where a rectangle of an overlay lies, in pixels.
Rect AreaOnScreen(const RectTransform& rect);

/// Where something is to be seen on the overlays, in pixels; but for what is on one of them.
std::vector<Rect> AreasOnScreen(const Canvas* except = nullptr);

}  // namespace engine
