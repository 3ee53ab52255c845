#pragma once
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Matrix4x4.h"
#include "engine/media/Material.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Transform.h"
#include "engine/view/BoneStore.h"

namespace engine {

/// The surfaces that a camera is to draw, gathered so that equal ones are drawn at once.
class SurfaceList {
 public:
  static constexpr int kNoBones = -1;

  /// Empties the list, for a camera that stands there. Each picture has a number of its own.
  void Begin(const Transform& camera, std::int64_t picture);

  std::int64_t Picture() const { return picture_; }
  const Vector3& Eye() const { return eye_; }
  /// What is turned like this faces the camera.
  const Quaternion& Facing() const { return facing_; }

  /// Bones are in the BoneStore, and move the mesh before the place does.
  void Add(const Mesh& mesh, std::size_t part, const Material* material, const Matrix4x4& place,
           int firstBone = kNoBones, const Color& tint = Color::white);

  // For who draws it.

  /// What surfaces must have in common to be drawn at once.
  struct Kind {
    const Mesh* mesh;
    std::size_t part;
    const Texture* texture;
    const Texture* glow;
    bool isLit, isMirrored, hasBones;
    bool hasTwoSides;            // and is seen from behind, too
    bool isLinear;               // the colours of its texture
    bool isWaveform;             // that is what its texture holds
    const Material* withShader;  // none unless it has one of its own

    friend bool operator==(const Kind&, const Kind&) = default;
  };
  struct Surface {
    MatrixRows place;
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

 private:
  /// What a material says, as drawing needs it.
  struct Look {
    Kind kind{.isLit = true};
    Color color = Color::white;
    Color glow = Color::clear;
    Vector2 textureOffset;
    bool isClear = false;
  };
  static Look Read(const Material& material);
  const Look& LookOf(const Material* material);

  std::int64_t picture_ = 0;
  Vector3 eye_;
  Quaternion facing_;
  SolidSurfaces solid_;
  std::vector<ClearSurface> clear_;
  std::unordered_map<const Material*, Look> looks_;  // each is read once a picture
};

}  // namespace engine
