/*
 * Lets other programs on this machine send lines of JSON over a Unix socket. The constructor binds
 * and listens; after that things happen only in Poll(), which accepts peers, reads from each and
 * carries out whole lines in the caller's thread. Take() turns a line into an opened link or a
 * message for the receiver, and what it throws becomes the answer.
 */
#include "engine/platform/HostSocket.h"

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <stdexcept>

#include "engine/json/Json.h"
#include "engine/platform/Application.h"

namespace engine {
namespace {

constexpr std::size_t kLongestLine = 1 << 20;
constexpr std::size_t kMostPeers = 16;

sockaddr_un AddressOf(const std::filesystem::path& path) {
  sockaddr_un address{};
  address.sun_family = AF_UNIX;
  // One byte must stay free for the NUL that strcpy() adds.
  if (path.string().size() >= sizeof address.sun_path) {
    throw std::runtime_error("The name of the control socket is too long");
  }
  std::strcpy(address.sun_path, path.c_str());
  return address;
}

}  // namespace

HostSocket::HostSocket(std::filesystem::path path, Receiver receiver)
    : path_(std::move(path)), receiver_(std::move(receiver)) {
  const sockaddr_un address = AddressOf(path_);
  const auto* plain = reinterpret_cast<const sockaddr*>(&address);
  socket_ = socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  // One that a run before left behind: nobody answers there.
  if (std::filesystem::is_socket(path_) && connect(socket_, plain, sizeof address) != 0 &&
      errno == ECONNREFUSED) {
    // Only a socket that refuses is removed. Where somebody answers, or another kind of file lies,
    // the name stays taken and bind() fails.
    unlink(path_.c_str());
  }
  // Leaves reading and writing for the owner: 0777 without 0177 is 0600. The mask holds for the
  // whole process, so it is put back at once.
  const mode_t mask = umask(0177);  // it is the user's from its first moment on
  const bool isOpen = bind(socket_, plain, sizeof address) == 0 && listen(socket_, 4) == 0;
  const int error = errno;
  umask(mask);
  if (isOpen) return;
  // The destructor doesn't run after a constructor that throws.
  close(socket_);
  throw std::runtime_error("There can't be a control socket at " + path_.string() + ": " +
                           std::strerror(error));
}

HostSocket::~HostSocket() {
  for (const Peer& peer : peers_) close(peer.socket);
  close(socket_);
  unlink(path_.c_str());
}

void HostSocket::Poll() {
  // When all places are taken, new connections wait in the system's queue until a peer leaves.
  while (peers_.size() < kMostPeers) {
    const int peer = accept4(socket_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (peer < 0) break;
    peers_.push_back({peer, {}});
  }
  std::erase_if(peers_, [this](Peer& peer) {
    const bool stays = Read(peer);
    if (!stays) close(peer.socket);
    return !stays;
  });
}

bool HostSocket::Read(Peer& peer) {
  char part[1 << 16];
  const ssize_t count = recv(peer.socket, part, sizeof part, 0);
  if (count == 0) return false;
  // Nothing has come yet, or a signal interrupted: the peer stays for the next call.
  if (count < 0) return errno == EAGAIN || errno == EINTR;
  peer.received.append(part, static_cast<std::size_t>(count));
  // A part may hold several lines or a piece of one: of "a\nb", "a" is carried out and "b" waits
  // for its end.
  for (std::size_t end; (end = peer.received.find('\n')) != std::string::npos;) {
    const std::string line = peer.received.substr(0, end);
    peer.received.erase(0, end + 1);
    std::string answer = "done";
    try {
      Take(line);
    } catch (const std::exception& error) {
      answer = error.what();
      LogError("A message from outside: " + answer);
    }
    answer += '\n';
    // Without the flag, a peer that has already gone would end the program with SIGPIPE.
    send(peer.socket, answer.data(), answer.size(), MSG_NOSIGNAL);
  }
  // Only an unfinished line is left by now; a peer that has sent 1048576 bytes of one is dropped.
  return peer.received.size() < kLongestLine;
}

void HostSocket::Take(const std::string& line) {
  const Json json = ParseJson(line);
  if (const auto* link = json["link"].As<std::string>()) {
    Application::LinkOpened().Raise(*link);
    return;
  }
  const HostMessage message{json["to"].Text(), json["call"].Text(), json["with"].Text()};
  if (message.object.empty() || message.operation.empty()) {
    throw std::invalid_argument(R"(expected {"to": OBJECT, "call": OPERATION, "with": TEXT})");
  }
  receiver_(message);
}

}  // namespace engine
