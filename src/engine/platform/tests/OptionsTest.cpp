/*
 * Tests how the command line's options are checked: each case pairs arguments with the whole
 * sentence expected, and Complaint turns the exception into that text, or "" if nothing is wrong.
 */
#include "engine/platform/Options.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

std::string Complaint(const std::vector<std::string>& arguments) {
  try {
    CheckOptions(arguments, {{"--log"},
                             {"--file", "a file"},
                             {"--port", "a port", Option::WholeNumber(0, 65535)},
                             {"--layer-"}});
    return "";
  } catch (const UsageError& error) {
    return error.what();
  }
}

TEST(Options, WhatCannotBeMeantIsToldInASentence) {
  // A lone "-" is a value, but "--log" behind --file isn't. "-1" is taken as the port's value and
  // fails by its range, as does 65536, one above the highest. The complaint about --tokn leaves
  // out what follows the "=", which may be secret.
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{}, ""},
      {{"--log", "--file", "-", "--port=80"}, ""},
      {{"--layer-on", "--layer-region", "eu", "--layer-id=7", "--log"}, ""},
      {{"--lgo"}, "There is no option --lgo; --help tells those that there are."},
      {{"--tokn=secret"}, "There is no option --tokn; --help tells those that there are."},
      {{"--log", "x"}, "There is no option x; --help tells those that there are."},
      {{"--log=1"}, "--log takes no value."},
      {{"--file"}, "--file needs a file."},
      {{"--file="}, "--file needs a file."},
      {{"--file", "--log"}, "--file needs a file."},
      {{"--port", "65536"}, "--port needs a port, not \"65536\"."},
      {{"--port", "-1"}, "--port needs a port, not \"-1\"."},
      {{"--port", "1", "--port=2"}, "--port is given twice."},
  };
  for (const auto& [arguments, complaint] : cases) EXPECT_EQ(Complaint(arguments), complaint);
}

}  // namespace
}  // namespace engine
