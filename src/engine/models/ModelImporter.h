#pragma once
#include <boost/describe/class.hpp>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/scene/SceneObject.h"

namespace engine {

/// Makes objects of model files, see ReadGltf(). The reading is done off the main thread.
class ModelImporter {
 public:
  /// A new inactive object with the model below it. The task fails with what is wrong; one that is
  /// cancelled makes nothing.
  static Task<Ref<SceneObject>> Import(std::string octets, CancelToken token = {});
  static Task<Ref<SceneObject>> Download(std::string address, CancelToken token = {});

  /// Awaited before the materials of a model are made. If it answers false, the model gets none.
  inline static std::function<Task<bool>()> materialPrerequisiteResolver;
  /// Asked for each material whether another shader is to take the place of "Lit" or "Unlit". It
  /// answers as materials name one: "@shaders/Toon".
  inline static std::function<std::optional<std::string>(const std::string& name)> ShaderResolver;
};

/// On each object that shows a part of an imported model: its meshes, materials and textures are
/// released with the last of these. Copies of the objects don't count.
class ImportedAssets : public Component {
 public:
  struct Owned;
  std::shared_ptr<Owned> owned;

 protected:
  void WhenDestroyed() override { owned.reset(); }
};

/// Shows the model behind a link below its object.
class ModelLoader : public Component {
 public:
  Event<Ref<SceneObject>> OnLoaded;
  Event<std::string> OnFailed;  // why

  /// The model before stays until this one is there; one that is still on its way is given up.
  void Load(const std::string& link);
  /// No model from now on, not even one that is on its way.
  void Clear();

 protected:
  void WhenDestroyed() override { loading_.Cancel(); }

 private:
  void Show(SceneObject& model);

  CancelSource loading_;
  Ref<SceneObject> model_;
};
BOOST_DESCRIBE_STRUCT(ModelLoader, (), (OnLoaded, OnFailed, Load, Clear))

}  // namespace engine
