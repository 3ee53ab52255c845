/*
 * Hands addresses and folders to xdg-open, and limits how many pages open without a click.
 * OpenPage() checks the scheme, spends one of mayOpen, lets the function in Change() alter the
 * address and escapes it. Then the address goes to the innermost CaughtPages, to the log where
 * there is no display, or to a starter. Watch() follows that starter over the next frames, so a
 * failure can still be told after OpenPage() has returned true.
 */
#include "engine/platform/Pages.h"

#include <algorithm>
#include <cctype>
#include <memory>

#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/loop/Task.h"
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

std::function<void(const std::string&)>& Failure() {
  static auto* failure = new std::function<void(const std::string&)>;
  return *failure;
}

void TellOfFailure(const std::string& address) {
  if (Failure()) Failure()(address);
}

/// The system's own starter for whatever the user prefers. None if there is no such starter.
std::unique_ptr<ChildProcess> Start(const std::string& address) {
  std::unique_ptr<ChildProcess> starter;
  Guarded("Opening what the user asked for", nullptr, [&] {
    starter = std::make_unique<ChildProcess>(
        ChildProcess::Start{.program = "xdg-open", .arguments = {address}});
  });
  return starter;
}

/// A starter that finds nothing to open a page with ends soon. Later it may be a browser that ends.
Task<> Watch(std::unique_ptr<ChildProcess> starter, std::string address) {
  constexpr double kSoon = 10;  // seconds
  const double end = Clock::UnscaledNow() + kSoon;
  while (!starter->ExitCode() && Clock::UnscaledNow() < end) co_await NextFrame();
  // A starter that still runs after ten seconds has no exit code, which counts as 0 here. One that
  // ends with 3 after a second is told of.
  if (starter->ExitCode().value_or(0) != 0) TellOfFailure(address);
}

bool IsAllowed(std::string_view address) {
  const auto colon = address.find(':');
  std::string scheme(address.substr(0, colon));
  // "HTTPS:" passes as well. Without the cast to unsigned char, tolower() would be undefined for
  // negative characters.
  for (char& c : scheme) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return colon != std::string_view::npos &&
         (scheme == "http" || scheme == "https" || scheme == "mailto");
}

// An address may hold only these characters; others are written as %XX.
std::string Escaped(std::string_view address) {
  // The percent sign stays as it is, so what is escaped already isn't escaped twice: "a b%20c"
  // becomes "a%20b%20c".
  constexpr std::string_view kMarks = "-._~:/?#[]@!$&()*+,;=%";
  std::string escaped;
  for (const unsigned char c : address) {
    const bool isPlain =
        c < 128 && (std::isalnum(c) || kMarks.find(static_cast<char>(c)) != kMarks.npos);
    if (isPlain) {
      escaped += static_cast<char>(c);
    } else {
      constexpr char kDigits[] = "0123456789ABCDEF";
      // The high four bits, then the low four: a space is 0x20 and becomes %20.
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
  // Spent before the outcome is known: a page that is caught, logged or fails to start uses up its
  // click too.
  --mayOpen;
  // A changed address is a temporary that lives until this statement ends; Escaped() has copied it
  // by then.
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
  auto starter = Start(escaped);
  if (!starter) {
    TellOfFailure(escaped);
    return false;
  }
  Watch(std::move(starter), escaped).Forget();
  return true;
}

void AllowPage() {
  constexpr int kMost = 2;  // he may have asked for a second before the first has come
  // From 0, three clicks give 1, 2 and 2.
  mayOpen = std::min(mayOpen + 1, kMost);
}

void WhenPageFails(std::function<void(const std::string&)> tell) {
  Failure() = std::move(tell);
}

void ChangePages(std::function<std::string(std::string)> change) {
  Change() = std::move(change);
}

// Folders don't count against mayOpen, and how the starter ends isn't watched.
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
  return Start(path) != nullptr;
}

// These nest like a stack: the innermost notes the pages, and its end brings back the one around
// it. So they must end in the reverse order of their making.
CaughtPages::CaughtPages() : outer_(std::exchange(catching, this)) {}
CaughtPages::~CaughtPages() {
  catching = outer_;
}

}  // namespace engine
