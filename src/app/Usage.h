#pragma once
#include <string>

// What the program can be started with.

namespace zevrin::app {

extern const char* const kHelp;

/// Throws engine::UsageError when the command line has something that can't be meant.
void CheckCommandLine();

/// Throws engine::UsageError, with the spaces that there are, when the backend lists no such space.
/// One that can't be reached leaves that open.
void CheckSpace(const std::string& space);

}  // namespace zevrin::app
