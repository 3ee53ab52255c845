#include "engine/platform/KeyFile.h"

#include <sys/stat.h>

#include <algorithm>
#include <set>
#include <stdexcept>

#include "engine/platform/ProcessLock.h"

namespace engine {

Json KeyFile::Get(std::string_view key) {
  if (const auto changed = changes_.find(key); changed != changes_.end()) return changed->second;
  if (deletedAll_) return {};
  ReadIfChanged();
  const auto saved = saved_.find(key);
  return saved == saved_.end() ? Json() : saved->second;
}

int KeyFile::Count(std::string_view start) {
  ReadIfChanged();
  std::set<std::string_view> keys;
  const auto add = [&](const Values& values) {
    const auto isMeant = [&](const auto& each) { return each->first.starts_with(start); };
    for (auto at = values.lower_bound(start); at != values.end() && isMeant(at); ++at) {
      keys.insert(at->first);
    }
  };
  add(saved_);
  add(changes_);
  return static_cast<int>(
      std::ranges::count_if(keys, [&](auto key) { return !Get(key).IsNull(); }));
}

void KeyFile::Set(std::string_view key, Json value) {
  changes_.insert_or_assign(std::string(key), std::move(value));
}

void KeyFile::DeleteAll() {
  changes_.clear();
  deletedAll_ = true;
}

void KeyFile::Save() {
  if (changes_.empty() && !deletedAll_) return;
  const std::string name = file_.Path().string();
  const ProcessLock lock(name, 5);
  if (!lock.IsHeld()) throw std::runtime_error(name + " can't be locked");
  const Values before = Read();
  Values values = deletedAll_ ? Values() : before;
  for (const auto& [key, value] : changes_) {
    if (value.IsNull()) {
      values.erase(key);
    } else {
      values.insert_or_assign(key, value);
    }
  }
  if (values != before) {
    Json::Object members;
    for (const auto& [key, value] : values) members.push_back({key, value});
    file_.Write(WriteJson(members, JsonStyle::Indented) + '\n');
  }
  saved_ = std::move(values);
  version_ = Present();
  changes_.clear();
  deletedAll_ = false;
}

KeyFile::Version KeyFile::Present() const {
  struct stat facts;
  if (stat(file_.Path().c_str(), &facts) != 0) return {};
  return {facts.st_ino, facts.st_mtim.tv_sec * 1'000'000'000 + facts.st_mtim.tv_nsec,
          facts.st_size};
}

void KeyFile::ReadIfChanged() {
  const Version present = Present();
  if (present == version_) return;
  saved_ = Read();
  version_ = present;
}

KeyFile::Values KeyFile::Read() const {
  Values values;
  const Json json = file_.Read();
  for (const auto& [key, value] : json.Members()) values.insert_or_assign(key, value);
  return values;
}

}  // namespace engine
