/*
 * Sends small drawn scenes through the encoder and the decoder and looks at the colours in a few
 * places, since the compression is lossy. Both keep state from picture to picture: a picture that
 * isn't whole can be decoded by someone who has followed from a whole one. The tests cover such a
 * stream, a listener who joins late, and damaged data.
 */
#include <gmock/gmock.h>

#include "engine/media/VideoDecoder.h"
#include "engine/media/VideoEncoder.h"

namespace engine {
namespace {

/// The lower half red, the upper one white, with a blue column that wanders.
Picture Scene(int width, int height, int column) {
  Picture picture{width, height, std::vector<Color32>(std::size_t(width) * height)};
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const bool isBlue = x >= column && x < column + width / 8;
      picture.pixels[std::size_t(y) * width + x] = isBlue           ? Color32{0, 0, 255, 255}
                                                   : y < height / 2 ? Color32{255, 0, 0, 255}
                                                                    : Color32{255, 255, 255, 255};
    }
  }
  return picture;
}

// The limits are wide because compression shifts colours a little. A blend of two fields gives a
// question mark and fails the comparison.
std::string ColorAt(const Picture& picture, int x, int y) {
  const Color32 pixel = picture.pixels[std::size_t(y) * picture.width + x];
  if (pixel.r > 200) return pixel.b > 200 ? "white" : "red";
  return pixel.b > 200 ? "blue" : "?";
}

TEST(VideoCodec, BringsPicturesOverInTheirShapeAndTheRightWayUp) {
  VideoEncoder encoder({.width = 640, .height = 360});
  VideoDecoder decoder;
  // A picture of 1280 by 960 has to fit into 640 by 360, which leaves 480 by 360, a scale of
  // 0.375. The column moves 64 a time, so 24 after scaling, and is 60 wide, so its middle is at 24
  // * i + 30. In the last picture it reaches 276 and stays clear of 400.
  for (int i = 0; i < 10; ++i) {
    // The first picture alone is asked to be whole; the others build on it.
    const auto octets = encoder.Encode(Scene(1280, 960, i * 64), i == 0);
    EXPECT_LT(octets.size(), 20000);
    const auto seen = decoder.Decode(octets);
    ASSERT_TRUE(seen);
    ASSERT_EQ(std::pair(seen->width, seen->height), std::pair(480, 360));
    EXPECT_EQ(ColorAt(*seen, 24 * i + 30, 180), "blue");
    EXPECT_EQ(ColorAt(*seen, 400, 90), "red");
    EXPECT_EQ(ColorAt(*seen, 400, 270), "white");
  }
  EXPECT_EQ(decoder.Decode(encoder.Encode(Scene(64, 64, 0), false))->width, 64)
      << "another size begins anew by itself";
}

// Pixels of all rows lie in one array, so what is written past the end of a row lands at the start
// of the next. There the scene is blue, while the right end of a row is red or white, and any
// spill would show. A width of 200 is no multiple of 16.
TEST(VideoCodec, NothingIsWrittenBeyondTheEndOfARow) {
  const auto seen = VideoDecoder().Decode(VideoEncoder({}).Encode(Scene(200, 104, 0), true));
  ASSERT_EQ(seen->width, 200);
  for (int y = 0; y < seen->height; ++y) EXPECT_EQ(ColorAt(*seen, 0, y), "blue") << y;
}

TEST(VideoCodec, WhoComesLaterNeedsAWholePicture) {
  VideoEncoder encoder({});
  encoder.Encode(Scene(320, 200, 0), true);
  VideoDecoder late;
  // This decoder missed the first picture and gets a mere difference, which gives nothing. After
  // the whole one at 541 it can follow differences like anybody else.
  EXPECT_FALSE(late.Decode(encoder.Encode(Scene(320, 200, 8), false)));
  EXPECT_TRUE(late.Decode(encoder.Encode(Scene(320, 200, 16), true)));
  EXPECT_TRUE(late.Decode(encoder.Encode(Scene(320, 200, 24), false)));
}

TEST(VideoCodec, BrokenAndHugePicturesDoNoHarm) {
  VideoEncoder encoder({});
  const auto good = encoder.Encode(Scene(320, 200, 0), true);
  VideoDecoder decoder;
  // Lengths from zero upwards, including an empty picture. The results don't matter, but the
  // decoder has to get through them and stay usable for what follows.
  for (std::size_t size = 0; size < good.size(); size += 7) decoder.Decode(good.substr(0, size));
  auto huge = good;
  constexpr std::size_t kSize = 6;  // where width and height stand
  // Both sides become 0x3fff, which is 16383: some 268 million pixels from a picture of a few
  // octets.
  huge.replace(kSize, 4, "\xff\x3f\xff\x3f");
  EXPECT_FALSE(decoder.Decode(huge));
  EXPECT_TRUE(decoder.Decode(good));
}

}  // namespace
}  // namespace engine
