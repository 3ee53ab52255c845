#pragma once
#include <boost/describe/class.hpp>
#include <optional>
#include <vector>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Shapes.h"
#include "engine/media/Material.h"
#include "engine/scene/Listed.h"

namespace engine {

class Pace;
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
  void WhenEnabled() override;
  void WhenDisabled() override;

  const Material* MaterialOf(std::size_t part) const;

  /// Where it is drawn. Below a slowed Pace it stays as that one's last beat has left it.
  Matrix4x4 Place() const;
  /// The number of that beat; none where all is drawn as it is now.
  std::optional<std::int64_t> HeldSince() const;

 private:
  friend class View;
  virtual void Show(SurfaceList& list) const = 0;
  void SetVisible(bool visible);
  /// A box around it as it is drawn.
  Bounds DrawnBounds() const;
  /// The place of what it goes with as one piece; none if it goes by itself.
  const Matrix4x4* Carrier() const;

  bool isSeen_ = false;  // in this frame, up to now
  bool isVisible_ = false;

  // What it was at a beat, in the space of the pace's object.
  mutable Ref<Pace> pace_;
  mutable std::int64_t heldSince_ = -1;
  mutable Vector3 heldCenter_;
  mutable float heldRadius_ = 0;
  mutable Matrix4x4 heldPlace_;

  std::vector<Ref<Material>> own_;
};
BOOST_DESCRIBE_STRUCT(Renderer, (), (sharedMaterials, OnVisibilityChanged))

}  // namespace engine
