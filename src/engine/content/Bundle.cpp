/*
 * Packs a folder into one JSON text with Base64 files, and unpacks such a text into a folder that
 * the asset lookup then searches. Opening first makes room on the disk, then writes in another
 * thread below a folder named by the hash of the octets, and registers that folder once the thread
 * is done. An open Bundle keeps just the list of its locations and loads by their keys. TakePlace
 * remembers which folder counts for a name, so that assets of different content under the same
 * name are released.
 */
#include "engine/content/Bundle.h"

#include <fstream>
#include <map>
#include <stdexcept>

#include "engine/content/DownloadCache.h"
#include "engine/core/Visit.h"
#include "engine/json/JsonForm.h"
#include "engine/loop/Allowance.h"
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

// The form of the JSON text. The paths are relative to the bundle's folder, and the map sorts
// them, so the same files give the same octets and thus the same hash.
struct Packed {
  std::string name;
  std::map<std::string, std::string> files;
};
BOOST_DESCRIBE_STRUCT(Packed, (), (name, files))

/// Whoever opened one of that name before may have made something of it.
void TakePlace(const std::string& folder, const fs::path& root) {
  // Never deleted. The address of an entry is handed on below, and it stays valid while other
  // bundles are added, because a map doesn't move its entries.
  static auto& places = *new std::map<std::string, fs::path>;
  fs::path& place = places[folder];
  const auto release = [folder] {
    ReleaseTemplatesBelow(folder);
    Assets::ReleaseBelow(folder);
  };
  // The first time there is nothing to release, and the same content opened again has the same
  // root and keeps what was loaded.
  if (!place.empty() && place != root) release();
  place = root;
  Visit::Changes(&place, release);
}

bool StaysInside(const fs::path& path) {
  const auto leaves = [](const fs::path& step) { return step == ".."; };
  // Whole steps are compared, so "a..b" may pass while "a/../b" doesn't, even though it would end
  // inside. A zero octet would end the path early for the system.
  return !path.empty() && path.is_relative() && std::ranges::none_of(path, leaves) &&
         path.native().find('\0') == std::string::npos;
}

/// What is only for this process needn't outlast a crash of the machine, so no disk is waited for.
void Write(const fs::path& file, const std::string& content) {
  fs::create_directories(file.parent_path());
  std::ofstream stream(file, std::ios::binary);
  stream << content;
  // Closed before the check, since the last octets may fail only when the buffer is written out.
  stream.close();
  if (!stream) throw std::runtime_error(file.string() + " can't be written");
}

/// Of the disk. Many small files take far more than their octets.
std::uint64_t RoomFor(const std::string& base64) {
  constexpr std::uint64_t kBlock = 4096;
  // Rounds up to whole blocks: 8 characters are 6 octets and count as 4096. An empty file counts
  // as one block, and one of exactly 4096 octets as two.
  return (base64.size() / 4 * 3 / kBlock + 1) * kBlock;
}

/// Others write at the same time, so it asks for room again before each file. Answers how much they
/// take.
std::uint64_t WriteAll(const std::map<std::string, std::string>& files, const fs::path& folder,
                       std::uint64_t toLeave) {
  std::uint64_t all = 0;
  for (const auto& [path, text] : files) all += RoomFor(text);
  // What is still to be written. Each check asks for the rest alone, as the files before it
  // already take their room.
  std::uint64_t left = all;
  for (const auto& [path, text] : files) {
    Allowance::Check();
    const auto content = FromBase64(text);
    // Checked before the paths are joined: an absolute path would replace the folder in folder /
    // path altogether.
    if (!content || !StaysInside(path)) {
      throw std::runtime_error("the bundle has a file that can't be: " + path);
    }
    if (!DiskRoom::Has(folder, left, toLeave)) throw std::runtime_error(DiskRoom::kNone);
    Write(folder / path, *content);
    left -= RoomFor(text);
  }
  return all;
}

struct Unpacked {
  fs::path root;
  ContentCatalog content;
  std::uint64_t taken = 0;  // of the disk
};

/// On another thread. Each has a folder that is named by its content, and which is whole when it
/// appears: two may unpack the same.
Unpacked UnpackBelow(const fs::path& folder, const std::string& octets, std::uint64_t toLeave) {
  const auto packed = FromJson<Packed>(ParseJson(octets));
  if (!StaysInside(packed.name)) throw std::runtime_error("the bundle has no good name");
  const std::string name = "bundles/" + packed.name;
  const fs::path root = folder / ToHex(Sha256(octets));
  // Lies beside the final folder, so that the rename stays within one file system and shows the
  // folder whole or not at all.
  const fs::path part = folder / NewGuidDigits();
  std::uint64_t taken = 0;
  std::error_code ignored;
  try {
    if (!exists(root)) taken = WriteAll(packed.files, part / name, toLeave);
    // Fails harmlessly where the root is there already: either nothing was written, or another
    // thread was faster with the same content. The part is then removed below.
    fs::rename(part, root, ignored);
  } catch (...) {
    fs::remove_all(part, ignored);
    throw;
  }
  fs::remove_all(part, ignored);
  return {root, ContentCatalog::Of(root, name), taken};
}

}  // namespace

std::string Bundle::Pack(const fs::path& folder) {
  // Makes "." or a link into the real folder, whose name becomes the bundle's.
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
  DownloadCache::MakeRoom(size, {});
  DiskRoom::Need(folder, size);
  // Worked out here and handed over as a number, since the rest of the work runs on another
  // thread. There WriteAll asks for the room of the unpacked files, which size doesn't tell.
  const auto unpack = [=, toLeave = DiskRoom::ToLeave(folder)] {
    return UnpackBelow(folder, read(), toLeave);
  };
  const auto work = InBackground(unpack, IfLeft::IsGivenUp);
  const auto [root, content, taken] = co_await work;
  DiskRoom::Take(taken);
  TakePlace(content.folder, root);
  // Taken out first, so a bundle that is opened again is entered anew and not a second time.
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
  // A size that can't be told counts as 0; the failure then comes from ReadFile and through the
  // task.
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
    // Just the last step of the key is compared. If several folders have a template of that name,
    // the first location wins.
    const bool isMeant = fs::path(location.asset).filename() == name;
    if (isMeant && location.kind == ContentKind::Template) return Template(location.asset);
  }
  return nullptr;
}

}  // namespace engine
