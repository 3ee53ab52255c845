/*
 * Sets the program up around a fresh temporary folder and deletes that with all it holds at the
 * end. The initializer makes the folder, so the constructor's body can already hand it on.
 */
#include "engine/platform/TestPlatform.h"

#include <cstdlib>
#include <stdexcept>

#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Device.h"
#include "engine/platform/Folders.h"

namespace engine {
namespace {

std::string MakeFolder() {
  // mkdtemp writes the letters it chooses over the X's, in this very string.
  std::string folder = std::filesystem::temp_directory_path() / "test-XXXXXX";
  if (!mkdtemp(folder.data())) throw std::runtime_error("There can't be a folder for the test");
  return folder;
}

}  // namespace

TestPlatform::TestPlatform() : folder(MakeFolder()) {
  Folders::SetRoot(folder);
  CommandLine::Set({"test"});
  Device::SetProfile(Platform::Android);
  Application::Begin();
}

TestPlatform::~TestPlatform() {
  std::filesystem::remove_all(folder);
}

}  // namespace engine
