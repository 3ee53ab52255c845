#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/web/Http.h"

namespace engine {

/// Whether a request is one that a pattern means, such as "/health", "GET /rooms/*" or
/// "https://content.test/**". A pattern that begins with "/" is compared with the path alone, any
/// other with the address up to its query. "*" stands for any text without "/", "**" for any text;
/// the request then tells what they stood for.
bool Fits(std::string_view pattern, HttpRequest& request);

/// Finds out who handles which request. Of several patterns that fit, the one added last counts.
template <class Handler>
class Routes {
 public:
  void Add(std::string_view pattern, Handler handler) {
    routes_.emplace_back(pattern, std::move(handler));
  }

  /// An empty handler when no pattern fits.
  Handler Find(HttpRequest& request) const {
    for (auto route = routes_.rbegin(); route != routes_.rend(); ++route) {
      if (Fits(route->first, request)) return route->second;
    }
    return {};
  }

 private:
  std::vector<std::pair<std::string, Handler>> routes_;
};

}  // namespace engine
