/*
 * Steers two extra cameras: one takes over the main camera's pose and field of view, moved by an
 * offset, the other draws on a texture that it makes, replaces and releases itself.
 */
#include "world/effects/SceneCameras.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::world::effects {

using namespace engine;

void OffsetCamera::UpdateWithOffset() {
  const Transform& main = m_MainCamera->GetTransform();
  GetTransform().SetPositionAndRotation(main.Position() + m_Offset, main.Rotation());
  const Ref<Camera> camera = Owner().Get<Camera>();
  camera->fieldOfView = m_MainCamera->fieldOfView;
}

void ScreenCamera::UpdateTarget() {
  Release();  // first, or each texture would be scaled from the last
  const Ref<Camera> camera = Owner().Get<Camera>();
  // 1920 by 1080 at a scale of 0.5 makes a texture of 960 by 540.
  const Vector2 size = camera->PixelSize() * m_RenderTextureScale;
  target_ = &Texture::Make(Owner().name, ToInteger<int>(size.x), ToInteger<int>(size.y),
                           TextureFormat::RgbaHalf);
  camera->target = target_;
}

void ScreenCamera::Release() {
  if (target_) Assets::Release(target_.Get());
}

}  // namespace zevrin::world::effects
