/*
 * Covers textures and the picture files they come from. The first tests paint pixels and compare
 * them with the uploaded copy, which lags behind until the next upload. The others write, read and
 * resize pictures, and patch size fields in the headers of small valid files so that a picture
 * claims more than it contains. Rows count from the bottom, both in pictures and in textures.
 */
#include "engine/media/Texture.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "engine/media/MediaTypes.h"
#include "engine/platform/Files.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using ::testing::StartsWith;
using ::testing::ThrowsMessage;

struct TextureTest : ::testing::Test {
  TextureTest() { RegisterMediaTypes(); }
  TestWorld world;
};

TEST_F(TextureTest, PaintingIsSeenAfterItsUpload) {
  auto& texture = Texture::Make("Plot", 4, 2);
  texture.SetPixels(std::vector(8, Color32{0, 0, 255, 255}));
  texture.Upload();
  texture.SetPixel(1, 1, Color::red);
  // One place beyond each of the four edges of a 4 by 2 texture. Painting there is ignored, as the
  // count of seven untouched pixels shows later.
  for (const auto& [column, row] : {std::pair(-1, 0), {4, 0}, {0, 2}, {0, -1}}) {
    texture.SetPixel(column, row, Color::red);
  }
  EXPECT_EQ(texture.GetPixel(1, 1), Color::red);
  // GetPixel already sees the red one, but the uploaded copy still has its eight blue ones.
  EXPECT_EQ(std::ranges::count(texture.Uploaded(), Color32{0, 0, 255, 255}), 8);
  texture.Upload();
  EXPECT_EQ(texture.Uploads(), 2);
  // Row 1 times a width of 4, plus column 1.
  EXPECT_EQ(texture.Uploaded()[5], (Color32{255, 0, 0, 255}));
  EXPECT_EQ(std::ranges::count(texture.Uploaded(), Color32{0, 0, 255, 255}), 7);
}

TEST_F(TextureTest, FormatsKeepWhatTheyCan) {
  auto& coarse = Texture::Make("Coarse", 1, 1, TextureFormat::Argb4444);
  coarse.SetPixel(0, 0, {0.5f, 0.3f, 0, 2});
  // Four bits a channel leave steps of 1/15, so 0.5 lands on step 8 and 0.3 on step 4. An alpha of
  // 2 is limited to 1.
  EXPECT_TRUE(Same(coarse.GetPixel(0, 0), {8 / 15.f, 4 / 15.f, 0, 1}));
  auto& fine = Texture::Make("Fine", 1, 1, TextureFormat::RedFloat);
  fine.SetPixel(0, 0, {-12.5f, 1, 1, 1});
  // A float format keeps values outside 0 to 1, here even a negative one.
  EXPECT_EQ(fine.GetPixel(0, 0).r, -12.5f);
}

TEST_F(TextureTest, GoesThroughAPngFileTheRightWayUp) {
  Picture picture{3, 2, std::vector<Color32>(6, {10, 20, 30, 255})};
  // The one odd pixel shows whether rows get swapped on the way, as a PNG stores its top row
  // first. Its alpha must survive too.
  picture.pixels[0] = {255, 0, 0, 128};  // at the lower left
  const std::string png = WritePng(picture);
  EXPECT_EQ(ReadPicture(png).pixels, picture.pixels);

  const std::filesystem::path folder = world.platform.folder;
  std::ofstream(folder / "dot.png", std::ios::binary) << png;
  std::ofstream(folder / "broken.png", std::ios::binary) << png.substr(0, png.size() / 2);
  Assets::AddFolder(folder);
  const auto* texture = Assets::Load<Texture>("dot");
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->Width(), 3);
  EXPECT_EQ(texture->GetPixel(0, 0).r, 1);
  EXPECT_EQ(texture->Uploads(), 1);
  EXPECT_EQ(std::ranges::count(Assets::Loaded(), texture, &Ref<Asset>::Get), 1)
      << "or a space's pictures take twice the room";
  // A broken file gives null and one line in the log; the exception of ReadPicture doesn't get
  // through to whoever loads an asset.
  EXPECT_EQ(Assets::Load("broken"), nullptr);
  EXPECT_EQ(world.lines.Texts(LogLevel::Error).size(), 1u);
}

TEST_F(TextureTest, APictureThatClaimsToBeHugeTakesNoMemory) {
  std::string png = WritePng({1, 1, {{}}});
  // A PNG begins with 8 octets of signature, then the length and name of its first chunk, so the
  // width stands at 16, highest octet first. This one says 16,777,215.
  png.replace(16, 4, std::string("\0\xff\xff\xff", 4));  // its width
  EXPECT_THROW(ReadPicture(png), std::runtime_error);
  EXPECT_THROW(ReadPicture("no picture"), std::runtime_error);
}

TEST_F(TextureTest, APictureCostsNoMoreThanItHolds) {
  const std::string seeds = ASSETS "/../tools/fuzz/seeds/picture/";
  // Both octets are equal, so the number reads the same in either byte order and fits GIF and BMP
  // as well as JPEG.
  const std::string side("\x13\x13", 2);  // 4883
  std::string gif = ReadFile(seeds + "dots.gif");
  // A GIF has its width at 6 and its height at 8, a BMP at 18 and 22.
  for (const int place : {6, 8}) gif.replace(place, 2, side);
  std::string bmp = ReadFile(seeds + "dots.bmp");
  for (const int place : {18, 22}) bmp.replace(place, 2, side);
  std::string jpeg = ReadFile(seeds + "gray.jpg");
  // After the marker come two octets of length and one of precision, then height and width with
  // two each.
  jpeg.replace(jpeg.find("\xff\xc0") + 5, 4, side + side);
  std::string flat = gif;
  // The same GIF with a width of zero, which is refused with the same message as the ones that
  // claim too much.
  flat.replace(6, 2, 2, '\0');
  for (const auto& hollow : {gif, bmp, jpeg, flat}) {
    EXPECT_THAT([&] { ReadPicture(hollow); },
                ThrowsMessage<std::runtime_error>("The picture is broken"));
  }
  // 512 by 512, lower octet first. A modest size is accepted although the file fills hardly any of
  // it, so the check must not be so strict as to refuse sparse pictures.
  gif.replace(6, 4, std::string("\0\x02\0\x02", 4));
  EXPECT_EQ(ReadPicture(gif).width, 512) << "with two dots in it";
}

struct JpegTest : ::testing::Test {
  std::string jpeg = ReadFile(ASSETS "/pictures/Gallery.jpg");

  /// Where the part begins that has this marker.
  std::size_t Part(char marker) const { return jpeg.find(std::string{'\xff', marker}); }
};

TEST_F(JpegTest, HasItsSizeAndColours) {
  const Picture picture = ReadPicture(jpeg);
  EXPECT_EQ(picture.width, 640);
  EXPECT_EQ(picture.height, 360);
  EXPECT_EQ(Resized(picture, 1, 1).pixels[0], (Color32{170, 162, 134, 255}));
}

// The 16 counts of a code table, one for each code length, start five octets after its marker.
// Eight counts of 255 make 2040 codes, while an octet can tell just 256 symbols apart.
TEST_F(JpegTest, ABrokenOneIsRefused) {
  // A table of codes that claims to name more symbols than there are.
  jpeg.replace(Part('\xc4') + 5, 16, std::string(8, '\0') + std::string(8, '\xff'));
  EXPECT_THAT([&] { ReadPicture(jpeg); },
              ThrowsMessage<std::runtime_error>(StartsWith("The picture is broken")));
}

TEST_F(JpegTest, AHugeOneTakesNoMemory) {
  // The width follows the height, hence 7 rather than 5. It becomes 0x2001, which is 8193. The
  // message differs from that of a broken picture, as the file is otherwise intact.
  jpeg.replace(Part('\xc0') + 7, 2, "\x20\x01");  // its width
  EXPECT_THAT([&] { ReadPicture(jpeg); },
              ThrowsMessage<std::runtime_error>("The picture is too large"));
}

TEST_F(TextureTest, ResizingTakesTheMeanOfWhatAPixelCovers) {
  const Picture picture{2, 2, {{0, 0, 0, 0}, {100, 0, 0, 0}, {0, 40, 0, 0}, {0, 0, 0, 255}}};
  // A quarter of each sum: 100 gives 25, 40 gives 10, and 255 gives 63.75, rounded to 64. Colours
  // are not weighted by their alpha, or the transparent red would vanish.
  EXPECT_EQ(Resized(picture, 1, 1).pixels[0], (Color32{25, 10, 0, 64}));
  const Picture larger = Resized(picture, 4, 4);
  EXPECT_EQ(larger.pixels[0], picture.pixels[0]);
  EXPECT_EQ(larger.pixels[15], picture.pixels[3]);
}

}  // namespace
}  // namespace engine
