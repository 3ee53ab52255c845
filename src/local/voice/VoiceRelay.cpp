#include "local/voice/VoiceRelay.h"

#include <chrono>
#include <map>

#include "voice/wire/VoicePacket.h"

namespace zevrin::local {
namespace {

using Steady = std::chrono::steady_clock;
using engine::DatagramAddress;
using voice::wire::VoicePacket;
using Kind = VoicePacket::Kind;

constexpr auto kPatience = std::chrono::seconds(5);  // with clients that say nothing any more
constexpr std::size_t kMostChannels = 10'000;
constexpr std::size_t kMostMembers = 1'000;  // of one channel

}  // namespace

class VoiceRelay::Channels {
 public:
  void Handle(const engine::DatagramSocket& socket, const DatagramAddress& from,
              const VoicePacket& packet) {
    switch (packet.kind) {
      case Kind::Present:
        return Welcome(socket, from, packet);
      case Kind::Absent:
        return Dismiss(socket, from, packet);
      case Kind::Sound:
      case Kind::Picture:
        return PassOn(socket, from, packet);
      case Kind::Watch:
        return LetWatch(socket, from, packet);
      case Kind::Speakers:
        return;  // only the relay says that
    }
  }

 private:
  struct Member {
    DatagramAddress address;
    std::uint32_t join = 0;
    bool speaks = false;
    bool listens = false;
    bool shows = false;
    Steady::time_point heard;
    std::map<std::uint32_t, Steady::time_point> watched;  // when he last asked for whose pictures

    bool Gets(const VoicePacket& packet, Steady::time_point now) const {
      if (packet.kind == Kind::Sound) return listens;
      const auto asked = watched.find(packet.user);
      return asked != watched.end() &&
             now - asked->second <= std::chrono::seconds(VoicePacket::kWatchSeconds);
    }
  };
  using Members = std::map<std::uint32_t, Member>;  // by user

  void Welcome(const engine::DatagramSocket& socket, const DatagramAddress& from,
               const VoicePacket& packet) {
    ForgetSilent();
    if (packet.content.empty()) return;
    if (!channels_.contains(packet.channel) && channels_.size() >= kMostChannels) return;
    Members& members = channels_[packet.channel];
    if (!members.contains(packet.user) && members.size() >= kMostMembers) return;
    Member& member = members.try_emplace(packet.user, Member{.address = from}).first->second;
    if (member.address != from) return;  // somebody else has this number
    const auto before = std::pair(member.speaks, member.shows);
    member.join = packet.number;
    member.speaks = packet.content[0] & VoicePacket::kSpeaks;
    member.listens = packet.content[0] & VoicePacket::kListens;
    member.shows = packet.content[0] & VoicePacket::kShows;
    member.heard = Steady::now();
    if (std::pair(member.speaks, member.shows) != before) {
      TellSpeakers(socket, packet.channel, members);
    } else {
      TellSpeakers(socket, packet.channel, members, packet.user);
    }
  }

  void Dismiss(const engine::DatagramSocket& socket, const DatagramAddress& from,
               const VoicePacket& packet) {
    const auto channel = channels_.find(packet.channel);
    if (channel == channels_.end()) return;
    Members& members = channel->second;
    const auto member = members.find(packet.user);
    if (member == members.end() || member->second.address != from) return;
    if (member->second.join != packet.number) return;  // it has come back meanwhile
    const bool spoke = member->second.speaks;
    members.erase(member);
    if (spoke) TellSpeakers(socket, packet.channel, members);
    if (members.empty()) channels_.erase(channel);
  }

  /// The members of the packet's channel, if it comes from one of them.
  Members* MembersWith(const DatagramAddress& from, const VoicePacket& packet) {
    const auto channel = channels_.find(packet.channel);
    if (channel == channels_.end()) return nullptr;
    const auto sender = channel->second.find(packet.user);
    const bool isThere = sender != channel->second.end() && sender->second.address == from;
    return isThere ? &channel->second : nullptr;
  }

  void PassOn(const engine::DatagramSocket& socket, const DatagramAddress& from,
              const VoicePacket& packet) {
    const Members* members = MembersWith(from, packet);
    if (!members || !members->at(packet.user).speaks) return;
    const std::string octets = packet.Write();
    const auto now = Steady::now();
    for (const auto& [user, member] : *members) {
      if (user != packet.user && member.Gets(packet, now)) socket.Send(member.address, octets);
    }
  }

  void LetWatch(const engine::DatagramSocket& socket, const DatagramAddress& from,
                const VoicePacket& packet) {
    Members* members = MembersWith(from, packet);
    if (!members || !members->contains(packet.number)) return;
    auto& watched = members->at(packet.user).watched;
    std::erase_if(watched, [&](const auto& each) { return !members->contains(each.first); });
    watched[packet.number] = Steady::now();
    socket.Send(members->at(packet.number).address, packet.Write());
  }

  void TellSpeakers(const engine::DatagramSocket& socket, const std::string& channel,
                    const Members& members) {
    for (const auto& [user, member] : members) TellSpeakers(socket, channel, members, user);
  }

  void TellSpeakers(const engine::DatagramSocket& socket, const std::string& channel,
                    const Members& members, std::uint32_t to) {
    std::vector<VoicePacket::Speaker> speakers;
    for (const auto& [user, member] : members) {
      if (member.speaks && user != to) speakers.push_back({user, member.shows});
    }
    const Member& member = members.at(to);
    socket.Send(member.address, VoicePacket{.kind = Kind::Speakers,
                                            .channel = channel,
                                            .user = to,
                                            .number = member.join,
                                            .content = VoicePacket::WriteSpeakers(speakers)}
                                    .Write());
  }

  // The others hear of it when they next say that they are there.
  void ForgetSilent() {
    const auto now = Steady::now();
    if (now - lastLook_ < std::chrono::seconds(1)) return;
    lastLook_ = now;
    for (auto& [name, members] : channels_) {
      std::erase_if(members, [&](const auto& each) { return now - each.second.heard > kPatience; });
    }
    std::erase_if(channels_, [](const auto& channel) { return channel.second.empty(); });
  }

  std::map<std::string, Members> channels_;
  Steady::time_point lastLook_;
};

VoiceRelay::VoiceRelay(std::uint16_t port, const std::string& host)
    : channels_(std::make_unique<Channels>()),
      socket_(
          [this](const DatagramAddress& from, std::string_view octets) {
            if (const auto packet = VoicePacket::Read(octets)) {
              channels_->Handle(socket_, from, *packet);
            }
          },
          port, host) {}

VoiceRelay::~VoiceRelay() = default;

}  // namespace zevrin::local
