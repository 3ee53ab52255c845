#pragma once
#include <boost/describe/class.hpp>

#include "engine/media/VideoPlayer.h"
#include "engine/ui/Image.h"
#include "ui/media/TextureDownload.h"

// Raw images in the shape of what they show. Anchors stay; without a picture there is an error line
// and no change.

namespace zevrin::ui::media {

/// Keeps the width.
void RestoreAspectRatio(engine::RawImage& rawImage);
/// Keeps the height, and widens it by the picture's longer side over its shorter one.
void IncreaseAspectRatio(engine::RawImage& rawImage);
/// A landscape gets the parent's width, anything else its height.
void FitInParent(engine::RawImage& rawImage);

/// The same for scene events, on the raw image of its object.
class RawImageExtensionsHelper : public engine::Component {
 public:
  engine::Ref<engine::RawImage> rawImage;

  void RestoreAspectRatio() { media::RestoreAspectRatio(Target()); }
  void IncreaseAspectRatio() { media::IncreaseAspectRatio(Target()); }
  void FitInParent() { media::FitInParent(Target()); }

 private:
  engine::RawImage& Target();
};
BOOST_DESCRIBE_STRUCT(RawImageExtensionsHelper, (),
                      (rawImage, RestoreAspectRatio, IncreaseAspectRatio, FitInParent))

/// Gives the video player of its object a texture of the film's size, whenever one is prepared.
class VideoPlayerExtensionsHelper : public engine::Component {
 public:
  engine::Ref<engine::VideoPlayer> videoplayer;
  bool prepareOnEnable = false;
  engine::Event<engine::Ref<engine::Texture>> onTextureCreated;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;

 private:
  void NoteSize(int width, int height);
  void CreateTexture();

  int width_ = 0;
  int height_ = 0;
  OwnedTexture texture_;
};
BOOST_DESCRIBE_STRUCT(VideoPlayerExtensionsHelper, (), (prepareOnEnable, onTextureCreated))

}  // namespace zevrin::ui::media
