#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/math/Shapes.h"
#include "engine/media/Material.h"
#include "engine/scene/Listed.h"

namespace engine {

class SurfaceList;

/// Something in the world that cameras see, and what it is made of.
class Renderer : public Listed<Renderer> {
 public:
  /// One for each part of its mesh, whoever else uses them. Where there is none, it looks plain.
  std::vector<Ref<Material>> sharedMaterials;
  /// A material of its own to change: at the first call it takes the place of the shared one and
  /// looks the same.
  Material& OwnMaterial(std::size_t part = 0);

  /// Whether a camera saw it in the last frame; and told when that changes.
  bool IsVisible() const { return isVisible_; }
  Event<bool> OnVisibilityChanged;

  /// The upright box in the world that it is in.
  virtual Bounds GetBounds() const = 0;

 protected:
  Renderer();
  ~Renderer() override;
  void WhenDisabled() override;

  const Material* MaterialOf(std::size_t part) const;

 private:
  friend class View;
  virtual void Show(SurfaceList& list) const = 0;
  void SetVisible(bool visible);

  std::vector<Ref<Material>> own_;
  bool isSeen_ = false;  // in this frame, up to now
  bool isVisible_ = false;
};
BOOST_DESCRIBE_STRUCT(Renderer, (), (sharedMaterials, OnVisibilityChanged))

}  // namespace engine
