/*
 * Finds assets by key, reads them and remembers them. Load() answers from byKey or lets ReadAny()
 * try the loaders, then a JSON file, then a maker; Keep() then lists the result. AssetForReader()
 * builds on this and gives strangers copies of the program's assets, kept in the same map under
 * another place. A Ref in the map or the list can be empty once its asset has ended, so lookups
 * test the Ref and not just whether the key is there.
 */
#include "engine/scene/Asset.h"

#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>

#include "engine/core/Guard.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Opening.h"
#include "engine/scene/ReadAhead.h"
#include "engine/scene/Reading.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneReader.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

// The order of folders is the order of search. byKey holds what can be found again; loaded also
// holds assets made by code, which have no key.
struct AssetsState {
  std::vector<std::filesystem::path> folders;
  Assets::Finder finder;
  std::map<std::string, Assets::Loader> loaders;
  std::map<std::string, std::function<Asset*()>, std::less<>> makers;
  std::vector<Ref<Asset>> loaded;
  std::map<std::string, Ref<Asset>, std::less<>> byKey;
};

AssetsState& TheAssets() {
  // It is not destroyed at exit, so destructors of other statics can still use it.
  static auto* state = new AssetsState;
  return *state;
}

// It is kept in a place that is its key, or that of a stranger's own.
Asset* ReadAsset(std::string_view key, const std::filesystem::path& file,
                 const std::string& place) {
  const Json json = Assets::ReadJson(file);
  const Type& type = Types::Get(json["type"].Text());
  const bool isTheirs = Foreign::IsFile(file);
  // Refused before Make(), so no object of such a type comes into being for a stranger's file.
  if (isTheirs && !type.isForSpaces) throw std::runtime_error("a space can't have a " + type.name);
  auto* asset = dynamic_cast<Asset*>(type.Make());
  if (!asset) throw std::runtime_error(type.name + " is no asset");
  TheAssets().byKey[place] = asset;  // what it refers to may refer back to it
  const bool isOwn = place != key;
  // A stranger's file is written by him, a stranger's copy of a program file is lent, and the rest
  // is the program's. Place and key differ only for such copies.
  const Actor writer = isTheirs ? Actor::Stranger : isOwn ? Actor::Lent : Actor::Program;
  if (writer != Actor::Program) Foreign::Mark(*asset);
  const Reading reading(writer, isOwn ? Reading::File() : key);
  // Asks for no further room, but throws if a space already holds too much.
  Assets::CheckRoom(0);
  SceneReader reader(file.filename());
  ReadMembers(*asset, json, reader);
  return asset;
}

Asset* ReadAny(std::string_view key, const std::string& place) {
  // The map sorts by ending, so with files for both ".jpg" and ".png" the first one is taken. Any
  // loader's file comes before JSON.
  for (const auto& [ending, loader] : TheAssets().loaders) {
    const auto file = Assets::FindFile(key, ending);
    if (file.empty()) continue;
    const bool isForeign = place != key || Foreign::IsFile(file);
    // The loader runs with a stranger's rights also for a program file, if it makes his copy.
    const Acting as(isForeign ? Actor::Stranger : Actor::Program);
    Asset* asset = loader(file);
    if (isForeign) Foreign::Mark(*asset);
    return asset;
  }
  const auto file = Assets::FindFile(key, ".json");
  if (!file.empty()) return ReadAsset(key, file, place);
  const auto maker = TheAssets().makers.find(key);
  if (maker == TheAssets().makers.end()) throw std::runtime_error("there is no such file");
  // A maker is the program's code, so it acts for the program whoever asked for the key.
  const Acting program(Actor::Program);
  return maker->second();
}

}  // namespace

void Assets::AddFolder(std::filesystem::path folder) {
  TheAssets().folders.insert(TheAssets().folders.begin(), std::move(folder));
}
void Assets::RemoveFolder(const std::filesystem::path& folder) {
  std::erase(TheAssets().folders, folder);
}
const std::vector<std::filesystem::path>& Assets::Folders() {
  return TheAssets().folders;
}
void Assets::SetFinder(Finder finder) {
  TheAssets().finder = std::move(finder);
}
void Assets::AddLoader(std::string ending, Loader loader) {
  // A second loader for the same ending replaces the first.
  TheAssets().loaders[std::move(ending)] = std::move(loader);
}
void Assets::AddMaker(std::string key, std::function<Asset*()> make) {
  TheAssets().makers[std::move(key)] = std::move(make);
}

std::filesystem::path Assets::FindFile(std::string_view key, std::string_view ending) {
  // A key names a file below the folders, whoever wrote it.
  const std::filesystem::path relative = std::string(key) + std::string(ending);
  // Normalizing comes first: "a/../b" becomes "b" and passes, "a/../../b" becomes "../b" and is
  // refused.
  const bool escapes =
      relative.is_absolute() || relative.lexically_normal().string().starts_with("..");
  if (escapes) return {};
  if (TheAssets().finder) {
    if (auto found = TheAssets().finder(relative.lexically_normal()); !found.empty()) return found;
  }
  for (const auto& folder : TheAssets().folders) {
    if (std::filesystem::is_regular_file(folder / relative)) return folder / relative;
  }
  return {};
}

std::string Assets::ReadFile(const std::filesystem::path& file) {
  std::ifstream stream(file, std::ios::binary);
  std::ostringstream octets;
  octets << stream.rdbuf();
  // Tests the input and not octets: an empty file sets the fail bit only on octets and is rightly
  // given as an empty text.
  if (!stream) throw std::runtime_error(file.filename().string() + " can't be read");
  return octets.str();
}

Json Assets::ReadJson(const std::filesystem::path& file) {
  const std::string text = ReadFile(file);
  try {
    return ParseJson(text);
  } catch (const JsonError& error) {
    throw std::runtime_error(file.filename().string() + ": " + error.what());
  }
}

Asset* Assets::Load(std::string_view key) {
  auto& state = TheAssets();
  const auto known = state.byKey.find(key);
  // An ended asset leaves an empty Ref under its key and is read anew.
  if (known != state.byKey.end() && known->second) return known->second.Get();
  Asset* asset = nullptr;
  Guarded("The asset " + std::string(key), nullptr,
          [&] { asset = ReadAny(key, std::string(key)); });
  if (!asset) return nullptr;
  // "sounds/bell" gives "bell". Without a slash, npos + 1 wraps to 0 and the whole key is the
  // name.
  if (asset->name.empty()) asset->name = key.substr(key.rfind('/') + 1);
  state.byKey[std::string(key)] = asset;
  // Keep() marks what is kept while a stranger acts. Acting for the asset's owner avoids that a
  // program asset becomes the stranger's because he was first to ask for it.
  const Acting owner(asset->ActsFor());
  Keep(asset);
  return asset;
}

// Gives the shared asset where the reader may have it, else his own copy. The shared one is loaded
// first in either case, since it decides which of the two applies and lends the copy its name.
Asset* AssetForReader(std::string_view key) {
  Asset* shared = Assets::Load(key);
  if (!shared || !Foreign::Acts()) return shared;
  const Type* type = Types::Of(*shared);
  if (type && !type->isForSpaces && Acting::Now() == Actor::Stranger) {
    LogWarning("a space can't have a " + type->name);
    return nullptr;
  }
  // A foreign asset is shared unless it belongs to others; one of the program's is shared only if
  // it is for all.
  if (Foreign::Is(*shared) ? !Reading::IsOthers(key) : shared->IsForAll()) return shared;
  const std::string place = Reading::PlaceOfOwn(key);
  // The reference stays valid while ReadAny() adds further keys, as a std::map doesn't move its
  // entries. ReadAsset() fills this same entry early, so that circular references find it.
  Ref<Asset>& own = TheAssets().byKey[place];
  if (own) return own.Get();
  Guarded("The asset " + std::string(key), nullptr, [&] {
    own = ReadAny(key, place);
    own->name = shared->name;
    Foreign::Mark(*own);
  });
  return own.Get();
}

void Assets::Keep(Asset* asset) {
  if (Foreign::Acts()) Foreign::Mark(*asset);
  // Drops ended assets and an earlier entry of this one, so it is listed once, at the end.
  std::erase_if(TheAssets().loaded, [=](const Ref<Asset>& each) { return !each || each == asset; });
  TheAssets().loaded.push_back(asset);
}

void Assets::Release(Asset* asset) {
  Expire(asset);
}

void Assets::ReleaseBelow(const std::string& folder) {
  auto& assets = TheAssets().byKey;
  // The slash keeps "spaces/Roof" from also ending "spaces/Rooftop/door". Keys with a common
  // beginning lie side by side, so the loop stops at the first other one.
  auto at = assets.lower_bound(folder + '/');
  while (at != assets.end() && at->first.starts_with(folder + '/')) {
    if (at->second) Release(at->second.Get());
    at = assets.erase(at);
  }
}

const std::vector<Ref<Asset>>& Assets::Loaded() {
  return TheAssets().loaded;
}

std::set<std::string> LoadedKeys() {
  std::set<std::string> keys;
  for (const auto& [key, asset] : TheAssets().byKey) {
    // The keys come sorted, so the hint at the end makes each insertion cheap.
    if (asset) keys.insert(keys.end(), key);
  }
  return keys;
}

void Assets::CheckRoom(std::size_t octets) {
  // 2 GiB. The shift is done in size_t, as it would overflow an int.
  constexpr std::size_t kMost = std::size_t{2} << 30;
  if (!Foreign::Acts()) return;
  // Counts only what belongs to a space that isn't about to end.
  const auto isTheirs = [](const Ref<Asset>& each) {
    const Space* owner = each ? each->ActsFor().WhichSpace() : nullptr;
    return owner && !IsToEnd(*owner);
  };
  const auto isTooMuch = [&] {
    std::size_t all = octets;
    for (const auto& each : Loaded()) all += isTheirs(each) ? each->Octets() : 0;
    return all > kMost;
  };
  if (!isTooMuch()) return;
  // Walks a copy, so a change of the list by MakeRoom() can't upset the loop.
  for (const auto& each : std::vector(Loaded())) {
    if (isTheirs(each)) each->MakeRoom();
  }
  // Measured again: with 1.5 GiB held and 1 GiB asked for, at least 0.5 GiB must have been freed.
  // Exactly 2 GiB is still allowed.
  if (isTooMuch()) throw std::runtime_error("the space's pictures and sounds are too large");
}

}  // namespace engine
