/*
 * Makes the Bullet shapes of a mesh collider. MakeShape gives a convex hull, built anew for each
 * call, or the triangles themselves, which are costly to prepare and therefore shared. The shared
 * MeshSurface is unscaled and found by the id of the mesh; each collider puts its own scale around
 * it. SetMesh has to drop the shared surface before it reports the change, or the next shape would
 * be made from the old triangles.
 */
#include "engine/physics/MeshCollider.h"

#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>

#include <unordered_map>

#include "engine/physics/BulletMath.h"

namespace engine {
namespace {

// A NaN in y or z can get lost in std::max, hence the second test.
bool IsInTheWorld(const Vector3& v) {
  return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)}) < kEdgeOfTheWorld && IsNumber(v);
}

// A mesh as the library searches it, without triangles that make no sense.
struct MeshSurface {
  explicit MeshSurface(const Mesh& mesh) {
    // Unusable vertices are copied too, since the triangles refer to vertices by their index.
    for (const Vector3& vertex : mesh.vertices) vertices.push_back(ToBullet(vertex));
    // One or two corners left over at the end are dropped: 7 indices make 2 triangles.
    for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
      const int* corners = &mesh.triangles[i];
      if (IsSound(mesh, corners)) triangles.insert(triangles.end(), corners, corners + 3);
    }
    if (triangles.empty()) return;
    const int count = static_cast<int>(triangles.size() / 3);
    data = std::make_unique<btTriangleIndexVertexArray>(
        count, triangles.data(), 3 * sizeof(int), static_cast<int>(vertices.size()),
        vertices.front().m_floats, sizeof(btVector3));
    // Bullet's compressed tree has 21 bits for the number of a triangle, so from 2,097,152
    // triangles on the uncompressed one is used.
    constexpr int kMostInSmallTree = 1 << 21;
    shape = std::make_unique<btBvhTriangleMeshShape>(data.get(), count < kMostInSmallTree);
    shape->setMargin(0);
  }

  static bool IsSound(const Mesh& mesh, const int* corners) {
    const auto known = [&](int corner) {
      return corner >= 0 && static_cast<std::size_t>(corner) < mesh.vertices.size() &&
             IsInTheWorld(mesh.vertices[static_cast<std::size_t>(corner)]);
    };
    if (!std::all_of(corners, corners + 3, known)) return false;
    const auto at = [&](int i) { return mesh.vertices[static_cast<std::size_t>(corners[i])]; };
    // Corners that coincide or lie in one line span no area, and their cross product is zero.
    return Cross(at(1) - at(0), at(2) - at(0)) != Vector3::zero;
  }

  // The order of these members matters: the shape points to data, and data into both vectors. They
  // are destroyed from the last to the first, and the vectors must not grow once data is made.
  std::vector<btVector3> vertices;
  std::vector<int> triangles;
  std::unique_ptr<btTriangleIndexVertexArray> data;
  std::unique_ptr<btBvhTriangleMeshShape> shape;  // none without triangles
};

// Colliders with the same mesh share its surface.
std::weak_ptr<MeshSurface>& SharedSurface(const Mesh& mesh) {
  // Only weak pointers are kept, so a surface goes with the last shape that uses it.
  static auto* surfaces = new std::unordered_map<ObjectId, std::weak_ptr<MeshSurface>>;
  return (*surfaces)[mesh.Id()];
}

struct ScaledSurface : btScaledBvhTriangleMeshShape {
  // The base is initialised first, so it reads surface before the move empties it. It keeps just a
  // plain pointer, which the member below keeps valid.
  ScaledSurface(std::shared_ptr<MeshSurface> surface, const btVector3& scale)
      : btScaledBvhTriangleMeshShape(surface->shape.get(), scale), surface(std::move(surface)) {}
  const std::shared_ptr<MeshSurface> surface;
};

std::unique_ptr<btCollisionShape> MakeHull(const Mesh& mesh, const Vector3& scale) {
  auto hull = std::make_unique<btConvexHullShape>();
  for (const Vector3& vertex : mesh.vertices) {
    const Vector3 scaled = Scale(vertex, scale);
    // With false the bounds aren't worked out again at each point; recalcLocalAabb does it once at
    // the end.
    if (IsInTheWorld(scaled)) hull->addPoint(ToBullet(scaled), false);
  }
  if (hull->getNumPoints() == 0) return nullptr;
  hull->optimizeConvexHull();
  hull->setMargin(0.005f);  // it comes on top
  hull->recalcLocalAabb();
  return hull;
}

// Keeps a flattened mesh from getting a scale of zero, and a mirrored one its sign: 0 becomes
// 0.0001 and -0.00002 becomes -0.0001.
float NotZero(float scale) {
  return std::copysign(std::max(std::abs(scale), 1e-4f), scale);
}

}  // namespace

void MeshCollider::SetMesh(Ref<Mesh> mesh) {
  // The same mesh set again means that its content has changed. Shapes made earlier hold on to the
  // old surface until they are replaced themselves.
  if (mesh && mesh == mesh_) SharedSurface(*mesh).reset();
  mesh_ = mesh;
  ShapeChanged();
}

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape(const Vector3& scale, bool convex) const {
  if (!mesh_) return nullptr;
  if (convex) return MakeHull(*mesh_, scale);
  auto surface = SharedSurface(*mesh_).lock();
  if (!surface) SharedSurface(*mesh_) = surface = std::make_shared<MeshSurface>(*mesh_);
  if (!surface->shape) return nullptr;
  return std::make_unique<ScaledSurface>(
      surface, btVector3(NotZero(scale.x), NotZero(scale.y), NotZero(scale.z)));
}

}  // namespace engine
