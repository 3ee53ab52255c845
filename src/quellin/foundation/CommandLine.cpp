/*
 * Holds one argument list for the whole process, read when a method first needs it and replaced by
 * Set. The queries look for exact matches from the front, and nothing here locks the list.
 */
#include "quellin/foundation/CommandLine.h"

#include <algorithm>
#include <fstream>

namespace quellin {
namespace {

std::vector<std::string>& Shared() {
  // Never deleted, so it can still be used while other static objects are destroyed.
  static auto* arguments = [] {
    auto* read = new std::vector<std::string>;
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    // Each argument ends with a zero byte, so blanks and empty arguments survive. If the file
    // can't be opened, the list is empty.
    for (std::string argument; std::getline(file, argument, '\0');) read->push_back(argument);
    return read;
  }();
  return *arguments;
}

}  // namespace

const std::vector<std::string>& CommandLine::Arguments() {
  return Shared();
}

bool CommandLine::Has(std::string_view option) {
  return std::ranges::find(Shared(), option) != Shared().end();
}

std::optional<std::string> CommandLine::ValueOf(std::string_view option) {
  const auto found = std::ranges::find(Shared(), option);
  if (found == Shared().end() || found + 1 == Shared().end()) return {};
  // Whatever follows is the value, even another option: with "-a -b", the value of -a is "-b".
  return found[1];
}

void CommandLine::Set(std::vector<std::string> arguments) {
  Shared() = std::move(arguments);
}

}  // namespace quellin
