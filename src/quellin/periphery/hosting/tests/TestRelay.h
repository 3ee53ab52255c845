#pragma once
#include <functional>
#include <string>
#include <vector>

#include "quellin/periphery/hosting/QuellinRelayManager.h"

namespace quellin::periphery::hosting {

/// A player whose packets the test brings and fetches.
struct TestPlayer : IRelayConnection {
  using Packets = std::vector<std::vector<std::uint8_t>>;

  void OnConnectionOpened() override { told += "opened "; }
  void OnConnectionClosed() override { told += "closed "; }
  void ReceiveMessagesFromClient(std::vector<Packet>& packets) override {
    // Empties toServer, so each packet is fetched once, and keeps the bytes alive until the next
    // fetch.
    leaving = std::exchange(toServer, {});
    packets.insert(packets.end(), leaving.begin(), leaving.end());
  }
  void SendMessageToClient(Packet packet) override {
    fromServer.emplace_back(packet.begin(), packet.end());
    // Comes after the recording, so a packet counts even when the callback throws.
    if (onPacket) onPacket();
  }

  Packets toServer, leaving, fromServer;
  std::function<void()> onPacket;
  std::string told;
};

struct TestRelay : IRelay {
  void Open() override { Tell("open"); }
  void Close() override { Tell("close"); }
  void Update() override { Tell("update"); }
  void Flush() override { Tell("flush"); }

  void Tell(const std::string& call) {
    told += call + " ";
    // Likewise, a call that throws has already been noted.
    if (onCall) onCall(call);
  }
  std::function<void(const std::string&)> onCall;
  std::string told;
};

}  // namespace quellin::periphery::hosting
