#pragma once

namespace engine {

/// Makes simple meshes known as assets, all with their middle in the origin:
///   @meshes/Box       1 m long on each side
///   @meshes/Ball      1 m across
///   @meshes/Capsule   1 m across, 2 m high
///   @meshes/Cylinder  1 m across, 2 m high
///   @meshes/Plane     10 m by 10 m, seen from above
///   @meshes/Grid      the same of many small squares, for a shader to bend
///   @meshes/Quad      1 m by 1 m, upright, seen by who looks forward
void RegisterMeshShapes();

}  // namespace engine
