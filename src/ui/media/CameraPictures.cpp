/*
 * Draws cameras into textures, either to show them live in a raw image or to save them as PNG
 * files. RenderCameraToRawImage calls Attach when it is enabled and whenever the size on the
 * screen changes, and Detach undoes this. Attach begins with Detach, so the image has its own
 * texture and colour back before they are remembered again. ScreenshotHandler goes from
 * TakeScreenshot to Capture for each resolution, where SeenBy draws once into a temporary texture
 * and the pixels are written out.
 */
#include "ui/media/CameraPictures.h"

#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Pages.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "engine/view/View.h"

namespace zevrin::ui::media {

using namespace engine;

namespace {

Vector2 Rounded(Vector2 size) {
  return {Round(size.x), Round(size.y)};
}

std::string ScreenshotFolder() {
  return Folders::Persistent() + "/../screenshots/";
}

Picture SeenBy(Camera& camera, int width, int height) {
  const OwnedAsset<Texture> texture(&Texture::Make("Screenshot", width, height));
  // Gives the camera its former target back on the way out, also when drawing throws. It is
  // declared after the texture and so destroyed before it, which means the camera lets go of the
  // texture before that is released.
  struct Retargeted {
    Camera& camera;
    Ref<Texture> before;
    ~Retargeted() { camera.target = before; }
  } retargeted{camera, std::exchange(camera.target, texture.Get())};
  View::Draw(camera);
  View::ReadBack(*texture.Get());
  return texture.Get()->GetPicture();
}

}  // namespace

RawImage& RenderCameraToRawImage::targetRawImage() {
  if (!_targetRawImage) _targetRawImage = Owner().Get<RawImage>();
  return *_targetRawImage;
}

Vector2 RenderCameraToRawImage::PixelSize() {
  const Vector3 scale = GetTransform().Scale();
  // A rect 100 wide at a scale of 1.5 covers 150 pixels.
  return Scale(targetRawImage().GetRect().Size(), Vector2{scale.x, scale.y});
}

void RenderCameraToRawImage::WhenEnabled() {
  if (!sourceCamera) {
    LogError("No sourceCamera", this);
    return;
  }
  Attach();
  if (!targetRenderTexture.Get()) LogError("No render texture created", this);
}

void RenderCameraToRawImage::EachFrame() {
  // Compared in whole pixels, so that tiny changes don't make a new texture: from 200.1 to 200.4
  // nothing happens, from 200.4 to 200.6 it attaches anew.
  if (sourceCamera && Rounded(PixelSize()) != Rounded(targetPixelRectSize)) Attach();
}

void RenderCameraToRawImage::WhenDisabled() {
  Detach();
}

void RenderCameraToRawImage::Attach() {
  Detach();
  // Remembered even if the check below fails, so EachFrame doesn't try again, and log the error
  // again, while the size stays the same.
  const Vector2 size = targetPixelRectSize = PixelSize();
  const std::string sizeText = Format("({0:F2}, {1:F2})", size.x, size.y);
  // Put as a negation so that NaN fails too, as any comparison with it is false.
  if (!(size.x >= 1 && size.y >= 1)) {
    LogError("[RenderToRawImage] Couldn't create render texture with size " + sizeText, this);
    return;
  }
  Texture& texture =
      Texture::Make(Owner().name + "_RenderTargetTexture", FloorToInt(size.x), FloorToInt(size.y));
  texture.smooth = filterMode != FilterMode::Point;
  targetRenderTexture = OwnedAsset<Texture>(&texture);
  LogInfo("[RenderToRawImage] Created new Render Texture: " + sizeText + " for " + Owner().name);

  // The image's own texture and colour are kept for Detach to put back.
  originalTexture = std::exchange(targetRawImage().texture, &texture);
  origColor = std::exchange(targetRawImage().color, Color::white);
  sourceCamera->target = &texture;
  sourceCamera->SetEnabled(true);
}

// A camera that is on without a target would draw over the screen.
void RenderCameraToRawImage::Detach() {
  // Only after an Attach that succeeded is there something to restore. The image must drop the
  // texture before the line below releases it.
  if (targetRenderTexture.Get() && _targetRawImage) {
    _targetRawImage->texture = originalTexture;
    _targetRawImage->color = origColor;
  }
  targetRenderTexture = {};
  if (sourceCamera) sourceCamera->SetEnabled(false);
}

void ScreenshotHandler::TakeScreenshot() {
  TakeScreenshot(Owner().name);
}

void ScreenshotHandler::TakeScreenshot(const std::string& screenshotName) {
  // Only a warning, as the loop then has nothing to do.
  if (Resolutions.empty()) LogWarning("no resolution found !", this);
  for (const auto& [width, height] : Resolutions) {
    if (width == 0 || height == 0) {
      LogWarning("Resolution can't be 0 !", this);
      return;
    }
    Capture(screenshotName, width, height, 1);
  }
}

void ScreenshotHandler::Capture(const std::string& screenshotName, int width, int height,
                                int enlargeCOEF) {
  // Multiplies in 64 bits, since two ints can overflow one: 65536 times 65536 is 2^32. Only a side
  // from 1 to kLongestSide is then narrowed to int.
  const auto enlarged = [enlargeCOEF](std::int64_t side) {
    side *= enlargeCOEF;
    if (side < 1 || side > kLongestSide) throw std::invalid_argument("No picture has this size");
    return static_cast<int>(side);
  };
  const Ref<Camera> camera = Owner().Get<Camera>();
  Picture picture = SeenBy(*camera, enlarged(width), enlarged(height));
  if (!IsTransparent) {
    // Makes each pixel opaque, whatever alpha the camera has left there.
    for (Color32& pixel : picture.pixels) pixel.a = 255;
  }
  const std::string path =
      ScreenshotName(screenshotName, "ANDROID+", ToText(picture.width), ToText(picture.height));
  WriteFile(path, WritePng(picture));
  LogInfo("Took screenshot to: " + path);
  if (OpenFileDirecoty) OpenFolder(ScreenshotFolder());
}

std::string ScreenshotHandler::ScreenshotName(const std::string& screenshotName,
                                              const std::string& platform, const std::string& width,
                                              const std::string& height) {
  const std::string now = FormatDate(DateTime(Clock::Utc()).ToLocal(), "yyyy-MM-dd_HH-mm-ss");
  const std::string file =
      Format("{0}_{1}screen_{2}x{3}_{4} {5}.png", screenshotName, platform, width, height, N, now);
  // Slashes are replaced in the file name alone, not in the folder: "a/b" becomes "a_b" and names
  // no subfolder.
  return ScreenshotFolder() + Replace(file, "/", "_");
}

}  // namespace zevrin::ui::media
