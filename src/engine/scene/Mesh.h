#pragma once
#include <array>
#include <boost/describe/class.hpp>
#include <cstdint>
#include <vector>

#include "engine/json/MathForms.h"
#include "engine/math/Matrix4x4.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Asset.h"

namespace engine {

/// A surface of triangles, to be seen and to be touched.
class Mesh : public Asset {
 public:
  std::size_t Octets() const override {
    return vertices.size() * (2 * sizeof(Vector3) + sizeof(Vector2)) +
           triangles.size() * sizeof(int);
  }

  std::vector<Vector3> vertices;
  /// Three vertices each, by their places in the list. Seen from its front, a triangle goes
  /// clockwise.
  std::vector<int> triangles;
  /// Places in that list from which on the next material is seen.
  std::vector<int> parts;

  // For each vertex.
  std::vector<Vector3> normals;  // missing ones follow from the triangles
  std::vector<Vector2> uv;       // its place on a texture

  /// The bones that a vertex follows, by their places in the list, and how much.
  struct Pull {
    std::array<std::uint16_t, 4> bones{};
    std::array<float, 4> weights{1, 0, 0, 0};
  };
  std::vector<Pull> pulls;  // for each vertex of what hangs on bones
  /// From the mesh into the space of each bone, as the bones were when the mesh was made for them.
  std::vector<Matrix4x4> intoBones;

  /// To be called when it has changed after it was seen.
  void Changed() { ++changes_; }
  int Changes() const { return changes_; }

  /// The box around all vertices.
  const Bounds& GetBounds() const;
  /// For each bone, one that it can stay with when nobody looks closely: fingers stay with their
  /// hand. Bones that carry much lead themselves.
  const std::vector<int>& LeadingBones() const;
  /// How far what hangs on each bone reaches from where the bone begins, in the bone's own measure.
  const std::vector<float>& ReachOfBones() const;

 private:
  void Measure() const;

  int changes_ = 0;
  mutable int measuredAt_ = -1;  // how many changes there were
  mutable Bounds bounds_;
  mutable std::vector<int> leadingBones_;
  mutable std::vector<float> reachOfBones_;
};
BOOST_DESCRIBE_STRUCT(Mesh, (), (vertices, triangles, parts, normals, uv, pulls, intoBones))

/// The number of a bone, or up to four bones, each with its share: [3, 0.5, 4, 0.5].
template <>
struct JsonForm<Mesh::Pull> {
  static bool Read(JsonReader& reader, const Json& json, Mesh::Pull& pull);
  static Json Write(const Mesh::Pull& pull);
};

}  // namespace engine
