#pragma once
#include "engine/physics/LayerMask.h"

namespace zevrin::world {

/// The layers that the objects of a space are on.
enum class Layer {
  Default,
  TransparentFX,
  IgnoreRaycast,
  Player,
  Water,
  UI,
  ZevGrid,
  Buildings,
  Postprocessing,
  ZevPlaceable,
  Blockers
};

constexpr int NumberOf(Layer layer) {
  return static_cast<int>(layer);
}
constexpr engine::LayerMask MaskOf(Layer layer) {
  return engine::LayerMask::Of(NumberOf(layer));
}

constexpr engine::LayerMask kNamedLayers{(2u << NumberOf(Layer::Blockers)) - 1};

}  // namespace zevrin::world
