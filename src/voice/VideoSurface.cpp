/*
 * Asks the voice engine each frame for the current picture of one person and puts it into a
 * texture of its own, which the renderer and the raw image share. SetForUser() and SetEnable()
 * only change what is asked for: hiding takes effect at once, while showing waits for the next
 * EachFrame() that gets a picture. The first picture and each change of size also reshape the
 * object and raise OnTextureSizeModify.
 */
#include "voice/VideoSurface.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/view/Renderer.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/IAgoraVideoManager.h"

namespace zevrin::voice {

using engine::Seen;

VideoSurface* VideoSurface::FindInScenes() {
  auto scenes = engine::Scenes::All();
  scenes.push_back(engine::Scenes::Kept());
  for (const engine::Scene& scene : scenes) {
    for (const auto* root : scene.Roots()) {
      for (auto* found : root->GetAllDownwards<VideoSurface>(Seen::All)) {
        // The search for a manager includes the hidden ones, so a surface below a disabled manager
        // is passed over too.
        if (!found->Owner().GetUpwards<IAgoraVideoManager>(Seen::All)) return found;
      }
    }
  }
  return nullptr;
}

void VideoSurface::SetForUser(std::uint32_t uid, std::string channelId,
                              rtc::VIDEO_SOURCE_TYPE source) {
  // Naming the same person, channel and source again keeps his picture without a flicker. Any
  // change blanks the surface, lest the former person be seen under the new uid.
  if (uid == uid_ && channelId == channel_ && source == source_) return;
  uid_ = uid;
  channel_ = std::move(channelId);
  source_ = source;
  SetSeen(false);
}

void VideoSurface::SetEnable(bool enable) {
  isOn_ = enable;
  if (!enable) SetSeen(false);
}

void VideoSurface::EachFrame() {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (!isOn_ || !engine) return;
  // While no camera sees it, nobody needs to send anything.
  const auto* renderer = Owner().Get<engine::Renderer>();
  // This counts only once a picture is shown. Before that SetSeen(false) has disabled the
  // renderer, and waiting for it to become visible could keep the first picture from ever being
  // fetched.
  if (shown_ && renderer && !renderer->IsVisible()) return;
  auto picture = engine->See(uid_, channel_, source_);
  // The same pointer means the same picture, so nothing is uploaded again. When there is none, the
  // surface is hidden until one comes.
  if (picture && picture != shown_) Show(*picture);
  shown_ = std::move(picture);
  SetSeen(shown_ != nullptr);
}

void VideoSurface::Show(const engine::Picture& picture) {
  if (!texture_) texture_ = &engine::Texture::Make("Video", 0, 0);
  // Compared before SetPicture() replaces the content. A new texture is 0 by 0, so the first
  // picture counts as a change of size.
  const bool hasSize = texture_->Width() == picture.width && texture_->Height() == picture.height;
  texture_->SetPicture(picture);
  texture_->Upload();
  if (hasSize) return;
  UpdateAspect(static_cast<float>(picture.width) / static_cast<float>(picture.height));
  OnTextureSizeModify.Raise(picture.width, picture.height);
}

void VideoSurface::SetSeen(bool isSeen) {
  if (!isSeen) shown_ = nullptr;
  if (auto* renderer = Owner().Get<engine::Renderer>()) {
    if (isSeen) renderer->OwnMaterial().textures["_MainTex"] = texture_;
    renderer->SetEnabled(isSeen);
  }
  if (auto* image = Owner().Get<engine::RawImage>()) {
    image->texture = texture_;
    image->SetEnabled(isSeen);
  }
}

void VideoSurface::UpdateAspect(float aspectRatio) {
  // The scale is taken once, while no shape has been set; later shapes start from it too, so that
  // factors don't pile up.
  if (aspect_ == 0) originalScale_ = GetTransform().LocalScale();
  if (aspectRatio == aspect_) return;
  aspect_ = aspectRatio;
  // With maxAspect 2 and an original scale of 1 by 1, an aspect of 1.5 gives 1.5 by 1. An aspect
  // of 4 has an excess of 2 and gives 2 by 0.5, which is still 4 to 1.
  const float excess = std::max(aspectRatio / maxAspect, 1.f);
  GetTransform().SetLocalScale(
      {originalScale_.x * aspectRatio / excess, originalScale_.y / excess, originalScale_.z});
}

void VideoSurface::WhenDestroyed() {
  // Show() made the texture for this surface alone, and there is none if no picture ever came.
  if (texture_) engine::Assets::Release(texture_.Get());
}

}  // namespace zevrin::voice
