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
  /// One link is fetched once for all who show it. It may also be a path among the assets,
  /// "spaces/Hall/models/Bell.glb", but for others. Models of others get small pictures, few
  /// parts, and only so much memory together: what they look like is for them to say, and anybody
  /// may be there.
  static Task<Ref<SceneObject>> Download(std::string address, CancelToken token = {},
                                         bool isOthers = false);
  inline static std::size_t mostOthersOctets = 512 << 20;

  /// Awaited before the materials of a model are made. If it answers false, the model gets none.
  inline static std::function<Task<bool>()> materialPrerequisiteResolver;
  /// Asked for each material whether another shader is to take the place of "Lit" or "Unlit". It
  /// answers as materials name one: "@shaders/Toon".
  inline static std::function<std::optional<std::string>(const std::string& name)> ShaderResolver;
};

/// On each object that shows a part of an imported model: its meshes, materials and textures are
/// released with the last of these, also of the same model elsewhere. Copies of the objects don't
/// count.
class ImportedAssets : public Component {
 public:
  struct Owned;
  std::shared_ptr<Owned> owned;

 protected:
  void WhenDestroyed() override { owned.reset(); }
};

/// Shows the model behind a link, or in a file among the assets, below its object.
class ModelLoader : public Component {
 public:
  bool isOthers = false;  // see ModelImporter::Download()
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
BOOST_DESCRIBE_STRUCT(ModelLoader, (), (isOthers, OnLoaded, OnFailed, Load, Clear))

}  // namespace engine
