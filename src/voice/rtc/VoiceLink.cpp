/*
 * Carries voice packets to and from one relay. The start of the application id's hash goes before
 * the channel name on the way out and comes off again on the way in.
 */
#include "voice/rtc/VoiceLink.h"

#include "engine/text/Hash.h"

namespace zevrin::voice::rtc {

using engine::DatagramAddress, wire::VoicePacket;

// A colon in the host marks an IPv6 address, so the socket is then bound to "::".
VoiceLink::VoiceLink(const VoiceServer& server, const std::string& appId,
                     std::function<void(VoicePacket)> receive)
    : relay_(server.host, server.port),
      application_(engine::Sha256(appId).substr(0, 8)),
      receive_(std::move(receive)),
      socket_(
          [this](const DatagramAddress& from, std::string_view octets) { Receive(from, octets); },
          0, server.host.find(':') == server.host.npos ? "0.0.0.0" : "::") {}

void VoiceLink::Send(VoicePacket packet) {
  packet.channel.insert(0, application_);
  const std::string octets = packet.Write();
  sent_ += static_cast<int>(octets.size());
  socket_.Send(relay_, octets);
}

void VoiceLink::Receive(const DatagramAddress& from, std::string_view octets) {
  if (from != relay_) return;
  received_ += static_cast<int>(octets.size());
  auto packet = VoicePacket::Read(octets);
  // The prefix has to match before it is cut off by its length alone.
  if (!packet || !packet->channel.starts_with(application_)) return;
  packet->channel.erase(0, application_.size());
  receive_(std::move(*packet));
}

}  // namespace zevrin::voice::rtc
