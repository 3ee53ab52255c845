#include "engine/models/ModelImporter.h"

#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/loop/Background.h"
#include "engine/models/ModelData.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/web/WebRequest.h"

namespace engine {

struct ImportedAssets::Owned {
  ~Owned() {
    for (const auto& asset : assets) {
      if (asset) Assets::Release(asset.Get());
    }
  }
  template <class T>
  T& Keep(T& asset) {
    assets.push_back(&asset);
    return asset;
  }

  std::vector<Ref<Asset>> assets;
};

namespace {

class Builder {
 public:
  explicit Builder(ModelData& data) : data_(data) {}

  void MakeMaterials() {
    for (Picture& picture : data_.pictures) {
      textures_.push_back(&owned_->Keep(Texture::Make("Model", std::move(picture))));
      textures_.back()->repeats = true;
    }
    for (const auto& surface : data_.surfaces) materials_.push_back(&MaterialOf(surface));
  }

  SceneObject& MakeObjects() {
    SceneObject& model = SceneObject::Make("Model");
    model.SetActive(false);
    for (const auto& node : data_.nodes) {
      Transform* parent = node.parent ? places_[*node.parent] : &model.GetTransform();
      Transform& place = SceneObject::Make(node.name, parent).GetTransform();
      place.SetLocalPosition(node.position);
      place.SetLocalRotation(node.rotation);
      place.SetLocalScale(node.scale);
      places_.push_back(&place);
    }
    for (std::size_t i = 0; i < places_.size(); ++i) {
      if (auto& shape = data_.nodes[i].shape) Show(*shape, places_[i]->Owner());
    }
    return model;
  }

 private:
  Material& MaterialOf(const ModelData::Surface& surface) {
    auto& material = owned_->Keep(Assets::Make<Material>(surface.name));
    material.shader = surface.isUnlit ? "Unlit" : "Lit";
    if (const auto& resolve = ModelImporter::ShaderResolver) {
      material.shader = resolve(material.shader).value_or(material.shader);
    }
    material.colors = {{"_Color", surface.color}, {"_EmissionColor", surface.glow}};
    if (surface.picture) material.textures["_MainTex"] = textures_[*surface.picture];
    if (surface.glowPicture) material.textures["_EmissionMap"] = textures_[*surface.glowPicture];
    if (surface.glow != Color::black) material.keywords.push_back("_EMISSION");
    if (surface.isTransparent) material.keywords.push_back("_TRANSPARENT");
    return material;
  }

  Mesh& MeshOf(ModelData::Shape& shape, const std::string& name) {
    auto& mesh = owned_->Keep(Assets::Make<Mesh>(name));
    mesh.vertices = std::move(shape.vertices);
    mesh.triangles = std::move(shape.triangles);
    mesh.parts = std::move(shape.parts);
    mesh.normals = std::move(shape.normals);
    mesh.uv = std::move(shape.uv);
    mesh.pulls = std::move(shape.pulls);
    mesh.intoBones = std::move(shape.intoBones);
    return mesh;
  }

  void Show(ModelData::Shape& shape, SceneObject& object) {
    Mesh& mesh = MeshOf(shape, object.name);
    if (shape.bones.empty()) {
      object.Add<MeshRenderer>().mesh = &mesh;
    } else {
      auto& skin = object.Add<SkinnedMeshRenderer>();
      skin.sharedMesh = &mesh;
      for (const std::size_t bone : shape.bones) skin.bones.push_back(places_[bone]);
    }
    auto& materials = object.Need<Renderer>().sharedMaterials;
    for (const auto& surface : shape.surfaces) {
      materials.push_back(surface && !materials_.empty() ? materials_[*surface] : nullptr);
    }
    object.Add<ImportedAssets>().owned = owned_;
  }

  ModelData& data_;
  std::shared_ptr<ImportedAssets::Owned> owned_ = std::make_shared<ImportedAssets::Owned>();
  std::vector<Texture*> textures_;
  std::vector<Material*> materials_;
  std::vector<Transform*> places_;
};

}  // namespace

Task<Ref<SceneObject>> ModelImporter::Import(std::string octets, CancelToken token) {
  const auto reading = InBackground(
      [octets = std::move(octets)] { return std::make_shared<ModelData>(ReadGltf(octets)); });
  const std::shared_ptr<ModelData> data = co_await reading;
  bool mayHaveMaterials = true;
  if (materialPrerequisiteResolver && !data->surfaces.empty()) {
    const auto preparing = materialPrerequisiteResolver();
    mayHaveMaterials = co_await preparing;
  }
  token.ThrowIfCancelled();
  Builder builder(*data);
  if (mayHaveMaterials) {
    builder.MakeMaterials();
  } else {
    LogError("A model gets no materials: what they need could not be had");
  }
  co_return &builder.MakeObjects();
}

Task<Ref<SceneObject>> ModelImporter::Download(std::string address, CancelToken token) {
  WebRequest request("GET", address);
  request.Send();
  token.WhenCancelled([request]() mutable { request.Abort(); });
  const auto end = request.Completion();
  co_await end;
  if (request.Result() != WebResult::Success) throw std::runtime_error(request.Error());
  const auto importing = Import(request.Body(), token);
  co_return co_await importing;
}

void ModelLoader::Load(const std::string& link) {
  std::exchange(loading_, {}).Cancel();
  const auto download = ModelImporter::Download(link, loading_.Token());
  download.WhenDone([self = Ref(this), download] {
    if (!self || download.Status() == TaskStatus::Cancelled) return;
    Guarded("Loading a model", self.Get(), [&] {
      try {
        download.Result();
      } catch (const std::exception& error) {
        LogWarning(std::string("A model could not be loaded: ") + error.what(), self.Get());
        return self->OnFailed.Raise(error.what());
      }
      self->Show(*download.Result());
    });
  });
}

void ModelLoader::Clear() {
  loading_.Cancel();
  if (model_) DestroyNow(model_.Get());
}

void ModelLoader::Show(SceneObject& model) {
  if (model_) DestroyNow(model_.Get());
  model_ = &model;
  model.GetTransform().SetParent(&GetTransform(), false);
  model.SetActive(true);
  OnLoaded.Raise(&model);
}

}  // namespace engine
