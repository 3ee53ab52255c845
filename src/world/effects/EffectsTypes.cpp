/*
 * Makes the components, volume components and renderer feature of the effects known to the
 * engine's type registry. It is a single pass without branches, in which some types also get an
 * order, named properties or a required companion.
 */
#include "world/effects/EffectsTypes.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/scene/ForSpaces.h"
#include "world/effects/FullscreenEffects.h"
#include "world/effects/Lights.h"
#include "world/effects/Props.h"
#include "world/effects/RenderTimeEffects.h"
#include "world/effects/SceneCameras.h"
#include "world/effects/SplineFollowers.h"
#include "world/effects/WashiLightController.h"

namespace zevrin::world::effects {

using engine::Types;

void RegisterEffectsTypes() {
  Types::Add<GlobalVolumeFeature>();

  // Lives until the function returns, so the registrations below happen during its lifetime and
  // GlobalVolumeFeature's does not. A line moved across this one changes sides.
  const engine::ForSpaces rest;
  Types::Add<DynamicLightController>();
  Types::Add<EnvironmentLightingFixer>().Order(1);  // behind the scene's own Atmosphere
  Types::Add<LightFlicker>()
      .Property<&LightFlicker::flickerIntensityOffset>("flickerIntensityOffset")
      .Property<&LightFlicker::modifiedIntensity>("modifiedIntensity");
  Types::Add<WashiLightController>();

  Types::Add<FullscreenQuad>().Order(600);
  Types::Add<ZererFog>();
  Types::Add<ZererFogVolumeComponent>();
  Types::Add<OutlineEffect>();
  Types::Add<OutlineVolumeComponent>();
  Types::Add<HDRFogOverride>();

  Types::Add<OffsetCamera>();
  Types::Add<ScreenCamera>();

  Types::Add<SplineFollower>();
  Types::Add<NpcSplineFollower>();
  Types::Add<WormSplineFollower>();
  Types::Add<WormLazerBeam>();

  Types::Add<Wobble>();
  Types::Add<SimpleUpvector>();
  Types::Add<TransformContraint>();
  Types::Add<SpeedParticles>();
  // The looper is registered as needing a ClipPlayer, which is why that header is included.
  Types::Add<TimelineLooper>().Requires<engine::ClipPlayer>();
  Types::Add<TrailRendererClear>();
  Types::Add<CloudsGenerator>();
  Types::Add<ArrowBlink>();
}

}  // namespace zevrin::world::effects
