/*
 * Builds small JPEG, GIF, PNG and AVI data and checks that reading it costs no more than its size
 * warrants. One test reads pictures, the other films, and both mix well-formed data with some that
 * claims or repeats far too much. The builders write just enough of a format for its reader to
 * start work. The fixture limits the processor time of each test, while the tests check what is
 * read, refused or left out.
 */
#include <gmock/gmock.h>

#include <ctime>

#include "engine/media/Film.h"
#include "engine/media/Picture.h"
#include "engine/platform/Files.h"
#include "engine/platform/TestPlatform.h"
#include "engine/text/Texts.h"

// Small files that once took minutes or gigabytes, and honest ones of the same kind.
namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

/// Numbers of two or four octets.
std::string Low(std::uint32_t number, int octets = 4) {
  // The lowest octet comes first: 640, which is 0x280, becomes 80 02 00 00.
  std::string written;
  for (int i = 0; i < octets; ++i) written += static_cast<char>(number >> (8 * i));
  return written;
}

std::string JpegPart(char mark, const std::string& data) {
  // The size counts its own two octets but not the mark, and its high octet comes first: 65 octets
  // of data give 00 43.
  const std::size_t size = data.size() + 2;
  return {"\xff" + std::string{mark, static_cast<char>(size >> 8), static_cast<char>(size)} + data};
}

/// Grey, 4096 x 4096, and so packed that a scan takes a few octets.
std::string GreyJpeg(int heads, int scans) {
  const auto codes = [](char table, char meaning) {  // one of a single bit
    // There is one code of one bit and none of the 15 greater lengths. A zero bit thus stands for
    // the meaning, and the scans can be all zeros.
    return JpegPart('\xc4', table + ('\1' + std::string(15, '\0')) + meaning);
  };
  std::string jpeg = "\xff\xd8" + JpegPart('\xdb', '\0' + std::string(64, '\1')) +
                     codes('\0', '\0') + codes('\x10', '\xe0');
  for (int i = 0; i < heads; ++i) {
    jpeg += JpegPart('\xc2', std::string("\x08\x10\0\x10\0\1\1\x11\0", 9));
  }
  // The first scan has one bit for each block of 8 x 8: 512 * 512 = 262,144 bits, or 32,768
  // octets.
  jpeg += JpegPart('\xda', std::string("\1\1\0\0\0\0", 6)) + std::string(32'768, '\0');
  for (int i = 1; i < scans; ++i) {
    // The code e0 with 14 zero bits after it skips 16,384 blocks, so 16 * 15 bits, or 30 octets,
    // cover the whole picture. The 64 are plenty.
    jpeg += JpegPart('\xda', std::string("\1\1\0\1\x3f\0", 6)) + std::string(64, '\0');
  }
  return jpeg + "\xff\xd9";
}

/// 16 x 16. Each of its codes means thousands of dots, of which the first few fill it.
std::string Gif(int rounds) {
  std::string codes;
  std::uint64_t bits = 0;
  int count = 0, size = 9;
  const auto put = [&](std::uint64_t code) {
    bits |= code << count;
    // Codes are packed from the lowest bit up, and fewer than 8 bits stay behind for the next: a
    // first 256 in 9 bits writes 00 and leaves a 1.
    for (count += size; count >= 8; count -= 8, bits >>= 8) codes += static_cast<char>(bits);
  };
  for (int round = 0; round < rounds; ++round) {
    constexpr int kClear = 256, kMost = 4095;
    put(kClear);
    size = 9;
    put(0);
    // Code n means n - 256 dots: 258 means two, and 4094 means 3838.
    for (int next = kClear + 2; next < kMost; ++next) {
      put(next);  // all that the one before means, and a dot more
      // The reader adds an entry with each code, too, and both must widen at the same moment:
      // after 511 they go on with 10 bits.
      if (next + 1 == 1 << size) ++size;
    }
    // These are 4000 * 3838 = 15,352,000 dots a round for a picture of 256. 500 rounds make more
    // than seven billion.
    for (int i = 0; i < 4000; ++i) put(kMost - 1);
  }
  const std::string side = Low(16, 2);
  std::string gif = "GIF89a" + side + side + std::string("\xf0\0\0", 3) + "\1\2\3\4\5\6," +
                    std::string(4, '\0') + side + side + std::string("\0\x08", 2);
  // The codes go in parts of at most 255 octets, each after its length. A length of 0 ends them.
  for (std::size_t at = 0; at < codes.size(); at += 255) {
    const std::string part = codes.substr(at, 255);
    gif += static_cast<char>(part.size()) + part;
  }
  return gif + '\0' + ';';
}

/// A picture of black dots that says it is smaller.
std::string Png(int side, char said) {
  std::string png = WritePng({side, side, std::vector<Color32>(std::size_t(side) * side)});
  // Width and height are at octets 16 to 23, high octets first. Setting the two low ones of each
  // turns 2000 into 8, while 200 with c8 stays 200.
  png[18] = png[22] = '\0';
  png[19] = png[23] = said;
  return png;
}

/// A film of packed pictures. The kind is four letters, such as "MJPG".
std::string Avi(const std::string& kind, int width, int height,
                const std::vector<std::string>& pictures) {
  const auto part = [](const std::string& name, const std::string& data) {
    // The size leaves out the padding: 3 octets of data say 3 and take 4.
    return name + Low(static_cast<std::uint32_t>(data.size())) + data +
           std::string(data.size() % 2, '\0');
  };
  const std::string size = Low(width) + Low(height), zeros(16, '\0');
  const std::string count = Low(static_cast<std::uint32_t>(pictures.size()));
  // 40,000 microseconds a picture agree with the rate of 25 a second in the stream's header.
  const std::string head =
      Low(40'000) + zeros.substr(4) + count + Low(0) + Low(1) + Low(0) + size + zeros;
  const std::string stream = "vids" + kind + zeros.substr(4) + Low(1) + Low(25) + Low(0) + count +
                             zeros + zeros.substr(4, 4);
  const std::string form =
      Low(40) + size + Low(1, 2) + Low(24, 2) + kind + zeros + zeros.substr(12);
  std::string data = "movi";
  for (const std::string& picture : pictures) data += part("00dc", picture);
  const std::string all = "strl" + part("strh", stream) + part("strf", form);
  return part("RIFF", "AVI " + part("LIST", "hdrl" + part("avih", head) + part("LIST", all)) +
                          part("LIST", data));
}

struct CostsTest : ::testing::Test {
  // The members are set up before this, so reading the photo isn't counted. The clock is this
  // thread's own: waiting doesn't count, nor does work on other threads.
  CostsTest() { clock_gettime(CLOCK_THREAD_CPUTIME_ID, &begin); }
  ~CostsTest() override {
    timespec end{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &end);
    EXPECT_LT(end.tv_sec - begin.tv_sec, 60) << "the harmful ones took far longer, each by itself";
  }

  static std::string Seed(const std::string& name) {
    return ReadFile(ASSETS "/../tools/fuzz/seeds/picture/" + name);
  }
  std::string photo = ReadFile(ASSETS "/pictures/Gallery.jpg");
  timespec begin{};
};

TEST_F(CostsTest, OfAPictureAreThoseOfItsSize) {
  struct Case {
    const char* what;
    std::string file;
    const char* error;  // "" if it is read
  };
  for (const auto& [what, file, error] : std::initializer_list<Case>{
           {"a photo", photo, ""},
           {"one that is cut off", photo.substr(0, photo.size() / 2), ""},
           {"one without its end mark", photo.substr(0, photo.size() - 2), ""},
           {"one in steps", Seed("steps.jpg"), ""},
           {"one for printers", Seed("ink.jpg"), ""},
           {"a large one in ten steps", GreyJpeg(1, 10), ""},
           {"heads, each of which takes all memory anew", GreyJpeg(100, 1), "two SOF markers"},
           {"steps without end", GreyJpeg(1, 10'000), "more than 128 scans"},
           {"16 bits, interlaced", Seed("fine.png"), ""},
           {"black dots", Png(200, '\xc8'), ""},
           {"more dots than it says", Png(2000, '\x08'), "unfolds to more than its size"},
           {"two dots", Seed("dots.gif"), ""},
           {"codes that go on after the last row", Gif(500), ""},
       }) {
    std::string told;
    try {
      const Picture picture = ReadPicture(file);
      EXPECT_GT(picture.pixels.size(), 0u) << what;
    } catch (const std::runtime_error& failure) {
      told = failure.what();
    }
    EXPECT_THAT(told, HasSubstr(error)) << what;
    // An empty error is found in whatever was told, so it takes this check to notice a good
    // picture that was refused.
    EXPECT_EQ(told.empty(), *error == '\0') << what << ": " << told;
  }
}

TEST_F(CostsTest, OfAFilmAreThoseOfItsPictures) {
  const TestPlatform platform;
  const auto read = [&](const std::string& octets) {
    const std::string file = platform.folder + "/film.avi";
    WriteFile(file, octets);
    Film film(file);
    std::vector<int> heights;
    while (const auto piece = film.Next()) {
      if (!piece->picture.pixels.empty()) heights.push_back(piece->picture.height);
    }
    return heights;
  };
  const auto jpegs = [&](int side, const std::string& picture) {
    return read(Avi("MJPG", side, side, {picture}));
  };
  EXPECT_THAT(read(Avi("MJPG", 640, 360, {photo, photo})), ElementsAre(360, 360));
  EXPECT_THAT(read(Avi("MJPG", 640, 720, {photo + photo})), ElementsAre(720)) << "in two halves";
  EXPECT_THAT(jpegs(4096, GreyJpeg(100, 1)), IsEmpty());
  EXPECT_THAT(jpegs(4096, GreyJpeg(1, 10'000)), IsEmpty());

  const std::string begin("\0\0\0\1\x09", 5);
  std::vector<std::string> pictures;
  // Split() takes away the mark that begins a picture, so it is put back. Empty pieces, as before
  // a first mark, are none.
  for (const std::string& each : Split(ReadFile(TEST_ASSETS "/films/Still.h264"), begin)) {
    if (!each.empty()) pictures.push_back(begin + each);
  }
  EXPECT_THAT(read(Avi("H264", 2048, 2048, pictures)), SizeIs(10));
  for (std::string* picture : {&pictures.front(), &pictures.back()}) {
    // The picture's last part, from its start code on, is repeated 10,000 times. The film must
    // still give 10 pictures.
    const std::string half = picture->substr(picture->rfind(std::string("\0\0\1", 3)));
    for (int i = 0; i < 10'000; ++i) *picture += half;
  }
  EXPECT_THAT(read(Avi("H264", 2048, 2048, pictures)), SizeIs(10));

  EXPECT_THROW(read(Avi("AGM0", 64, 64, {photo})), std::runtime_error) << "no film is made so";

  // A picture, some that aren't shown, one more of these, and another one.
  const std::vector<std::string> av1 =
      Split(ReadFile(TEST_ASSETS "/films/Hidden.av1"), std::string("\x12\0", 2));
  // Parts up to index 4 are used below, so the test can't go on with fewer.
  ASSERT_THAT(av1, SizeIs(5));
  std::string many = av1[2];
  for (int i = 0; i < 20'000; ++i) many += av1[3];
  EXPECT_THAT(read(Avi("AV01", 2048, 2048, {av1[1], av1[2] + av1[3] + av1[4]})), SizeIs(2));
  EXPECT_THAT(read(Avi("AV01", 2048, 2048, {av1[1], many + av1[4], av1[1]})), SizeIs(2));
  // In one record with the excess, the good picture is lost as well. In records of their own, as
  // above, two are still shown.
  EXPECT_THAT(read(Avi("AV01", 2048, 2048, {av1[1] + many + av1[4]})), IsEmpty());
}

}  // namespace
}  // namespace engine
