/*
 * Checks, prints and reads back the data that leads to a replication server. ToString() and
 * TryParse() are a pair tied together by the field labels, while TryGetHostAndPort() reads a
 * shorter form split at colons. Validate() stops at the first problem and, unless told otherwise,
 * compares the host with the IPv4 addresses that this machine's network interfaces have at that
 * moment.
 */
#include "quellin/foundation/EndpointData.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <algorithm>
#include <cctype>
#include <memory>

#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/Text.h"

namespace quellin {
namespace {

/// What stands between "name:" and the next comma.
std::optional<std::string> ExtractParameter(std::string_view source, std::string_view parameter) {
  // Takes the first match anywhere in the text and is case-sensitive, which keeps "roomId:" from
  // matching inside "uniqueRoomId:". The last field has no comma behind it, so it runs to the end
  // of the text. A value that holds a comma itself would be cut there.
  const auto begin = source.find(parameter);
  if (begin == source.npos) return {};
  source.remove_prefix(begin + parameter.size());
  return engine::Trim(source.substr(0, source.find(',')));
}

template <class Number>
bool ExtractNumber(std::string_view source, std::string_view parameter, Number& number) {
  const auto text = ExtractParameter(source, parameter);
  const auto parsed = text ? engine::ParseNumber<Number>(*text) : std::nullopt;
  // The number is written on failure too, as 0, so the caller's variable is set once this has been
  // called.
  number = parsed.value_or(0);
  return parsed.has_value();
}

// A label with nothing behind it counts as found and gives an empty text, so an empty region does
// not make TryParse() fail.
bool ExtractText(std::string_view source, std::string_view parameter, std::string& text) {
  const auto found = ExtractParameter(source, parameter);
  text = found.value_or("");
  return found.has_value();
}

}  // namespace

EndpointData::Validation EndpointData::Validate(bool ignoreIpAddressValidation) const {
  const auto fail = [this](std::string_view what) {
    return Validation{false, TextOf(what, "\n[", *this, "]")};
  };
  if (host.empty()) return fail("EndpointData is missing its 'host'.");
  if (port == 0) return fail("EndpointData has 'port' set to 0.");
  if (schemaId.empty()) return fail("EndpointData is missing its 'schemaId'.");
  // Servers in the local region may go without a token.
  if (authToken.empty() && region != LocalRegion) {
    return fail("EndpointData is missing its 'authToken'.");
  }
  // The host must equal one of the listed addresses letter for letter. A name such as "localhost"
  // therefore fails unless the caller turns this check off.
  if (ignoreIpAddressValidation || IsValidIpAddress(host)) return {true, {}};
  return {false, "The host is not a valid IP address or the IP address is not a local IP address."};
}

// The labels must stay the same as those in TryParse(). authToken, runtimeKey and roomSecret are
// among the fields left out, so they are empty after reading the text back.
std::string EndpointData::ToString() const {
  return TextOf("host: ", host, ", port: ", port, ", region: ", region, ", roomId: ", roomId,
                ", worldId: ", worldId, ", uniqueRoomId: ", uniqueRoomId, ", schemaId: ", schemaId);
}

std::string EndpointData::GetHostAndPort() const {
  const auto hasScheme = host.find("://") != host.npos;
  return TextOf(hasScheme ? "" : "http://", host, ":", port, "/");
}

std::string EndpointData::WorldIdString() const {
  return worldId == 0 ? "" : TextOf(worldId);
}

std::optional<EndpointData> EndpointData::TryParse(std::string_view text) {
  EndpointData endpoint;
  std::uint32_t port;
  // Fields are found by label, so their order in the text does not matter. The chain stops at the
  // first that fails; port may then be unset, which is why ok is tested before port is read.
  const bool ok = ExtractText(text, "host:", endpoint.host) && ExtractNumber(text, "port:", port) &&
                  ExtractText(text, "region:", endpoint.region) &&
                  ExtractNumber(text, "roomId:", endpoint.roomId) &&
                  ExtractNumber(text, "worldId:", endpoint.worldId) &&
                  ExtractText(text, "schemaId:", endpoint.schemaId) &&
                  ExtractNumber(text, "uniqueRoomId:", endpoint.uniqueRoomId);
  if (!ok) return {};
  endpoint.port = static_cast<int>(port);
  return endpoint;
}

std::optional<EndpointData::HostAndPort> EndpointData::TryGetHostAndPort(std::string_view text) {
  const auto pieces = engine::Split(text, ":");
  if (pieces.size() < 2) return {};
  const auto port = engine::ParseNumber<std::uint16_t>(pieces[1]);
  const auto room = pieces.size() == 3 ? engine::ParseNumber<std::uint16_t>(pieces[2]) : 0;
  if (!port || !room) return {};
  return HostAndPort{pieces[0], *port, *room};
}

bool EndpointData::IsValidIpAddress(std::string_view text) {
  const auto addresses = GetAllLocalIPAddresses();
  return std::ranges::find(addresses, text) != addresses.end();
}

std::vector<std::string> EndpointData::GetAllLocalIPAddresses() {
  ifaddrs* first = nullptr;
  // A failed query gives an empty list, and IsValidIpAddress() then refuses every text.
  if (getifaddrs(&first) != 0) return {};
  // The system allocates the list as a whole; the owner frees it even if adding an address throws.
  const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(first, &freeifaddrs);

  std::vector<std::string> addresses;
  for (const auto* each = first; each; each = each->ifa_next) {
    const bool isUp = (each->ifa_flags & IFF_UP) && (each->ifa_flags & IFF_RUNNING);
    // An interface can come without an address, so the pointer is tested before the family is
    // read. The cast to sockaddr_in below holds for AF_INET entries only.
    if (!isUp || !each->ifa_addr || each->ifa_addr->sa_family != AF_INET) continue;
    char text[INET_ADDRSTRLEN];
    const auto* address = reinterpret_cast<const sockaddr_in*>(each->ifa_addr);
    if (inet_ntop(AF_INET, &address->sin_addr, text, sizeof text)) addresses.emplace_back(text);
  }
  return addresses;
}

bool EndpointData::IsValidDomain(std::string_view text) {
  if (const auto scheme = text.find("://"); scheme != text.npos) {
    if (scheme == 0) return false;
    text.remove_prefix(scheme + 3);
    text = text.substr(0, text.find_first_of("/?#"));
    text = text.substr(0, text.find(':'));
  }
  // The unsigned parameter keeps bytes from 0x80 up from reaching isalnum() as negative values.
  // Such bytes are accepted, which lets names in UTF-8 through.
  return !text.empty() && std::ranges::all_of(text, [](unsigned char c) {
    return std::isalnum(c) || c == '-' || c == '.' || c == '_' || c >= 0x80;
  });
}

}  // namespace quellin
