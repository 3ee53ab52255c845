/*
 * Checks that photos and films which were taken with a turned or mirrored camera come out upright.
 * One stored picture with four different corners is given each of the eight orientations, as notes
 * in a JPEG and as a matrix in an MP4, and both must show the same corners and sides. Malformed
 * notes must leave the photo as it is stored.
 */
#include <gmock/gmock.h>

#include "engine/media/Film.h"
#include "engine/platform/Files.h"
#include "engine/platform/TestPlatform.h"

namespace engine {
namespace {

/// The colours of its corners: the upper two, then the lower ones.
std::string CornersOf(const Picture& picture) {
  std::string corners;
  // Row 0 is the lowest, so the upper corners are in the last row.
  for (const int row : {picture.height - 1, 0}) {
    for (const int column : {0, picture.width - 1}) {
      const auto [r, g, b, a] = picture.pixels[std::size_t(row) * picture.width + column];
      // White has to be tested first because it passes the tests for red and green too. The
      // threshold in the middle forgives what compression does to the colours.
      corners += r > 128 && g > 128 ? 'W' : r > 128 ? 'R' : g > 128 ? 'G' : 'B';
    }
  }
  return corners;
}

// Writes the lowest octets of the number in either order: 0x112 in two octets is 01 12 with the
// big end first and 12 01 otherwise.
std::string Number(std::uint32_t number, int octets, bool isBigEndian) {
  std::string written;
  for (int i = 0; i < octets; ++i) {
    written += static_cast<char>(number >> 8 * (isBigEndian ? octets - 1 - i : i));
  }
  return written;
}

struct TurningTest : ::testing::Test {
  const std::string jpeg = ReadFile(TEST_ASSETS "/pictures/Corners.jpg");

  // Puts the notes into a part of their own directly behind the two octets that open a JPEG. The
  // length of a part includes its own two octets but not the marker, hence the 2 that is added; it
  // is big-endian whatever order the notes use.
  std::string WithNotes(const std::string& notes) const {
    const std::string part = std::string("Exif\0\0", 6) + notes;
    return jpeg.substr(0, 2) + "\xff\xe1" +
           Number(static_cast<std::uint32_t>(part.size() + 2), 2, true) + part + jpeg.substr(2);
  }
  /// What a camera notes: a list of two, of which the second is how it was held.
  static std::string Notes(bool isBigEndian, std::uint32_t held, int count = 2) {
    const auto number = [&](std::uint32_t value, int octets) {
      return Number(value, octets, isBigEndian);
    };
    // The header takes 8 octets, so the list starts at 8 with its count. The entries of 12 octets
    // follow at 10 and 22, and the value of the second stands at 30. A value of two octets fills
    // the front of its four, so zeros come after it. The last number says that no further list
    // follows.
    return (isBigEndian ? "MM" : "II") + number(42, 2) + number(8, 4) + number(count, 2) +
           number(0x100, 2) + number(4, 2) + number(1, 4) + number(32, 4) +  //
           number(0x112, 2) + number(3, 2) + number(1, 4) + number(held, 2) + number(0, 2) +
           number(0, 4);
  }
};

TEST_F(TurningTest, PhotosAndFilmsStandAsTheyWereTaken) {
  struct Case {
    std::uint32_t held;
    std::array<int, 4> shown;  // where a step to the right leads, and one down
    const char* corners;
  };
  const TestPlatform platform;
  const std::string film = ReadFile(TEST_ASSETS "/films/Corners.mp4");
  const std::string file = platform.folder + "/film.mp4";
  for (const auto& [held, shown, corners] :
       std::initializer_list<Case>{{1, {1, 0, 0, 1}, "RGBW"},
                                   {2, {-1, 0, 0, 1}, "GRWB"},
                                   {3, {-1, 0, 0, -1}, "WBGR"},
                                   {4, {1, 0, 0, -1}, "BWRG"},
                                   {5, {0, 1, 1, 0}, "RBGW"},
                                   {6, {0, 1, -1, 0}, "BRWG"},
                                   {7, {0, -1, -1, 0}, "WGBR"},
                                   {8, {0, -1, 1, 0}, "GWRB"}}) {
    // It is stored as 32 by 16. From 5 on the picture lies on its side, so width and height change
    // places.
    const int width = held < 5 ? 32 : 16;
    for (const bool isBigEndian : {true, false}) {
      const Picture photo = ReadPicture(WithNotes(Notes(isBigEndian, held)));
      EXPECT_EQ(CornersOf(photo), corners) << held;
      EXPECT_EQ(photo.width, width) << held;
    }
    std::string turned = film;
    for (const int i : {0, 1, 2, 3}) {
      constexpr int kMatrix = 44;
      // The matrix has three numbers a row, and the third of a row takes no part in turning. The
      // four numbers of the table therefore go to places 0, 1, 3 and 4.
      const std::size_t place = turned.find("tkhd") + kMatrix + (i < 2 ? i : i + 1) * 4;
      // The matrix uses fixed point with 16 bits after the point: 1 is 0x10000, and -1 turns into
      // 0xffff0000 when it becomes unsigned.
      turned.replace(place, 4, Number(shown[i] * 0x10000, 4, true));
    }
    WriteFile(file, turned);
    Film opened(file);
    // A piece of a film may come without a picture, so pieces are read until one has pixels.
    std::optional<Film::Piece> piece;
    while ((piece = opened.Next()) && piece->picture.pixels.empty()) continue;
    ASSERT_TRUE(piece);
    EXPECT_EQ(CornersOf(piece->picture), corners) << held;
    EXPECT_EQ(piece->picture.width, width) << held;
    EXPECT_EQ(opened.Width(), width) << held;
  }
  // The same notes turn the photo in the table above; this way of reading leaves them aside.
  EXPECT_EQ(CornersOf(ReadStoredPicture(WithNotes(Notes(true, 6)))), "RGBW") << "for models";
}

TEST_F(TurningTest, NonsenseIsNoWayToHoldACamera) {
  const std::string good = Notes(true, 6);
  std::string farAway = good, inACircle = good;
  // The place of the list stands at 4. One copy points far beyond the end, the other back at the
  // header itself.
  farAway.replace(4, 4, 4, '\xff');
  inACircle.replace(4, 4, 4, '\0');
  // The rest are values outside 1 to 8, a header that stops after its byte order, a list whose
  // count leaves out the second entry, and notes cut off right after that entry's tag.
  for (const std::string& notes :
       {Notes(true, 0), Notes(true, 9), Notes(false, 0xffff), farAway, inACircle, std::string("MM"),
        Notes(true, 6, 1), good.substr(0, 24)}) {
    EXPECT_EQ(CornersOf(ReadPicture(WithNotes(notes))), "RGBW") << testing::PrintToString(notes);
  }
}

}  // namespace
}  // namespace engine
