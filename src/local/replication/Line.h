#pragma once
#include <cstdint>
#include <string>

#include "quellin/wire/OobMessages.h"
#include "quellin/wire/OutOctetStream.h"

namespace zevrin::local {

/// The way to one client: its address for datagrams, or a TCP connection.
class Line {
 public:
  virtual ~Line() = default;

  virtual std::string Address() const = 0;  // like "127.0.0.1:4711 (UDP)"
  virtual bool IsOpen() const { return true; }

  /// Sends what lies before the stream's position. The first HeaderSize() octets are left free.
  virtual void Send(quellin::wire::OutOctetStream& packet) = 0;
  virtual std::uint32_t HeaderSize() const = 0;

  /// Sends a message that may be lost.
  void Tell(const quellin::wire::OobMessage& message);
};

}  // namespace zevrin::local
