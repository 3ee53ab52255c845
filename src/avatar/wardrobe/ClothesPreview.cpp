/*
 * Takes pictures of clothes, in a batch or one at a time. The batch goes through the things of one
 * kind and their colours, sets the shared variables for them, shows that kind's holder and camera,
 * and waits for the image creator before it goes on. The creator draws into a texture of its own
 * once the frame has ended, keeps the picture, and writes it as PNG in the background. Camera,
 * folder and name must be handed over before each picture, as the creator reads them while its
 * routine runs.
 */
#include "avatar/wardrobe/ClothesPreview.h"

#include "engine/core/Console.h"
#include "engine/loop/Background.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Files.h"
#include "engine/platform/ScenePaths.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/view/View.h"

namespace zevrin::avatar::wardrobe {

using namespace engine;

namespace {

std::string UnixSeconds() {
  const auto since = std::chrono::floor<std::chrono::seconds>(Clock::Utc().time_since_epoch());
  return std::to_string(since.count());
}

// Both values are moved into the job, so it doesn't depend on the texture, which may be released
// while the file is written.
Task<bool> Save(std::string path, Picture picture) {
  return InBackground([path = std::move(path), picture = std::move(picture)] {
    WriteFile(path, WritePng(picture));
    return true;
  });
}

}  // namespace

const std::vector<Vector2Int>& OutfitCollectionConfig::GetCollection(OutfitToScreen outfit) const {
  switch (outfit) {
    case OutfitToScreen::Body:
      return SkinCollection;
    case OutfitToScreen::Top:
      return TopCollection;
    case OutfitToScreen::Hair:
      return HairCollection;
    case OutfitToScreen::Bottom:
      return BottomCollection;
    case OutfitToScreen::Accessories:
      return HatsCollection;
    case OutfitToScreen::Shoes:
      return ShoesCollection;
    case OutfitToScreen::Eyes:
      return EyesCollection;
    default:
      throw std::out_of_range("outfit");
  }
}

Routine ScreenImageCreator::TakeScreenshot() {
  co_await Screen();
  if (!isSaveToFolder) co_return;
  const std::string name = isNameByScreenshotUnixTime ? "screenshot_" + UnixSeconds() : saveName;
  co_await SavePngToFolder(name);
}

Routine ScreenImageCreator::Screen() {
  camera->clear = clearRenderFlags;
  co_await EndOfFrame();
  // The camera keeps these flags until the next picture sets clearRenderFlags again.
  camera->clear = screenshotClearFlags;
  TakeScreenShot();
}

void ScreenImageCreator::TakeScreenShot() {
  Camera& with = *camera;
  const std::unique_ptr<Texture, void (*)(Asset*)> target(
      &Texture::Make("Target", resolution.x, resolution.y), Assets::Release);
  with.target = target.get();
  View::Draw(with);
  View::ReadBack(*target);
  // The target is released when the function ends, so the camera must let go of it first.
  with.target = nullptr;

  Texture& picture = Texture::Make("Screenshot", resolution.x, resolution.y, textureFormat);
  picture.SetPixels(target->GetPicture().pixels);
  picture.Upload();
  LogInfo("Screenshot Created!", this);
  Keep(&picture);
}

void ScreenImageCreator::Keep(Texture* picture) {
  // The old picture goes first, so what is passed must be another one, or nullptr to end with
  // none.
  if (generatedTexture) Assets::Release(generatedTexture.Get());
  generatedTexture = picture;
}

Routine ScreenImageCreator::SavePngToFolder(std::string name) {
  const std::string path = PathToWrite(std::filesystem::path(saveFolder) / (name + ".png"));
  const auto saving = Save(path, generatedTexture->GetPicture());
  co_await saving;
  LogInfo("Screenshot saved:" + path, this);
}

void AvatarClothesSwitchAndScreen::TestButtonAction() {
  bodyType->Set(isFemaleBody ? 0 : 1);
  StartRoutine(ScreenAllWithConfig(testOutfit));
}

Routine AvatarClothesSwitchAndScreen::ScreenAllWithConfig(OutfitToScreen outfit) {
  // List and setup are copies, since the loop is suspended at each picture and the originals could
  // change meanwhile. Hats, or a kind without a setup, throws here before anything is put on.
  const std::vector<Vector2Int> things = config->GetCollection(outfit);
  const OutfitSetup setup = outfitSetupers.at(static_cast<std::size_t>(outfit));
  for (const Vector2Int& thing : things) {
    // For Top, {12, 2} gives Top_12_0 and Top_12_1; a thing with 0 colours gives no picture.
    for (int color = 0; color < thing.y; ++color) {
      if (setup.OutfitVariable) setup.OutfitVariable->Set(thing.x);
      if (setup.OutfitColorVariable) setup.OutfitColorVariable->Set(color);
      PrepareScreenSpace(outfit);
      imageCreator->SetSaveName(Format("{0}_{1}_{2}", outfit, thing.x, color));
      co_await imageCreator->TakeScreenshot();
    }
  }
}

void AvatarClothesSwitchAndScreen::SingleScreen() {
  PrepareScreenSpace(testOutfit);
  imageCreator->SetSaveName(Format("{0}_{1}", testOutfit, UnixSeconds()));
  StartRoutine(imageCreator->TakeScreenshot());
}

void AvatarClothesSwitchAndScreen::PrepareScreenSpace(OutfitToScreen outfit) {
  const auto show = [](const OutfitSetup& setup, bool isShown) {
    if (setup.Holder) setup.Holder->SetActive(isShown);
    if (setup.Camera) setup.Camera->Owner().SetActive(isShown);
  };
  const OutfitSetup& wanted = outfitSetupers.at(static_cast<std::size_t>(outfit));
  // Hiding comes before showing: setups may share a holder or camera, which could end up hidden
  // the other way round.
  for (const OutfitSetup& setup : outfitSetupers) show(setup, false);
  show(wanted, true);
  imageCreator->SetCamera(wanted.Camera);
  imageCreator->SetFolder(Format("{0}/{1}", basePath, outfit));
}

}  // namespace zevrin::avatar::wardrobe
