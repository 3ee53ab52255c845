/*
 * Checks the avatar cards, the portrait and the clothes pictures. One fixture builds a page of
 * four cards with a handler, and sums up what they show in a string of four signs. The other dyes
 * a box through a shared colour variable and lets the preview tool write files, which are read
 * back and compared by their middle pixel. Both enter the wardrobe's types before they add its
 * components.
 */
#include "avatar/wardrobe/AvatarCards.h"
#include "avatar/wardrobe/ClothesPreview.h"
#include "avatar/wardrobe/WardrobeTypes.h"
#include "engine/models/tests/SampleModel.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/ScenePaths.h"
#include "engine/view/tests/ViewTest.h"
#include "engine/web/FakeWeb.h"
#include "session/Environment.h"

namespace zevrin::avatar::wardrobe {
namespace {

using namespace engine;
using testing::IsEmpty;

struct CardsTest : ViewTest {
  CardsTest() {
    RegisterWardrobeTypes();
    world.Add<AvatarCustomizationAPI>().loadOnStart = false;
    saver.preferenceName = "Model";
    // The page is off while the cards are wired, so that none of them starts with half of its
    // fields set.
    page.SetActive(false);
    handler = &page.Add<AvatartPrefabsHandler>();
    for (const char* link : {"one", "", "three", ""}) {
      auto& card = SceneObject::Make("Card", &page.GetTransform()).Add<AvatarPrefab>();
      card.Owner().SetActive(false);
      card._rpmLink.Set(link);
      card._readyPlayerMeAvatar = &inUse;
      card._readyPlayerMeSaver = &saver;
      card._rpmChooseButton = &world.Add<Button>();
      card._selectedSign = &SceneObject::Make("Sign");
      card._selectedSign->SetActive(false);
      cards.push_back(&card);
    }
    inUse.Set("three");
    page.SetActive(true);
    world.Frames();
  }

  /// Of each card: '-' hidden, '.' free, 'o' can be chosen, 'x' in use.
  std::string Seen() const {
    std::string seen;
    for (const auto* card : cards) {
      seen += !card->Owner().IsActive()                     ? '-'
              : !card->_rpmChooseButton->Owner().IsActive() ? '.'
              : card->SelectedSign().IsActive()             ? 'x'
                                                            : 'o';
    }
    return seen;
  }

  // Members are made before the constructor's body runs, so these exist already when the cards are
  // wired to them.
  SharedText& inUse = Assets::Make<SharedText>("In use");
  ui::PlayerPrefsStringSaver& saver = world.Add<ui::PlayerPrefsStringSaver>();
  SceneObject& page = SceneObject::Make("Page");
  Ref<AvatartPrefabsHandler> handler;
  std::vector<AvatarPrefab*> cards;
};

TEST_F(CardsTest, CardsShowChooseAndDeleteSavedModels) {
  // Of the two cards without a link, one is seen as a free place and the other stays hidden.
  EXPECT_EQ(Seen(), "o.x-");
  handler->SetPrefabActive(cards[0]);
  // The choice reaches the shared text only with the next frame.
  EXPECT_EQ(inUse.Get(), "three");
  world.Frames();
  EXPECT_EQ(Seen(), "x.o-");
  EXPECT_EQ(saver.RestoreSavedString(), "one");

  // A link that was set without being chosen gives way to the saved one.
  inUse.Set("a trial");
  handler->ReturnLastLink();
  world.Frames();
  EXPECT_EQ(inUse.Get(), "one");

  cards[2]->MarkedOnDeletion = true;
  handler->PreformDeletion();
  EXPECT_EQ(Seen(), "x..-");
  EXPECT_EQ(cards[2]->RPMLink(), "");
  cards[2]->SetRpmLink("four");
  world.Frames();
  EXPECT_EQ(Seen(), "x.o-");
  EXPECT_FALSE(cards[2]->MarkedOnDeletion);
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning), IsEmpty());
}

TEST_F(CardsTest, APortraitShowsTheModelAndKeepsNothingElseOfIt) {
  // Only this host is allowed, so the address on else.test below has to fail without a request.
  session::Environment::Instance().Current().mediaHosts = {"models.test"};
  FakeWeb web;
  web.Answer("https://models.test/a.glb", SampleModel());
  auto& portrait = world.Add<AvatarPortrait>();
  portrait.image = &world.Add<RawImage>();
  cards[1]->_renderPanel = &portrait;
  cards[1]->SetRpmLink("https://models.test/a.glb");
  world.Frames(5);
  ASSERT_TRUE(portrait.image->texture);
  View::ReadBack(*portrait.image->texture);
  EXPECT_THAT(ToColor32(portrait.image->texture->GetPixel(128, 128)), IsColor(Color::red));
  EXPECT_FALSE(Assets::First<Mesh>());

  for (const char* bad : {"https://models.test/gone.glb", "https://else.test/a.glb"}) {
    // The good model is shown again before each bad link, so that hiding the image is a real
    // change. Its picture comes from those kept, not from the web.
    cards[1]->SetRpmLink("https://models.test/a.glb");
    world.Frames(5);
    ASSERT_TRUE(portrait.image->IsEnabled());
    cards[1]->SetRpmLink(bad);
    world.Frames(5);
    EXPECT_FALSE(portrait.image->IsEnabled()) << bad;
  }
  // One request is for a.glb and one for gone.glb.
  EXPECT_EQ(web.Requests().size(), 2u) << "each model once, however often it is shown";
  for (const auto& request : web.Requests()) {
    EXPECT_THAT(request.address, testing::StartsWith("https://models.test/"));
  }
}

// Takes the place of real clothes: 0 dyes the cloth red and other numbers green, so a picture
// tells which colour was set.
struct Dyer : Component {
  void Dye(int color) { cloth->OwnMaterial().colors["_Color"] = color ? Color::green : Color::red; }
  Ref<Renderer> cloth;
};

struct PreviewTest : ViewTest {
  PreviewTest() {
    RegisterWardrobeTypes();
    auto& dyer = world.Add<Dyer>();
    dyer.cloth = &Put("meshes/Box", {}, Color::red);
    auto& color = Assets::Make<SharedInt>("Color");
    color.OnChanged.Add(&dyer, &Dyer::Dye);
    // The blue box belongs to the setup at index 0, Body, so it has to be hidden when Top, at
    // index 1, is pictured.
    auto& inTheWay = Put("meshes/Box", {0, 0, -2}, Color::blue);
    tool.outfitSetupers = {{&inTheWay.Owner(), &world.Add<Camera>()},
                           {&dyer.cloth->Owner(), camera, {}, &color}};
    tool.config = &Assets::Make<OutfitCollectionConfig>("Things");
    // Colours of 2, 0 and 1 make three files in all; 14 makes none.
    tool.config->TopCollection = {{12, 2}, {14, 0}, {15, 1}};
    tool.basePath = PathToWrite("previews");
    tool.imageCreator = &world.Add<ScreenImageCreator>();
    tool.imageCreator->resolution = {40, 30};
    tool.imageCreator->isSaveToFolder = true;
  }
  void Run(OutfitToScreen outfit) {
    const RunningRoutine batch = tool.StartRoutine(tool.ScreenAllWithConfig(outfit));
    ASSERT_TRUE(world.Until([&] { return !batch.IsRunning(); }));
  }

  AvatarClothesSwitchAndScreen& tool = world.Add<AvatarClothesSwitchAndScreen>();
};

TEST_F(PreviewTest, EachColourOfEachThingGetsAFile) {
  Run(OutfitToScreen::Top);
  const std::filesystem::path folder = tool.basePath + "/Top";
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 3);
  for (const auto& [name, color] : {std::pair{"Top_12_0.png", Color::red},
                                    {"Top_12_1.png", Color::green},
                                    {"Top_15_0.png", Color::red}}) {
    const Picture saved = ReadPicture(ReadFile(folder / name));
    ASSERT_EQ(saved.pixels.size(), 40 * 30);
    // Row 15 and column 20 give index 620, the middle of 40 by 30.
    EXPECT_THAT(saved.pixels[15 * 40 + 20], IsColor(color)) << name;
  }
  EXPECT_FALSE(camera->target);
}

TEST_F(PreviewTest, AFailureEndsTheBatch) {
  // Hats has no list, so this run throws before there is any picture.
  Run(OutfitToScreen::Hats);
  EXPECT_FALSE(tool.imageCreator->generatedTexture);
  // A file now stands where the folder is needed, so the first picture is taken but can't be
  // saved, and the batch doesn't get to Top_12_1.
  WriteFile(tool.basePath, "no folder");
  Run(OutfitToScreen::Top);
  EXPECT_EQ(world.lines.Texts(LogLevel::Error).size(), 2);
  EXPECT_EQ(tool.imageCreator->saveName, "Top_12_0");
  EXPECT_TRUE(tool.imageCreator->generatedTexture);
}

TEST(ScreenImageCreator, ItsFormatIsReadByName) {
  using Format = decltype(ScreenImageCreator::textureFormat);
  EXPECT_EQ(FromJson<Format>(Json("Argb4444")), TextureFormat::Argb4444);
}

}  // namespace
}  // namespace zevrin::avatar::wardrobe
