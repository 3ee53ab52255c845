/*
 * Finds the address for a host name without holding up the caller. Text that already is an IPv4 or
 * IPv6 address is answered before Resolve() returns; anything else goes through the blocking
 * system call in the background, and the outcome is sorted into success or failure when that is
 * done.
 */
#include "quellin/core/DomainNameResolver.h"

#include <arpa/inet.h>
#include <netdb.h>

#include <memory>
#include <optional>
#include <stdexcept>

#include "engine/loop/Background.h"

namespace quellin::core {
namespace {

bool IsAddress(const std::string& text) {
  in6_addr address;  // large enough for both
  return inet_pton(AF_INET, text.c_str(), &address) == 1 ||
         inet_pton(AF_INET6, text.c_str(), &address) == 1;
}

/// Waits for the system's answer. None when the name has no IPv4 address; throws when the system
/// does not know it.
std::optional<std::string> FirstIPv4Address(const std::string& hostName) {
  addrinfo* list = nullptr;
  if (const int error = getaddrinfo(hostName.c_str(), nullptr, nullptr, &list)) {
    throw std::runtime_error(gai_strerror(error));
  }
  // Taken over only after the error check, when there is a list to free. From here on it is freed
  // on each way out, also by the return inside the loop.
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(list, &freeaddrinfo);
  for (const addrinfo* entry = list; entry; entry = entry->ai_next) {
    if (entry->ai_family != AF_INET) continue;
    char text[INET_ADDRSTRLEN];
    const auto* const address = reinterpret_cast<const sockaddr_in*>(entry->ai_addr);
    return inet_ntop(AF_INET, &address->sin_addr, text, sizeof text);
  }
  return {};
}

}  // namespace

void DomainNameResolver::Resolve(const std::string& hostName, engine::CancelToken cancel,
                                 const Logger& logger,
                                 std::function<void(const std::string& address)> onSuccess,
                                 std::function<void()> onFailure) {
  if (IsAddress(hostName)) return onSuccess(hostName);
  // The name is captured by copy, since the caller's string may be gone before the background work
  // reads it. The continuation below copies what it uses for the same reason.
  const auto lookup = engine::InBackground([hostName] { return FirstIPv4Address(hostName); });
  lookup.WhenDone([=] {
    const auto failure = lookup.Failure();
    if (cancel.IsCancelled()) return;
    // The result is read only when there was no failure; it may still be empty, for a name without
    // an IPv4 address.
    if (!failure && lookup.Result()) return onSuccess(*lookup.Result());
    if (failure) {
      logger.Error(log::Error::CoreHostNameResolveInnerTask,
                   {{"hostname", hostName}, {"exception", failure}});
    } else {
      logger.Error(log::Error::CoreHostNameResolveIPV4, {{"hostname", hostName}});
    }
    onFailure();
  });
}

}  // namespace quellin::core
