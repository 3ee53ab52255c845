#include "quellin/foundation/CommandLine.h"

#include <fstream>

namespace quellin {
namespace {

std::vector<std::string>& Shared() {
  static auto* arguments = [] {
    auto* read = new std::vector<std::string>;
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    for (std::string argument; std::getline(file, argument, '\0');) read->push_back(argument);
    return read;
  }();
  return *arguments;
}

}  // namespace

const std::vector<std::string>& CommandLine::Arguments() {
  return Shared();
}
void CommandLine::Set(std::vector<std::string> arguments) {
  Shared() = std::move(arguments);
}

}  // namespace quellin
