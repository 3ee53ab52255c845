/*
 * Decides whether a request fits a route's pattern and notes what the stars stood for. Fits()
 * checks and takes off the method, picks the text to compare and leaves the rest to FitsText(),
 * which calls itself for what follows each star. Only when the whole pattern has fitted are the
 * pieces decoded into the request.
 */
#include "engine/web/Routes.h"

#include "engine/text/Encoding.h"
#include "engine/web/Address.h"

namespace engine {
namespace {

bool FitsText(std::string_view pattern, std::string_view text,
              std::vector<std::string_view>& wildcards) {
  const auto star = pattern.find('*');
  if (star == pattern.npos) return text == pattern;
  if (text.substr(0, star) != pattern.substr(0, star)) return false;
  text.remove_prefix(star);
  pattern.remove_prefix(star);
  const bool any = pattern.starts_with("**");
  const auto rest = pattern.substr(any ? 2 : 1);
  const auto longest = any ? text.size() : std::min(text.size(), text.find('/'));
  const auto place = wildcards.size();
  for (std::size_t length = 0; length <= longest; ++length) {
    // Drops what a shorter try has left behind, deeper stars included.
    wildcards.resize(place);
    wildcards.push_back(text.substr(0, length));
    if (FitsText(rest, text.substr(length), wildcards)) return true;
  }
  return false;
}

}  // namespace

bool Fits(std::string_view pattern, HttpRequest& request) {
  if (const auto blank = pattern.find(' '); blank != pattern.npos) {
    if (pattern.substr(0, blank) != request.method) return false;
    pattern.remove_prefix(blank + 1);
  }
  request.wildcards.clear();
  const bool pathOnly = pattern.starts_with('/');
  const std::string_view text = pathOnly ? request.Path() : WithoutQuery(request.address);
  std::vector<std::string_view> wildcards;
  if (!FitsText(pattern, text, wildcards)) return false;
  for (const auto wildcard : wildcards) request.wildcards.push_back(PercentDecode(wildcard));
  return true;
}

}  // namespace engine
