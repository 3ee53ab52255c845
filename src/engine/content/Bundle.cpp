#include "engine/content/Bundle.h"

#include <map>
#include <stdexcept>

#include "engine/json/JsonForm.h"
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

}  // namespace

std::string Bundle::Pack(const fs::path& folder) {
  const fs::path whole = fs::canonical(folder);
  Packed packed{whole.filename(), {}};
  for (const auto& [path, file] : ContentCatalog::Of(whole.parent_path(), packed.name).files) {
    packed.files[path] = ToBase64(ReadFile(whole / path));
  }
  return WriteJson(ToJson(packed));
}

Bundle Bundle::Open(std::string_view octets) {
  const auto packed = FromJson<Packed>(ParseJson(octets));
  if (!StaysInside(packed.name)) throw std::runtime_error("the bundle has no good name");
  const fs::path root = fs::path(ProcessFolder::Path()) / "unpacked" / ToHex(Sha256(octets));
  const std::string folder = "bundles/" + packed.name;
  DiskRoom::Need(root, octets.size());
  for (const auto& [path, text] : packed.files) {
    const auto content = FromBase64(text);
    if (!content || !StaysInside(path)) {
      throw std::runtime_error("the bundle has a file that can't be: " + path);
    }
    WriteFile(root / folder / path, *content);
  }
  TakePlace(folder, root);
  Assets::RemoveFolder(root);
  Assets::AddFolder(root);
  Foreign::AddFolder(root);
  Bundle bundle;
  bundle.locations_ = ContentCatalog::Of(root, folder).Locations();
  return bundle;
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
