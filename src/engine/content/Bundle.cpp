#include "engine/content/Bundle.h"

#include <fstream>
#include <map>
#include <stdexcept>

#include "engine/json/JsonForm.h"
#include "engine/loop/Background.h"
#include "engine/platform/Files.h"
#include "engine/platform/ProcessFolder.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneFile.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/web/DiskRoom.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

struct Packed {
  std::string name;
  std::map<std::string, std::string> files;
};
BOOST_DESCRIBE_STRUCT(Packed, (), (name, files))

/// Whoever opened one of that name before may have made something of it.
void TakePlace(const std::string& folder, const fs::path& root) {
  static auto& places = *new std::map<std::string, fs::path>;
  fs::path& place = places[folder];
  if (!place.empty() && place != root) {
    ReleaseTemplatesBelow(folder);
    Assets::ReleaseBelow(folder);
  }
  place = root;
}

bool StaysInside(const fs::path& path) {
  const auto leaves = [](const fs::path& step) { return step == ".."; };
  return !path.empty() && path.is_relative() && std::ranges::none_of(path, leaves) &&
         path.native().find('\0') == std::string::npos;
}

/// What is only for this process needn't outlast a crash of the machine, so no disk is waited for.
void Write(const fs::path& file, const std::string& content) {
  fs::create_directories(file.parent_path());
  std::ofstream stream(file, std::ios::binary);
  stream << content;
  stream.close();
  if (!stream) throw std::runtime_error(file.string() + " can't be written");
}

void WriteAll(const std::map<std::string, std::string>& files, const fs::path& folder) {
  for (const auto& [path, text] : files) {
    const auto content = FromBase64(text);
    if (!content || !StaysInside(path)) {
      throw std::runtime_error("the bundle has a file that can't be: " + path);
    }
    Write(folder / path, *content);
  }
}

struct Unpacked {
  fs::path root;
  ContentCatalog content;
};

/// On another thread. Each has a folder that is named by its content, and which is whole when it
/// appears: two may unpack the same.
Unpacked UnpackBelow(const fs::path& folder, const std::string& octets) {
  const auto packed = FromJson<Packed>(ParseJson(octets));
  if (!StaysInside(packed.name)) throw std::runtime_error("the bundle has no good name");
  const std::string name = "bundles/" + packed.name;
  const fs::path root = folder / ToHex(Sha256(octets));
  const fs::path part = folder / NewGuidDigits();
  std::error_code ignored;
  try {
    if (!exists(root)) WriteAll(packed.files, part / name);
    fs::rename(part, root, ignored);
  } catch (...) {
    fs::remove_all(part, ignored);
    throw;
  }
  fs::remove_all(part, ignored);
  return {root, ContentCatalog::Of(root, name)};
}

}  // namespace

std::string Bundle::Pack(const fs::path& folder) {
  const fs::path whole = fs::canonical(folder);
  Packed packed{whole.filename(), {}};
  for (const auto& [path, file] : ContentCatalog::Of(whole.parent_path(), packed.name).files) {
    packed.files[path] = ToBase64(ReadFile(whole / path));
  }
  return WriteJson(ToJson(packed));
}

template <class Read>
Task<Bundle> Bundle::OpenWhenRead(std::uint64_t size, Read read) {
  const fs::path folder = fs::path(ProcessFolder::Path()) / "unpacked";
  DiskRoom::Need(folder, size);
  const auto work = InBackground([=] { return UnpackBelow(folder, read()); }, IfLeft::IsGivenUp);
  const auto [root, content] = co_await work;
  DiskRoom::Take(size);
  TakePlace(content.folder, root);
  Assets::RemoveFolder(root);
  Assets::AddFolder(root);
  Foreign::AddFolder(root);
  Bundle bundle;
  bundle.locations_ = content.Locations();
  co_return bundle;
}

Task<Bundle> Bundle::Open(fs::path file) {
  std::error_code missing;  // reading it tells
  const auto size = fs::file_size(file, missing);
  return OpenWhenRead(missing ? 0 : size, [file] { return ReadFile(file); });
}

Task<Bundle> Bundle::Unpack(std::string octets) {
  return OpenWhenRead(octets.size(), [octets] { return octets; });
}

std::vector<std::string> Bundle::ScenePaths() const {
  std::vector<std::string> paths;
  for (const auto& location : locations_) {
    if (location.kind == ContentKind::Scene) paths.push_back(location.asset);
  }
  return paths;
}

void Bundle::LoadAllAssets() const {
  for (const auto& location : locations_) {
    if (location.kind == ContentKind::Asset) Assets::Load(location.asset);
    if (location.kind == ContentKind::Template) Template(location.asset);
  }
}

SceneObject* Bundle::FindTemplate(std::string_view name) const {
  for (const auto& location : locations_) {
    const bool isMeant = fs::path(location.asset).filename() == name;
    if (isMeant && location.kind == ContentKind::Template) return Template(location.asset);
  }
  return nullptr;
}

}  // namespace engine
