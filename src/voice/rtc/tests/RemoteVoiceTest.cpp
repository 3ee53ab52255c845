/*
 * Checks how a RemoteVoice turns pieces that come late, in bunches, out of order or not at all
 * back into even sound. Speech is packed by a VoiceEncoder, handed to Receive on a made-up
 * timetable and taken out block by block with Next. One piece lasts 20 ms and one block 10 ms, so
 * two blocks are heard for each piece. Find then compares what was heard with what was said, by
 * likeness and by delay.
 */
#include "voice/rtc/RemoteVoice.h"

#include <gmock/gmock.h>

#include "voice/rtc/tests/Speech.h"

namespace zevrin::voice::rtc {
namespace {

std::vector<float> Hear(RemoteVoice& voice, int blocks) {
  std::vector<float> heard;
  for (int i = 0; i < blocks; ++i) {
    const auto block = voice.Next();
    heard.insert(heard.end(), block.begin(), block.end());
  }
  return heard;
}

TEST(RemoteVoice, BearsPiecesThatAreLostOrOvertakeOneAnother) {
  const auto said = Sentence().samples;
  auto pieces = VoiceEncoder().Add(said);
  // In every five pieces two neighbours change places: 0 with 1, 5 with 6, and so on.
  for (std::size_t i = 1; i < pieces.size(); i += 5) std::swap(pieces[i - 1], pieces[i]);
  RemoteVoice voice;
  std::vector<float> heard;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    // Pieces 16, 33, 50 and so on in the order of arrival are lost.
    if (i % 17 != 16) voice.Receive(pieces[i].number, pieces[i].opus);
    const auto more = Hear(voice, 2);
    heard.insert(heard.end(), more.begin(), more.end());
  }
  // Another 0.2 seconds, so that what is still waiting gets heard and Find has room to shift.
  const auto end = Hear(voice, 20);
  heard.insert(heard.end(), end.begin(), end.end());
  const auto found = Find(std::span(said).first(72000), heard);
  EXPECT_GT(found.correlation, 0.8);
  EXPECT_LT(found.shift, 4800) << "a tenth of a second";
}

TEST(RemoteVoice, PausesAsLongAsTheSpeaker) {
  auto said = Sentence().samples;
  const auto again = said;
  // The sentence is silent from 1.58 seconds on, so with this half second the pause lasts until
  // 2.5. Piece 100, at about 2 seconds, lies within it.
  said.resize(said.size() + kVoiceRate / 2);
  said.insert(said.end(), again.begin(), again.end());
  RemoteVoice voice;
  std::vector<float> heard;
  std::map<std::uint32_t, VoiceEncoder::Piece> arrivals;
  for (auto& piece : VoiceEncoder().Add(said)) {
    const bool isHeldUp = piece.number > 100;  // the way has become longer in the pause
    arrivals[piece.number + (isHeldUp ? 1 : 0)] = std::move(piece);
  }
  for (std::uint32_t now = 1; now < 250; ++now) {
    // Nothing is received for a number that is missing, be it a silent piece or the gap that the
    // delay opens at 101.
    if (const auto piece = arrivals.extract(now)) {
      voice.Receive(piece.mapped().number, piece.mapped().opus);
    }
    const auto more = Hear(voice, 2);
    heard.insert(heard.end(), more.begin(), more.end());
  }
  // These 4.2 seconds hold the speech of both sentences, and one shift has to fit both. A pause
  // made longer or shorter would spoil the likeness.
  EXPECT_GT(Find(std::span(said).first(200'000), heard).correlation, 0.95);
}

/// How many seconds of silence are heard in some minutes of an even hum. Each frame of the
/// speaker's program comes up to a hundredth of a second late.
double SilenceInAHum(int minutes, double earsSpeed, double framesPerSecond) {
  std::vector<float> hum(kVoiceRate);
  for (std::size_t i = 0; i < hum.size(); ++i) {
    // 150 whole waves fit into the second, so it can be repeated without a jump.
    hum[i] = static_cast<float>(std::sin(i * 2 * std::numbers::pi * 150 / kVoiceRate) / 2);
  }
  VoiceEncoder encoder;
  encoder.Add(hum);
  const auto pieces = encoder.Add(hum);  // said over and over, since packing takes its time
  RemoteVoice voice;
  std::uint32_t number = 0;
  int frame = 0, silent = 0;
  for (int block = 0; block < minutes * 6000; ++block) {
    // At a speed of 1.001 the listener has used up 10 seconds of sound after 9.99 seconds, and
    // over three minutes he is 0.18 seconds ahead.
    const double now = block / 100.0 / earsSpeed;
    // The delay runs through 0, 7, 4, 1, 8, 5, 2, 9, 6, 3 ms and starts over, so each run is the
    // same.
    const auto sent = [&] { return frame / framesPerSecond + frame * 7 % 10 / 1000.0; };
    for (; sent() <= now; ++frame) {
      // A frame sends all that has become due since the one before: at 3 frames a second, 16 or 17
      // pieces at once.
      for (; number < sent() * 50; ++number) voice.Receive(number, pieces[number % 50].opus);
    }
    const auto heard = voice.Next();
    // The hum reaches 0.5, and each block of 10 ms holds one of its peaks, so a block below 0.2 is
    // a gap.
    silent += *std::ranges::max_element(heard) < 0.2f;
  }
  return silent / 100.0;
}

TEST(RemoteVoice, DoesNotBreakUpWhenHeIsHeardFasterThanHeSpeaksOrComesInLargePieces) {
  for (const auto& [speed, frames] :
       std::vector<std::pair<double, double>>{{1, 60}, {1.001, 60}, {0.999, 15}, {1, 5}, {1, 3}}) {
    EXPECT_LT(SilenceInAHum(3, speed, frames), 0.5) << speed << ", " << frames;
  }
}

TEST(RemoteVoice, MakesUpForAStandstillLittleByLittle) {
  std::vector<float> said;
  for (int i = 0; i < 6; ++i) {
    const auto sentence = Sentence().samples;
    said.insert(said.end(), sentence.begin(), sentence.end());
  }
  RemoteVoice voice;
  std::vector<float> heard;
  const auto pieces = VoiceEncoder().Add(said);
  std::size_t next = 0;
  for (std::uint32_t now = 1; now <= 600; ++now) {
    // Ticks 125 to 134 are the 0.2 seconds from 2.5 on. At 135 all that was held back arrives
    // together.
    const bool stands = now >= 125 && now < 135;  // in the middle of a word
    for (; !stands && next < pieces.size() && pieces[next].number <= now; ++next) {
      voice.Receive(pieces[next].number, pieces[next].opus);
    }
    const auto more = Hear(voice, 2);
    heard.insert(heard.end(), more.begin(), more.end());
  }
  // Looks for half a second of speech within the full second heard from the same moment, so delays
  // of up to half a second can be found.
  const auto lateness = [&](double second) {
    const auto from = static_cast<std::size_t>(second * kVoiceRate);
    const auto found = Find(std::span(said).subspan(from, kVoiceRate / 2),
                            std::span(heard).subspan(from, kVoiceRate));
    EXPECT_GT(found.correlation, 0.9);
    return static_cast<double>(found.shift) / kVoiceRate;
  };
  // About 0.05 seconds behind before the standstill, 0.2 just after it, and nearly back to the
  // start after some more sentences.
  EXPECT_NEAR(lateness(0.5), 0.05, 0.02);
  EXPECT_NEAR(lateness(3), 0.2, 0.03);
  EXPECT_NEAR(lateness(10.5), 0.07, 0.03);
}

TEST(RemoteVoice, LeavesOutWhatWouldBeHeardTooLate) {
  RemoteVoice voice;
  for (const auto& piece : VoiceEncoder().Add(Sentence().samples)) {
    // Two seconds of speech arrive before the first block is taken.
    voice.Receive(piece.number, piece.opus);
  }
  const auto heard = Hear(voice, 100);
  const auto isLoud = [](float sample) { return std::abs(sample) > 0.01f; };
  const auto last = std::find_if(heard.rbegin(), heard.rend(), isLoud);
  // Counts the samples up to the last loud one: all speech must be over within 0.6 seconds, so
  // most of the sentence is left out.
  EXPECT_LT(heard.rend() - last, 48000 * 6 / 10);
}

TEST(RemoteVoice, IsNeverLouderThanAVoiceCanBe) {
  auto said = Sentence().samples;
  for (float& sample : said) sample *= 1000;
  RemoteVoice voice;
  for (const auto& piece : VoiceEncoder().Add(said)) {
    voice.Receive(piece.number, piece.opus);
    for (const float sample : Hear(voice, 2)) ASSERT_LE(std::abs(sample), 1);
  }
  // Keeping the limit by making the voice quiet would not do.
  EXPECT_GT(voice.TakePeak(), 0.9f);
}

TEST(VoiceEncoder, SendsNoSilence) {
  VoiceEncoder encoder;
  encoder.Add(std::vector<float>(kVoiceRate / 2));
  EXPECT_TRUE(encoder.Add(std::vector<float>(kVoiceRate)).empty());
  const auto pieces = encoder.Add(Sentence().samples);
  ASSERT_FALSE(pieces.empty());
  // The 1.5 seconds of silence before are 75 pieces that were counted but not sent.
  EXPECT_GT(pieces.front().number, 75) << "it counts all the same";
}

}  // namespace
}  // namespace zevrin::voice::rtc
