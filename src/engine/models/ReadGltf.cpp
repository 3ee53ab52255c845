/*
 * Reads a glTF 2 file into ModelData, mirrored into the engine's axes and held to the given
 * limits. Parse() checks the description before tinygltf sees it, then Reader walks the result:
 * surfaces, the node tree, shapes, and blend shapes last. Shapes wait for the whole tree because
 * their bones are given as places in it. Reader's counters run over the whole model, so data that
 * is named twice counts twice where it is read twice. What breaks a rule ends as
 * std::runtime_error, except that broken blend shapes are merely dropped.
 */
#include <tiny_gltf.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <map>
#include <numeric>
#include <stdexcept>

#include "engine/json/Json.h"
#include "engine/loop/Allowance.h"
#include "engine/models/ModelData.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

namespace gltf = tinygltf;

// A small file can name the same data many times, so what is made of it is counted.
constexpr std::size_t kMostPixels = 64 << 20;
constexpr std::ptrdiff_t kMostParts = 1 << 18;  // of the description
// AddNode() calls itself for each level, so this also bounds the stack. Depths 0 to 127 pass.
constexpr int kDeepest = 128;
constexpr std::size_t kMostTargets = 1000;  // a lavish avatar has a third of that

// The text goes on after "The model", so "is cut off" becomes "The model is cut off".
[[noreturn]] void Refuse(const std::string& why) {
  throw std::runtime_error("The model " + why);
}

void Require(bool holds, const char* otherwise) {
  if (!holds) Refuse(otherwise);
}

// Refuses -1 too, which tinygltf uses for what is absent. Where absence is allowed, callers must
// ask before they come here.
template <class T>
const T& At(const std::vector<T>& list, int index) {
  Require(index >= 0 && index < std::ssize(list), "names a part that it doesn't have");
  return list[static_cast<std::size_t>(index)];
}

// The format is right-handed; mirroring x keeps a model facing forward.
Vector3 Mirrored(const Vector3& v) {
  return {-v.x, v.y, v.z};
}

// Mirrors x before and after the matrix, so a number changes its sign if exactly one of its row
// and column is the first. Place 0 lies in both and stays, 5 lies in neither and stays, 1 and 12
// flip; 12 is the shift along x.
template <class Number>
Matrix4x4 MirroredMatrix(const Number* numbers) {
  Matrix4x4 matrix;
  for (int i = 0; i < 16; ++i) {
    const bool flips = (i % 4 == 0) != (i / 4 == 0);
    matrix.m[i] = static_cast<float>(flips ? -numbers[i] : numbers[i]);
  }
  return matrix;
}

// Fields that the file doesn't give keep the value of other: three numbers for a glow leave w at
// 1. Numbers after the fourth are ignored.
Vector4 VectorOr(const std::vector<double>& numbers, Vector4 other) {
  float* fields[] = {&other.x, &other.y, &other.z, &other.w};
  for (std::size_t i = 0; i < std::min<std::size_t>(numbers.size(), 4); ++i) {
    *fields[i] = static_cast<float>(numbers[i]);
  }
  return other;
}

// Files keep these as light adds up, materials as pictures store them.
Color ColorOr(const std::vector<double>& numbers, const Vector4& other) {
  const Vector4 v = VectorOr(numbers, other);
  // Light of 0.5 is stored as about 0.73. Clamping comes first, as a negative number has no such
  // power. Alpha is no light and stays linear.
  const auto stored = [](float light) { return std::pow(Clamp01(light), 1 / 2.2f); };
  return {stored(v.x), stored(v.y), stored(v.z), Clamp01(v.w)};
}

// Copies the octets because nothing promises that they are aligned for T. As a share, 51 in an
// unsigned octet becomes 51 / 255 = 0.2.
template <class T>
float Number(const char* at, bool isShare) {
  T value;
  std::memcpy(&value, at, sizeof value);
  const auto number = static_cast<float>(value);
  return isShare ? number / static_cast<float>(std::numeric_limits<T>::max()) : number;
}

float Number(const char* at, const gltf::Accessor& accessor) {
  switch (accessor.componentType) {
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
      return Number<std::uint8_t>(at, accessor.normalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
      return Number<std::uint16_t>(at, accessor.normalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT:
      // Indices pass through floats as well, which are exact for whole numbers up to 16777216. The
      // default limit of 32 << 20 numbers allows 11184810 vertices at three each, so valid indices
      // come through unchanged.
      return Number<std::uint32_t>(at, false);
    case TINYGLTF_COMPONENT_TYPE_FLOAT:
      return Number<float>(at, false);
  }
  throw std::runtime_error("The model has numbers of an unknown kind");
}

// Pictures are read later, by ReadStoredPicture(). Of those in a buffer the library hands over a
// range that it has not checked.
bool KeepOctets(gltf::Image* image, int, std::string*, std::string*, int, int,
                const unsigned char* octets, int size, void*) {
  // Only pictures written into the description itself are copied; for the others the view is
  // enough to find them later.
  if (image->bufferView < 0) image->image.assign(octets, octets + size);
  return true;
}

/// For the log. A stranger may have written it, so it stands on one line, and not for long.
std::string Quoted(const Json& text) {
  constexpr std::size_t kLongest = 200;
  return PartInUnits(WriteJson(text), 0, kLongest);
}

void CheckDescription(std::string_view text) {
  // In a list or an object each entry after the first needs a comma, so counting them bounds what
  // the parser will build before it builds anything. Commas within texts count too.
  Require(std::ranges::count(text, ',') <= kMostParts, "is too large");
  const Json json = ParseJson(text);
  // Only required extensions matter here. Those that a file merely uses are passed over, and the
  // model is read without them.
  for (const Json& extension : json["extensionsRequired"].Items()) {
    const std::string name = extension.Text();
    if (name == "KHR_materials_unlit" || name == "KHR_lights_punctual") continue;  // lamps stay out
    Refuse("needs the extension " + Quoted(extension) + ", which can't be read. Export it without");
  }
  for (const Json& part : json["buffers"].Items()) {
    const std::string file = part["uri"].Text();
    // No uri means the data is in the binary chunk, and "data:" means it is in the text.
    if (file.empty() || file.starts_with("data:")) continue;
    Refuse("needs another file, " + Quoted(part["uri"]) + ". Export it as a single .glb");
  }
}

// The library goes as deep and as far as a description does, and lets the data of a binary file end
// a little beyond the file.
void CheckForLibrary(std::string_view octets) {
  // A chunk is four octets of length, four of type, then the data. With fewer than 8 octets left,
  // length stays 0 and the check still fails. The sum is made in size_t, since in 32 bits a huge
  // length would wrap to a small one.
  const auto takeChunk = [&] {
    std::uint32_t length = 0;
    if (octets.size() >= 8) std::memcpy(&length, octets.data(), sizeof length);
    Require(octets.size() >= std::size_t{8} + length, "is cut off");
    const std::string_view chunk = octets.substr(8, length);
    octets.remove_prefix(8 + chunk.size());
    return chunk;
  };
  if (!octets.starts_with("glTF")) return CheckDescription(octets);
  // The header has 12 octets. A shorter file is emptied here, and takeChunk() then calls it cut
  // off.
  octets.remove_prefix(std::min<std::size_t>(octets.size(), 12));
  CheckDescription(takeChunk());
  // The binary chunk is optional; taking it only proves that it ends within the file.
  if (!octets.empty()) takeChunk();
}

gltf::Model Parse(std::string_view octets) {
  // Also makes the narrowing of the size to unsigned below lossless.
  Require(octets.size() <= std::numeric_limits<int>::max(), "is too large");
  CheckForLibrary(octets);
  gltf::TinyGLTF parser;
  parser.SetFsCallbacks({});
  parser.SetImageLoader(KeepOctets, nullptr);
  gltf::Model file;
  std::string error, warning;
  const auto size = static_cast<unsigned>(octets.size());
  const auto* binary = reinterpret_cast<const unsigned char*>(octets.data());
  const bool isRead =
      octets.starts_with("glTF")
          ? parser.LoadBinaryFromMemory(&file, &error, &warning, binary, size)
          : parser.LoadASCIIFromString(&file, &error, &warning, octets.data(), size, "");
  if (!isRead) Refuse("can't be read: " + Quoted(error));
  return file;
}

class Reader {
 public:
  Reader(const gltf::Model& file, const ModelLimits& limits) : file_(file), limits_(limits) {}

  ModelData Read() {
    Require(file_.materials.size() <= limits_.surfaces, "has too many parts");
    for (const auto& material : file_.materials) AddSurface(material);
    // A file that names no default scene has -1 there, which becomes the first scene. One without
    // scenes is refused by At().
    for (const int node : At(file_.scenes, std::max(file_.defaultScene, 0)).nodes) {
      AddNode(node, {}, 0);
    }
    // A second pass, because a skin may name joints that come after its own node in the tree.
    for (const auto& [index, place] : nodes_) {
      const gltf::Node& node = At(file_.nodes, index);
      if (node.mesh >= 0) model_.nodes[place].shape = ShapeOf(node);
    }
    if (limits_.hasTargets) AddTargets();
    // Moves the model out, so a Reader can read only once.
    return std::move(model_);
  }

 private:
  std::string_view Octets(const gltf::BufferView& view) const {
    const auto& data = At(file_.buffers, view.buffer).data;
    // Subtracts instead of adding offset and length, which could overflow. With 100 octets, an
    // offset of 90 and a length of 20, it compares 20 with the 10 that are left.
    Require(view.byteOffset <= data.size() && view.byteLength <= data.size() - view.byteOffset,
            "reaches beyond its data");
    return {reinterpret_cast<const char*>(data.data()) + view.byteOffset, view.byteLength};
  }

  void Count(std::size_t numbers) {
    // The sum never passes the limit, so the subtraction can't wrap.
    Require(numbers <= limits_.numbers - numbers_, "is too large");
    numbers_ += numbers;
  }

  /// All of a list whose entries have `width` numbers each.
  std::vector<float> Numbers(int index, std::size_t width) {
    return Numbers(At(file_.accessors, index), width);
  }

  std::vector<float> Numbers(const gltf::Accessor& accessor, std::size_t width) {
    Allowance::Check();
    const gltf::BufferView& view = At(file_.bufferViews, accessor.bufferView);
    const std::string_view octets = Octets(view);
    const int size = gltf::GetComponentSizeInBytes(accessor.componentType);
    const int stride = accessor.ByteStride(view);
    // Sparse lists are refused here; WaysOf() is the one place that takes them apart. A count
    // above 0 keeps count - 1 below from wrapping, and means that no list returned is empty.
    Require(size > 0 && stride > 0 && !accessor.sparse.isSparse && accessor.count > 0 &&
                std::cmp_equal(gltf::GetNumComponentsInType(accessor.type), width),
            "has a list of an unexpected kind");
    // Count and offset are bounded first, so that the products stay far from overflowing 64 bits.
    // The last entry needs no full stride: 3 entries of 12 octets at a stride of 16 take 2 * 16 +
    // 12 = 44.
    Require(accessor.count <= octets.size() && accessor.byteOffset <= octets.size() &&
                accessor.byteOffset + (accessor.count - 1) * stride + width * size <= octets.size(),
            "reaches beyond its data");
    // Counted before the memory is taken.
    Count(accessor.count * width);

    std::vector<float> numbers(accessor.count * width);
    const char* first = octets.data() + accessor.byteOffset;
    for (std::size_t i = 0; i < numbers.size(); ++i) {
      // With width 3, size 4 and stride 16, number 4 is the second of entry 1 and lies at 16 + 4 =
      // 20.
      numbers[i] = Number(first + i / width * stride + i % width * size, accessor);
      Require(std::isfinite(numbers[i]), "has a number that is none");
    }
    return numbers;
  }

  /// Zeros where the vertices don't have it.
  std::vector<float> Attribute(const gltf::Primitive& part, const char* name, std::size_t width,
                               std::size_t vertices) {
    const auto found = part.attributes.find(name);
    if (found == part.attributes.end()) return std::vector<float>(width * vertices);
    auto numbers = Numbers(found->second, width);
    Require(numbers.size() == width * vertices, "has lists of different lengths");
    return numbers;
  }

  ModelData::Place PictureOf(int texture) {
    if (texture < 0) return {};
    const int source = At(file_.textures, texture).source;
    // Several textures may share one image, which is then read and counted once.
    if (const auto known = pictures_.find(source); known != pictures_.end()) return known->second;
    const gltf::Image& image = At(file_.images, source);
    if (image.bufferView < 0 && image.image.empty()) return {};  // in another file
    model_.pictures.push_back(
        image.bufferView >= 0
            ? ReadStoredPicture(Octets(At(file_.bufferViews, image.bufferView)))
            : ReadStoredPicture(
                  {reinterpret_cast<const char*>(image.image.data()), image.image.size()}));
    Picture& picture = model_.pictures.back();
    // Counts pixels at their full size, before shrinking. Four pictures of 4096 by 4096 just fit.
    pixels_ += picture.pixels.size();
    Require(pixels_ <= kMostPixels, "is too large");
    Shrink(picture);
    return pictures_[source] = model_.pictures.size() - 1;
  }

  void Shrink(Picture& picture) const {
    const int side = std::max(picture.width, picture.height);
    if (side <= limits_.longestSide) return;
    // Keeps the proportions: at most 1024, 2048 by 512 becomes 1024 by 256. A very thin picture
    // would round down to 0, so each side keeps at least 1.
    const auto part = [&](int length) { return std::max(length * limits_.longestSide / side, 1); };
    picture = Resized(picture, part(picture.width), part(picture.height));
  }

  void AddSurface(const gltf::Material& material) {
    const auto& base = material.pbrMetallicRoughness;
    ModelData::Surface surface{.name = material.name,
                               .isUnlit = material.extensions.contains("KHR_materials_unlit"),
                               .isTransparent = material.alphaMode == "BLEND",
                               .hasTwoSides = material.doubleSided,
                               .color = ColorOr(base.baseColorFactor, {1, 1, 1, 1}),
                               .glow = ColorOr(material.emissiveFactor, {0, 0, 0, 1}),
                               .picture = PictureOf(base.baseColorTexture.index),
                               .glowPicture = PictureOf(material.emissiveTexture.index)};
    // Alpha only counts for "BLEND". In the other modes a file may hold any value there, and it
    // must not make the surface fade.
    if (!surface.isTransparent) surface.color.a = 1;
    model_.surfaces.push_back(std::move(surface));
  }

  void AddNode(int index, ModelData::Place parent, int depth) {
    const gltf::Node& from = At(file_.nodes, index);
    const std::size_t place = model_.nodes.size();
    // A node reached twice, through a loop or a second parent, isn't added again but refused, so
    // the walk always ends.
    Require(nodes_.emplace(index, place).second && depth < kDeepest, "is no proper tree");
    Require(place < limits_.nodes, "has too many parts");
    // This reference must not be used after the children are added below, since they make the list
    // grow and may move its entries.
    ModelData::Node& node = model_.nodes.emplace_back();
    node.name = from.name;
    node.parent = parent;
    if (from.matrix.size() == 16) {
      const Matrix4x4 matrix = MirroredMatrix(from.matrix.data());
      node.position = PositionOf(matrix);
      node.rotation = RotationOf(matrix);
      node.scale = ScaleOf(matrix);
    } else {
      const Vector4 position = VectorOr(from.translation, {});
      const Vector4 rotation = VectorOr(from.rotation, {0, 0, 0, 1});
      const Vector4 scale = VectorOr(from.scale, {1, 1, 1, 0});
      node.position = Mirrored({position.x, position.y, position.z});
      // Mirroring x keeps turns about x and reverses those about y and z: a quarter turn about y,
      // (0, 0.71, 0, 0.71), becomes (0, -0.71, 0, 0.71).
      node.rotation = Normalized(Quaternion{rotation.x, -rotation.y, -rotation.z, rotation.w});
      node.scale = {scale.x, scale.y, scale.z};
    }
    Require(IsNumber(node.position) && IsNumber(node.rotation) && IsNumber(node.scale),
            "has a number that is none");
    for (const int child : from.children) AddNode(child, place, depth + 1);
  }

  // ShapeOf() and AddTargets() must skip the same parts, or the targets would be laid over the
  // wrong vertices.
  static bool IsShown(const gltf::Primitive& part) {
    return part.mode == TINYGLTF_MODE_TRIANGLES && part.attributes.contains("POSITION");
  }

  ModelData::Shape ShapeOf(const gltf::Node& node) {
    ModelData::Shape shape;
    // Bones come before the parts, as AddPart() reads pulls only for a shape that has bones.
    if (node.skin >= 0) AddBones(shape, At(file_.skins, node.skin));
    bool hasNormals = true;
    for (const gltf::Primitive& part : At(file_.meshes, node.mesh).primitives) {
      if (!IsShown(part)) continue;
      hasNormals &= part.attributes.contains("NORMAL");
      AddPart(shape, part);
    }
    // If even one part lacks normals, all are dropped, because its vertices hold only zeros.
    if (!hasNormals) shape.normals.clear();
    return shape;
  }

  void AddBones(ModelData::Shape& shape, const gltf::Skin& skin) {
    // A pull stores its bones as 16-bit numbers.
    Require(skin.joints.size() <= std::numeric_limits<std::uint16_t>::max(), "is too large");
    Count(16 * skin.joints.size());
    for (const int joint : skin.joints) {
      // Asked first, because the square brackets would otherwise enter a missing joint as node 0.
      // Joints outside the scene that is read are missing too.
      Require(nodes_.contains(joint), "hangs on a bone that it doesn't have");
      shape.bones.push_back(nodes_[joint]);
    }
    shape.intoBones.assign(shape.bones.size(), Matrix4x4::identity);
    if (skin.inverseBindMatrices < 0) return;
    const auto numbers = Numbers(skin.inverseBindMatrices, 16);
    // More matrices than joints are allowed; the rest is ignored.
    Require(numbers.size() >= 16 * shape.bones.size(), "has lists of different lengths");
    for (std::size_t i = 0; i < shape.bones.size(); ++i) {
      shape.intoBones[i] = MirroredMatrix(&numbers[16 * i]);
    }
  }

  void AddPart(ModelData::Shape& shape, const gltf::Primitive& part) {
    Require(++surfaces_ <= limits_.surfaces, "has too many parts");
    // Keeps where each part after the first begins among the corners. Parts of 300, 60 and 90
    // corners give {300, 360}, and the first is known to begin at 0.
    if (!shape.surfaces.empty()) shape.parts.push_back(static_cast<int>(shape.triangles.size()));
    shape.surfaces.emplace_back();
    if (part.material >= 0) {
      // Called for its check alone. Read() adds all materials in the file's order, so the file's
      // index is also the place in model_.surfaces.
      At(file_.materials, part.material);
      shape.surfaces.back() = part.material;
    }

    const auto positions = Numbers(part.attributes.at("POSITION"), 3);
    const std::size_t count = positions.size() / 3;
    // Must come before the vertices are added, as it uses their present number as the offset of
    // this part.
    AddTriangles(shape, part, count);
    const auto normals = Attribute(part, "NORMAL", 3, count);
    const auto uv = Attribute(part, "TEXCOORD_0", 2, count);
    for (std::size_t i = 0; i < count; ++i) {
      const std::size_t at = 3 * i;
      shape.vertices.push_back(Mirrored({positions[at], positions[at + 1], positions[at + 2]}));
      shape.normals.push_back(Mirrored({normals[at], normals[at + 1], normals[at + 2]}));
      // glTF counts v from the top of the picture, so 0.25 becomes 0.75.
      shape.uv.push_back({uv[2 * i], 1 - uv[2 * i + 1]});
    }
    if (!shape.bones.empty()) AddPulls(shape, part, count);
  }

  /// The model is as good as ever without them.
  void AddTargets() {
    try {
      for (const auto& [index, place] : nodes_) {
        auto& shape = model_.nodes[place].shape;
        if (!shape || shape->bones.empty()) continue;
        std::size_t first = 0;
        // Needs no At(), because this node has a shape and ShapeOf() has checked the index.
        for (const auto& part : file_.meshes[file_.nodes[index].mesh].primitives) {
          if (IsShown(part)) first = AddTargets(*shape, part, first);
        }
      }
    } catch (const std::runtime_error&) {
      // Running out of time is also caught here. Asking again outside the try lets that end the
      // reading instead of passing as a broken blend shape.
      Allowance::Check();
      for (auto& node : model_.nodes) {
        if (node.shape) node.shape->targets.clear();
      }
    }
  }

  /// Of each vertex. Files may list only those that move.
  std::vector<float> WaysOf(gltf::Accessor accessor, std::size_t vertices) {
    // The accessor is a copy, so it can be rewritten to describe the list of values and then the
    // list of indices, both read by Numbers(). Clearing the flag is what lets Numbers() accept it.
    const auto some = accessor.sparse;
    accessor.sparse.isSparse = false;
    auto ways = accessor.bufferView < 0 ? std::vector<float>(3 * vertices) : Numbers(accessor, 3);
    Require(ways.size() == 3 * vertices, "has lists of different lengths");
    if (!some.isSparse) return ways;

    // A negative count becomes 0, which Numbers() refuses, and a negative offset becomes huge and
    // fails its bounds.
    accessor.count = static_cast<std::size_t>(std::max(some.count, 0));
    accessor.bufferView = some.values.bufferView;
    accessor.byteOffset = static_cast<std::size_t>(some.values.byteOffset);
    const auto given = Numbers(accessor, 3);
    accessor.bufferView = some.indices.bufferView;
    accessor.byteOffset = static_cast<std::size_t>(some.indices.byteOffset);
    accessor.componentType = some.indices.componentType;
    accessor.type = TINYGLTF_TYPE_SCALAR;
    // Indices must stay whole numbers and not become shares of 1.
    accessor.normalized = false;
    const auto places = Numbers(accessor, 1);
    for (std::size_t i = 0; i < places.size(); ++i) {
      // A given entry for vertex 7 replaces numbers 21 to 23; vertices that aren't listed keep
      // their way.
      std::copy_n(given.begin() + 3 * i, 3, ways.begin() + 3 * Below(places[i], vertices));
    }
    return ways;
  }

  /// Returns where the next part's vertices begin.
  std::size_t AddTargets(ModelData::Shape& shape, const gltf::Primitive& part, std::size_t first) {
    const std::size_t count = At(file_.accessors, part.attributes.at("POSITION")).count;
    // Only the first shown part begins at 0, as no part is without vertices. It sets the number of
    // targets that the other parts must match.
    Require(first == 0 || part.targets.size() == shape.targets.size(),
            "has lists of different lengths");
    Require((targets_ += part.targets.size()) <= kMostTargets, "has too many parts");
    Count(part.targets.size() * 3 * count);
    shape.targets.resize(part.targets.size());
    for (std::size_t i = 0; i < part.targets.size(); ++i) {
      auto& target = shape.targets[i];
      const auto begin = shape.vertices.begin() + first;
      // The file gives ways, but a target holds places, so it starts as a copy of the vertices. A
      // part that this target doesn't move stays as it is.
      target.insert(target.end(), begin, begin + count);
      const auto moved = part.targets[i].find("POSITION");
      if (moved == part.targets[i].end()) continue;
      const auto ways = WaysOf(At(file_.accessors, moved->second), count);
      for (std::size_t v = 0; v < count; ++v) {
        target[first + v] += Mirrored({ways[3 * v], ways[3 * v + 1], ways[3 * v + 2]});
      }
    }
    return first + count;
  }

  /// Of vertices that are about to be added.
  void AddTriangles(ModelData::Shape& shape, const gltf::Primitive& part, std::size_t vertices) {
    const auto listed = part.indices >= 0 ? Numbers(part.indices, 1) : std::vector<float>();
    const std::size_t corners = part.indices >= 0 ? listed.size() : vertices;
    // One or two corners left at the end make no triangle: 7 corners give two.
    for (std::size_t first = 0; first + 3 <= corners; first += 3) {
      // Mirroring turns triangles inside out, so corners 0, 1, 2 are stored as 0, 2, 1 to face
      // outwards again.
      for (const std::size_t corner : {first, first + 2, first + 1}) {  // the other way round
        const std::size_t vertex = listed.empty() ? corner : Below(listed[corner], vertices);
        // The file counts vertices within the part, the mesh throughout: vertex 5 of a part that
        // follows 100 vertices becomes 105.
        shape.triangles.push_back(static_cast<int>(shape.vertices.size() + vertex));
      }
    }
  }

  void AddPulls(ModelData::Shape& shape, const gltf::Primitive& part, std::size_t vertices) {
    const auto bones = Attribute(part, "JOINTS_0", 4, vertices);
    const auto weights = Attribute(part, "WEIGHTS_0", 4, vertices);
    for (std::size_t i = 0; i < bones.size(); ++i) {
      if (i % 4 == 0) shape.pulls.emplace_back();
      Mesh::Pull& pull = shape.pulls.back();
      // The number is a place in the skin's joints, and so in shape.bones. It is checked even
      // where the weight is 0.
      pull.bones[i % 4] = static_cast<std::uint16_t>(Below(bones[i], shape.bones.size()));
      pull.weights[i % 4] = weights[i];
      if (i % 4 == 3) MakeWhole(pull.weights);
    }
  }

  /// A vertex may hang on more bones than the four that count, or on none.
  static void MakeWhole(std::array<float, 4>& weights) {
    const float sum = std::accumulate(weights.begin(), weights.end(), 0.0f);
    if (sum <= 0) {
      // Hangs the vertex wholly on its first bone, the other weights being 0. This also serves
      // parts that have no weights at all.
      weights = {1};
    } else {
      // Weights 0.5, 0.3, 0, 0 add up to 0.8 and become 0.625, 0.375, 0, 0.
      for (float& weight : weights) weight /= sum;
    }
  }

  // The only way from a number of the file to an index in memory within the lists. The upper bound
  // is compared as a double, which holds such counts exactly.
  static std::size_t Below(float number, std::size_t count) {
    Require(number >= 0 && number < static_cast<double>(count),
            "names a part that it doesn't have");
    return static_cast<std::size_t>(number);
  }

  const gltf::Model& file_;
  const ModelLimits limits_;
  ModelData model_;
  // From places in the file to those in the model.
  std::map<int, std::size_t> nodes_;
  // By image, not by texture.
  std::map<int, std::size_t> pictures_;
  std::size_t surfaces_ = 0;
  std::size_t targets_ = 0;
  // Never above limits_.numbers, which Count() relies on.
  std::size_t numbers_ = 0;
  std::size_t pixels_ = 0;
};

}  // namespace

ModelData ReadGltf(std::string_view octets, const ModelLimits& limits) {
  // Begins before Parse(), so that parsing takes from the same time as reading.
  const Allowance allowance(limits.seconds);  // its pictures may all lie in the same octets
  // Reader keeps only a reference to the parsed file, which lives until the end of this statement.
  return Reader(Parse(octets), limits).Read();
}

}  // namespace engine
