/*
 * Keeps a copy of each mesh in buffers of the graphics library, found by the mesh's id. Bind makes
 * the copy when it is first asked for, fills it again when the mesh's count of changes differs,
 * and leaves its vertex array bound for the draw call that follows. Tidy deletes the copies whose
 * meshes have gone.
 */
#include "engine/view/GpuMeshes.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <unordered_map>

namespace engine {
namespace {

struct Vertex {
  Vector3 position;
  Vector3 normal;
  Vector2 uv;
  Mesh::Pull pull;
};

struct MeshCopy {
  Ref<const Mesh> mesh;
  unsigned arrays = 0;
  unsigned buffers[2];     // vertices, triangles
  std::vector<int> edges;  // of the parts, among the corners
  // The -1 makes the first Bind fill the buffers.
  int changes = -1;        // there were when it was copied
};

std::unordered_map<ObjectId, MeshCopy>& MeshCopies() {
  static auto* copies = new std::unordered_map<ObjectId, MeshCopy>;
  return *copies;
}

/// Those that name a vertex which isn't there are left out.
std::vector<int> TrianglesOf(const Mesh& mesh) {
  if (mesh.vertices.empty()) return {};
  auto triangles = mesh.triangles;
  // Drops an unfinished triangle at the end: of 8 corners, 6 stay.
  triangles.resize(triangles.size() / 3 * 3);
  const auto count = static_cast<int>(mesh.vertices.size());
  for (std::size_t i = 0; i < triangles.size(); i += 3) {
    const auto isMissing = [&](int corner) { return corner < 0 || corner >= count; };
    const auto first = triangles.begin() + static_cast<std::ptrdiff_t>(i);
    // The triangle shrinks to a point instead of being removed, so that the later ones keep their
    // places and the edges of the parts still fit.
    if (std::any_of(first, first + 3, isMissing)) std::fill(first, first + 3, 0);
  }
  return triangles;
}

/// Each vertex looks where the triangles look that it is part of, the larger ones more.
std::vector<Vector3> MakeNormals(const Mesh& mesh, const std::vector<int>& triangles) {
  std::vector<Vector3> normals(mesh.vertices.size());
  for (std::size_t i = 0; i < triangles.size(); i += 3) {
    const auto corner = [&](std::size_t n) { return static_cast<std::size_t>(triangles[i + n]); };
    const Vector3& a = mesh.vertices[corner(0)];
    // The cross product is as long as twice the triangle's area, so plain adding gives larger
    // triangles more weight.
    const Vector3 normal = Cross(mesh.vertices[corner(1)] - a, mesh.vertices[corner(2)] - a);
    for (std::size_t n = 0; n < 3; ++n) normals[corner(n)] += normal;
  }
  for (Vector3& normal : normals) normal = Normalized(normal * 1e4f);
  return normals;
}

// Writes into whichever buffers are bound, so both of the copy's must be bound before. Normals of
// the mesh's own are taken only if there is one for each vertex; missing uv and pulls keep their
// defaults.
void Fill(MeshCopy& copy, const Mesh& mesh) {
  const auto triangles = TrianglesOf(mesh);
  const auto normals =
      mesh.normals.size() == mesh.vertices.size() ? mesh.normals : MakeNormals(mesh, triangles);
  std::vector<Vertex> vertices(mesh.vertices.size());
  for (std::size_t i = 0; i < vertices.size(); ++i) {
    vertices[i] = {mesh.vertices[i], normals[i]};
    if (i < mesh.uv.size()) vertices[i].uv = mesh.uv[i];
    if (i < mesh.pulls.size()) vertices[i].pull = mesh.pulls[i];
  }
  const auto sizeOf = [](const auto& list) {
    return static_cast<GLsizeiptr>(list.size() * sizeof(list[0]));
  };
  glBufferData(GL_ARRAY_BUFFER, sizeOf(vertices), vertices.data(), GL_STATIC_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, sizeOf(triangles), triangles.data(), GL_STATIC_DRAW);

  const auto count = static_cast<int>(triangles.size());
  // Edges never go down or past the end, whatever the mesh says. With 12 corners and parts at 6
  // and 20 they become 0, 6, 12, 12, and the last part is empty.
  copy.edges = {0};
  for (const int edge : mesh.parts)
    copy.edges.push_back(std::clamp(edge, copy.edges.back(), count));
  copy.edges.push_back(count);
}

void MakeArrays(MeshCopy& copy) {
  glGenVertexArrays(1, &copy.arrays);
  glGenBuffers(2, copy.buffers);
  glBindVertexArray(copy.arrays);
  glBindBuffer(GL_ARRAY_BUFFER, copy.buffers[0]);
  // The vertex array remembers this binding, so it must be bound already.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, copy.buffers[1]);
  const auto add = [](unsigned place, int count, std::size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, count, GL_FLOAT, false, sizeof(Vertex),
                          reinterpret_cast<const void*>(offset));
  };
  add(0, 3, offsetof(Vertex, position));
  add(1, 3, offsetof(Vertex, normal));
  add(2, 2, offsetof(Vertex, uv));
  add(3, 4, offsetof(Vertex, pull.weights));
  glEnableVertexAttribArray(4);
  glVertexAttribIPointer(4, 4, GL_UNSIGNED_SHORT, sizeof(Vertex),
                         reinterpret_cast<const void*>(offsetof(Vertex, pull.bones)));
}

}  // namespace

GpuMeshes::Range GpuMeshes::Bind(const Mesh& mesh, std::size_t part) {
  MeshCopy& copy = MeshCopies()[mesh.Id()];
  if (copy.arrays == 0) {
    copy.mesh = &mesh;
    MakeArrays(copy);
  }
  glBindVertexArray(copy.arrays);
  if (std::exchange(copy.changes, mesh.Changes()) != mesh.Changes()) {
    // Binding the vertex array brings back the triangles' buffer but not this one, and without it
    // Fill would overwrite another mesh's vertices.
    glBindBuffer(GL_ARRAY_BUFFER, copy.buffers[0]);
    Fill(copy, mesh);
  }
  // A part that the mesh doesn't have gives an empty range, not an error.
  if (part + 1 >= copy.edges.size()) return {0, 0};
  return {copy.edges[part], copy.edges[part + 1]};
}

void GpuMeshes::Tidy() {
  std::erase_if(MeshCopies(), [](const auto& entry) {
    const MeshCopy& copy = entry.second;
    if (copy.mesh) return false;
    glDeleteVertexArrays(1, &copy.arrays);
    glDeleteBuffers(2, copy.buffers);
    return true;
  });
}

}  // namespace engine
