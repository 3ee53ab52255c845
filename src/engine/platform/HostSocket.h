#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace engine {

/// What somebody outside says to an object of the running program.
struct HostMessage {
  std::string object;
  std::string operation;
  std::string text;
};

/// A way into the running program, for whoever embeds or tests it: a local socket that only the
/// user can open. Each line is a JSON record,
///   {"to": "Lamp", "call": "SetActive", "with": "true"}    for an object, or
///   {"link": "zevrin://coord?12,40"}                        as if the user had opened that link,
/// and is answered with "done" or with what went wrong.
class HostSocket {
 public:
  /// Gets the messages, and throws when it can't do what they ask.
  using Receiver = std::function<void(const HostMessage&)>;

  /// Throws std::runtime_error when there can't be a socket at that path.
  HostSocket(std::filesystem::path path, Receiver receiver);
  ~HostSocket();
  HostSocket(const HostSocket&) = delete;
  HostSocket& operator=(const HostSocket&) = delete;

  /// Takes what has arrived, without waiting. To be called each frame.
  void Poll();

 private:
  struct Peer {
    int socket;
    std::string received;
  };
  bool Read(Peer& peer);
  void Take(const std::string& line);

  std::filesystem::path path_;
  Receiver receiver_;
  int socket_;
  std::vector<Peer> peers_;
};

}  // namespace engine
