/*
 * Checks how pictures get from one client to another, with a red camera and a green screen that
 * can be told apart at the far end. The first tests drive two whole engines through a relay and
 * compare what the watcher sees and which events both get. The later ones go below the engine,
 * with packets of their own making or a bare RemoteVideo, to try pieces that are too large, lost
 * or malformed.
 */
#include <gmock/gmock.h>

#include "voice/rtc/RemoteVideo.h"
#include "voice/rtc/VoiceLink.h"
#include "voice/rtc/tests/Flags.h"
#include "voice/rtc/tests/Voices.h"

namespace zevrin::voice::rtc {
namespace {

using testing::ElementsAre;
using namespace std::literals;

class Pictures : public Voices {
 protected:
  Pictures() {
    ShowFlags(world.platform.folder);
    shower.engine.EnableLocalVideo(true);
  }

  /// Looks for a while at what 7 shows, and says what it is.
  std::string Seen(double seconds = 0.5) {
    std::shared_ptr<const engine::Picture> picture;
    // Asking in each frame is what counts as looking, and the picture of the last frame decides:
    // 0.5 seconds are about 30 frames.
    for (double passed = 0; passed < seconds; passed += 1.0 / 60) {
      Live(1.0 / 60);
      picture = watcher.engine.See(7, "hall", VIDEO_SOURCE_REMOTE);
    }
    return ShownBy(picture.get());
  }

  Client shower{7, *relay}, watcher{8, *relay};
};

TEST_F(Pictures, WhatOneShowsTheOtherSeesWhileHeLooks) {
  shower.engine.JoinChannelEx("", shower.hall, kShowing);
  watcher.engine.JoinChannelEx("", watcher.hall, kWatching);
  Live(1);
  EXPECT_THAT(shower.TakeEvents(), ElementsAre("joined", "broadcaster", "camera 2", "camera 3"))
      << "the camera itself is off while nobody looks";
  EXPECT_THAT(watcher.TakeEvents(), ElementsAre("joined", "7 came", "video of 7: 1"));
  EXPECT_EQ(Seen(0.3), "camera") << "almost at once";
  EXPECT_THAT(shower.TakeEvents(), ElementsAre("device 1"));
  EXPECT_THAT(watcher.TakeEvents(), ElementsAre("video of 7: 2"));
  // Goes on looking only to give the statistics time to arrive; what is seen doesn't matter here.
  Seen(2.5);
  EXPECT_EQ(watcher.videoStats.uid, 7);
  EXPECT_EQ(watcher.videoStats.width, 160);
  EXPECT_GT(watcher.videoStats.receivedBitrate, 0);
  // Nobody calls See during these seconds, so the shower's camera has to be switched off again.
  Live(6);
  EXPECT_THAT(shower.TakeEvents(), ElementsAre("device 0"));
  engine::VideoDevices::RemoveStandIn("Camera");
  EXPECT_EQ(Seen(), "camera") << "as it was seen last";
  EXPECT_THAT(shower.TakeEvents(), ElementsAre("device 3"));
  Live(6);
  EXPECT_THAT(shower.TakeEvents(), ElementsAre("device 0"));
}

TEST_F(Pictures, ChangingLeavingAndComingBackWorkInAnyOrder) {
  auto& shows = shower.engine;
  auto& watches = watcher.engine;
  auto withScreen = kShowing;
  withScreen.publishScreenTrack = true;
  const auto join = [](Client& client, const ChannelMediaOptions& options) {
    client.engine.JoinChannelEx("", client.hall, options);
  };
  struct Step {
    const char* what;
    std::function<void()> act;
    const char* seen;
  };
  // The screen needs both a running capture and an option that publishes it, so the capture alone
  // still leaves "camera". With both, the screen wins over the camera, and stopping the capture
  // brings the camera back without new options.
  const std::vector<Step> steps{
      {"watcher comes", [&] { join(watcher, kWatching); }, "nothing"},
      {"shower comes", [&] { join(shower, kShowing); }, "camera"},
      {"the screen may be seen", [&] { shows.StartScreenCapture(); }, "camera"},
      {"here, too", [&] { shows.UpdateChannelMediaOptionsEx(withScreen, shower.hall); }, "screen"},
      {"muted", [&] { shows.MuteLocalVideoStream(true); }, "nothing"},
      {"no more", [&] { shows.MuteLocalVideoStream(false); }, "screen"},
      {"no more screen", [&] { shows.StopScreenCapture(); }, "camera"},
      {"watcher goes", [&] { watches.LeaveChannelEx(watcher.hall); }, "nothing"},
      {"and is back", [&] { join(watcher, kWatching); }, "camera"},
      {"shower goes and comes",
       [&] {
         // No time passes between the two calls, so the watcher has to cope with a leaving and a
         // coming in one go.
         shows.LeaveChannelEx(shower.hall);
         join(shower, kShowing);
       },
       "camera"},
      {"only watches", [&] { shows.UpdateChannelMediaOptionsEx(kWatching, shower.hall); },
       "nothing"},
      {"shows again", [&] { shows.UpdateChannelMediaOptionsEx(kShowing, shower.hall); }, "camera"},
      {"the camera is off", [&] { shows.EnableLocalVideo(false); }, "nothing"},
      {"and on", [&] { shows.EnableLocalVideo(true); }, "camera"},
      {"has left", [&] { shows.LeaveChannelEx(shower.hall); }, "nothing"},
  };
  // Each step builds on the state that the ones before it have left, so they can't be reordered or
  // run alone.
  for (const auto& step : steps) {
    step.act();
    EXPECT_EQ(Seen(), step.seen) << step.what;
  }
}

TEST_F(Pictures, NobodyGoesOnSeeingTheScreenOfWhoChangesToACameraThatIsNotThere) {
  auto withScreen = kShowing;
  withScreen.publishScreenTrack = true;
  shower.engine.StartScreenCapture();
  shower.engine.JoinChannelEx("", shower.hall, withScreen);
  watcher.engine.JoinChannelEx("", watcher.hall, kWatching);
  Live(1);
  ASSERT_EQ(Seen(), "screen");
  // With the camera gone first, no new picture can come to replace that of the screen when the
  // capture stops.
  engine::VideoDevices::RemoveStandIn("Camera");
  shower.engine.StopScreenCapture();
  // Anything else will do, nothing included; only the screen must not stay.
  EXPECT_NE(Seen(), "screen");
}

TEST_F(Pictures, PiecesThatAreTooLargeAreNotEvenKept) {
  using wire::VoicePacket;
  auto picture = Flag(kRed);
  // An uneven pattern packs badly, which makes the encoded picture longer than one piece may be.
  // The next assertion makes sure of that, or the test would prove nothing.
  for (std::size_t i = 0; i < picture.pixels.size(); ++i) picture.pixels[i].g = i * i % 251;
  const std::string octets = engine::VideoEncoder({}).Encode(picture, true);
  ASSERT_GT(octets.size(), PictureJoiner::kLongestPiece);

  // A bare link, unlike an engine, can send pieces that Cut would not make.
  VoiceLink stranger({.port = relay->Port()}, "", [](const VoicePacket&) {});
  VoicePacket packet{.channel = "hall", .user = 9, .number = 1};
  const auto sees = [&](const std::vector<std::string>& pieces) {
    packet.kind = VoicePacket::Kind::Picture;
    // The opening packet has number 1, so the pictures count from 2 and each is a new one.
    ++packet.number;
    for (const auto& piece : pieces) stranger.Send((packet.content = piece, packet));
    Live(0.1);
    return watcher.engine.See(9, "hall", VIDEO_SOURCE_REMOTE) != nullptr;
  };
  watcher.engine.JoinChannelEx("", watcher.hall, kWatching);
  packet.content = VoicePacket::kSpeaks | VoicePacket::kShows;
  stranger.Send(packet);
  Live(1);
  sees({});  // so that he is asked to send
  Live(0.1);
  // The same picture is refused in one long piece and accepted once Cut has divided it, so it is
  // the size that decides.
  EXPECT_FALSE(sees({"\1\0\1"s + octets}));
  EXPECT_TRUE(sees(PictureJoiner::Cut(octets, true)));
}

TEST_F(Pictures, AfterALossTheyWaitForAWholeOne) {
  engine::VideoEncoder encoder({});
  const auto video = std::make_shared<RemoteVideo>();
  std::uint32_t number = 0;
  // Sends one picture under one number and tells whether a new one has come out. With `losesOne`
  // the first piece is dropped, since the exchange clears the flag at once.
  const auto send = [&](engine::Color32 above, bool whole, bool losesOne = false) {
    ++number;
    for (const auto& piece : PictureJoiner::Cut(encoder.Encode(Flag(above), whole), whole)) {
      if (!std::exchange(losesOne, false)) video->Receive(number, piece);
    }
    Live(0.1);
    return video->TakeIsNew();
  };
  EXPECT_TRUE(send(kRed, true));
  EXPECT_TRUE(send(kGreen, false));
  EXPECT_FALSE(video->NeedsWhole());
  EXPECT_FALSE(send(kRed, false, true));
  // All pieces of this one arrive, but it builds on the picture that was lost, so it can't be
  // shown either. Only the whole one below ends the waiting.
  EXPECT_FALSE(send(kGreen, false));
  EXPECT_TRUE(video->NeedsWhole());
  EXPECT_TRUE(send(kRed, true));
  EXPECT_TRUE(send(kGreen, false));
  // The sv literals keep the zero octets inside, where a plain C string would end at the first.
  // Each piece has a number of its own, so none is passed over as a repetition.
  for (const auto piece : {""sv, "x"sv, "\1\5\2x"sv, "\1\0\0x"sv, "\1\0\1x"sv}) {
    video->Receive(++number, piece);
  }
  Live(0.1);
  EXPECT_FALSE(video->TakeIsNew());
}

}  // namespace
}  // namespace zevrin::voice::rtc
