#pragma once
#include "engine/scene/Mesh.h"
#include "engine/view/Renderer.h"

namespace engine {

/// Shows a mesh where its object is.
class MeshRenderer : public Renderer {
 public:
  Ref<Mesh> mesh;

  Bounds GetBounds() const override;

 private:
  void Show(SurfaceList& list) const override;
};
BOOST_DESCRIBE_STRUCT(MeshRenderer, (Renderer), (mesh))

}  // namespace engine
