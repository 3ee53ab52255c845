/*
 * Moves an object along an axis, scrolls a texture, and passes a centre of mass to a body or reads
 * its speed. The components work independently; the helpers above them serve ScrollTexture, hiding
 * where a material keeps an offset.
 */
#include "ui/motion/Movers.h"

#include "engine/loop/Clock.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "engine/view/Renderer.h"

namespace zevrin::ui::motion {

using engine::Material, engine::Ref, engine::Rigidbody, engine::Vector2;

namespace {

// A material has the offset of its main picture as a field, and those of others among its vectors,
// behind their scales.
bool IsMain(const std::string& texture) {
  return texture == "_MainTex" || texture == "_BaseMap";
}

engine::Vector4& ScaleAndOffset(Material& material, const std::string& texture) {
  // An entry that exists is left as it is; a new one starts with scale 1 and offset 0.
  return material.vectors.try_emplace(texture + "_ST", engine::Vector4{1, 1, 0, 0}).first->second;
}

Vector2 GetOffset(Material& material, const std::string& texture) {
  if (IsMain(texture)) return material.textureOffset;
  const auto& both = ScaleAndOffset(material, texture);
  return {both.z, both.w};
}

void SetOffset(Material& material, const std::string& texture, Vector2 offset) {
  if (IsMain(texture)) {
    material.textureOffset = offset;
    return;
  }
  auto& both = ScaleAndOffset(material, texture);
  // Keeps the scale in x and y.
  both = {both.x, both.y, offset.x, offset.y};
}

}  // namespace

void PositionConstraintOnAxis::EachFrame() {
  if (!sourceTransform) return;
  // Only the part of the gap along the axis is closed: with axis up, from (1, 2, 0) towards (3, 5,
  // 0) it goes to (1, 5, 0).
  GetTransform().Move(Project(sourceTransform->Position() - GetTransform().Position(), axis));
}

void ScrollTexture::WhenStarted() {
  auto* renderer = Owner().Get<engine::Renderer>();
  // A material that was set beforehand is used as it is, and its present offset is not read.
  if (selectedMaterial || !renderer) return;
  selectedMaterial = &renderer->OwnMaterial();
  originalOffset_ = GetOffset(*selectedMaterial, textureName);
}

void ScrollTexture::EachFrame() {
  if (!selectedMaterial) return;
  // Worked out from the total time, not added up by frame, so rounding errors do not gather.
  SetOffset(*selectedMaterial, textureName,
            originalOffset_ + speed * static_cast<float>(engine::Clock::Now()));
}

void RigidbodyCenterOfMass::WhenStarted() {
  Ref<Rigidbody>(Owner().Get<Rigidbody>())->SetCenterOfMass(centerOfMass);
}

void RigidbodyVelocity::EachPhysicsStep() {
  velocityMagnitude = Length(Ref<Rigidbody>(Owner().Get<Rigidbody>())->Velocity());
}

}  // namespace zevrin::ui::motion
