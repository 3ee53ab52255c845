/*
 * Turns the text of an address into its parts. What may not stand after the host is escaped first,
 * then curl's parser takes the result apart, and each part is read back from the same handle.
 * Failures come back as an empty optional, whether curl refuses the text or finds no host in it.
 */
#include "engine/web/Address.h"

#include <curl/curl.h>

#include <cstring>
#include <memory>

#include "engine/text/Encoding.h"

namespace engine {
namespace {

// Escapes what may not stand in a path or a query, and leaves escapes that are already there.
std::string EscapeTarget(std::string_view address) {
  // The search starts after "://", whose slashes would otherwise count as the start of the path.
  const auto scheme = address.find("://");
  const auto target = address.find_first_of("/?#", scheme == address.npos ? 0 : scheme + 3);
  std::string text(address.substr(0, target));
  if (target == address.npos) return text;
  for (const char octet : address.substr(target)) {
    const bool valid = octet > ' ' && octet < 0x7f && !std::strchr("\"<>\\^`{|}", octet);
    // Control characters stay as they are, so that curl refuses the address instead of getting a
    // harmless escape.
    const bool control = (octet >= 0 && octet < ' ') || octet == 0x7f;  // makes it malformed
    if (valid || control) {
      text += octet;
    } else {
      text += PercentEncode({&octet, 1});
    }
  }
  return text;
}

}  // namespace

std::string_view WithoutQuery(std::string_view address) {
  return address.substr(0, address.find_first_of("?#"));
}

std::optional<WebAddress> WebAddress::Parse(std::string_view text) {
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
  const auto escaped = EscapeTarget(text);
  // c_str() would end at a NUL, and the rest would be dropped unnoticed.
  if (escaped.find('\0') != escaped.npos ||
      curl_url_set(url.get(), CURLUPART_URL, escaped.c_str(), CURLU_NON_SUPPORT_SCHEME)) {
    return {};
  }
  const auto part = [&](CURLUPart which) {
    char* value = nullptr;
    if (curl_url_get(url.get(), which, &value, 0)) return std::string();
    const std::unique_ptr<char, decltype(&curl_free)> owner(value, curl_free);
    return std::string(value);
  };
  WebAddress address{part(CURLUPART_URL),  part(CURLUPART_SCHEME), part(CURLUPART_HOST),
                     part(CURLUPART_PORT), part(CURLUPART_PATH),   {}};
  if (address.host.empty()) return {};
  address.authority = address.host;
  if (!address.port.empty()) address.authority += ':' + address.port;
  if (address.port.empty()) address.port = address.scheme.ends_with('s') ? "443" : "80";
  if (address.host.front() == '[') address.host = address.host.substr(1, address.host.size() - 2);
  if (const auto query = part(CURLUPART_QUERY); !query.empty()) address.target += '?' + query;
  return address;
}

}  // namespace engine
