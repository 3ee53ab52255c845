#include "session/Order.h"

#include <chrono>
#include <vector>

#include "engine/platform/Folders.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::session {

namespace fs = std::filesystem;
using engine::HeldFile;

namespace {

// An order has a file while it is under way. If the program ends first, that is left, and held by
// nobody. When the person has been told that it may have been done, its name ends like this.
constexpr auto kDoubt = ".doubt";

fs::path FolderOfOrders() {
  return engine::Folders::Persistent() + "/orders";
}

/// What the names of his files begin with.
std::string StartOfHis() {
  const auto profile = ZevConfig::userProfile().value_or(UserProfile());
  return engine::ToHex(engine::Md5(profile.Key())) + '.';
}

fs::path FileOf(const std::string& what) {
  return FolderOfOrders() / (StartOfHis() + engine::ToHex(engine::Md5(what)));
}

bool Doubt(const fs::path& file) {
  std::error_code error;
  fs::rename(file, file.string() + kDoubt, error);
  return !error;
}

std::vector<fs::path> AllOfHis() {
  std::vector<fs::path> files;
  std::error_code none;
  const std::string start = StartOfHis();
  for (const auto& each : fs::directory_iterator(FolderOfOrders(), none)) {
    if (each.path().filename().string().starts_with(start)) files.push_back(each);
  }
  return files;
}

void SayThatItIsUnheard() {
  constexpr float kToRead = 8;  // seconds
  ShowToast(ui::NotificationType::Failed, "unheard", kToRead);
}

void ForgetIfOld(const fs::path& doubt) {
  std::error_code gone;
  const auto since = fs::last_write_time(doubt, gone);
  if (!gone && fs::file_time_type::clock::now() - since > std::chrono::days(30)) {
    fs::remove(doubt, gone);
  }
}

}  // namespace

Order::State Order::Find(const std::string& what) {
  switch (HeldFile::Find(FileOf(what))) {
    case HeldFile::State::Held:
      return State::UnderWay;
    case HeldFile::State::Left:
      return State::Unheard;
    default:
      return State::Settled;
  }
}

bool Order::MayBeDone(const std::string& what) {
  return fs::exists(FileOf(what).string() + kDoubt);
}

void Order::TellOfUnheard() {
  if (!ZevConfig::IsLoggedIn()) return;
  bool isAny = false;
  for (const auto& file : AllOfHis()) {
    if (file.extension() == kDoubt) {
      ForgetIfOld(file);
    } else if (HeldFile::Find(file) == HeldFile::State::Left) {
      isAny |= Doubt(file);
    }
  }
  if (isAny) SayThatItIsUnheard();
}

bool Order::TellOfUnheard(const std::string& what) {
  const bool isNoted = Doubt(FileOf(what));  // if it can't be, he would never get past this
  if (isNoted) SayThatItIsUnheard();
  return isNoted;
}

Order::Order(const std::string& what) : file_(FileOf(what)), held_(file_) {}

void Order::Settle(Outcome::Kind outcome) const {
  // Otherwise another window has told him that it is unheard, and he may have ordered it again
  // there. The doubt is about that one then.
  const bool isLatest = held_.IsAt(file_);
  const std::string doubt = file_.string() + kDoubt;
  std::error_code gone;
  if (outcome == Outcome::Done && (isLatest || held_.IsAt(doubt))) fs::remove(doubt, gone);
  if (!isLatest) return;
  if (outcome == Outcome::Unknown) {
    Doubt(file_);
  } else {
    fs::remove(file_, gone);
  }
}

}  // namespace zevrin::session
