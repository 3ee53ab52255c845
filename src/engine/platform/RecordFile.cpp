#include "engine/platform/RecordFile.h"

#include "engine/core/Console.h"
#include "engine/platform/Files.h"
#include "engine/platform/ProcessLock.h"

namespace engine {

namespace {

/// Null when there is none, or when it is damaged; then the second says how.
std::pair<Json, std::string> Parse(const std::filesystem::path& file) {
  if (!exists(file)) return {};
  try {
    Json json = ParseJson(ReadFile(file));
    if (json.IsObject()) return {std::move(json), ""};
    return {nullptr, "no object"};
  } catch (const JsonError& error) {
    return {nullptr, error.what()};
  }
}

}  // namespace

Json RecordFile::Read() const {
  if (auto [json, damage] = Parse(file_); damage.empty()) return json;
  const ProcessLock lock(file_.string() + " is damaged", 5);
  const auto [json, damage] = Parse(file_);
  if (damage.empty()) return json;  // another process has mended it meanwhile

  const std::string what = file_.string() + " can't be understood (" + damage +
                           "). It is put aside as " + PutAside().string() + ", and ";
  Json last = Parse(Copy()).first;
  if (last.IsNull()) {
    LogError(what + "what it held is forgotten.");
    return last;
  }
  LogError(what + "what was last saved counts.");
  rename(Copy(), file_);  // a full disk can't hinder that
  RenewCopy();
  return last;
}

void RecordFile::Write(std::string_view text) const {
  WriteFile(file_, text);
  RenewCopy();
}

/// Without one, the file itself is still good.
void RecordFile::RenewCopy() const {
  std::error_code ignored;
  copy_file(file_, Copy(), std::filesystem::copy_options::overwrite_existing, ignored);
}

/// Somebody may still want to mend it.
std::filesystem::path RecordFile::PutAside() const {
  std::string aside = file_.string() + ".broken";
  for (int i = 2; std::filesystem::exists(aside); ++i) {
    aside = file_.string() + '.' + std::to_string(i) + ".broken";
  }
  rename(file_, aside);
  return aside;
}

}  // namespace engine
