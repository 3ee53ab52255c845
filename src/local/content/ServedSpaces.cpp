#include "local/content/ServedSpaces.h"

#include <sys/stat.h>

#include <ctime>
#include <map>
#include <mutex>
#include <set>

#include "engine/content/ContentCatalog.h"
#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "engine/platform/Files.h"
#include "engine/platform/Locales.h"
#include "engine/text/Format.h"
#include "engine/web/ServedFolder.h"

namespace zevrin::local {

namespace fs = std::filesystem;

namespace {

constexpr char kCatalog[] = "catalog.json";
constexpr char kShaders[] = "preload-shaders";  // with what models are drawn with

engine::Json InLanguage(const engine::Json& text, const std::string& language) {
  if (!text.IsObject()) return text;
  if (text.Find(language)) return text[language];
  const auto* locale = engine::Locales::Named(language);
  if (locale && text.Members().size() > 1) {
    engine::Locales::TellOfMissing(*locale, text["en"].Text());
  }
  return text["en"];
}

/// In the order of their names, with those where it may not look.
std::set<fs::path> FoldersOf(const fs::path& assets) {
  std::set<fs::path> folders;
  for (const auto& entry : fs::directory_iterator(assets / "spaces")) {
    const bool isHidden = engine::ContentCatalog::IsHidden(entry.path().filename());
    std::error_code closed;
    const auto type = entry.status(closed).type();
    const bool isFolder = type == fs::file_type::directory || type == fs::file_type::none;
    if (isFolder && !isHidden) folders.insert(entry);
  }
  return folders;
}

/// What its author says of it. Throws when that describes none, or another space.
engine::Json DescriptionOf(const fs::path& folder, const std::set<std::string>& taken) {
  auto space = engine::ParseJson(engine::ReadFile(folder / "space.json"));
  if (!space.IsObject()) throw std::runtime_error("expected an object");
  // Who copies a space to begin with may leave its name as it was.
  const std::string name = space["engine_name"].Text();
  if (name.empty()) throw std::runtime_error("engine_name is missing");
  const bool isOthers = !name.empty() && folder.filename() != name &&
                        fs::exists(folder.parent_path() / name / "space.json");
  if (isOthers || taken.contains(name)) {
    throw std::runtime_error("engine_name: another space is called \"" + name + '"');
  }
  return space;
}

std::string CatalogOf(const fs::path& assets, const fs::path& folder,
                      const engine::ContentCatalog::Choice& isGiven = nullptr) {
  return WriteJson(engine::ToJson(engine::ContentCatalog::Of(assets, folder, isGiven)));
}

/// Tells whether anything in a folder has changed, without reading the files.
struct FolderState {
  std::string files;
  std::time_t changed = 0;  // for the last time

  explicit FolderState(const fs::path& folder) {
    for (const auto& path : engine::ContentCatalog::FilesIn(folder)) {
      struct stat file {};
      if (stat(path.c_str(), &file) != 0) continue;
      files += engine::Format("{0} {1} {2} {3}\n", path.string(), file.st_size, file.st_ctim.tv_sec,
                              file.st_ctim.tv_nsec);
      changed = std::max(changed, file.st_ctim.tv_sec);
    }
  }
};

/// As it is made anew only when something has changed: its films may be large, and everybody who
/// enters the space asks for it.
std::string KnownCatalogOf(const fs::path& assets, const fs::path& folder, const fs::path& space) {
  constexpr std::time_t kSettled = 2;  // seconds; no clock of a disk is coarser
  struct Known {
    std::mutex mutex;  // one thread reads the films of a space
    std::string files, catalog;
  };
  static std::mutex mutex;
  static auto* all = new std::map<fs::path, Known>;
  std::unique_lock search(mutex);
  auto& known = (*all)[assets / folder];
  search.unlock();
  const std::lock_guard lock(known.mutex);
  const auto now = std::time(nullptr);
  FolderState state(assets / folder);
  if (!known.catalog.empty() && state.files == known.files) return known.catalog;
  // Whoever doesn't get a file that is listed can't enter.
  const auto isGiven = [&, served = engine::ServedFolder(assets / space)](const fs::path& file) {
    const bool isInside = served.Find(file.lexically_relative(assets / space)).has_value();
    if (!isInside) engine::LogError(file.string() + " leads out of the space, so nobody gets it");
    return isInside;
  };
  const auto catalog = CatalogOf(assets, folder, isGiven);
  const bool isSettled = state.changed + kSettled < now;
  known.files = std::move(state.files);
  known.catalog = isSettled ? catalog : "";
  return catalog;
}

}  // namespace

ServedSpaces::ServedSpaces(const fs::path& assets) : assets_(assets) {}

engine::HttpResponse ServedSpaces::operator()(const engine::HttpRequest& request) const {
  const fs::path path =
      fs::path(request.wildcards.empty() ? "" : request.wildcards.back()).lexically_normal();
  // "spaces/Rooftop/...": the space's own folder bounds what can be had of it.
  const fs::path inSpaces = path.lexically_relative("spaces");
  if (std::distance(inSpaces.begin(), inSpaces.end()) < 2) return 404;
  if (engine::ContentCatalog::IsHidden(inSpaces)) return 404;  // ".." is, too
  const fs::path space = "spaces" / *inSpaces.begin();
  if (path.filename() != kCatalog) {
    engine::HttpRequest file = request;
    file.wildcards = {path.lexically_relative(space)};
    return engine::ServedFolder(assets_ / space)(file);
  }
  if (!fs::is_directory(assets_ / path.parent_path())) return 404;
  engine::HttpResponse catalog;
  catalog.later = [assets = assets_, folder = path.parent_path(), space] {
    return KnownCatalogOf(assets, folder, space);
  };
  return catalog;
}

engine::Json ServedSpaces::List(const fs::path& assets, const std::string& language) {
  engine::Json spaces = engine::Json::List();
  std::set<std::string> names;
  for (const auto& folder : FoldersOf(assets)) {
    try {
      if (!fs::exists(folder / "space.json")) continue;
      auto space = DescriptionOf(folder, names);
      names.insert(space["engine_name"].Text());
      space.Set("description", InLanguage(space["description"], language));
      space.Set("module_link", "spaces/" + folder.filename().string() + '/' + kCatalog);
      spaces.Add(std::move(space));
    } catch (const std::exception& mistake) {
      engine::LogError((folder / "space.json").string() + ": " + mistake.what());
    }
  }
  return spaces;
}

std::vector<fs::path> ServedSpaces::WriteCatalogs(const fs::path& assets) {
  std::vector<fs::path> catalogs;
  auto folders = FoldersOf(assets);
  if (fs::is_directory(assets / kShaders)) folders.insert(assets / kShaders);
  for (const auto& folder : folders) {
    const auto& file = catalogs.emplace_back(folder / kCatalog);
    engine::WriteFile(file, CatalogOf(assets, folder.lexically_relative(assets)));
    // Web servers are other users.
    fs::permissions(file, fs::perms::group_read | fs::perms::others_read, fs::perm_options::add);
  }
  if (catalogs.empty()) throw std::runtime_error((assets / "spaces").string() + " is empty");
  return catalogs;
}

}  // namespace zevrin::local
