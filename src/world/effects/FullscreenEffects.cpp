/*
 * Feeds render passes to the engine: one for each effect that paints a material over the picture,
 * and one that keeps a base volume profile in place. An enabled effect listens for the beginning
 * of each camera and enqueues its pass; when the pass executes, PrepareFor blends the volumes at
 * the camera's position, updates the material and decides whether to paint. The base volume is
 * shared through a static reference by all GlobalVolumeFeature objects.
 */
#include "world/effects/FullscreenEffects.h"

#include <limits>

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/view/View.h"

namespace zevrin::world::effects {

using namespace engine;

namespace {

constexpr char kHolderName[] = "[DefaultVolume]";
constexpr float kThickestFog = 0.05f;

class GlobalVolumePass : public RenderPass {
 public:
  inline static Ref<Volume> vol;

  explicit GlobalVolumePass(Ref<VolumeProfile> profile) : baseProfile_(profile) {
    passEvent = static_cast<int>(RenderPassEvent::BeforeRendering);
  }

  void Configure() override {
    // Checked at each Configure, so the volume is made again if its object has gone.
    if (!vol) {
      SceneObject& holder = SceneObject::Make(kHolderName);
      holder.KeepAcrossScenes();
      vol = &holder.Add<Volume>();
      vol->priority = std::numeric_limits<int>::min();
    }
    if (baseProfile_) vol->sharedProfile = baseProfile_;
  }

 private:
  Ref<VolumeProfile> baseProfile_;
};

}  // namespace

class FullscreenEffect::Pass : public RenderPass {
 public:
  explicit Pass(FullscreenEffect& effect) : effect_(&effect) {}

  void Execute(const Camera& camera) override {
    // The pass is shared with the queue and can outlive its effect, hence the check before
    // PrepareFor.
    if (!effect_ || !effect_->PrepareFor(camera)) return;
    Material& material = *effect_->material;
    std::erase(material.keywords, "_FLIPY");  // no picture of the engine's is upside down
    ScreenPainter::Paint(camera, material, effect_->inputRequirements);
  }

 private:
  Ref<FullscreenEffect> effect_;
};

void FullscreenEffect::WhenEnabled() {
  // The pass is kept when the effect is disabled and serves again at the next enabling.
  if (!pass_) pass_ = std::make_shared<Pass>(*this);
  View::OnBeginCamera().Add(this, &FullscreenEffect::EnqueuePass);
}

void FullscreenEffect::WhenDisabled() {
  View::OnBeginCamera().Remove(this, &FullscreenEffect::EnqueuePass);
}

void FullscreenEffect::EnqueuePass() {
  // Worked out anew for each camera, so a changed injection point takes effect without enabling
  // the effect again.
  pass_->passEvent = ToInteger<int>(static_cast<double>(injectionPoint) + injectionPointOffset);
  RenderPasses::Enqueue(pass_);
}

bool FullscreenQuad::PrepareFor(const Camera&) {
  LogInfo("injecting pass");
  return static_cast<bool>(material);
}

// A setting that this volume leaves empty keeps what was blended before it.
void ZererFogVolumeComponent::BlendInto(Values& values, float share) const {
  const auto blend = [share](auto& value, const auto& own) {
    if (own) value = Lerp(value, *own, share);
  };
  const auto blendUpTo = [share](float most, float& value, std::optional<float> own) {
    // The volume's own value is limited before blending: a Density of 0.2 counts as 0.05, and at
    // share 0.5 over 0.01 gives 0.03.
    if (own) value = Lerp(value, std::clamp(*own, 0.0f, most), share);
  };
  constexpr float kAny = std::numeric_limits<float>::max();
  blendUpTo(kThickestFog, values.Density, Density);
  blendUpTo(kAny, values.StartDistance, StartDistance);
  blendUpTo(kAny, values.SunScatteringIntensity, SunScatteringIntensity);
  blend(values.HeightRange, HeightRange);
  blend(values.Tint, Tint);
}

bool ZererFog::PrepareFor(const Camera& camera) {
  const auto fog = Volume::BlendedAt<ZererFogVolumeComponent>(camera.GetTransform().Position());
  // Without density nothing is painted, and the material keeps its last values.
  if (!material || fog.Density <= 0) return false;
  material->colors["_Tint"] = fog.Tint;
  material->numbers["_Density"] = fog.Density;
  material->numbers["_StartDistance"] = fog.StartDistance;
  material->numbers["_SunScatteringIntensity"] = fog.SunScatteringIntensity;
  material->vectors["_Height_Range"] = {fog.HeightRange.x, fog.HeightRange.y, 0, 0};
  return true;
}

bool OutlineEffect::PrepareFor(const Camera& camera) {
  return material &&
         Volume::BlendedAt<OutlineVolumeComponent>(camera.GetTransform().Position()).Enabled;
}

void GlobalVolumeFeature::Create() {
  // Takes the old profile off the shared volume. Configure sets a profile only if there is one, so
  // otherwise the old one would stay.
  if (GlobalVolumePass::vol) GlobalVolumePass::vol->sharedProfile = nullptr;
  pass_ = std::make_shared<GlobalVolumePass>(_baseProfile);
}

void GlobalVolumeFeature::AddRenderPasses(const Camera&) {
  if (!GlobalVolumePass::vol) {
    // The object can still exist when the reference is empty; it is removed before Configure makes
    // another of the same name.
    if (SceneObject* leftOver = Scenes::FindObject(kHolderName)) Destroy(leftOver);
  }
  if (!pass_) Create();
  RenderPasses::Enqueue(pass_);
}

}  // namespace zevrin::world::effects
