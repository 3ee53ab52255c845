#pragma once
#include <string>
#include <vector>

#include "engine/scene/SharedVariable.h"
#include "engine/text/Enumeration.h"
#include "engine/ui/Camera.h"

// For who makes a wardrobe: a scene with these writes a picture of each thing in it.

namespace zevrin::avatar::wardrobe {

enum class OutfitToScreen { Body, Top, Hair, Bottom, Accessories, Shoes, Eyes, Hats };
BOOST_DESCRIBE_ENUM(OutfitToScreen, Body, Top, Hair, Bottom, Accessories, Shoes, Eyes, Hats)

/// What there is to wear: of each thing, its variant (x) and how many colours it has (y).
class OutfitCollectionConfig : public engine::Asset {
 public:
  std::vector<engine::Vector2Int> HairCollection, EyesCollection, FaceCollection, HatsCollection,
      SkinCollection, TopCollection, BottomCollection, ShoesCollection;

  /// The hats count as Accessories; for Hats it throws std::out_of_range.
  const std::vector<engine::Vector2Int>& GetCollection(OutfitToScreen outfit) const;
};
BOOST_DESCRIBE_STRUCT(OutfitCollectionConfig, (),
                      (HairCollection, EyesCollection, FaceCollection, HatsCollection,
                       SkinCollection, TopCollection, BottomCollection, ShoesCollection))

struct OutfitData {
  std::string Name;
  int Index = 0;
  int Colors = 0;
};
BOOST_DESCRIBE_STRUCT(OutfitData, (), (Name, Index, Colors))

/// Takes a picture of a set size with a camera, and saves it as a PNG file.
class ScreenImageCreator : public engine::Component {
 public:
  std::string saveFolder;
  engine::Vector2Int resolution;
  engine::CameraClear clearRenderFlags = engine::CameraClear::Color;  // until the frame has ended
  engine::CameraClear screenshotClearFlags = engine::CameraClear::Color;
  engine::TextureFormat textureFormat = engine::TextureFormat::Rgba32;
  bool isSaveToFolder = false;
  bool isNameByScreenshotUnixTime = false;  // instead of saveName
  engine::Ref<engine::Camera> camera;
  engine::Ref<engine::Texture> generatedTexture;  // the last picture; the next one releases it
  std::string saveName;                           // without ending

  void SetFolder(const std::string& folder) { saveFolder = folder; }
  void SetCamera(engine::Ref<engine::Camera> with) { camera = with; }
  void SetSaveName(const std::string& name) { saveName = name; }

  /// Takes a picture at the end of the frame, and saves it if it is to.
  engine::Routine TakeScreenshot();
  void TestScrenshot() { StartRoutine(TakeScreenshot()); }
  /// Its two steps.
  engine::Routine Screen();
  engine::Routine SavePngToFolder(std::string name);

 protected:
  void WhenDestroyed() override { Keep(nullptr); }

 private:
  void TakeScreenShot();
  void Keep(engine::Texture* picture);
};
BOOST_DESCRIBE_STRUCT(ScreenImageCreator, (),
                      (saveFolder, resolution, clearRenderFlags, screenshotClearFlags,
                       textureFormat, isSaveToFolder, isNameByScreenshotUnixTime, camera, saveName,
                       SetFolder, SetCamera, SetSaveName, TestScrenshot))

/// How one kind of thing is shown and put on.
struct OutfitSetup {
  engine::Ref<engine::SceneObject> Holder;
  engine::Ref<engine::Camera> Camera;
  engine::Ref<engine::SharedInt> OutfitVariable;       // may be none
  engine::Ref<engine::SharedInt> OutfitColorVariable;  // may be none
};
BOOST_DESCRIBE_STRUCT(OutfitSetup, (), (Holder, Camera, OutfitVariable, OutfitColorVariable))

/// Puts on each thing of a kind in each of its colours, and has a picture taken: "Top/Top_12_0.png"
/// below `basePath`.
class AvatarClothesSwitchAndScreen : public engine::Component {
 public:
  engine::Ref<ScreenImageCreator> imageCreator;
  engine::Ref<OutfitCollectionConfig> config;
  OutfitToScreen testOutfit = OutfitToScreen::Body;  // the kind that the buttons work on
  engine::Ref<engine::SharedInt> bodyType;
  bool isFemaleBody = false;
  std::vector<OutfitSetup> outfitSetupers;  // in the order of OutfitToScreen
  std::string basePath;

  /// Chooses the body, and starts on all of `testOutfit`.
  void TestButtonAction();
  /// It ends at the first picture that can't be saved.
  engine::Routine ScreenAllWithConfig(OutfitToScreen outfit);
  /// One picture of what is worn now, named by the time.
  void SingleScreen();

 private:
  void PrepareScreenSpace(OutfitToScreen outfit);
};
BOOST_DESCRIBE_STRUCT(AvatarClothesSwitchAndScreen, (),
                      (imageCreator, config, testOutfit, bodyType, isFemaleBody, outfitSetupers,
                       basePath, TestButtonAction, SingleScreen))

}  // namespace zevrin::avatar::wardrobe
