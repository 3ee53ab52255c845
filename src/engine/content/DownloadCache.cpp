#include "engine/content/DownloadCache.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <functional>
#include <future>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "engine/core/Guard.h"
#include "engine/loop/Background.h"
#include "engine/loop/MainThread.h"
#include "engine/platform/Application.h"
#include "engine/platform/Folders.h"
#include "engine/platform/ProcessFolder.h"
#include "engine/platform/ProcessLock.h"
#include "engine/web/DiskRoom.h"

namespace engine {
namespace {

using Time = std::filesystem::file_time_type;

std::filesystem::path Folder() {
  return std::filesystem::path(Folders::Cache()) / "content";
}

/// Unless somebody has needed it since that time.
void RemoveUnlessNeeded(const std::filesystem::path& path, Time since) {
  std::error_code ignored;
  if (last_write_time(path, ignored) == since) std::filesystem::remove_all(path, ignored);
}

/// A new version of a file gets a folder of its own, and nobody tells that the old one is done
/// with. So what wasn't needed for two months goes, and parts of files that no process can still be
/// fetching.
void RemoveOld(const std::filesystem::path& kept) {
  constexpr std::chrono::days kKept(60), kLongestDownload(1);
  std::error_code ignored;
  std::vector<std::pair<std::filesystem::path, Time>> old;
  const auto removeIfOld = [&](const auto& entry, std::chrono::days atMost) {
    const Time needed = entry.last_write_time(ignored);
    if (!ignored && needed < Time::clock::now() - atMost) old.emplace_back(entry, needed);
  };
  for (const auto& entry : std::filesystem::recursive_directory_iterator(kept, ignored)) {
    if (entry.is_directory(ignored)) removeIfOld(entry, kKept);
    if (entry.path().extension() == ".part") removeIfOld(entry, kLongestDownload);
  }
  for (const auto& [path, needed] : old) RemoveUnlessNeeded(path, needed);
}

using ByTime = std::multimap<Time, std::filesystem::path, std::greater<>>;

/// What was needed last comes first.
ByTime AllKept(const std::filesystem::path& kept = Folder()) {
  std::error_code ignored;
  ByTime folders;
  for (const auto& entry : std::filesystem::directory_iterator(kept, ignored)) {
    folders.emplace(entry.last_write_time(ignored), entry);
  }
  return folders;
}

std::uint64_t SizeOf(const std::filesystem::path& folder) {
  std::error_code ignored, gone;
  std::uint64_t octets = 0;
  for (const auto& file : std::filesystem::directory_iterator(folder, ignored)) {
    const std::uint64_t size = file.file_size(gone);
    if (!gone) octets += size;
  }
  return octets;
}

using Contents = std::set<std::string>;  // the names of their folders

/// Of the others those stay that were needed last, and those in use.
void RemoveBeyond(std::uint64_t room, const std::filesystem::path& kept, const Contents& inUse) {
  for (const auto& [needed, folder] : AllKept(kept)) {
    room -= std::min(room, SizeOf(folder));
    if (room == 0 && !inUse.contains(folder.filename())) RemoveUnlessNeeded(folder, needed);
  }
}

/// On another thread, and nobody waits for it: among tens of thousands of files it takes seconds.
void TidyUp(const std::filesystem::path& kept, const Contents& inUse) {
  constexpr std::uint64_t kMost = 5ull << 30;
  RemoveOld(kept);
  RemoveBeyond(kMost, kept, inUse);
}

std::string PlaceIn(const std::filesystem::path& folder, const std::string& path,
                    const ContentFile& file) {
  return folder / file.sha256 / std::filesystem::path(path).filename();
}

struct Present {
  std::uint64_t size = 0;
  std::int64_t changed = 0;  // in nanoseconds
};

/// None if it isn't there.
std::optional<Present> Find(const std::string& place) {
  struct stat facts;
  if (stat(place.c_str(), &facts) != 0) return {};
  return Present{static_cast<std::uint64_t>(facts.st_size),
                 facts.st_mtim.tv_sec * 1'000'000'000 + facts.st_mtim.tv_nsec};
}

/// What this run knows of a file.
struct Known {
  std::optional<std::int64_t> looked;  // into what was changed last then
  bool isGood = false;
  std::uint64_t fetched = 0;  // what has come in this run takes so much of the disk
};
using AllKnown = std::map<std::string, Known>;  // by their places

AllKnown& TheKnown() {
  static auto* known = new AllKnown;
  return *known;
}

/// Nobody removes anything while another run tells what it needs.
class Turn : ProcessLock {
 public:
  Turn() : ProcessLock("fetched files", 2) {}
};

constexpr char kNeeded[] = "needed";

/// What this run may need.
Contents& TheNeeded() {
  static auto* needed = new Contents;
  return *needed;
}

/// Others read it for as long as this run lives. Where the disk has no room even for that, the list
/// is empty, and they take it that this run needs everything.
void Tell(Contents needed) {
  const Turn turn;
  const auto place = std::filesystem::path(ProcessFolder::Path()) / kNeeded;
  std::ofstream list(place);
  list << '\n';
  for (const auto& content : needed) list << content << '\n';
  list.close();
  std::error_code ignored;
  if (!list) std::filesystem::resize_file(place, 0, ignored);
  TheNeeded() = std::move(needed);
}

/// What any run may need that lives.
Contents NeededByAll() {
  Contents needed = TheNeeded();
  for (const auto& run : ProcessFolder::OfLiving()) {
    if (run == ProcessFolder::Path()) continue;  // its list may have found no room
    std::ifstream list(run / kNeeded);
    if (list && list.peek() == EOF) {
      for (const auto& [time, folder] : AllKept()) needed.insert(folder.filename());
    }
    for (std::string content; std::getline(list, content);) needed.insert(content);
  }
  return needed;
}

/// From now on. Their folders tell when they were needed last.
void Need(const DownloadCache::Files& files) {
  const auto folder = Folder();
  std::error_code missing;
  Contents needed;
  for (const auto& [path, file] : files) {
    if (TheNeeded().contains(file.sha256) || !needed.insert(file.sha256).second) continue;
    last_write_time(folder / file.sha256, Time::clock::now(), missing);
  }
  if (needed.empty()) return;
  needed.merge(Contents(TheNeeded()));
  Tell(std::move(needed));
}

Contents NeededAmong(const std::vector<const DownloadCache::Files*>& all) {
  Contents needed;
  for (const auto* files : all) {
    for (const auto& [path, file] : *files) {
      if (TheNeeded().contains(file.sha256)) needed.insert(file.sha256);
    }
  }
  return needed;
}

struct Verdict {
  std::string place;
  std::int64_t changed = 0;
  bool isGood = false;
};
using Verdicts = std::vector<Verdict>;

/// On another thread. What can't be read is fetched again as well.
Verdicts Judge(const std::map<std::string, ContentFile>& files) {
  Verdicts verdicts;
  for (const auto& [place, file] : files) {
    Verdict verdict{place, Find(place).value_or(Present()).changed};
    std::error_code ignored;
    try {
      verdict.isGood = ContentFile::Of(place) == file;
      if (Application::IsQuitting()) break;  // there may be no digests any more
      if (!verdict.isGood) std::filesystem::remove(place, ignored);
    } catch (const std::runtime_error&) {
    }
    verdicts.push_back(std::move(verdict));
  }
  return verdicts;
}

void Enter(const Verdicts& verdicts) {
  for (const Verdict& verdict : verdicts) {
    Known& known = TheKnown()[verdict.place];
    known.looked = verdict.changed;
    known.isGood = verdict.isGood;
  }
}

/// One that is under way.
struct Look {
  std::map<std::string, ContentFile> files;  // by their places
  std::future<Verdicts> verdicts;
  TaskSource<> end;
};
std::vector<std::shared_ptr<Look>>& TheLooks() {
  static auto* looks = new std::vector<std::shared_ptr<Look>>;
  return *looks;
}

void End(const std::shared_ptr<Look>& look) {
  if (look->verdicts.valid()) Enter(look->verdicts.get());
  std::erase(TheLooks(), look);
}

std::uint64_t KeptByEarlierRuns() {
  std::uint64_t octets = 0;
  for (const auto& [needed, folder] : AllKept()) octets += SizeOf(folder);
  for (const auto& [place, known] : TheKnown()) octets -= std::min(octets, known.fetched);
  return octets;
}

/// What can go once the person has gone on to these.
std::uint64_t FetchedInUseBeside(const DownloadCache::Files& files) {
  Contents beside = TheNeeded();
  for (const auto& [path, file] : files) beside.erase(file.sha256);
  std::uint64_t octets = 0;
  for (const auto& [place, known] : TheKnown()) {
    const std::filesystem::path folder = std::filesystem::path(place).parent_path();
    if (known.fetched > 0 && beside.contains(folder.filename())) octets += known.fetched;
  }
  return octets;
}

void Remove(const std::filesystem::path& folder) {
  std::error_code ignored;
  std::filesystem::remove_all(folder, ignored);
  const std::string start = folder.native() + '/';
  auto& known = TheKnown();
  for (auto at = known.lower_bound(start); at != known.end() && at->first.starts_with(start);) {
    DiskRoom::GiveBack(at->second.fetched);
    at = known.erase(at);
  }
}

}  // namespace

std::vector<std::string> DownloadCache::Folders() {
  return {Folder()};
}

bool DownloadCache::IsReady() {
  std::error_code ignored;
  std::filesystem::create_directories(Folder(), ignored);
  return access(Folder().c_str(), W_OK) == 0;
}

std::uint64_t DownloadCache::RoomFor(const ContentFile& file) {
  constexpr std::uint64_t kBlock = 4096;
  return (file.size + kBlock - 1) / kBlock * kBlock + kBlock;  // the last is the folder's
}

std::uint64_t DownloadCache::MakeRoom(std::uint64_t octets, const Files& files) {
  const std::uint64_t reserve = DiskRoom::Reserve(Folder());
  const std::uint64_t least =
      std::max(DiskRoom::ToLeave(Folder()), reserve - std::min(reserve, FetchedInUseBeside(files)));
  const auto hasRoom = [](std::uint64_t needed, std::uint64_t toLeave) {
    return DiskRoom::Has(Folder(), needed, toLeave);
  };
  if (octets == 0 || hasRoom(octets, DiskRoom::kMostToLeave)) return octets;
  // Else each run would take the most of what the last one has left.
  const std::uint64_t all = std::max(least, DiskRoom::Reserve(Folder(), KeptByEarlierRuns()));
  if (hasRoom(octets, all)) return octets;
  const Turn turn;
  const Contents inUse = NeededByAll();
  std::vector<std::filesystem::path> spare;  // what was needed last comes first
  std::uint64_t most = DiskRoom::Free(Folder());
  for (const auto& [needed, folder] : AllKept()) {
    if (inUse.contains(folder.filename())) continue;
    spare.push_back(folder);
    most += SizeOf(folder);
  }
  most -= std::min(most, least);
  if (most < octets) return most;
  for (; !spare.empty() && !hasRoom(octets, all); spare.pop_back()) Remove(spare.back());
  const std::uint64_t free = DiskRoom::Free(Folder());
  return std::min(octets, free - std::min(free, least));
}

bool DownloadCache::Clear() {
  for (const auto& [place, known] : std::exchange(TheKnown(), {})) {
    DiskRoom::GiveBack(known.fetched);
  }
  std::error_code error;
  std::filesystem::remove_all(Folder(), error);
  return !error;
}

std::filesystem::path DownloadCache::PlaceOf(const std::string& path, const ContentFile& file) {
  return PlaceIn(Folder(), path, file);
}

bool DownloadCache::Has(const std::string& path, const ContentFile& file) {
  const std::string place = PlaceOf(path, file);
  const auto present = Find(place);
  if (!present || present->size != file.size) return false;
  const auto known = TheKnown().find(place);
  return known == TheKnown().end() || known->second.looked != present->changed ||
         known->second.isGood;
}

Task<> DownloadCache::LookInto(const Files& files) {
  Need(files);
  const auto isKnown = [](const std::string& place, const Present& present) {
    const auto known = TheKnown().find(place);
    return known != TheKnown().end() && known->second.looked == present.changed;
  };
  const auto folder = Folder();
  std::map<std::string, ContentFile> unknown;
  for (const auto& [path, file] : files) {
    const std::string place = PlaceIn(folder, path, file);
    const auto present = Find(place);
    if (!present || present->size != file.size || isKnown(place, *present)) continue;
    unknown.emplace(place, file);
  }
  std::shared_ptr<Look> other;  // has begun with some of them
  for (const auto& look : TheLooks()) {
    const auto isInThere = [&](const auto& file) { return look->files.contains(file.first); };
    if (std::erase_if(unknown, isInThere) > 0) other = look;
  }
  if (other && unknown.empty()) return other->end.Get();
  static bool isTidy = false;
  if (!std::exchange(isTidy, true)) {
    Background::Post([folder, inUse = NeededByAll()] { TidyUp(folder, inUse); });
  }
  if (unknown.empty()) return {};
  if (Background::IsInPlace()) {
    Enter(Judge(unknown));
    return {};
  }
  const auto look = TheLooks().emplace_back(std::make_shared<Look>(std::move(unknown)));
  look->verdicts = std::async(std::launch::async, [look] {
    Verdicts verdicts;
    Guarded("Looking into what was fetched", nullptr, [&] { verdicts = Judge(look->files); });
    MainThread::Post([look] {
      End(look);
      look->end.Succeed();
    });
    return verdicts;
  });
  return look->end.Get();
}

void DownloadCache::AwaitLook() {
  if (!TheLooks().empty()) End(std::shared_ptr(TheLooks().back()));
}

void DownloadCache::Add(const std::string& path, const ContentFile& file) {
  const std::string place = PlaceOf(path, file);
  Enter({{place, Find(place).value_or(Present()).changed, true}});
  Known& known = TheKnown()[place];
  DiskRoom::GiveBack(std::exchange(known.fetched, RoomFor(file)));
  DiskRoom::Take(known.fetched);
}

void DownloadCache::LeaveAllBut(const std::vector<const Files*>& inUse) {
  Contents needed = NeededAmong(inUse);
  if (needed.size() < TheNeeded().size()) Tell(std::move(needed));
}

bool DownloadCache::Leave(const std::vector<const Files*>& left,
                          const std::vector<const Files*>& inUse) {
  Contents needed = TheNeeded();
  for (const auto& content : NeededAmong(left)) needed.erase(content);
  needed.merge(NeededAmong(inUse));
  if (needed.size() == TheNeeded().size()) return false;
  Tell(std::move(needed));
  return true;
}

}  // namespace engine
