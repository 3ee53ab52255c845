/*
 * Relays voice datagrams between the members of named channels. Receive parses a datagram and
 * hands it to Channels, along with a function that sends answers; either way a datagram may be
 * lost on purpose. A Present packet adds or refreshes a member, and the other kinds that clients
 * send count only if their user is a member with the same address. There is no timer: silent
 * members are cleared away when some Present packet arrives. The channel map has no lock, as it is
 * used on the network thread alone.
 */
#include "local/voice/VoiceRelay.h"

#include <chrono>
#include <functional>
#include <map>
#include <random>

#include "local/voice/RelayClock.h"
#include "voice/wire/VoicePacket.h"

namespace zevrin::local {
namespace {

using Steady = std::chrono::steady_clock;
using engine::DatagramAddress;
using voice::wire::VoicePacket;
using Kind = VoicePacket::Kind;
using Send = std::function<void(const DatagramAddress& to, const std::string& octets)>;

constexpr auto kPatience = std::chrono::seconds(5);  // with clients that say nothing any more
constexpr std::size_t kMostChannels = 10'000;
constexpr std::size_t kMostMembers = 1'000;  // of one channel

}  // namespace

class VoiceRelay::Channels {
 public:
  explicit Channels(double lossRate) : lossRate_(lossRate) {}

  // Asked once for each readable datagram that arrives and once for each that leaves. At a rate of
  // 0.25 about a quarter of the draws fall below it; at 0 nothing is drawn.
  bool LosesNext() { return lossRate_ > 0 && chance_(random_) < lossRate_; }

  void Handle(const Send& send, const DatagramAddress& from, const VoicePacket& packet) {
    switch (packet.kind) {
      case Kind::Present:
        return Welcome(send, from, packet);
      case Kind::Absent:
        return Dismiss(send, from, packet);
      case Kind::Sound:
      case Kind::Picture:
        return PassOn(send, from, packet);
      case Kind::Watch:
        return LetWatch(send, from, packet);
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

    // Meant for sound and pictures only. Sound depends on the member's own flag, pictures on a
    // request for this very user that is at most kWatchSeconds old, so a watcher has to keep
    // asking.
    bool Gets(const VoicePacket& packet, Steady::time_point now) const {
      if (packet.kind == Kind::Sound) return listens;
      const auto asked = watched.find(packet.user);
      return asked != watched.end() &&
             now - asked->second <= std::chrono::seconds(VoicePacket::kWatchSeconds);
    }
  };
  using Members = std::map<std::uint32_t, Member>;  // by user

  void Welcome(const Send& send, const DatagramAddress& from, const VoicePacket& packet) {
    // Comes first so that members gone silent free their places and numbers before the limits and
    // the address are checked. It may also erase channels, so no reference into the map may be
    // taken before it.
    ForgetSilent();
    // The flags are read from content[0] below.
    if (packet.content.empty()) return;
    // Checked before operator[] creates the channel. A full relay still takes new members into
    // channels it already has.
    if (!channels_.contains(packet.channel) && channels_.size() >= kMostChannels) return;
    Members& members = channels_[packet.channel];
    if (!members.contains(packet.user) && members.size() >= kMostMembers) return;
    // An existing member is left as it is, so the next line compares the sender with the address
    // that first took the number.
    Member& member = members.try_emplace(packet.user, Member{.address = from}).first->second;
    if (member.address != from) return;  // somebody else has this number
    // A new member starts with both flags false. One who only listens thus changes nothing for the
    // others and just gets the list, while a new speaker makes the relay send a list to everybody.
    // Repeated packets with the same flags are answered to the sender alone.
    const auto before = std::pair(member.speaks, member.shows);
    member.join = packet.number;
    member.speaks = packet.content[0] & VoicePacket::kSpeaks;
    member.listens = packet.content[0] & VoicePacket::kListens;
    member.shows = packet.content[0] & VoicePacket::kShows;
    member.heard = RelayClock::now();
    if (std::pair(member.speaks, member.shows) != before) {
      TellSpeakers(send, packet.channel, members);
    } else {
      TellSpeakers(send, packet.channel, members, packet.user);
    }
  }

  void Dismiss(const Send& send, const DatagramAddress& from, const VoicePacket& packet) {
    const auto channel = channels_.find(packet.channel);
    if (channel == channels_.end()) return;
    Members& members = channel->second;
    const auto member = members.find(packet.user);
    if (member == members.end() || member->second.address != from) return;
    if (member->second.join != packet.number) return;  // it has come back meanwhile
    const bool spoke = member->second.speaks;
    members.erase(member);
    // When a mere listener leaves, nobody's list changes. The channel may be erased only
    // afterwards, since members refers into it.
    if (spoke) TellSpeakers(send, packet.channel, members);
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

  void PassOn(const Send& send, const DatagramAddress& from, const VoicePacket& packet) {
    const Members* members = MembersWith(from, packet);
    if (!members || !members->at(packet.user).speaks) return;
    // Written once, as all receivers get the same octets.
    const std::string octets = packet.Write();
    const auto now = RelayClock::now();
    for (const auto& [user, member] : *members) {
      if (user != packet.user && member.Gets(packet, now)) send(member.address, octets);
    }
  }

  void LetWatch(const Send& send, const DatagramAddress& from, const VoicePacket& packet) {
    Members* members = MembersWith(from, packet);
    // In a Watch packet the number is the user to be watched, not a join number. That user must be
    // present, or the lookup of the address below would throw.
    if (!members || !members->contains(packet.number)) return;
    auto& watched = members->at(packet.user).watched;
    // Drops those who have left, so the map never outgrows the channel.
    std::erase_if(watched, [&](const auto& each) { return !members->contains(each.first); });
    watched[packet.number] = RelayClock::now();
    // The request is passed on to the one being watched, who can learn from it that somebody wants
    // pictures.
    send(members->at(packet.number).address, packet.Write());
  }

  void TellSpeakers(const Send& send, const std::string& channel, const Members& members) {
    for (const auto& [user, member] : members) TellSpeakers(send, channel, members, user);
  }

  void TellSpeakers(const Send& send, const std::string& channel, const Members& members,
                    std::uint32_t to) {
    std::vector<VoicePacket::Speaker> speakers;
    for (const auto& [user, member] : members) {
      // Nobody finds himself in his list: if 7 speaks and 8 only listens, 8 is told of 7, and 7
      // gets an empty list.
      if (member.speaks && user != to) speakers.push_back({user, member.shows});
    }
    const Member& member = members.at(to);
    send(member.address, VoicePacket{.kind = Kind::Speakers,
                                     .channel = channel,
                                     .user = to,
                                     .number = member.join,
                                     .content = VoicePacket::WriteSpeakers(speakers)}
                             .Write());
  }

  // The others hear of it when they next say that they are there.
  void ForgetSilent() {
    const auto now = RelayClock::now();
    // At most one sweep a second, so many Present packets do not each walk through all channels. A
    // silent member can therefore stay a little longer than kPatience.
    if (now - lastLook_ < std::chrono::seconds(1)) return;
    lastLook_ = now;
    for (auto& [name, members] : channels_) {
      // Only Present packets renew heard. Somebody who just keeps sending sound is forgotten too.
      std::erase_if(members, [&](const auto& each) { return now - each.second.heard > kPatience; });
    }
    std::erase_if(channels_, [](const auto& channel) { return channel.second.empty(); });
  }

  const double lossRate_;
  std::mt19937 random_;  // the same datagrams are lost each time
  std::uniform_real_distribution<double> chance_{0, 1};

  std::map<std::string, Members> channels_;
  Steady::time_point lastLook_;
};

// The channels exist before the socket, whose callback uses them, and outlive it on destruction,
// because the header declares them in this order.
VoiceRelay::VoiceRelay(std::uint16_t port, const std::string& host, double lossRate)
    : channels_(std::make_unique<Channels>(lossRate)),
      socket_(
          [this](const DatagramAddress& from, std::string_view octets) { Receive(from, octets); },
          port, host) {}

// Defined here because the unique_ptr can delete Channels only where that class is complete.
VoiceRelay::~VoiceRelay() = default;

void VoiceRelay::Receive(const DatagramAddress& from, std::string_view octets) {
  const auto packet = VoicePacket::Read(octets);
  if (!packet || channels_->LosesNext()) return;
  const Send send = [this](const DatagramAddress& to, const std::string& answer) {
    if (!channels_->LosesNext()) socket_.Send(to, answer);
  };
  channels_->Handle(send, from, *packet);
}

}  // namespace zevrin::local
