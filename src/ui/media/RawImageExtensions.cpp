/*
 * Sizes rectangles by the width-to-height ratio of their texture, and makes textures for a video
 * player. The free functions get the ratio from Ratio or RatioIfWide, which log and return none
 * where it can't be had, so that nothing is resized. The video helper first notes the film's size
 * and then, when the player is prepared, makes a texture of that size and hands it to the player
 * and to the listeners.
 */
#include "ui/media/RawImageExtensions.h"

#include <optional>

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::ui::media {

using namespace engine;

namespace {

/// What is being tried, for the lines that say why it can't be done.
struct Attempt {
  const char* name;
  const char* between;  // width and height
};

/// Of the picture: width over height.
std::optional<float> Ratio(const RawImage& image, Attempt attempt) {
  const int width = image.texture ? image.texture->Width() : 0;
  const int height = image.texture ? image.texture->Height() : 0;
  // Both must be positive: callers also divide by the ratio, so zero is no use on either side.
  if (width > 0 && height > 0) return static_cast<float>(width) / static_cast<float>(height);
  LogError(Format("[RawImageExtensions] Can't {0}! RawImage.texture: {1}{2}{3}", attempt.name,
                  width, attempt.between, height),
           &image.GetRect());
  return std::nullopt;
}

// For callers that scale the present width; from a width of zero they could only get zero.
std::optional<float> RatioIfWide(const RawImage& image, Attempt attempt) {
  const Vector2 size = image.GetRect().Size();
  if (size.x > 0) return Ratio(image, attempt);
  LogWarning(Format("[RawImageExtensions] Can't {0}. rt.rect: {1}{2}{3}", attempt.name, size.x,
                    attempt.between, size.y),
             &image.GetRect());
  return std::nullopt;
}

}  // namespace

void RestoreAspectRatio(RawImage& rawImage) {
  const auto ratio = RatioIfWide(rawImage, {"RestoreAspectRatio", "/"});
  RectTransform& rect = rawImage.GetRect();
  // A picture of 1200 by 800 has the ratio 1.5, so a width of 300 gets a height of 200.
  if (ratio) rect.SetHeight(rect.Size().x / *ratio);
}

void IncreaseAspectRatio(RawImage& rawImage) {
  const auto ratio = RatioIfWide(rawImage, {"IncreaseAspectRatio", "*"});
  RectTransform& rect = rawImage.GetRect();
  // The factor is at least 1 either way: ratios of 2 and of 0.5 both turn a width of 100 into 200.
  if (ratio) rect.SetWidth(*ratio > 1 ? rect.Size().x * *ratio : rect.Size().x / *ratio);
}

void FitInParent(RawImage& rawImage) {
  const auto* parent = dynamic_cast<RectTransform*>(rawImage.GetTransform().Parent());
  if (!parent) return;
  const auto ratio = Ratio(rawImage, {"FitInParent", "/"});
  if (!ratio) return;
  const Vector2 room = parent->Size();
  // In a parent of 400 by 300, a ratio of 2 gives 400 by 200, and a ratio of 0.5 gives 150 by 300.
  rawImage.GetRect().SetSize(*ratio > 1 ? Vector2{room.x, room.x / *ratio}
                                        : Vector2{room.y * *ratio, room.y});
}

RawImage& RawImageExtensionsHelper::Target() {
  if (!rawImage) rawImage = Owner().Get<RawImage>();
  return *rawImage;
}

void VideoPlayerExtensionsHelper::WhenCreated() {
  videoplayer = Owner().Get<VideoPlayer>();
  videoplayer->OnSize.Add(this, &VideoPlayerExtensionsHelper::NoteSize);
  videoplayer->OnPrepared.Add(this, &VideoPlayerExtensionsHelper::CreateTexture);
}

void VideoPlayerExtensionsHelper::WhenEnabled() {
  if (prepareOnEnable) videoplayer->Prepare();
}

void VideoPlayerExtensionsHelper::NoteSize(int width, int height) {
  width_ = width;
  height_ = height;
}

// Relies on NoteSize having run for this film, as the size comes from there.
void VideoPlayerExtensionsHelper::CreateTexture() {
  Texture& texture = Texture::Make(Owner().name, width_, height_);
  texture.Upload();
  // This releases the texture of the film before; the last one goes with the component.
  texture_ = OwnedTexture(&texture);
  videoplayer->texture = &texture;
  onTextureCreated.Raise(&texture);
}

}  // namespace zevrin::ui::media
