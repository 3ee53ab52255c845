/*
 * Turns the octets of a model file into assets and scene objects, and shares the assets among all
 * who show the same link. ModelLoader asks ModelImporter, a background task reads the octets into
 * ModelData, Builder makes textures, materials and meshes of it, and MakeObjects() sets up a new
 * object tree for each caller. The assets live as long as some ImportedAssets component holds a
 * share of their Owned. Counters, queues and the map of links have no locks, so whatever touches
 * them must stay on one thread, outside InBackground().
 */
#include "engine/models/ModelImporter.h"

#include <map>

#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/loop/Background.h"
#include "engine/models/ModelData.h"
#include "engine/view/BlendShapes.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/web/WebRequest.h"

namespace engine {

/// What all copies of a model share. The data is without what has become assets.
struct ImportedAssets::Owned {
  // Gives back exactly what Count() took. If building throws halfway, this also releases the
  // assets kept so far, as Builder holds the only share then.
  ~Owned() {
    for (const auto& asset : assets) {
      if (asset) Assets::Release(asset.Get());
    }
    if (isOthers) othersOctets -= octets;
  }
  /// Adds to what the models of others take. Throws when that is too much.
  static void Take(std::size_t octets) {
    // Checked before adding, so a refusal leaves the sum as it was. A model that just reaches the
    // limit still fits.
    if (othersOctets + octets > ModelImporter::mostOthersOctets) {
      throw std::runtime_error("The models of the others take too much memory");
    }
    othersOctets += octets;
  }
  template <class T>
  T& Keep(T& asset) {
    assets.push_back(&asset);
    return asset;
  }

  ModelData data;
  std::vector<Ref<Asset>> assets;
  std::vector<Material*> materials;
  // Holds one entry for each node, nullptr where there is no shape, so that a place in data.nodes
  // serves as an index here and in targets.
  std::vector<Mesh*> meshes;                    // of the nodes that have a shape
  std::vector<std::vector<Ref<Mesh>>> targets;  // theirs
  bool hasMaterials = true;

  // Remembered, since SizeOf() would give less once the lists have been moved out of data.
  std::size_t octets = 0;
  bool isOthers = false;
  static inline std::size_t othersOctets = 0;
};

namespace {

using Owned = ImportedAssets::Owned;
using SharedModel = std::shared_ptr<Owned>;

// A lavish avatar has half of that.
constexpr ModelLimits kOthers{.longestSide = 1024,
                              .nodes = 500,
                              .surfaces = 100,
                              .numbers = 4 << 20,
                              .seconds = 30,
                              .hasTargets = false};

// An estimate to be made before Builder empties the lists. The 8 floats are position, normal and
// uv, 3 + 3 + 2; a pull is counted even for shapes without bones.
std::size_t SizeOf(const ModelData& data) {
  std::size_t octets = 0;
  for (const auto& picture : data.pictures) octets += picture.pixels.size() * sizeof(Color32);
  for (const auto& node : data.nodes) {
    if (!node.shape) continue;
    octets += node.shape->triangles.size() * sizeof(int);
    octets += node.shape->vertices.size() * (8 * sizeof(float) + sizeof(Mesh::Pull));
    octets += node.shape->vertices.size() * node.shape->targets.size() * sizeof(Vector3);
  }
  return octets;
}

/// Makes the assets.
class Builder {
 public:
  explicit Builder(ModelData data) { owned_->data = std::move(data); }

  SharedModel Build(bool hasMaterials, bool isOthers) {
    // The size must be taken while the data is whole, and before the first asset is made.
    Assets::CheckRoom(SizeOf(owned_->data));
    Count(isOthers);
    owned_->hasMaterials = hasMaterials;
    if (hasMaterials) MakeMaterials();
    // With materials these are empty shells by now; without them this frees pixels that nobody
    // will use.
    owned_->data.pictures.clear();
    for (auto& node : owned_->data.nodes) {
      owned_->meshes.push_back(node.shape ? &MeshOf(*node.shape, node.name) : nullptr);
      // KeepTargets() fills the last entry, so each node gets one first, even if it stays empty.
      owned_->targets.emplace_back();
      if (node.shape) KeepTargets(*node.shape);
    }
    return owned_;
  }

 private:
  void Count(bool isOthers) {
    if (!isOthers) return;
    const std::size_t octets = SizeOf(owned_->data);
    Owned::Take(octets);
    // Set only after Take() has succeeded: otherwise the destructor would subtract what was never
    // added, and the unsigned sum would wrap.
    owned_->isOthers = true;
    owned_->octets = octets;
  }

  void MakeMaterials() {
    // One texture for each picture in the same order, so that the places in a Surface are valid in
    // textures_. Materials come after, as they look their textures up there.
    for (Picture& picture : owned_->data.pictures) {
      textures_.push_back(&owned_->Keep(Texture::Make("Model", std::move(picture))));
      textures_.back()->repeats = true;
    }
    for (const auto& surface : owned_->data.surfaces) {
      owned_->materials.push_back(&MaterialOf(surface));
    }
  }

  Material& MaterialOf(const ModelData::Surface& surface) {
    auto& material = owned_->Keep(Assets::Make<Material>(surface.name));
    material.shader = surface.isUnlit ? "Unlit" : "Lit";
    if (const auto& resolve = ModelImporter::ShaderResolver) {
      // An answer without a value keeps "Lit" or "Unlit".
      material.shader = resolve(material.shader).value_or(material.shader);
    }
    material.colors = {{"_Color", surface.color}, {"_EmissionColor", surface.glow}};
    if (surface.picture) material.textures["_MainTex"] = textures_[*surface.picture];
    if (surface.glowPicture) material.textures["_EmissionMap"] = textures_[*surface.glowPicture];
    if (surface.glow != Color::black) material.keywords.push_back("_EMISSION");
    if (surface.isTransparent) material.keywords.push_back("_TRANSPARENT");
    if (surface.hasTwoSides) material.keywords.push_back("_TWO_SIDED");
    return material;
  }

  // Takes the lists that the mesh needs and leaves bones and surfaces behind, since Show() reads
  // those for each copy of the model.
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

  void KeepTargets(ModelData::Shape& shape) {
    for (auto& target : std::exchange(shape.targets, {})) {
      auto& mesh = owned_->Keep(Assets::Make<Mesh>("Target"));
      mesh.vertices = std::move(target);
      owned_->targets.back().push_back(&mesh);
    }
  }

  SharedModel owned_ = std::make_shared<Owned>();
  std::vector<Texture*> textures_;
};

// The node must have a shape, and places must already hold all nodes, because a bone may come
// later in the list than the shape that hangs on it.
void Show(const SharedModel& shared, std::size_t node, const std::vector<Transform*>& places) {
  const ModelData::Shape& shape = *shared->data.nodes[node].shape;
  SceneObject& object = places[node]->Owner();
  if (shape.bones.empty()) {
    object.Add<MeshRenderer>().mesh = shared->meshes[node];
  } else {
    auto& skin = object.Add<SkinnedMeshRenderer>();
    skin.sharedMesh = shared->meshes[node];
    for (const std::size_t bone : shape.bones) skin.bones.push_back(places[bone]);
    const auto& targets = shared->targets[node];
    if (!targets.empty()) {
      auto& blend = object.Add<BlendShapes>();
      blend.shapes = targets;
      blend.keepsNormals = true;
    }
  }
  auto& materials = object.Need<Renderer>().sharedMaterials;
  for (const auto& surface : shape.surfaces) {
    // A part without a material still gets an entry, or the later parts would slip to the wrong
    // one: surfaces 2, none, 0 give materials 2, nullptr, 0.
    materials.push_back(surface && shared->hasMaterials ? shared->materials[*surface] : nullptr);
  }
  object.Add<ImportedAssets>().owned = shared;
}

/// What one wearer has to himself: the objects, which may be many without any shape.
struct Worn {
  // 500 nodes count as 512000 octets. The model is declared before octets, whose value is computed
  // from it. If Take() throws, the destructor doesn't run, so nothing is given back wrongly.
  explicit Worn(SharedModel shared)
      : model(std::move(shared)), octets(model->data.nodes.size() * kObjectOctets) {
    if (model->isOthers) Owned::Take(octets);
  }
  ~Worn() {
    if (model->isOthers) Owned::othersOctets -= octets;
  }
  // A copy would give the same octets back twice.
  Worn(const Worn&) = delete;
  Worn& operator=(const Worn&) = delete;

  static constexpr std::size_t kObjectOctets = 1024;
  SharedModel model;
  std::size_t octets;
};

SceneObject& MakeObjects(const SharedModel& of) {
  // This pointer leads to the Owned but counts shares of the Worn. When the last component of this
  // copy lets go, the Worn ends, and with it this copy's share of the assets.
  const SharedModel shared(std::make_shared<Worn>(of), of.get());
  SceneObject& model = SceneObject::Make("Model");
  model.SetActive(false);
  model.Add<ImportedAssets>().owned = shared;
  std::vector<Transform*> places;
  for (const auto& node : shared->data.nodes) {
    // Parents come earlier in the list, so theirs is already in places.
    Transform* parent = node.parent ? places[*node.parent] : &model.GetTransform();
    Transform& place = SceneObject::Make(node.name, parent).GetTransform();
    place.SetLocalPosition(node.position);
    place.SetLocalRotation(node.rotation);
    place.SetLocalScale(node.scale);
    places.push_back(&place);
  }
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (shared->data.nodes[i].shape) Show(shared, i, places);
  }
  return model;
}

struct Queue {
  bool IsFull() const { return taken == most; }
  const int most;
  int taken = 0;
};
Queue downloads{4}, readings{1};

/// Models of others wait for each other: fetching and reading them takes much memory for a moment.
class Turn {
 public:
  // Without a queue a turn counts nothing, so one's own models neither wait nor hold others up.
  Turn(Queue& queue, bool isOthers) : queue_(isOthers ? &queue : nullptr) {
    if (queue_) ++queue_->taken;
  }
  ~Turn() {
    if (queue_) --queue_->taken;
  }
  Turn(const Turn&) = delete;
  Turn& operator=(const Turn&) = delete;

 private:
  Queue* queue_;
};

Task<SharedModel> Build(std::string octets, CancelToken token, bool isOthers) {
  while (isOthers && readings.IsFull()) co_await NextFrame(token);
  // No co_await stands between the check above and this, so two tasks can't both take the last
  // place. The turn ends with the coroutine, also when it fails.
  const Turn turn(readings, isOthers);
  // The closure owns the octets, because ReadGltf() only gets a view of them.
  const auto reading = InBackground(
      [octets = std::move(octets), isOthers] {
        return std::make_shared<ModelData>(ReadGltf(octets, isOthers ? kOthers : ModelLimits()));
      },
      IfLeft::IsGivenUp);
  const std::shared_ptr<ModelData> data = co_await reading;
  bool mayHaveMaterials = true;
  // Models without surfaces don't wait for what materials need.
  if (ModelImporter::materialPrerequisiteResolver && !data->surfaces.empty()) {
    const auto preparing = ModelImporter::materialPrerequisiteResolver();
    mayHaveMaterials = co_await preparing;
  }
  // The last look at the token before assets are made.
  token.ThrowIfCancelled();
  if (!mayHaveMaterials) {
    LogError("A model gets no materials: what they need could not be had");
  }
  co_return Builder(std::move(*data)).Build(mayHaveMaterials, isOthers);
}

Task<std::string> Download(std::string address, CancelToken token, bool isOthers) {
  constexpr double kPatience = 60;  // seconds, while others wait
  WebRequest request("GET", address);
  if (isOthers) request.SetTimeout(kPatience);
  request.Send();
  token.WhenCancelled([request]() mutable { request.Abort(); });
  const auto end = request.Completion();
  co_await end;
  if (request.Result() != WebResult::Success) throw std::runtime_error(request.Error());
  co_return request.Body();
}

bool IsInAssets(const std::string& address) {
  return address.find("://") == address.npos;
}

// Not a coroutine itself: a missing file throws right at the call in Fetch(), whose task then
// fails.
Task<std::string> ReadFromAssets(std::string path) {
  const auto file = Assets::FindFile(path, "");
  if (file.empty()) throw std::runtime_error("there is no file " + path);
  return InBackground([file] { return Assets::ReadFile(file); }, IfLeft::IsGivenUp);
}

Task<SharedModel> Fetch(std::string address, CancelToken token, bool isOthers) {
  while (isOthers && downloads.IsFull()) co_await NextFrame(token);
  // Held until the model is built, so files that wait for their reading count as downloads too.
  // Whoever holds a reading turn never waits for a download turn, so the two can't block each
  // other.
  const Turn turn(downloads, isOthers);
  // For others even an address without "://" goes to Download(), so they can't name files among
  // the assets.
  const auto reading = !isOthers && IsInAssets(address) ? ReadFromAssets(address)
                                                        : Download(address, token, isOthers);
  const std::string octets = co_await reading;
  const auto building = Build(octets, token, isOthers);
  co_return co_await building;
}

/// A model behind a link, on its way or there, for all who want to show it.
struct LinkedModel {
  Task<SharedModel> arriving;
  CancelSource givenUp;
  // Goes up for each caller that waits and down only when one cancels, not on arrival. That is why
  // IsOfUse() also asks whether the task is done.
  int waiting = 0;
  // Weak, so that being listed here doesn't keep a model's assets alive.
  std::weak_ptr<Owned> model;

  // A failed fetch and a model left without materials are both of no use, so the next request for
  // the link tries afresh.
  bool IsOfUse() const {
    const auto known = model.lock();
    return (known && known->hasMaterials) || (waiting > 0 && arriving && !arriving.IsDone());
  }
  void StopWaiting() {
    // One who leaves doesn't stop the fetch for the rest; only the last one does.
    if (--waiting == 0) givenUp.Cancel();
  }
};

std::shared_ptr<LinkedModel> Find(const std::string& address, bool isOthers) {
  // Never destroyed, so nothing in it is torn down at exit. The key holds isOthers because the
  // limits differ, and so may the models.
  static auto& models = *new std::map<std::pair<std::string, bool>, std::shared_ptr<LinkedModel>>;
  std::erase_if(models, [](const auto& each) { return !each.second->IsOfUse(); });
  auto& model = models[{address, isOthers}];
  if (!model) {
    model = std::make_shared<LinkedModel>();
    // The entry counts as useless until Download() raises waiting, so nothing may be awaited
    // between the two.
    model->arriving = Fetch(address, model->givenUp.Token(), isOthers);
  }
  return model;
}

}  // namespace

Task<Ref<SceneObject>> ModelImporter::Import(std::string octets, CancelToken token) {
  const auto building = Build(std::move(octets), token, false);
  const SharedModel model = co_await building;
  co_return &MakeObjects(model);
}

Task<Ref<SceneObject>> ModelImporter::Download(std::string address, CancelToken token,
                                               bool isOthers) {
  const std::shared_ptr<LinkedModel> linked = Find(address, isOthers);
  SharedModel model = linked->model.lock();
  if (!model) {
    ++linked->waiting;
    token.WhenCancelled([linked] { linked->StopWaiting(); });
    // A copy, since the first waiter to go on clears the shared one below.
    const auto arriving = linked->arriving;
    model = co_await arriving;
    linked->model = model;
    // The finished task holds the model as well; letting go of it leaves the objects to decide
    // when the assets are released.
    linked->arriving = {};
  }
  // The shared fetch may have gone on for the sake of others, so each caller looks at its own
  // token.
  token.ThrowIfCancelled();
  co_return &MakeObjects(model);
}

void ModelLoader::Load(const std::string& link) {
  // The new source is in place before the old one is cancelled, so whatever runs on cancelling
  // already finds the new one.
  std::exchange(loading_, {}).Cancel();
  const auto download = ModelImporter::Download(link, loading_.Token(), isOthers);
  const std::string file = !isOthers && IsInAssets(link) ? link : "";
  download.WhenDone([self = Ref(this), download, file] {
    if (!self || download.Status() == TaskStatus::Cancelled) return;
    Guarded("Loading a model", self.Get(), [&] {
      try {
        // Called just to throw what the task failed with. Show() stays outside the try, so errors
        // of those who listen to OnLoaded aren't reported as a failed load.
        download.Result();
      } catch (const std::exception& error) {
        // A file of the space is for its author to mend.
        const std::string which = file.empty() ? "A model" : file;
        (file.empty() ? LogWarning : LogError)(which + " could not be loaded: " + error.what(),
                                               self.Get());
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

// Replaces the old model only now that the new one is there, and activates that last, when it
// already hangs in its place.
void ModelLoader::Show(SceneObject& model) {
  if (model_) DestroyNow(model_.Get());
  model_ = &model;
  model.GetTransform().SetParent(&GetTransform(), false);
  model.SetActive(true);
  OnLoaded.Raise(&model);
}

}  // namespace engine
