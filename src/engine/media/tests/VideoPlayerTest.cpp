/*
 * Plays films in a test world and checks what is shown, heard and reported to listeners. A diary
 * collects the player's events, and taking its lines empties it, so each check covers what
 * happened since the last. Frames and seconds of the world move the film forward, and waits with a
 * limit allow for work that takes real time. The later tests fill a space with claimed memory to
 * see which films may still open and when a stopped or ended one gives up its room.
 */
#include "engine/media/VideoPlayer.h"

#include <gmock/gmock.h>

#include <array>
#include <cmath>

#include "engine/loop/Clock.h"
#include "engine/media/AudioListener.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/MediaTypes.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Writes down what a player tells.
struct Diary : Component {
  std::vector<std::string> lines;
  void Prepared() { lines.push_back("prepared"); }
  void Looped() { lines.push_back("end"); }
  void Failed(std::string error) { lines.push_back(error); }
  void Sized(int width, int height) { lines.push_back(ToText(width) + "x" + ToText(height)); }
  std::vector<std::string> Take() { return std::exchange(lines, {}); }
};

/// The film shows red for half a second, then blue, with a white band along its top.
struct VideoPlayerTest : ::testing::Test {
  VideoPlayerTest() {
    RegisterMediaTypes();
    Assets::AddFolder(TEST_ASSETS);
    // The tests decide themselves when a film starts. The listeners are added before any address
    // is set, so the diary misses nothing.
    player.playOnEnable = false;
    player.OnPrepared.Add(&diary, &Diary::Prepared);
    player.OnLoopPoint.Add(&diary, &Diary::Looped);
    player.OnError.Add(&diary, &Diary::Failed);
    player.OnSize.Add(&diary, &Diary::Sized);
  }

  std::string Shown() const {
    // Row 2 is near the bottom, where the colour changes, and row 30 is in the white band at the
    // top. Asking for the colour thus also checks that the picture isn't upside down.
    const Color low = player.texture->GetPixel(32, 2), high = player.texture->GetPixel(32, 30);
    EXPECT_GT(high.r + high.g + high.b, 2.8f) << "the right way up";
    return low.r > 0.9f && low.b < 0.1f ? "red" : low.b > 0.9f && low.r < 0.1f ? "blue" : "?";
  }

  // The diary and the player are added to the world, so it has to be declared before them.
  TestWorld world;
  Diary& diary = world.Add<Diary>();
  VideoPlayer& player = world.Add<VideoPlayer>();
};

TEST_F(VideoPlayerTest, ShowsAFilmAtItsPaceAndTellsItsEnd) {
  player.SetUrl("films/RedThenBlue.mp4");
  world.Frames(3);
  EXPECT_THAT(diary.Take(), IsEmpty()) << "it was told to wait";
  player.Prepare();
  world.Frames(5);
  EXPECT_THAT(diary.Take(), ElementsAre("64x32", "prepared"));
  EXPECT_NEAR(player.Length(), 1, 0.05);
  EXPECT_FALSE(player.IsPlaying());
  EXPECT_EQ(Shown(), "red") << "its first picture";

  player.Play();
  world.Seconds(0.4);
  EXPECT_EQ(Shown(), "red");
  player.Pause();
  // A second passes while it pauses, yet the time stays at 0.4.
  world.Seconds(1);
  EXPECT_NEAR(player.Time(), 0.4, 0.05);
  player.Play();
  // Now at 0.7, in the blue half. The 0.4 seconds after that lead past the end at about 1, which
  // is told once.
  world.Seconds(0.3);
  EXPECT_EQ(Shown(), "blue");
  EXPECT_THAT(diary.Take(), IsEmpty());
  world.Seconds(0.4);
  EXPECT_THAT(diary.Take(), ElementsAre("end"));
  EXPECT_FALSE(player.IsPlaying());
  EXPECT_EQ(Shown(), "blue");

  player.loop = true;
  player.Play();
  world.Seconds(0.3);
  // Playing after the end began anew, so 0.3 seconds later it is red again. Two more seconds pass
  // the end twice.
  EXPECT_EQ(Shown(), "red");
  world.Seconds(2);
  EXPECT_THAT(diary.Take(), ElementsAre("end", "end"));
  player.SetTime(0.8);
  // The limit is short because at 0.8 just 0.2 seconds of blue remain before the loop turns red
  // again.
  EXPECT_TRUE(world.Until([&] { return Shown() == "blue"; }, 0.15));
  // Stopping lets go of the film: playing again tells its size and readiness once more and starts
  // with the first picture, not at 0.8.
  player.Stop();
  player.Play();
  world.Frames(4);
  EXPECT_THAT(diary.Take(), ElementsAre("64x32", "prepared"));
  EXPECT_EQ(Shown(), "red");
}

TEST_F(VideoPlayerTest, OneThatIsToWaitWaitsInWhateverOrderItHasItsFields) {
  std::vector<std::string> fields{R"("playOnEnable": false)", R"("time": 0.7)",
                                  R"("url": "films/RedThenBlue.mp4")"};
  std::vector<VideoPlayer*> waiting;
  // The fields start in alphabetical order, which next_permutation needs in order to go through
  // all six arrangements before it returns false.
  do {
    Building building;
    const std::string file = R"({"objects": [{"components": [{"type": "VideoPlayer", )";
    const auto built = BuildObjects(ParseJson(file + Join(fields, ", ") + "}]}]}"), "Lever.json");
    building.Finish();
    waiting.push_back(built.front()->Get<VideoPlayer>());
    // The time is kept although the film isn't open yet.
    EXPECT_FLOAT_EQ(waiting.back()->Time(), 0.7) << Join(fields, ", ");
  } while (std::ranges::next_permutation(fields).found);

  player.playOnEnable = true;
  player.SetUrl("films/RedThenBlue.mp4");
  const auto change = [](SceneObject& copy) { copy.Get<VideoPlayer>()->playOnEnable = false; };
  waiting.push_back(Copy(player.Owner(), nullptr, change).Get<VideoPlayer>());
  // The player that may start serves as a measure: once it plays, the waiting ones have had time
  // enough to prepare themselves if they were going to.
  EXPECT_TRUE(world.Until([&] { return player.IsPlaying(); }, 1));
  world.Frames(5);
  for (const VideoPlayer* each : waiting) EXPECT_FALSE(each->IsPrepared());
}

TEST_F(VideoPlayerTest, ASceneSetsItsTimeAlsoBeyondTheEnd) {
  player.loop = true;
  player.SetUrl("films/RedThenBlue.mp4");
  player.Play();
  world.Frames(5);
  const double length = player.Length();
  // Lies 0.7 seconds into a later round, so the player has to take the remainder instead of
  // stopping at the end.
  Types::Call(player, "time", {1000 * length + 0.7});
  const double begin = Clock::UnscaledNow() - 0.7;  // of that round
  const auto isOnTime = [&] {  // reading takes real time, for which it makes up in the next frames
    return std::abs(player.Time() - std::fmod(Clock::UnscaledNow() - begin, length)) < 0.05;
  };
  EXPECT_TRUE(world.Until([&] { return isOnTime() && Shown() == "blue"; }, 1));
  // Over forty rounds a small error adds up: 2 milliseconds too many in each would make 80, more
  // than the 50 that isOnTime allows.
  world.Seconds(40 * length);
  EXPECT_TRUE(world.Until(isOnTime, 1)) << "each round takes the film's length and no longer";
  diary.Take();

  player.loop = false;
  // Without a loop a time beyond the end finishes the film, and this is told once however far
  // beyond it lies.
  Types::Call(player, "time", {1e30});
  EXPECT_TRUE(world.Until([&] { return !player.IsPlaying(); }, 1));
  EXPECT_THAT(diary.Take(), ElementsAre("end"));
}

TEST_F(VideoPlayerTest, ItsSoundIsHeard) {
  world.Add<AudioListener>();
  const std::string file = world.platform.folder + "/film.wav";
  player.playOnEnable = true;
  player.SetUrl("films/RedThenBlue.mp4");
  world.Frames(4);
  AudioOutput::RecordTo(file);
  world.Seconds(0.5);
  AudioOutput::StopRecording();
  const Sound sound = ReadSound(Assets::ReadFile(file));
  int crossings = 0;  // of a tone of 440 Hz
  // The samples alternate between two channels, so steps of 2 follow one of them. A wave rises
  // through zero once, so 440 a second give 220 in half a second.
  for (std::size_t i = 2; i < sound.samples.size(); i += 2) {
    crossings += sound.samples[i - 2] < 0 && sound.samples[i] >= 0;
  }
  EXPECT_NEAR(crossings, 220, 5);
}

TEST_F(VideoPlayerTest, SoundIsReadOnlyAWayAheadOfAPictureThatStays) {
  // Half an hour would be 690 MB.
  const std::size_t before = Device::UsedMemory();
  player.SetUrl("films/StillThenSilence.mkv");
  player.Prepare();
  world.Seconds(2);
  ASSERT_TRUE(player.IsPrepared());
  // Bounds the whole process's growth by 200 MiB, far below what unpacking all of the sound would
  // take.
  EXPECT_LT(Device::UsedMemory(), before + (200 << 20));

  player.SetTime(1500);  // while it stands still, what comes before is of no use
  world.Seconds(1);
  player.Play();
  // From 1500 this leads past the end of the half hour. The film is told as prepared once, so the
  // leap didn't open it anew.
  world.Seconds(400);
  EXPECT_THAT(diary.Take(), ElementsAre("32x16", "prepared", "end"));
}

TEST_F(VideoPlayerTest, ALeapWhileAPictureStaysUnpacksNoSoundFromBefore) {
  Film film(TEST_ASSETS "/films/StillThenSilence.mkv");
  // Works on the film directly, as the player would hide at which time its reading begins.
  film.Seek(1500);
  std::optional<Film::Piece> piece;
  do piece = film.Next();
  while (piece && piece->sound.empty());
  ASSERT_TRUE(piece);
  EXPECT_GT(piece->time, 1400) << "in the unit that the file has it in";
}

TEST_F(VideoPlayerTest, StartsOverWithItsFirstPictureAlsoInFilesThatListNone) {
  // Returns -1 if no picture comes at all, which the check for at least 0 below then reports.
  const auto firstPicture = [](Film& film) {
    while (const auto piece = film.Next()) {
      if (!piece->picture.pixels.empty()) return piece->time;
    }
    return -1.0;
  };
  // A download that has broken off may have taken its room already.
  const std::string cutOff = world.platform.folder + "/CutOff.mkv";
  constexpr std::size_t kMissing = 70'000;
  // The zeros stand for room that was reserved but not filled.
  WriteFile(cutOff, Assets::ReadFile(TEST_ASSETS "/films/CutOff.mkv") + std::string(kMissing, 0));

  for (const std::string& file : {std::string(TEST_ASSETS "/films/Camera.ts"), cutOff}) {
    Film film(file);
    const double first = firstPicture(film);
    EXPECT_GE(first, 0) << file;
    // The first picture need not be at 0, so going back is compared with what the fresh film gave
    // rather than with a fixed time.
    film.Seek(0);
    EXPECT_EQ(firstPicture(film), first) << file;
  }
}

TEST_F(VideoPlayerTest, TellsWhatIsWrongWithAFilm) {
  player.SetUrl("films/Missing.mp4");
  player.Play();
  world.Frames(2);
  EXPECT_THAT(diary.Take(), ElementsAre(HasSubstr("can't be read")));
  EXPECT_FALSE(player.IsPlaying());
  player.SetUrl("films/List.m3u8");
  player.Play();
  world.Frames(3);
  EXPECT_THAT(diary.Take(), ElementsAre("The film List.m3u8 can't be read"))
      << "lists lead to other files";
}

constexpr std::size_t kAll = std::size_t{2} << 30, kSmallFilm = 10 << 20;  // for a space

TEST_F(VideoPlayerTest, AnOpenFilmCountsInWhatItsSpaceMayTake) {
  const Acting as(Actor::Stranger);
  auto& theirs = world.Add<VideoPlayer>();
  theirs.SetUrl("films/RedThenBlue.mp4");
  ASSERT_TRUE(world.Until([&] { return theirs.IsPrepared(); }));
  // The two checks enclose what the open film takes: more than 10 MiB, since this much no longer
  // fits, and at most 20 MiB.
  EXPECT_THROW(Assets::CheckRoom(kAll - kSmallFilm), std::runtime_error);
  EXPECT_NO_THROW(Assets::CheckRoom(kAll - 2 * kSmallFilm));
  theirs.SetUrl("films/Growing.webm");
  world.Seconds(0.5);
  // The limit that held for the first film no longer does: what is counted follows the film's
  // present size, not the one at its opening.
  EXPECT_THROW(Assets::CheckRoom(kAll - 2 * kSmallFilm), std::runtime_error) << "as it is now";
  theirs.SetUrl("");
  // An empty address closes the film and gives its room back.
  EXPECT_NO_THROW(Assets::CheckRoom(kAll - kSmallFilm));

  // Uses up a good part of the space, so that 200 small films can't fit into the rest.
  Texture::Make("Wall", kLongestSide, kLongestSide);
  std::vector<Ref<VideoPlayer>> many;
  for (int i = 0; i < 200; ++i) {
    many.emplace_back(&world.Add<VideoPlayer>())->SetUrl("films/RedThenBlue.mp4");
  }
  ASSERT_TRUE(world.Until([&] { return many.front()->IsPrepared(); }));
  // Films open until the room is gone. A later one stays unprepared and leaves an error in the
  // log, while the first is unaffected.
  EXPECT_FALSE(many.back()->IsPrepared());
  EXPECT_THAT(world.lines.Texts(LogLevel::Error), Contains(HasSubstr("too large")));
}

TEST_F(VideoPlayerTest, OneFilmAfterAnotherIsSeenWhereThereIsRoomForOne) {
  const Acting as(Actor::Stranger);
  // Claims octets that it doesn't really take, which lets the test set the free room exactly.
  struct Rest : Asset {
    std::size_t octets = 0;
    std::size_t Octets() const override { return octets; }
  };
  auto& rest = Assets::Make<Rest>("Rest");
  auto& small = world.Add<VideoPlayer>();
  small.SetUrl("films/RedThenBlue.mp4");
  ASSERT_TRUE(world.Until([&] { return small.IsPrepared(); }));
  // Leaves 10 MiB beside the film's own texture, less than the open film takes. It is open
  // already, so it must still play to its end.
  rest.octets = kAll - kSmallFilm - small.texture->Octets();
  EXPECT_TRUE(world.Until([&] { return !small.IsPlaying(); }, 2));
  EXPECT_GT(small.texture->GetPixel(32, 2).b, 0.9f) << "its last picture";
  small.SetUrl("");

  rest.octets = kAll - (std::size_t{600} << 20);
  std::array<VideoPlayer*, 2> large{&world.Add<VideoPlayer>(), &world.Add<VideoPlayer>()};
  // The first film comes round again, to show that a stopped one can reopen. Both are stopped
  // beforehand, and the address is set the first time and outlasts the stop.
  for (VideoPlayer* each : {large[0], large[1], large[0]}) {
    for (VideoPlayer* other : large) other->Stop();
    if (each->Url().empty()) each->SetUrl("films/Black4K.mp4");
    each->Play();
    EXPECT_TRUE(world.Until([&] { return each->IsPrepared(); }));
  }
  // The other film is still open this time, and 600 MiB don't suffice for both.
  large[1]->Play();
  world.Frames(5);
  EXPECT_FALSE(large[1]->IsPrepared());

  // Tighter than before: what a stopped film still holds has to give way when the other wants to
  // open.
  rest.octets = kAll - (std::size_t{440} << 20);
  for (VideoPlayer* each : large) {
    for (VideoPlayer* other : large) other->Stop();
    each->Play();
    EXPECT_TRUE(world.Until([&] { return each->IsPrepared(); })) << "instead of the stopped one";
  }
  // The second film ends by itself instead of being stopped, and its room must be available just
  // the same.
  ASSERT_TRUE(world.Until([&] { return !large[1]->IsPlaying(); }));
  large[0]->Play();
  EXPECT_TRUE(world.Until([&] { return large[0]->IsPrepared(); })) << "after one that has ended";
  large[0]->Stop();
  // Of the 440 MiB that were left, 350 have to be free again, so stopped films may hold on to 90
  // at most.
  EXPECT_NO_THROW(Assets::CheckRoom(std::size_t{350} << 20)) << "nor do they keep out a song";
}

}  // namespace
}  // namespace engine
