#pragma once
#include <string>

#include "engine/web/HttpServer.h"

namespace zevrin::local {

/// The one that a client names, or a page's address, or the browser: "en" if none of them is known.
std::string LanguageOf(const engine::HttpRequest& request);

/// Something that the backend says in English, in the language of whoever asks. What it has no
/// words for stays as it is.
std::string Say(const engine::HttpRequest& request, const std::string& english);

}  // namespace zevrin::local
