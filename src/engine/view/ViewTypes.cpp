/*
 * Connects the view module to the type registry, the asset loaders and the frame in one call,
 * after which drawing starts from the frame's "Draw" entry.
 */
#include "engine/view/ViewTypes.h"

#include "engine/loop/Frame.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "engine/view/Atmosphere.h"
#include "engine/view/BlendShapes.h"
#include "engine/view/FilmSurface.h"
#include "engine/view/Light.h"
#include "engine/view/LineRenderer.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/MeshShapes.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/RenderPass.h"
#include "engine/view/Shader.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/view/TrailRenderer.h"
#include "engine/view/View.h"
#include "engine/view/Volume.h"

namespace engine {

void RegisterViewTypes() {
  Types::Add<RendererFeatures>();

  // Lives until the function returns, so what is registered below falls within its lifetime, and
  // RendererFeatures above does not. Keep each line on its side.
  const ForSpaces rest;
  Types::Add<MeshRenderer>();
  Types::Add<SkinnedMeshRenderer>();
  Types::Add<BlendShapes>();
  Types::Add<FilmSurface>();
  Types::Add<LineRenderer>();
  Types::Add<TrailRenderer>();
  Types::Add<ParticleSystem>();
  Types::Add<Light>().Field<&Light::type>("lightType");  // a file's "type" is the component's
  Types::Add<Atmosphere>();
  Types::Add<Volume>();
  Types::Add<VolumeProfile>();
  Assets::AddLoader(".glsl", [](const std::filesystem::path& file) -> Asset* {
    return new Shader(Assets::ReadFile(file));
  });
  RegisterMeshShapes();
  // DrawFrame is private to View, which names this function a friend so that it can be passed on
  // here.
  Frame::Fill("Render", "Draw", View::DrawFrame);
}

}  // namespace engine
