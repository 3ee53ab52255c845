/*
 * Places the bones of a skinned mesh and hands its parts to a SurfaceList. Show decides whether
 * the matrices kept in placed_ still hold, has PlaceBones rewrite them if not, and adds the parts
 * with the number of the first bone. GetBounds works apart from this, from the present transforms.
 */
#include "engine/view/SkinnedMeshRenderer.h"

#include <optional>

#include "engine/view/SurfaceList.h"

namespace engine {
namespace {

/// Around each bone that carries something, as far as that reaches: arms may be up, and legs far
/// apart. None if there is no such bone.
std::optional<Bounds> BoundsAroundBones(const SkinnedMeshRenderer& skin) {
  std::optional<Bounds> all;
  const Mesh& mesh = *skin.sharedMesh;
  const auto& reaches = mesh.ReachOfBones();
  for (std::size_t i = 0; i < reaches.size(); ++i) {
    if (reaches[i] == 0) continue;
    const Transform* bone = i < skin.bones.size() ? skin.bones[i].Get() : nullptr;
    // Without a transform, the inverse of the mesh's own matrix tells where the bone stood in the
    // mesh, and this object carries it along.
    const Matrix4x4 place = bone ? bone->LocalToWorld()
                                 : skin.GetTransform().LocalToWorld() * Inverse(mesh.intoBones[i]);
    const auto along = [&](int axis) {
      // Half the width of a turned and scaled sphere along a world axis is its radius times the
      // length of that matrix row: a reach of 0.5 at scale 2 gives 1.
      return reaches[i] * Length(Vector3{place(axis, 0), place(axis, 1), place(axis, 2)});
    };
    const Bounds part{PositionOf(place), {along(0), along(1), along(2)}};
    if (all)
      all->Encapsulate(part);
    else
      all = part;
  }
  return all;
}

}  // namespace

Bounds SkinnedMeshRenderer::GetBounds() const {
  const auto around = rootBone || !sharedMesh ? std::nullopt : BoundsAroundBones(*this);
  if (around) return *around;
  const Vector3 middle = (rootBone ? *rootBone : GetTransform()).Position();
  if (!sharedMesh) return {middle, {}};
  // Twice the length of the extents, the same along each axis, so that turning doesn't matter:
  // extents (3, 4, 0), unscaled, give 10.
  const float reach = 2 * Length(GetTransform().ToWorldVector(sharedMesh->GetBounds().extents));
  return {middle, Vector3::one * reach};
}

void SkinnedMeshRenderer::PlaceBones(const Vector3& eye) const {
  const Mesh& mesh = *sharedMesh;
  const Matrix4x4& place = GetTransform().LocalToWorld();
  const Matrix4x4 intoOwn = Inverse(place);
  const auto& leaders = mesh.LeadingBones();  // of other bones, if nobody has told of a change
  // The sizes must match, as follows() looks up a leader for each bone.
  const bool isFar =
      Distance(PositionOf(place), eye) > kFar && leaders.size() == mesh.intoBones.size();
  const auto follows = [&](std::size_t i) { return isFar && leaders[i] != static_cast<int>(i); };
  const auto rows = placed_.Rewrite(mesh.intoBones.size());
  for (std::size_t i = 0; i < rows.size(); ++i) {
    if (follows(i)) continue;
    const Transform* bone = i < bones.size() ? bones[i].Get() : nullptr;
    rows[i] =
        RowsOf(bone ? intoOwn * bone->LocalToWorld() * mesh.intoBones[i] : Matrix4x4::identity);
  }
  // Copied in a second pass, since a leader may come later in the list than those that follow it.
  for (std::size_t i = 0; i < rows.size(); ++i) {
    if (follows(i)) rows[i] = rows[leaders[i]];
  }
}

void SkinnedMeshRenderer::Show(SurfaceList& list) const {
  const Mesh* mesh = sharedMesh.Get();
  if (!mesh) return;
  const auto beat = HeldSince();
  // With a beat, the bones stay as they are until it changes, even over several pictures; without
  // one, they are placed once per picture.
  const bool isPlaced = beat ? beat == placedAt_ : list.Picture() == placedIn_;
  if (!isPlaced || placedFor_ != mesh->Id() || placed_.Count() != mesh->intoBones.size()) {
    PlaceBones(list.Eye());
    placedFor_ = mesh->Id();
    placedAt_ = beat;
    placedIn_ = list.Picture();
  }
  const Matrix4x4 place = Place();
  const int first = placed_.Count() > 0 ? placed_.First() : SurfaceList::kNoBones;
  // Runs one past the listed parts: a mesh with 2 of them is added as 0, 1 and 2.
  for (std::size_t part = 0; part <= mesh->parts.size(); ++part) {
    list.Add(*mesh, part, MaterialOf(part), place, first);
  }
}

}  // namespace engine
