#include "engine/platform/Device.h"

#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <limits>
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

std::string Device::Id() {
  const std::filesystem::path file = Folders::Persistent() + "/device";
  const ProcessLock lock("device", 1);
  if (!std::filesystem::exists(file)) WriteFile(file, RandomId());
  return ReadFile(file);
}

std::string Device::Model() {
  std::ifstream file("/sys/devices/virtual/dmi/id/product_name");
  std::string model;
  std::getline(file, model);
  return model.empty() ? "Linux" : model;
}

bool Device::HasDisplay() {
  const auto isSet = [](const char* variable) {
    const char* value = std::getenv(variable);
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
  file >> total >> resident;
  return resident * static_cast<std::uint64_t>(sysconf(_SC_PAGESIZE));
}

double Device::SecondsSinceStart() {
  std::ifstream own("/proc/self/stat"), machine("/proc/uptime");
  own.ignore(std::numeric_limits<std::streamsize>::max(), ')');  // behind the program's name
  std::string other;
  for (int i = 0; i < 19; ++i) own >> other;
  double start = 0, now = 0;  // since the machine's; the start in ticks
  own >> start;
  machine >> now;
  return now - start / static_cast<double>(sysconf(_SC_CLK_TCK));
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
