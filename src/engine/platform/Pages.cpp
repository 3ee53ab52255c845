#include "engine/platform/Pages.h"

#include <algorithm>
#include <cctype>

#include "engine/core/Guard.h"
#include "engine/platform/ChildProcess.h"
#include "engine/platform/Device.h"

namespace engine {
namespace {

CaughtPages* catching = nullptr;
int mayOpen = 1;  // pages; the first needs no click

std::function<std::string(std::string)>& Change() {
  static auto* change = new std::function<std::string(std::string)>;
  return *change;
}

// The system's own starter for whatever the user prefers.
bool Start(const std::string& address) {
  return Guarded("Opening what the user asked for", nullptr,
                 [&] { ChildProcess({.program = "xdg-open", .arguments = {address}}); });
}

bool IsAllowed(std::string_view address) {
  const auto colon = address.find(':');
  std::string scheme(address.substr(0, colon));
  for (char& c : scheme) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return colon != std::string_view::npos &&
         (scheme == "http" || scheme == "https" || scheme == "mailto");
}

// An address may hold only these characters; others are written as %XX.
std::string Escaped(std::string_view address) {
  constexpr std::string_view kMarks = "-._~:/?#[]@!$&()*+,;=%";
  std::string escaped;
  for (const unsigned char c : address) {
    const bool isPlain =
        c < 128 && (std::isalnum(c) || kMarks.find(static_cast<char>(c)) != kMarks.npos);
    if (isPlain) {
      escaped += static_cast<char>(c);
    } else {
      constexpr char kDigits[] = "0123456789ABCDEF";
      escaped += {'%', kDigits[c >> 4], kDigits[c & 15]};
    }
  }
  return escaped;
}

}  // namespace

bool OpenPage(std::string_view address) {
  if (!IsAllowed(address)) {
    LogWarning("Only http, https and mailto addresses are opened");
    return false;
  }
  if (mayOpen == 0) {
    LogWarning("One page opens for each click or key");
    return false;
  }
  --mayOpen;
  const std::string escaped = Escaped(Change() ? Change()(std::string(address)) : address);
  if (catching) {
    catching->opened.push_back(escaped);
    return true;
  }
  if (!Device::HasDisplay()) {
    // What follows may hold secrets.
    LogInfo("A page to look at: " + escaped.substr(0, escaped.find_first_of("?#")));
    return true;
  }
  return Start(escaped);
}

void AllowPage() {
  constexpr int kMost = 2;  // he may have asked for a second before the first has come
  mayOpen = std::min(mayOpen + 1, kMost);
}

void ChangePages(std::function<std::string(std::string)> change) {
  Change() = std::move(change);
}

bool OpenFolder(const std::filesystem::path& folder) {
  if (!std::filesystem::is_directory(folder)) {
    LogWarning("There is no folder " + folder.string());
    return false;
  }
  const std::string path = std::filesystem::absolute(folder);
  if (catching) {
    catching->opened.push_back(path);
    return true;
  }
  if (!Device::HasDisplay()) {
    LogInfo("A folder to look at: " + path);
    return true;
  }
  return Start(path);
}

CaughtPages::CaughtPages() : outer_(std::exchange(catching, this)) {}
CaughtPages::~CaughtPages() {
  catching = outer_;
}

}  // namespace engine
