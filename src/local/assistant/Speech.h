#pragma once
#include <string>

namespace zevrin::local {

/// A voice of a language that reads aloud, as 16-bit PCM of one channel, 24000 samples a second. It
/// takes some milliseconds, and one thread at a time.
std::string ReadAloud(const std::string& text, const char* language);

}  // namespace zevrin::local
