#pragma once
#include <array>
#include <unordered_map>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Matrix4x4.h"
#include "engine/media/Material.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Transform.h"

namespace engine {

/// The surfaces that a camera is to draw, gathered so that equal ones are drawn at once.
class SurfaceList {
 public:
  static constexpr int kNoBones = -1;

  /// Empties the list, for a camera that stands there.
  void Begin(const Transform& camera);

  const Vector3& Eye() const { return eye_; }
  /// What is turned like this faces the camera.
  const Quaternion& Facing() const { return facing_; }

  void Add(const Mesh& mesh, std::size_t part, const Material* material, const Matrix4x4& place,
           int firstBone = kNoBones, const Color& tint = Color::white);

  /// Where bones take what hangs on them. Returns the number of the first.
  template <class PlaceOfBone>
  int AddBones(std::size_t count, PlaceOfBone place) {
    if (count == 0) return kNoBones;
    const int first = static_cast<int>(bones_.size());
    for (std::size_t i = 0; i < count; ++i) bones_.push_back(RowsOf(place(i)));
    return first;
  }

  // For who draws it.

  /// What surfaces must have in common to be drawn at once.
  struct Kind {
    const Mesh* mesh;
    std::size_t part;
    const Texture* texture;
    const Texture* glow;
    bool isLit, isMirrored, hasBones;
    bool isLinear;    // the colours of its texture
    bool isWaveform;  // that is what its texture holds

    friend bool operator==(const Kind&, const Kind&) = default;
  };
  /// The upper three rows of a matrix.
  using Rows = std::array<Vector4, 3>;
  struct Surface {
    Rows place;
    Color color;
    Color glow;  // in place of alpha, the number of the first bone
    Vector2 textureOffset;
  };
  struct ClearSurface {
    Kind kind;
    float distance;
    Surface surface;
  };
  struct HashOfKind {
    std::size_t operator()(const Kind& kind) const;
  };
  using SolidSurfaces = std::unordered_map<Kind, std::vector<Surface>, HashOfKind>;

  const SolidSurfaces& Solid() const { return solid_; }
  /// What can be seen through, the farthest first.
  const std::vector<ClearSurface>& Clear();
  const std::vector<Rows>& Bones() const { return bones_; }

 private:
  static Rows RowsOf(const Matrix4x4& m);

  Vector3 eye_;
  Quaternion facing_;
  SolidSurfaces solid_;
  std::vector<ClearSurface> clear_;
  std::vector<Rows> bones_;
};

}  // namespace engine
