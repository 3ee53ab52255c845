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

  /// Empties the list, for a camera that stands there. Bones are kept until ForgetBones().
  void Begin(const Transform& camera);
  void ForgetBones();

  const Vector3& Eye() const { return eye_; }
  /// What is turned like this faces the camera.
  const Quaternion& Facing() const { return facing_; }

  void Add(const Mesh& mesh, std::size_t part, const Material* material, const Matrix4x4& place,
           int firstBone = kNoBones, const Color& tint = Color::white);

  /// The number of somebody's first bone; none if they have not been added yet.
  int FirstBoneOf(const Component& owner) const;
  /// Where his bones take what hangs on them. Returns the number of the first.
  int AddBones(const Component& owner, const std::vector<Matrix4x4>& places);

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
  std::unordered_map<const Component*, int> firstBones_;
};

}  // namespace engine
