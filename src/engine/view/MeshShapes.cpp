/*
 * Builds simple meshes from code and registers a maker for each under its key. Flat shapes are put
 * together from single faces; round ones are lists of rings, from top to bottom, which Turn joins
 * into a skin. Both ways write vertices, normals and uv side by side, and order each triangle's
 * corners so that its cross product points the way the face looks.
 */
#include "engine/view/MeshShapes.h"

#include <cmath>

#include "engine/scene/Mesh.h"

namespace engine {
namespace {

constexpr int kSegments = 24;  // around the upright axis

/// A face around a middle, from its lower left to its upper right corner.
void AddFace(Mesh& mesh, const Vector3& middle, const Vector3& right, const Vector3& up) {
  const int first = static_cast<int>(mesh.vertices.size());
  for (const Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
    mesh.vertices.push_back(middle + right * (corner.x - 0.5f) + up * (corner.y - 0.5f));
    mesh.normals.push_back(Normalized(Cross(up, right)));
    mesh.uv.push_back(corner);
  }
  for (const int corner : {0, 1, 2, 0, 2, 3}) mesh.triangles.push_back(first + corner);
}

// Each side gets four vertices of its own, 24 in all, since a shared corner could have only one
// normal and the edges would look round.
void MakeBox(Mesh& mesh) {
  for (const Vector3& side :
       {Vector3::forward, -Vector3::forward, Vector3::right, -Vector3::right}) {
    AddFace(mesh, side / 2, Cross(side, Vector3::up), Vector3::up);
  }
  AddFace(mesh, Vector3::up / 2, Vector3::right, Vector3::forward);
  AddFace(mesh, -Vector3::up / 2, Vector3::right, -Vector3::forward);
}

void MakePlane(Mesh& mesh) {
  AddFace(mesh, {}, Vector3::right * 10, Vector3::forward * 10);
}

void MakeGrid(Mesh& mesh) {
  // 64 squares in a row need 65 vertices, so the vertex above another in the grid is 65 places
  // further on.
  constexpr int kSquares = 64, kNext = kSquares + 1;
  for (int at = 0; at < kNext * kNext; ++at) {
    const Vector2 share = Vector2(Vector2Int{at % kNext, at / kNext}) / kSquares;
    mesh.vertices.push_back({share.x * 10 - 5, 0, share.y * 10 - 5});
    mesh.normals.push_back(Vector3::up);
    mesh.uv.push_back(share);
    // The last column and row only close the squares before them. The comparison is exact, as 64 /
    // 64 is 1.
    if (share.x == 1 || share.y == 1) continue;
    for (const int corner : {0, kNext, kNext + 1, 0, kNext + 1, 1}) {
      mesh.triangles.push_back(at + corner);
    }
  }
}

void MakeQuad(Mesh& mesh) {
  AddFace(mesh, {}, Vector3::right, Vector3::up);
}

/// One ring of a body that is round about the upright axis.
struct Ring {
  float radius;
  float height;
  Vector2 normal;  // outwards, upwards
};

/// From the top ring to the lowest.
void Turn(Mesh& mesh, const std::vector<Ring>& rings) {
  const float top = rings.front().height, size = top - rings.back().height;
  for (const Ring& ring : rings) {
    // One vertex more than segments: the last lies on the first but has 1 instead of 0 as its uv,
    // or the whole picture would be squeezed backwards into the last segment.
    for (int i = 0; i <= kSegments; ++i) {
      const float share = static_cast<float>(i) / kSegments;
      const float angle = -2 * kPi * share;
      const Vector3 out{std::sin(angle), 0, std::cos(angle)};
      mesh.vertices.push_back(out * ring.radius + Vector3::up * ring.height);
      mesh.normals.push_back(out * ring.normal.x + Vector3::up * ring.normal.y);
      mesh.uv.push_back({share, 1 - (top - ring.height) / size});
    }
  }
  constexpr int kNext = kSegments + 1;
  for (int ring = 0; ring + 1 < static_cast<int>(rings.size()); ++ring) {
    for (int i = 0; i < kSegments; ++i) {
      const int at = ring * kNext + i;
      // Two triangles between this ring and the one below. Where a ring has radius 0, one of them
      // has no area.
      for (const int corner : {0, 1, kNext + 1, 0, kNext + 1, kNext}) {
        mesh.triangles.push_back(at + corner);
      }
    }
  }
}

/// Half a ball, from one height angle to the other; 90 degrees is the top.
void AddArc(std::vector<Ring>& rings, float from, float to, float middle) {
  constexpr int kSteps = 6;
  for (int i = 0; i <= kSteps; ++i) {
    const float angle = (from + (to - from) * static_cast<float>(i) / kSteps) * kDegreesToRadians;
    const Vector2 normal{std::cos(angle), std::sin(angle)};
    rings.push_back({normal.x / 2, middle + normal.y / 2, normal});
  }
}

void MakeBall(Mesh& mesh) {
  std::vector<Ring> rings;
  AddArc(rings, 90, 0, 0);
  // The second arc begins with the same equator, so the first one's is dropped; 13 rings remain.
  rings.pop_back();
  AddArc(rings, 0, -90, 0);
  Turn(mesh, rings);
}

// Here both equators stay, at 0.5 and -0.5, and the triangles between them are the straight wall.
void MakeCapsule(Mesh& mesh) {
  std::vector<Ring> rings;
  AddArc(rings, 90, 0, 0.5f);
  AddArc(rings, 0, -90, -0.5f);
  Turn(mesh, rings);
}

void MakeCylinder(Mesh& mesh) {
  const Vector2 up{0, 1}, out{1, 0}, down{0, -1};
  // Two rings share each edge, one with the cap's normal and one with the wall's, which keeps the
  // edge sharp.
  Turn(mesh, {{0, 1, up},
              {0.5f, 1, up},
              {0.5f, 1, out},
              {0.5f, -1, out},
              {0.5f, -1, down},
              {0, -1, down}});
}

}  // namespace

void RegisterMeshShapes() {
  constexpr std::pair<const char*, void (*)(Mesh&)> kShapes[] = {
      {"meshes/Box", MakeBox},         {"meshes/Ball", MakeBall},
      {"meshes/Capsule", MakeCapsule}, {"meshes/Cylinder", MakeCylinder},
      {"meshes/Plane", MakePlane},     {"meshes/Quad", MakeQuad},
      {"meshes/Grid", MakeGrid}};
  for (const auto& [key, make] : kShapes) {
    Assets::AddMaker(key, [make = make] {
      auto* mesh = new Mesh;
      make(*mesh);
      return mesh;
    });
  }
}

}  // namespace engine
