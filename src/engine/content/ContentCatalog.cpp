/*
 * Describes content files by size and SHA-256 and turns their paths into the keys by which they
 * are found. A catalog is made from a folder, from the program's own asset folders or from JSON
 * text; each way first fills `files` and then calls Locate() once, which derives the locations
 * that Find() searches. What comes from JSON is checked before a location is made of it.
 */
#include "engine/content/ContentCatalog.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

#include "engine/json/JsonForm.h"
#include "engine/scene/Asset.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/text/Texts.h"
#include "engine/web/Address.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

// Normalizing must change nothing, so "a/../b", which becomes "b", fails. "../a" stays as it is
// but starts with "..", and "/a" isn't relative.
bool IsBelowItsFolder(const std::string& path) {
  const fs::path normal = fs::path(path).lexically_normal();
  return !path.empty() && normal == path && normal.is_relative() && *normal.begin() != "..";
}

bool IsSha256(const std::string& text) {
  return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == text.npos;
}

}  // namespace

ContentFile ContentFile::Of(const fs::path& file) {
  std::ifstream stream(file, std::ios::binary);
  std::string part(1 << 16, 0);
  Sha256Digest digest;
  std::uint64_t size = 0;
  while (stream) {
    stream.read(part.data(), static_cast<std::streamsize>(part.size()));
    const auto count = static_cast<std::size_t>(stream.gcount());
    digest.Add(std::string_view(part).substr(0, count));
    size += count;
  }
  // The last read comes up short and sets eof as well as fail, after which its octets are still
  // added. A file that didn't open has no eof and ends here.
  if (!stream.eof()) throw std::runtime_error(file.string() + " can't be read");
  return {size, ToHex(digest.Finish())};
}

bool ContentCatalog::IsHidden(const fs::path& path) {
  return std::ranges::any_of(path,
                             [](const fs::path& part) { return part.native().starts_with('.'); });
}

std::vector<fs::path> ContentCatalog::FilesIn(const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code none;  // a folder that isn't there has no files
  for (fs::recursive_directory_iterator each(folder, none), end; each != end; ++each) {
    if (IsHidden(each->path().filename())) {
      // Must come before the iterator steps on, which would open the folder and throw if it can't
      // be read.
      each.disable_recursion_pending();
    } else if (each->is_regular_file(none)) {
      files.push_back(each->path());
    }
  }
  return files;
}

ContentCatalog ContentCatalog::Of(const fs::path& root, const std::string& folder,
                                  const Choice& isGiven) {
  ContentCatalog catalog;
  catalog.folder = folder;
  for (const auto& file : FilesIn(root / folder)) {
    const std::string path = file.lexically_relative(root / folder);
    if (path.find('/') == path.npos || (isGiven && !isGiven(file))) continue;
    catalog.files[path] = ContentFile::Of(file);
  }
  catalog.Locate();
  return catalog;
}

ContentCatalog ContentCatalog::BuiltIn() {
  ContentCatalog catalog;
  for (const auto& folder : Assets::Folders()) {
    for (const char* kind : {"scenes", "templates"}) {
      for (const auto& file : FilesIn(folder / kind)) {
        // Locate() needs only the path, so the entry stays empty.
        catalog.files[file.lexically_relative(folder)];
      }
    }
  }
  catalog.Locate();
  catalog.files.clear();  // there is nothing to fetch
  return catalog;
}

ContentCatalog ContentCatalog::Read(std::string_view json, std::string address) {
  const Json document = ParseJson(json);
  if (!document["files"].IsObject()) throw std::runtime_error("it lists no files");
  auto catalog = FromJson<ContentCatalog>(document);
  catalog.address = std::move(address);
  if (!IsBelowItsFolder(catalog.folder)) throw std::runtime_error("its folder has no good name");
  for (const auto& [path, file] : catalog.files) {
    if (!IsBelowItsFolder(path) || !IsSha256(file.sha256)) {
      throw std::runtime_error("it lists a file that can't be: " + path);
    }
  }
  catalog.Locate();
  return catalog;
}

// Appends to `locations_`, so a second call would list everything twice.
void ContentCatalog::Locate() {
  for (const auto& [path, file] : files) {
    const bool isJson = path.ends_with(".json");
    // Cuts at the first dot of the file name, not of a folder: "v1.2/a.tar.gz" gives "v1.2/a".
    // Without a slash, npos + 1 wraps to 0, the start.
    const std::string inside = path.substr(0, path.find('.', path.rfind('/') + 1));
    const std::string asset = folder.empty() ? inside : folder + '/' + inside;
    if (isJson && path.starts_with("scenes/")) {
      locations_.push_back({asset.substr(asset.rfind('/') + 1), asset, ContentKind::Scene});
    } else if (isJson && path.starts_with("templates/")) {
      locations_.push_back({asset, asset, ContentKind::Template});
    } else {
      locations_.push_back({asset, asset, ContentKind::Asset});
    }
  }
}

std::vector<ContentLocation> ContentCatalog::Find(std::string_view key,
                                                  std::optional<ContentKind> kind) const {
  const auto isMeant = [&](const ContentLocation& location) {
    if (kind && location.kind != *kind) return false;
    // The index is at most size() after starts_with(), and there a string holds a null character.
    // The slash keeps "spaces/Roof" from matching "spaces/Rooftop/scenes/Rooftop".
    const bool isBelow = location.asset.starts_with(key) && location.asset[key.size()] == '/';
    return location.key == key || location.asset == key || isBelow;
  };
  std::vector<ContentLocation> found;
  std::ranges::copy_if(locations_, std::back_inserter(found), isMeant);
  return found;
}

std::string ContentCatalog::AddressOf(const std::string& path) const {
  // The query goes first, since a slash in it would mislead rfind(). Steps are encoded singly to
  // keep the slashes between them.
  const auto catalog = WithoutQuery(address);
  std::string file(catalog.substr(0, catalog.rfind('/')));
  for (const auto& step : Split(path, "/")) file += '/' + PercentEncode(step);
  return file;
}

}  // namespace engine
