/*
 * Works out where a renderer is drawn and which materials belong to it alone. Below a slowed Pace,
 * Carrier() records the renderer's place and bounds once a beat, in the space of the pace's
 * object; Place(), DrawnBounds() and HeldSince() build on that record, so between beats the
 * renderer moves with that object as one stiff piece. OwnMaterial() puts a copy in a shared
 * material's place, and the destructor releases copies that no other renderer uses.
 */
#include "engine/view/Renderer.h"

#include <algorithm>

#include "engine/scene/Pace.h"
#include "engine/scene/Transform.h"

namespace engine {
namespace {

/// Those of templates and inactive objects as well.
std::vector<const Renderer*>& Existing() {
  static auto* renderers = new std::vector<const Renderer*>;
  return *renderers;
}

}  // namespace

Renderer::Renderer() {
  Existing().push_back(this);
}

Renderer::~Renderer() {
  // This comes first, or the renderer would count as a user of its own materials below.
  std::erase(Existing(), this);
  // Copies of this renderer and others may have taken over its materials.
  for (const Ref<Material>& own : own_) {
    const bool isInUse = std::ranges::any_of(Existing(), [&](const Renderer* other) {
      return std::ranges::count(other->sharedMaterials, own) > 0;
    });
    if (own && !isInUse) Assets::Release(own.Get());
  }
}

void Renderer::WhenEnabled() {
  pace_ = Pace::Of(*this);
  heldSince_ = -1;
}

void Renderer::WhenDisabled() {
  SetVisible(false);
}

const Material* Renderer::MaterialOf(std::size_t part) const {
  return part < sharedMaterials.size() ? sharedMaterials[part].Get() : nullptr;
}

const Matrix4x4* Renderer::Carrier() const {
  const Pace* pace = pace_.Get();
  if (!pace || !pace->IsSlowed()) return nullptr;
  const Transform& carrier = pace->GetTransform();
  if (heldSince_ == pace->Beats()) return &carrier.LocalToWorld();

  if (!GetTransform().IsBelowOrSame(carrier)) {  // it has been put down
    pace_ = nullptr;
    return nullptr;
  }
  const Matrix4x4 intoCarrier = Inverse(carrier.LocalToWorld());
  const Bounds bounds = GetBounds();
  heldSince_ = pace->Beats();
  heldCenter_ = TransformPoint(intoCarrier, bounds.center);
  // Half the diagonal encloses the box however the carrier turns later: extents of (1, 2, 2) give
  // 3.
  heldRadius_ = Length(bounds.extents);
  heldPlace_ = intoCarrier * GetTransform().LocalToWorld();
  return &carrier.LocalToWorld();
}

Matrix4x4 Renderer::Place() const {
  const Matrix4x4* carrier = Carrier();
  return carrier ? *carrier * heldPlace_ : GetTransform().LocalToWorld();
}

std::optional<std::int64_t> Renderer::HeldSince() const {
  return Carrier() ? std::optional(heldSince_) : std::nullopt;
}

Bounds Renderer::DrawnBounds() const {
  const Matrix4x4* carrier = Carrier();
  if (!carrier) return GetBounds();
  return {TransformPoint(*carrier, heldCenter_), Vector3::one * heldRadius_};
}

Material& Renderer::OwnMaterial(std::size_t part) {
  // Asking for part 2 of an empty list makes three entries, the first two without a material.
  if (sharedMaterials.size() <= part) sharedMaterials.resize(part + 1);
  Ref<Material>& present = sharedMaterials[part];
  if (present && std::ranges::count(own_, present) > 0) return *present;
  Material& copy = Assets::Make<Material>(present ? present->name : "");
  if (present) copy = *present;
  own_.push_back(&copy);
  present = &copy;
  return copy;
}

void Renderer::SetVisible(bool visible) {
  if (std::exchange(isVisible_, visible) != visible) OnVisibilityChanged.Raise(visible);
}

}  // namespace engine
