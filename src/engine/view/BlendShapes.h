#pragma once
#include <vector>

#include "engine/scene/Mesh.h"
#include "engine/scene/Types.h"

namespace engine {

/// Bends the mesh of the skinned renderer on its object towards other shapes of it: meshes with
/// the same vertices at other places.
class BlendShapes : public Component {
 public:
  static constexpr float kFull = 100;

  std::vector<Ref<Mesh>> shapes;
  bool keepsNormals = false;  // for what bends little, such as a face; else they follow it

  bool Has(int shape) const { return shape >= 0 && shape < std::ssize(shapes); }
  float Weight(int shape) const;
  /// From 0 to kFull. Throws std::out_of_range for a shape that it doesn't have.
  void SetWeight(int shape, float weight);

 protected:
  void WhenDestroyed() override;

 private:
  std::vector<float> weights_;
  std::vector<Vector3> atRest_;
  Ref<Mesh> bent_;  // its own copy, from the first change on
};
BOOST_DESCRIBE_STRUCT(BlendShapes, (), (shapes, keepsNormals, SetWeight))

}  // namespace engine
