#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/media/Picture.h"
#include "engine/scene/Mesh.h"

namespace engine {

/// What a model file holds, in the engine's axes. Its parts name each other by their places in
/// these lists.
struct ModelData {
  using Place = std::optional<std::size_t>;

  struct Surface {
    std::string name;
    bool isUnlit = false;
    bool isTransparent = false;
    bool hasTwoSides = false;
    Color color = Color::white;
    Color glow = Color::black;
    Place picture;
    Place glowPicture;
  };

  /// See Mesh.
  struct Shape {
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    std::vector<int> parts;
    std::vector<Vector3> normals;
    std::vector<Vector2> uv;
    std::vector<Mesh::Pull> pulls;
    std::vector<Matrix4x4> intoBones;
    std::vector<std::size_t> bones;             // nodes
    std::vector<Place> surfaces;                // for each part
    std::vector<std::vector<Vector3>> targets;  // the vertices where a blend shape has them
  };

  struct Node {
    std::string name;
    Place parent;  // it comes earlier in the list
    Vector3 position;
    Quaternion rotation = Quaternion::identity;
    Vector3 scale = Vector3::one;
    std::optional<Shape> shape;
  };

  std::vector<Node> nodes;
  std::vector<Surface> surfaces;
  std::vector<Picture> pictures;
};

/// How much a model may hold.
struct ModelLimits {
  int longestSide = kLongestSide;  // of a picture: larger ones are shrunk
  std::size_t nodes = 1 << 18;     // "{}," is one, and takes a thousand octets
  std::size_t surfaces = 1 << 18;  // each is drawn by itself
  std::size_t numbers = 32 << 20;  // of vertices, triangles and bones
  double seconds = 60;             // of processor time, for all of it
  bool hasTargets = true;          // else blend shapes are left out
};

/// Reads the first scene of a glTF 2 file, binary or text, that has all its data within it: files
/// that it names are never opened. Clips are left out, and so are blend shapes that are broken,
/// take too much or bend what has no bones. Throws std::runtime_error for what is no such file, or
/// too large. May be called from any thread.
ModelData ReadGltf(std::string_view octets, const ModelLimits& limits = {});

}  // namespace engine
