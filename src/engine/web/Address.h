#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// What of an address may be shown in the console: a query can hold secrets.
std::string_view WithoutQuery(std::string_view address);

/// An absolute address, taken apart.
struct WebAddress {
  std::string text;    // the whole, as it goes on the wire: blanks and the like are escaped
  std::string scheme;  // lower case
  std::string host;
  std::string port;
  std::string target;     // path and query
  std::string authority;  // host and port as the "Host" header names them

  /// None when the text is malformed.
  static std::optional<WebAddress> Parse(std::string_view text);
};

}  // namespace engine
