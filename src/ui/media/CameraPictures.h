#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/ui/Camera.h"
#include "engine/ui/Image.h"
#include "ui/media/GPUTextureScaler.h"
#include "ui/media/OwnedAsset.h"

namespace zevrin::ui::media {

/// Shows what a camera sees in a raw image, in as many pixels as that has on the screen. The camera
/// is on only while it is shown.
class RenderCameraToRawImage : public engine::Component {
 public:
  engine::Ref<engine::Camera> sourceCamera;
  engine::Ref<engine::RawImage> _targetRawImage;  // none: that of its object
  FilterMode filterMode = FilterMode::Bilinear;

  engine::RawImage& targetRawImage();

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  engine::Vector2 PixelSize();
  void Attach();
  void Detach();

  OwnedAsset<engine::Texture> targetRenderTexture;
  engine::Vector2 targetPixelRectSize;
  engine::Ref<engine::Texture> originalTexture;
  engine::Color origColor;
};
BOOST_DESCRIBE_STRUCT(RenderCameraToRawImage, (), (sourceCamera, _targetRawImage, filterMode))

struct Resolution {
  int Width = 0;
  int Height = 0;
};
BOOST_DESCRIBE_STRUCT(Resolution, (), (Width, Height))

/// Saves what the camera of its object sees as PNG files, in the folder "screenshots" beside that
/// for what must last.
class ScreenshotHandler : public engine::Component {
 public:
  inline static int N = 0;  // stands in each file's name

  bool IsTransparent = false;
  bool OpenFileDirecoty = true;  // after each picture
  std::vector<Resolution> Resolutions;

  /// One for each resolution, up to the first that is none. Without a name it has its object's.
  void TakeScreenshot();
  void TakeScreenshot(const std::string& screenshotName);
  void Capture(const std::string& screenshotName, int width, int height, int enlargeCOEF);

  /// The path of a file that is taken now. No name leads out of the folder.
  static std::string ScreenshotName(const std::string& screenshotName, const std::string& platform,
                                    const std::string& width, const std::string& height);
};
BOOST_DESCRIBE_STRUCT(ScreenshotHandler, (),
                      (IsTransparent, OpenFileDirecoty, Resolutions, Capture))

}  // namespace zevrin::ui::media
