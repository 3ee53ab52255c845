/*
 * Tests the relay from outside, with UDP sockets on the local machine and packets made by hand.
 * Each Visitor turns what its socket receives into short texts, and Heard hands them over and
 * empties the list, so every expectation covers only what came since the one before. Say returns
 * after a few rounds of the network thread, which lets the relay's answers arrive before the test
 * looks.
 */
#include "local/voice/VoiceRelay.h"

#include <gmock/gmock.h>

#include "engine/web/NetworkThread.h"
#include "voice/wire/VoicePacket.h"

namespace zevrin::local {
namespace {

using voice::wire::VoicePacket;
using Kind = VoicePacket::Kind;
using testing::ElementsAre, testing::IsEmpty;

/// A client by hand.
class Visitor {
 public:
  explicit Visitor(const VoiceRelay& relay) : relay_("127.0.0.1", relay.Port()) {}

  void Say(const std::string& octets) {
    socket_.Send(relay_, octets);
    // A datagram has to reach the relay and its answer has to reach a visitor. Each empty run
    // waits for one turn of the network thread; without them Heard could come too early.
    for (int hop = 0; hop < 4; ++hop) engine::NetworkThread::Run([] {});
  }
  // The last parameter fills the packet's number, which is the join number for Present and Absent
  // but the watched user for Watch.
  void Say(Kind kind, std::uint32_t user, std::string content, std::uint32_t join = 1) {
    Say(VoicePacket{kind, "hall", user, join, std::move(content)}.Write());
  }

  /// The words heard since the last call, and "[7]" for a list of speakers, "[7*]" with pictures.
  std::vector<std::string> Heard() {
    std::vector<std::string> heard;
    // Hear adds to the list on the network thread, so it is also taken there, which avoids a data
    // race.
    engine::NetworkThread::Run([&] { heard = std::exchange(heard_, {}); });
    return heard;
  }

 private:
  void Hear(std::string_view octets) {
    const auto packet = VoicePacket::Read(octets);
    std::string text = packet->content;
    if (packet->kind == Kind::Speakers) {
      text = "[";
      for (const auto& speaker : VoicePacket::ReadSpeakers(packet->content)) {
        text += std::to_string(speaker.user) + (speaker.shows ? "*" : "");
      }
      text += "]";
    }
    heard_.push_back(text);
  }

  engine::DatagramAddress relay_;
  std::vector<std::string> heard_;
  // Declared last, so that heard_ exists before a datagram can arrive and until the socket is
  // gone.
  engine::DatagramSocket socket_{[this](auto&, std::string_view octets) { Hear(octets); }};
};

TEST(VoiceRelay, PassesOnWhatIsSaidByThoseWhoMaySpeakToThoseWhoListen) {
  const VoiceRelay relay;
  Visitor speaker(relay), listener(relay), stranger(relay);
  const std::string speaks(1, VoicePacket::kSpeaks), listens(1, VoicePacket::kListens);
  listener.Say(Kind::Present, 8, listens);
  speaker.Say(Kind::Present, 7, speaks);
  // The first list answers the listener's own arrival; the second comes because 7 begins to speak.
  EXPECT_THAT(listener.Heard(), ElementsAre("[]", "[7]"));
  speaker.Say(Kind::Sound, 7, "hello");
  EXPECT_THAT(listener.Heard(), ElementsAre("hello"));
  EXPECT_THAT(speaker.Heard(), ElementsAre("[]")) << "not himself";

  // The stranger uses number 7 from another address, so nothing he sends counts, not even the
  // farewell.
  stranger.Say(Kind::Sound, 7, "I am 7");
  stranger.Say(Kind::Present, 7, speaks);
  stranger.Say(Kind::Sound, 7, "I am 7");
  stranger.Say(Kind::Absent, 7, "");
  listener.Say(Kind::Sound, 8, "I only listen");
  const auto packet = VoicePacket{Kind::Sound, "hall", 7, 1, ""}.Write();
  // Every cut of a valid packet, from no octets to all but the last, must be dropped.
  for (std::size_t size = 0; size < packet.size(); ++size) speaker.Say(packet.substr(0, size));
  EXPECT_THAT(listener.Heard(), IsEmpty());
  EXPECT_THAT(stranger.Heard(), IsEmpty());

  // Joins again with number 2 and the same flags, so the listener hears nothing. The late farewell
  // with number 1 no longer matches; only the one with 2 removes the speaker.
  speaker.Say(Kind::Present, 7, speaks, 2);
  speaker.Say(Kind::Absent, 7, "", 1);
  EXPECT_THAT(listener.Heard(), IsEmpty()) << "the farewell of the time before";
  speaker.Say(Kind::Absent, 7, "", 2);
  EXPECT_THAT(listener.Heard(), ElementsAre("[]"));
}

TEST(VoiceRelay, BringsPicturesOnlyToThoseWhoAskForThem) {
  const VoiceRelay relay;
  Visitor shower(relay), watcher(relay), other(relay);
  other.Say(Kind::Present, 9, std::string(1, VoicePacket::kListens));
  watcher.Say(Kind::Present, 8, std::string(1, VoicePacket::kListens));
  shower.Say(Kind::Present, 7, std::string(1, VoicePacket::kSpeaks | VoicePacket::kShows));
  EXPECT_THAT(watcher.Heard(), ElementsAre("[]", "[7*]"));
  EXPECT_THAT(other.Heard(), ElementsAre("[]", "[7*]"));
  shower.Say(Kind::Picture, 7, "a tree");
  EXPECT_THAT(watcher.Heard(), IsEmpty());

  // Empties the list of what came on arrival, so that only passed-on requests could show up below.
  shower.Heard();
  // Neither request may get through: the first claims to be 8 from the wrong address, the second
  // asks for 6, who is not in the channel.
  other.Say(Kind::Watch, 8, "I am 8", 7);
  watcher.Say(Kind::Watch, 8, "nobody there", 6);
  EXPECT_THAT(shower.Heard(), IsEmpty());
  watcher.Say(Kind::Watch, 8, "show me", 7);
  EXPECT_THAT(shower.Heard(), ElementsAre("show me"));
  shower.Say(Kind::Picture, 7, "a tree");
  EXPECT_THAT(watcher.Heard(), ElementsAre("a tree"));
  EXPECT_THAT(other.Heard(), IsEmpty());
}

}  // namespace
}  // namespace zevrin::local
