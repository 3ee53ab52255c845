#pragma once

namespace zevrin::avatar::wardrobe {

/// Enters this module's components into the registry.
void RegisterWardrobeTypes();

}  // namespace zevrin::avatar::wardrobe
