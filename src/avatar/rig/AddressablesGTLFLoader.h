#pragma once
#include "engine/scene/Component.h"

namespace zevrin::avatar::rig {

/// Lets the content say how imported models are drawn. Before the first model gets its materials,
/// all that the catalogs have below "preload-shaders" is fetched, once for the whole run; a shader
/// there takes the place of the engine's own of the same name. As a component it does nothing.
class AddressablesGTLFLoader : public engine::Component {
 public:
  /// Hooks into the ModelImporter.
  static void OnGameStart();

  /// Whether they are there. After a failure, the next call tries again.
  static engine::Task<bool> PreloadAddressableShaders();
};

}  // namespace zevrin::avatar::rig
