/*
 * Answers questions about the machine from the command line, the environment and the kernel's
 * files. The profile is worked out from --platform at its first use and then kept, so later
 * arguments reach IsPhone(), which reads them each time, but not Profile(). Permissions are kept
 * in memory, as the set of refused names.
 */
#include "engine/platform/Device.h"

#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <random>
#include <set>

#include "engine/core/Console.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/ProcessLock.h"
#include "engine/text/Enumeration.h"

namespace engine {
namespace {

// Not the process's own start: a script that has built the program may have become it.
const auto kStart = std::chrono::steady_clock::now();

Platform AskedFor() {
  const auto name = CommandLine::Value("--platform");
  if (!name) return Platform::Android;
  if (const auto platform = ParseEnum<Platform>(*name)) return *platform;
  LogWarning("There is no platform " + *name + "; taking Android");
  return Platform::Android;
}

Platform& CurrentProfile() {
  static Platform profile = AskedFor();
  return profile;
}

std::set<std::string>& Refused() {
  static auto* refused = new std::set<std::string>;
  return *refused;
}

std::string RandomId() {
  std::random_device random;
  std::string id;
  // Each round gives one digit of four bits, so 32 of them make 128 bits.
  for (int i = 0; i < 32; ++i) id += "0123456789abcdef"[random() % 16];
  return id;
}

}  // namespace

Platform Device::Profile() {
  return CurrentProfile();
}
void Device::SetProfile(Platform profile) {
  CurrentProfile() = profile;
}

bool Device::IsPhone() {
  const auto name = CommandLine::Value("--platform");
  // Without the option the name is empty and equals neither, so the default Android profile
  // doesn't count as a phone here.
  return name == "Android" || name == "Ios";
}

std::string Device::Id() {
  const std::filesystem::path file = Folders::Persistent() + "/device";
  // Taken for the look and the write together, since two first starts at once could otherwise each
  // write an id.
  const ProcessLock lock("device", 1);
  if (!std::filesystem::exists(file)) WriteFile(file, RandomId());
  return ReadFile(file);
}

std::string Device::Model() {
  std::ifstream file("/sys/devices/virtual/dmi/id/product_name");
  std::string model;
  std::getline(file, model);
  // A file that is missing or can't be read leaves the text empty too.
  return model.empty() ? "Linux" : model;
}

bool Device::HasDisplay() {
  const auto isSet = [](const char* variable) {
    const char* value = std::getenv(variable);
    // A variable that is set but empty counts as missing.
    return value && *value;
  };
  return !CommandLine::Has("--headless") && (isSet("DISPLAY") || isSet("WAYLAND_DISPLAY"));
}

int Device::ProcessId() {
  return getpid();
}

std::uint64_t Device::UsedMemory() {
  std::ifstream file("/proc/self/statm");
  std::uint64_t total = 0, resident = 0;  // pages
  // 2560 resident pages of 4096 bytes give 10485760 bytes. If the file can't be read, both stay 0
  // and so does the result.
  file >> total >> resident;
  return resident * static_cast<std::uint64_t>(sysconf(_SC_PAGESIZE));
}

double Device::SecondsSinceStart() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - kStart).count();
}

bool Device::HasPermission(const std::string& name) {
  return !Refused().contains(name);
}
void Device::SetPermission(const std::string& name, bool granted) {
  if (granted) {
    Refused().erase(name);
  } else {
    Refused().insert(name);
  }
}

}  // namespace engine
