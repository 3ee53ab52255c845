#pragma once
#include <string>

#include "engine/web/HttpServer.h"

namespace zevrin::local {

/// Something that the backend says in English, in the language of whoever asks. What it has no
/// words for stays as it is.
std::string Say(const engine::HttpRequest& request, const std::string& english);

}  // namespace zevrin::local
