/*
 * Each change of a weight starts again from the vertices at rest and adds the shapes' weighted
 * offsets, so nothing piles up from call to call.
 */
#include "engine/view/BlendShapes.h"

#include "engine/scene/SceneObject.h"
#include "engine/view/SkinnedMeshRenderer.h"

namespace engine {

float BlendShapes::Weight(int shape) const {
  return shape >= 0 && shape < std::ssize(weights_) ? weights_[shape] : 0;
}

void BlendShapes::SetWeight(int shape, float weight) {
  // New places start at 0, and at() then throws for an index outside of them, before the mesh is
  // touched.
  weights_.resize(shapes.size());
  weights_.at(shape) = weight;
  if (!bent_) {
    const Ref renderer = Owner().Get<SkinnedMeshRenderer>();
    atRest_ = renderer->sharedMesh->vertices;
    bent_ = &(Assets::Make<Mesh>("") = *renderer->sharedMesh);
    if (!keepsNormals) bent_->normals.clear();
    renderer->sharedMesh = bent_;
  }
  auto& vertices = bent_->vertices = atRest_;
  for (std::size_t i = 0; i < shapes.size(); ++i) {
    if (weights_[i] == 0) continue;  // a face has dozens, and one of them speaks
    const auto& goal = shapes[i]->vertices;
    for (std::size_t v = 0; v < std::min(goal.size(), vertices.size()); ++v) {
      // At weight 50, a vertex goes half of its way to the goal; several shapes' offsets add up.
      vertices[v] += (goal[v] - atRest_[v]) * (weights_[i] / kFull);
    }
  }
  bent_->Changed();
}

void BlendShapes::WhenDestroyed() {
  if (bent_) Assets::Release(bent_.Get());
}

}  // namespace engine
