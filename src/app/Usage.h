#pragma once
#include <string>
#include <vector>

// What the program can be started with.

namespace zevrin::app {

/// Throws engine::UsageError when the command line has something that can't be meant.
void CheckCommandLine();
/// The same again, but for what leads to a certain place.
std::vector<std::string> StartWithoutPlace();

/// Of a space, or of a scene in one, as "Hall/Cellar". Throws engine::UsageError, with those that
/// there are, when the world has none of that name. A server that can't be reached leaves that
/// open.
void CheckSpace(const std::string& place);

}  // namespace zevrin::app
