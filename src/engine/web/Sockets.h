#pragma once
#include <boost/asio/error.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/address.hpp>
#include <boost/system/system_error.hpp>
#include <stdexcept>
#include <string>

namespace engine {

/// A socket that listens there. What it throws says in plain words why there can be none.
template <class Socket, class Context, class Endpoint>
Socket Listen(Context& context, const Endpoint& endpoint) {
  try {
    return Socket(context, endpoint);
  } catch (const boost::system::system_error& failure) {
    const std::string port = "port " + std::to_string(endpoint.port());
    if (failure.code() == boost::asio::error::address_in_use) {
      throw std::runtime_error(port + " is taken");
    }
    throw std::runtime_error("nobody can listen at " + port + " of " +
                             endpoint.address().to_string() + ": " + failure.code().message());
  }
}

/// Where a host is: at the address that its name says, or else at the IPv4 address that is looked
/// up, which may take a while. Throws when there is no such host.
template <class Protocol>
typename Protocol::endpoint Find(const std::string& host, std::uint16_t port) {
  boost::system::error_code isName;
  const auto address = boost::asio::ip::make_address(host, isName);
  if (!isName) return {address, port};
  boost::asio::io_context context;
  typename Protocol::resolver resolver(context);
  return *resolver.resolve(Protocol::v4(), host, std::to_string(port), {});
}

}  // namespace engine
