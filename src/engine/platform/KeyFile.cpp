/*
 * Keeps JSON values by key in one file and gathers changes in memory until they are saved. A value
 * may stand in three layers, newest first: changes_, not yet on its way; leaving_, being written
 * in the background; and saved_, as last read or written. Write() reads the file again under a
 * lock and merges the changes into it, so that what other processes have saved stays. EndSaving()
 * has to take in one background save before the next begins.
 */
#include "engine/platform/KeyFile.h"

#include <sys/stat.h>

#include <algorithm>
#include <chrono>
#include <set>
#include <stdexcept>
#include <utility>

#include "engine/core/Guard.h"
#include "engine/loop/Background.h"
#include "engine/platform/ProcessLock.h"

namespace engine {

void KeyFile::Changes::Add(Changes later) {
  // Whatever was set before is deleted by it, so nothing of the earlier changes needs to stay.
  if (later.deletedAll) return void(*this = std::move(later));
  for (auto& [key, value] : later.values) values.insert_or_assign(key, std::move(value));
}

void KeyFile::Changes::ApplyTo(Values& all) const {
  // Comes first, because the values were set after the deletion. Null stands for a deleted key:
  // a=1, b=2 with the changes a=null, c=3 become b=2, c=3.
  if (deletedAll) all.clear();
  for (const auto& [key, value] : values) {
    if (value.IsNull()) {
      all.erase(key);
    } else {
      all.insert_or_assign(key, value);
    }
  }
}

Json KeyFile::Get(std::string_view key) {
  // Moves a finished save out of leaving_, into saved_ or, after a failure, back into changes_.
  if (!IsSaving()) EndSaving();
  for (const Changes* changes : {&changes_, &leaving_}) {
    const auto changed = changes->values.find(key);
    if (changed != changes->values.end()) return changed->second;
    // Older layers may still have the key, but it was deleted with all others.
    if (changes->deletedAll) return {};
  }
  ReadIfChanged();
  const auto saved = saved_.values.find(key);
  return saved == saved_.values.end() ? Json() : saved->second;
}

int KeyFile::Count(std::string_view start) {
  ReadIfChanged();
  std::set<std::string, std::less<>> keys;
  for (const Values* values : {&saved_.values, &leaving_.values, &changes_.values}) {
    for (auto at = values->lower_bound(start); at != values->end() && at->first.starts_with(start);
         ++at) {
      keys.insert(at->first);
    }
  }
  // A key found in one layer may be deleted in a newer one, so Get() decides: a1 and a2 saved,
  // then a2=null and a3=5 changed, count as 2.
  return static_cast<int>(
      std::ranges::count_if(keys, [&](const auto& key) { return !Get(key).IsNull(); }));
}

void KeyFile::Set(std::string_view key, Json value) {
  changes_.values.insert_or_assign(std::string(key), std::move(value));
}

void KeyFile::DeleteAll() {
  changes_ = {.values = {}, .deletedAll = true};
}

void KeyFile::Save() {
  EndSaving();
  if (changes_.IsEmpty()) return;
  // If this throws, changes_ is still complete for another try.
  saved_ = Write(file_, changes_);
  changes_ = {};
}

bool KeyFile::BeginSaving() {
  if (IsSaving()) return false;
  EndSaving();
  if (changes_.IsEmpty()) return true;
  leaving_ = std::exchange(changes_, {});
  // The task works on copies, so changes_ and saved_ can be used meanwhile.
  saving_ = std::async([file = file_, changes = leaving_] { return Write(file, changes); });
  if (Background::IsInPlace()) saving_.wait();
  return true;
}

bool KeyFile::IsSaving() const {
  return saving_.valid() &&
         saving_.wait_for(std::chrono::seconds(0)) == std::future_status::timeout;
}

/// Waits for it. What couldn't be written is pending again.
void KeyFile::EndSaving() {
  if (!saving_.valid()) return;
  Changes left = std::exchange(leaving_, {});
  if (Guarded("Saving in the background", nullptr, [&] { saved_ = saving_.get(); })) return;
  // The failed changes are the older ones, so the newer go on top: a=1 that failed and a=2 set
  // since leave a=2.
  left.Add(std::move(changes_));
  changes_ = std::move(left);
}

KeyFile::Content KeyFile::Write(const RecordFile& file, const Changes& changes) {
  const std::string name = file.Path().string();
  // Held from reading to writing; otherwise two processes could start from the same content and
  // the later one would undo the other's changes.
  const ProcessLock lock(name, 5);
  if (!lock.IsHeld()) throw std::runtime_error(name + " can't be locked");
  const Values before = Read(file);
  Values values = before;
  changes.ApplyTo(values);
  if (values != before) {
    Json::Object members;
    for (const auto& [key, value] : values) members.push_back({key, value});
    file.Write(WriteJson(members, JsonStyle::Indented) + '\n');
  }
  return {std::move(values), VersionOf(file)};
}

KeyFile::Version KeyFile::VersionOf(const RecordFile& file) {
  struct stat facts;
  if (stat(file.Path().c_str(), &facts) != 0) return {};
  return {facts.st_ino, facts.st_mtim.tv_sec * 1'000'000'000 + facts.st_mtim.tv_nsec,
          facts.st_size};
}

void KeyFile::ReadIfChanged() {
  // Taken before reading: if the file changes in between, the versions differ next time and it is
  // read again.
  const Version present = VersionOf(file_);
  if (present != saved_.version) saved_ = {Read(file_), present};
}

KeyFile::Values KeyFile::Read(const RecordFile& file) {
  Values values;
  const Json json = file.Read();
  for (const auto& [key, value] : json.Members()) values.insert_or_assign(key, value);
  return values;
}

}  // namespace engine
