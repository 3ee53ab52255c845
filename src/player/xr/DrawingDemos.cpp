/*
 * Three small components for trying out drawing. One writes a pulsing grey into a material each
 * frame, one scatters coloured copies when it starts, and the fog goes through the render passes.
 * The fog listens for cameras while it is enabled, makes its material at the first call for its
 * own camera, and then enqueues a fresh pass each time, which fills in the view's corners just
 * before it paints.
 */
#include "player/xr/DrawingDemos.h"

#include <numbers>

#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/RenderPass.h"
#include "engine/view/ScreenPainter.h"
#include "engine/view/View.h"

namespace zevrin::player::xr {

using namespace engine;

namespace {

/// Answers whether the object has something to paint.
bool Paint(const SceneObject& object, const Color& color) {
  // Without a renderer nothing is changed, and the false lets GPUInstancingTest turn to the
  // children instead.
  auto* renderer = object.Get<MeshRenderer>();
  if (!renderer) return false;
  // At least one round, so that a renderer whose list of shared materials is empty still gets its
  // colour through material 0.
  const std::size_t parts = std::max<std::size_t>(renderer->sharedMaterials.size(), 1);
  for (std::size_t i = 0; i < parts; ++i) renderer->OwnMaterial(i).colors["_Color"] = color;
  return true;
}

}  // namespace

void EmissiveOscillator::WhenStarted() {
  if (auto* renderer = Owner().Get<MeshRenderer>()) emissiveMaterial_ = &renderer->OwnMaterial();
}

void EmissiveOscillator::EachFrame() {
  if (!emissiveMaterial_) return;
  // The sine runs through one period in two seconds: 0.5 at second 0, black at 0.5, and white at
  // 1.5.
  const auto light = static_cast<float>(0.5 - 0.5 * std::sin(Clock::Now() * std::numbers::pi));
  auto& colors = emissiveMaterial_->colors;
  colors["_Emission"] = colors["_EmissionColor"] = {light, light, light, 1};
}

class DeferredFogEffect::Pass : public RenderPass {
 public:
  explicit Pass(Ref<Material> material) : material_(material) {
    passEvent = static_cast<int>(RenderPassEvent::BeforeRenderingPostProcessing);
  }

  void Execute(const Camera& camera) override {
    if (!material_) return;
    const Transform& eye = camera.GetTransform();
    for (int i = 0; i < 4; ++i) {
      // Bit 0 of i picks right and bit 1 picks the top, so 0 to 3 give (0,0), (1,0), (0,1), (1,1),
      // the order in which the shader expects them.
      const Vector3 place{i % 2 ? 1.f : 0.f, i / 2 ? 1.f : 0.f, camera.farDistance};
      const Vector3 corner = eye.ToLocalDirection(camera.ViewportToWorld(place) - eye.Position());
      material_->vectors["_FrustumCorners[" + std::to_string(i) + ']'] = {corner.x, corner.y,
                                                                          corner.z, 0};
    }
    constexpr RenderPassInput kInputs[] = {RenderPassInput::Color, RenderPassInput::Depth};
    ScreenPainter::Paint(camera, *material_, kInputs);
  }

 private:
  Ref<Material> material_;
};

void DeferredFogEffect::WhenEnabled() {
  View::OnBeginCamera().Add(this, &DeferredFogEffect::EnqueuePass);
}

void DeferredFogEffect::WhenDisabled() {
  View::OnBeginCamera().Remove(this, &DeferredFogEffect::EnqueuePass);
}

void DeferredFogEffect::WhenDestroyed() {
  if (fogMaterial_) Assets::Release(fogMaterial_.Get());
}

void DeferredFogEffect::EnqueuePass(Ref<Camera> camera) {
  // The event comes for other cameras too; without this test their pictures would get the fog as
  // well.
  if (!camera || &camera->Owner() != &Owner()) return;
  if (!fogMaterial_) {
    fogMaterial_ = &Assets::Make<Material>("Fog");
    // The shader is set just once, so a later change of deferredFog doesn't reach a material that
    // already exists.
    fogMaterial_->shader = deferredFog;
  }
  RenderPasses::Enqueue(std::make_shared<Pass>(fogMaterial_));
}

void GPUInstancingTest::WhenStarted() {
  for (int i = 0; prefab && i < instances; ++i) {
    Transform& copy = Copy(*prefab).GetTransform();
    copy.SetPosition(Random::InsideUnitSphere() * radius);
    copy.SetParent(&GetTransform());
    const Color color{Random::Value(), Random::Value(), Random::Value(), 1};
    // A copy without a renderer of its own passes the colour to its direct children; deeper ones
    // keep theirs.
    if (Paint(copy.Owner(), color)) continue;
    for (const Transform* child : copy.Children()) Paint(child->Owner(), color);
  }
}

}  // namespace zevrin::player::xr
