#pragma once
#include <string>

namespace quellin::cloud {

/// This process's number among those of a project that run on this machine, from 1. It keeps the
/// number until it ends, and with it what is stored under it: so two players side by side stay two.
int GetProcessId(const std::string& projectId);

}  // namespace quellin::cloud
