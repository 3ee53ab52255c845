#pragma once
#include <string>

#include "engine/platform/Pages.h"

namespace engine {

/// A platform for a test: folders of its own, which go with it, a command line without options, and
/// pages that don't open. The program's run begins anew.
class TestPlatform {
 public:
  TestPlatform();
  ~TestPlatform();

  const std::string folder;
  CaughtPages pages;
};

}  // namespace engine
