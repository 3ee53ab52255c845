#pragma once
#include <string>

#include "engine/web/HttpServer.h"

namespace zevrin::local {

/// A page for the browser, in the language of whoever asks. Each of its texts is an English one
/// that Say() may know.
struct WebPage {
  std::string title;
  std::string text;
  std::string button;  // asks for the same page with POST; empty for none

  engine::HttpResponse For(const engine::HttpRequest& request) const;
};

}  // namespace zevrin::local
