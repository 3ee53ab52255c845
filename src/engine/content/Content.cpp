/*
 * Keeps the list of content catalogs, fetches the files they name into the download cache and
 * loads scenes, templates and assets from there. A loading call begins a task that looks the key
 * up, fetches what is missing with several requests at once, and then opens or reads it. The tasks
 * share one State, which others may change at each co_await, so they hold catalogs by shared
 * pointers and look again afterwards. Start sets the finder through which Assets sees fetched
 * files; LoadCatalog calls it by itself.
 */
#include "engine/content/Content.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <stdexcept>
#include <tuple>

#include "engine/content/ContentWork.h"
#include "engine/content/DownloadCache.h"
#include "engine/core/Console.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Opening.h"
#include "engine/scene/Reading.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Encoding.h"
#include "engine/text/Texts.h"
#include "engine/web/Address.h"
#include "engine/web/DiskRoom.h"

namespace engine {
namespace {

using Catalog = Content::Catalog;
using Catalogs = std::vector<Catalog>;

constexpr int kFetchedAtOnce = 6;
constexpr std::uint64_t kLargestCatalog = 8 << 20;  // some 60,000 files; a frame reads it

struct State {
  bool started = false;
  // In order of precedence: lookups take the first catalog that has the key.
  Catalogs catalogs;
  // By pointer, not by content, so a renewed catalog has a fetch of its own.
  std::map<Catalog, ContentLoad<Catalog>> fetches;           // the last one of each
  Catalogs broken;                                           // with a scene that can't be opened
  // A reference turns false when its object is gone. Until then it keeps the content of its space
  // from being released.
  std::vector<std::pair<std::string, Ref<Object>>> lent;     // assets, and what was made of them
  std::vector<std::pair<std::string, SceneLoading>> scenes;  // by their assets
  // std::less<> lets Resolve search with a string_view without making a string.
  std::map<std::string, std::function<std::string()>, std::less<>> properties;
};

State& Shared() {
  static auto* state = new State;
  return *state;
}

bool IsSame(const ContentCatalog& a, const ContentCatalog& b) {
  // Address and place don't count: a catalog that was read again and lists the same files in the
  // same folder is no update.
  return a.files == b.files && a.folder == b.folder;
}

std::string PlaceOf(const ContentCatalog& catalog) {
  const auto address = WithoutQuery(catalog.address);
  // Cuts off the query and the file's name, so "content/my%20lamp/catalog.json?a=1" gives
  // "content/my lamp". Decoded, two spellings of one place compare as equal.
  return PercentDecode(address.substr(0, address.rfind('/')));
}

// Whether both claim the same folder, or one a folder in the other's without lying there.
bool Contradict(const ContentCatalog& a, const ContentCatalog& b) {
  // outer is the one with the shorter folder; the ties hold references and copy nothing.
  const auto& [outer, inner] = a.folder.size() < b.folder.size() ? std::tie(a, b) : std::tie(b, a);
  // The slashes keep "spaces/lamps" from counting as a folder in "spaces/lamp".
  if (!(inner.folder + '/').starts_with(outer.folder + '/')) return false;
  const std::string below = inner.folder.substr(outer.folder.size());
  // For "spaces/a" and "spaces/a/b" the rest is "/b", and the inner catalog must lie in "/b" below
  // the outer one's place. With an empty rest both claim the same folder.
  return below.empty() || PlaceOf(inner) != PlaceOf(outer) + below;
}

// Names and files that several catalogs have are those of the one that was asked for last; what the
// program brings along comes before all.
void Enter(const Catalog& catalog) {
  auto& catalogs = Shared().catalogs;
  std::erase_if(catalogs, [&](const Catalog& other) {
    // An older state of the same catalog is replaced without a release, so what was loaded from it
    // stays. Catalogs that contradict the new one lose theirs, as other content now stands for the
    // same keys.
    if (other->address == catalog->address) return true;
    if (other->address.empty() || !Contradict(*other, *catalog)) return false;
    ReleaseTemplatesBelow(other->folder);
    Assets::ReleaseBelow(other->folder);
    return true;
  });
  const auto isFetched = [](const Catalog& each) { return !each->address.empty(); };
  // Behind the built-in one and before those fetched earlier: entering B into [built-in, A] gives
  // [built-in, B, A].
  catalogs.insert(std::ranges::find_if(catalogs, isFetched), catalog);
}

std::filesystem::path FindIn(const Catalogs& catalogs, const std::string& path, auto isThere) {
  for (const auto& catalog : catalogs) {
    const auto& folder = catalog->folder;
    // Where the path is the folder itself, the index meets the string's ending zero, which isn't a
    // slash either.
    if (catalog->files.empty() || !path.starts_with(folder) || path[folder.size()] != '/') continue;
    const auto file = catalog->files.find(path.substr(folder.size() + 1));
    // A file that isn't there doesn't end the search, so a catalog further back may still answer.
    // An empty path means that none did.
    if (file == catalog->files.end() || !isThere(file->first, file->second)) continue;
    return DownloadCache::PlaceOf(file->first, file->second);
  }
  return {};
}

// Lets fetched files be found among the assets.
std::filesystem::path FindFetched(const std::string& path) {
  return FindIn(Shared().catalogs, path, DownloadCache::Has);
}

// The same for other threads, as it is now.
Assets::Finder FindBeside(const Catalog& catalog) {
  Catalogs catalogs = Shared().catalogs;
  // Works on a copy, because the shared list may change while other threads read. The scene's own
  // catalog comes first, and its files count as there without a look into the cache.
  catalogs.insert(catalogs.begin(), catalog);
  return [=](const std::string& path) {
    return FindIn(catalogs, path, [](auto&, auto&) { return true; });
  };
}

// The files of a catalog on their way, several at once.
struct Files {
  Catalog catalog;
  std::vector<std::string> missing;
  std::exception_ptr failure;  // the first one; it ends the others
};

// Several of these run at once on one list. Between the look at it and pop_back there is no
// co_await, so no two take the same file.
Task<> FetchInTurn(ContentWork work, std::shared_ptr<Files> files) {
  while (!files->missing.empty()) {
    const std::string path = files->missing.back();
    files->missing.pop_back();
    // Refers into the catalog, which the shared files keep alive during the request.
    const ContentFile& file = files->catalog->files.at(path);
    WebRequest request("GET", files->catalog->AddressOf(path));
    request.SaveTo(DownloadCache::PlaceOf(path, file), file.sha256);
    request.SetMaximumSize(file.size);
    try {
      co_await Fetch(work, request, files->catalog->folder + '/' + path);
      // Reached only after the fetch has succeeded, so a broken download never counts as there.
      DownloadCache::Add(path, file);
    } catch (...) {
      // Requests that were aborted because of the first failure end up here too and mustn't
      // replace it.
      if (files->failure) co_return;
      files->failure = std::current_exception();
      // Leaves the others nothing to go on with, while AbortRequests ends what they are waiting
      // for.
      files->missing.clear();
      work->AbortRequests();
    }
  }
}

bool IsFilm(const std::string& path) {
  constexpr std::array kEndings{".mp4", ".m4v", ".mov", ".webm", ".mkv", ".ogv", ".avi"};
  // In small letters, so "Film.MP4" counts as well.
  const std::string name = ToLower(path);
  return std::ranges::any_of(kEndings, [&](const char* ending) { return name.ends_with(ending); });
}

bool IsBeingFetched(const Catalog& catalog) {
  const auto fetch = Shared().fetches.find(catalog);
  return fetch != Shared().fetches.end() && fetch->second.IsValid() && !fetch->second.IsDone();
}

bool IsOpenOrOpens(const SceneLoading& scene) {
  return scene.WhenOpen().Status() == TaskStatus::Running || scene.GetScene().IsLoaded();
}

// Whether somebody uses what comes from there, or will.
bool IsInUse(const Catalog& catalog) {
  const auto isFromThere = [&](const std::string& asset) {
    return asset.starts_with(catalog->folder + '/');
  };
  // Whatever isn't of a space counts as used. A space's content is used while it is fetched, while
  // its space is the open one, while a scene of it is open or opens, and while something lent from
  // it still exists.
  return !catalog->folder.starts_with("spaces/") || IsBeingFetched(catalog) ||
         catalog->address == Acting::OpenSpace().address ||
         std::ranges::any_of(Shared().scenes,
                             [&](const auto& each) {
                               return isFromThere(each.first) && IsOpenOrOpens(each.second);
                             }) ||
         std::ranges::any_of(Shared().lent, [&](const auto& each) {
           return isFromThere(each.first) && each.second;
         });
}

// What came for spaces that the person has given up on his way makes room as well. Answers whether
// there was any.
bool LeaveGivenUp(const Catalog& wanted) {
  // The wanted files are in use from the start, whatever is known of their catalog.
  std::vector<const DownloadCache::Files*> inUse{&wanted->files}, givenUp;
  for (const auto& catalog : Shared().catalogs) {
    (IsInUse(catalog) ? inUse : givenUp).push_back(&catalog->files);
  }
  return DownloadCache::Leave(givenUp, inUse);
}

// Throws where there is no room on the disk: what came would stay in vain. A space is of use
// without its films, so the largest of these stay away first.
void FitOnDisk(Files& files) {
  const auto& all = files.catalog->files;
  const auto room = [&](const std::string& path) { return DownloadCache::RoomFor(all.at(path)); };
  std::uint64_t needed = 0;
  std::multimap<std::uint64_t, std::string> films;
  for (const auto& path : files.missing) {
    needed += room(path);
    if (IsFilm(path)) films.emplace(room(path), path);
  }
  std::set<std::string> left;
  std::uint64_t most = 0;
  // Asks again after each attempt. Given-up spaces go first; only when there are none left does a
  // film have to stay away, and without films it fails.
  while ((most = DownloadCache::MakeRoom(needed, all)) < needed) {
    if (LeaveGivenUp(files.catalog)) continue;
    if (films.empty()) throw std::runtime_error(DiskRoom::kNone);
    // The multimap is sorted by size, so this takes the largest first. With 900 needed, 500
    // possible and films of 300, 200 and 50, the first two are left out, which makes 400, and the
    // smallest is still fetched.
    for (; needed > most && !films.empty(); films.erase(std::prev(films.end()))) {
      const auto& [size, film] = *films.rbegin();
      LogWarning("[Content] The disk is nearly full, so " + files.catalog->folder + '/' + film +
                 " isn't fetched");
      needed -= size;
      // Copies the name, as the loop's last step erases the entry that film refers to.
      left.insert(film);
    }
  }
  std::erase_if(files.missing, [&](const auto& path) { return left.contains(path); });
}

// Before anything counts as there: it may be damaged.
Task<> LookInto(ContentWork work, Catalog catalog) {
  // Repeated until the cache has nothing more to look into for these files.
  while (const Task<> look = DownloadCache::LookInto(catalog->files)) {
    // Waits for a source of its own, kept in the work, rather than for the look itself, so the
    // wait can be ended while the look goes on.
    const auto end = work->look.emplace().Get();
    // Holds a copy of the source, since the work may have dropped its own by then.
    look.WhenDone([source = *work->look] { source.Succeed(); });
    co_await end;
    work->look.reset();
    work->givenUp.Token().ThrowIfCancelled();
  }
}

Task<> FetchAll(ContentWork work, Catalog catalog) {
  co_await LookInto(work, catalog);
  const auto files = std::make_shared<Files>(Files{catalog, {}, nullptr});
  for (const auto& [path, file] : catalog->files) {
    // Has is asked after LookInto, when a damaged file no longer counts as there.
    if (!DownloadCache::Has(path, file)) files->missing.push_back(path);
  }
  FitOnDisk(*files);
  // After FitOnDisk, so films that stay away don't count in the progress. It adds up, because a
  // renewed catalog may be fetched with the same work.
  for (const auto& path : files->missing) work->expected += catalog->files.at(path).size;
  std::vector<Task<>> fetches;
  // With fewer files than that, the surplus ones find the list empty and end at once.
  for (int i = 0; i < kFetchedAtOnce; ++i) fetches.push_back(FetchInTurn(work, files));
  co_await WhenAll(fetches);
  // FetchInTurn stores a failure instead of throwing it, so no request of this catalog is running
  // any more when it is passed on.
  if (files->failure) std::rethrow_exception(files->failure);
}

// Content can't choose its folder: spaces lie below "spaces/", all else where its catalog does.
void CheckFolder(const ContentCatalog& catalog) {
  if (catalog.folder.starts_with("spaces/") || catalog.folder == catalog.place) return;
  throw std::runtime_error("it can't be in the folder " + catalog.folder);
}

Task<Catalog> ReadCatalog(ContentWork work, std::string address, std::string place) {
  // Without the query, so that it doesn't appear in messages.
  const std::string what = "The catalog " + std::string(WithoutQuery(address));
  WebRequest request("GET", address);
  request.SetMaximumSize(kLargestCatalog);
  co_await Fetch(work, request, what);
  try {
    const auto catalog =
        std::make_shared<ContentCatalog>(ContentCatalog::Read(request.Body(), address));
    // Has to be set before CheckFolder, which compares the folder with it.
    catalog->place = place;
    CheckFolder(*catalog);
    co_return catalog;
  } catch (const std::exception& error) {
    throw std::runtime_error(what + " can't be read: " + error.what());
  }
}

// The catalog as it is now, or the same one.
Task<Catalog> Renew(ContentWork work, Catalog catalog) {
  Catalog present = catalog;
  try {
    present = co_await ReadCatalog(work, catalog->address, catalog->place);
  } catch (const std::exception&) {  // an earlier failure says more
  }
  // Gives back the old pointer even if an equal catalog was read. FetchFiles relies on it and
  // compares pointers to see whether anything is new.
  if (IsSame(*present, *catalog)) co_return catalog;
  LogInfo("[Content] " + catalog->folder + " has been updated");
  Enter(present);
  co_return present;
}

// Ends with the catalog whose files are there now: what it announced may have been replaced since,
// or mended.
Task<Catalog> FetchFiles(ContentWork work, Catalog catalog) {
  // Erased as it is found, so one failed scene leads to one renewal and not to one at each later
  // load.
  if (std::erase(Shared().broken, catalog) > 0) catalog = co_await Renew(work, catalog);
  std::exception_ptr failure;
  try {
    co_await FetchAll(work, catalog);
    co_return catalog;
  } catch (...) {
    // Kept for later, because a co_await isn't allowed inside a catch block.
    failure = std::current_exception();
  }
  const Catalog present = co_await Renew(work, catalog);
  // Nothing new to try, so the first failure stands. A changed catalog gets one more attempt, and
  // a failure of that goes to the caller.
  if (present == catalog) std::rethrow_exception(failure);
  co_await FetchAll(work, present);
  co_return present;
}

std::pair<Catalog, ContentLocation> Locate(const Catalogs& catalogs, const std::string& key,
                                           std::optional<ContentKind> kind = {}) {
  for (const auto& catalog : catalogs) {
    const auto found = catalog->Find(key, kind);
    // The catalogs' order decides if several have the key, and without a kind the first of
    // whatever kind is taken.
    if (!found.empty()) return {catalog, found.front()};
  }
  throw std::runtime_error("There is no \"" + key + "\" in the content");
}

// The content of the spaces that one has left, but for what is still used elsewhere.
void ReleaseAllBut(const std::string& openScene) {
  auto& lent = Shared().lent;
  // Objects that are gone mustn't keep their space, so they are dropped before the catalogs are
  // looked at.
  std::erase_if(lent, [](const auto& use) { return !use.second; });
  std::vector<const DownloadCache::Files*> inUse;
  for (const auto& catalog : Shared().catalogs) {
    const std::string& left = catalog->folder;
    const auto isFromThere = [&](const std::string& asset) {
      return asset.starts_with(left + '/');
    };
    const bool isUsed = std::ranges::any_of(lent, isFromThere, [](auto& use) { return use.first; });
    const bool isNeeded = left.empty() || isFromThere(openScene) || isUsed;
    // Files and loaded assets are judged apart. The files also stay for a catalog that is being
    // fetched or isn't of a space, whereas its loaded assets go unless somebody needs them.
    if (isNeeded || !left.starts_with("spaces/") || IsBeingFetched(catalog)) {
      inUse.push_back(&catalog->files);
    }
    if (isNeeded) continue;
    ReleaseTemplatesBelow(left);
    Assets::ReleaseBelow(left);
  }
  DownloadCache::LeaveAllBut(inUse);
}

// Where a key leads, once all that belongs to it is there.
Task<std::pair<Catalog, ContentLocation>> WhenFetched(ContentWork work, std::string key,
                                                      std::optional<ContentKind> kind) {
  const Catalog catalog = Locate(Shared().catalogs, key, kind).first;
  auto& last = Shared().fetches[catalog];
  // Whoever wants the same catalog meanwhile joins the fetch that runs. A finished or failed one
  // is begun again, which costs little when all files are there.
  if (!last.IsValid() || last.IsDone()) last = Begin(catalog->folder, FetchFiles, catalog);
  // A handle of its own: last refers into the map, where another call may put a new fetch during
  // the wait.
  const auto fetch = last;
  co_await Need(work, fetch);
  // Looked up again in the result, as the catalog may have been renewed and the key may now lead
  // elsewhere or be gone.
  co_return Locate({fetch.Result()}, key, kind);
}

// The same for what isn't a scene. An open bundle's files are here already, and in no catalog.
Task<ContentLocation> WhenHere(ContentWork work, std::string key, std::optional<ContentKind> kind) {
  if (key.starts_with("bundles/") && !Assets::FindFile(key, ".json").empty()) {
    // The path tells the kind: "bundles/lamp/templates/lampscene" is a template, and what has no
    // such folder in its key is an asset.
    const bool isTemplate = key.find("/templates/") != key.npos;
    co_return ContentLocation{key, key, isTemplate ? ContentKind::Template : ContentKind::Asset};
  }
  co_return (co_await WhenFetched(work, key, kind)).second;
}

Task<Catalog> ReadAndEnter(ContentWork work, std::string address, std::string place) {
  const Catalog catalog = co_await ReadCatalog(work, address, place);
  const auto isOpen = [&](const Catalog& each) {
    // The open space's own catalog may be read again, so the address being loaded is left out.
    return each->address == Acting::OpenSpace().address && each->address != address;
  };
  const auto open = std::ranges::find_if(Shared().catalogs, isOpen);
  // Enter would throw out the open space's catalog and release its assets. Only the program may do
  // that; others get an error before anything has changed.
  if (Acting::Now() != Actor::Program && open != Shared().catalogs.end() &&
      Contradict(**open, *catalog)) {
    throw std::runtime_error("The open space needs the folder " + catalog->folder);
  }
  Enter(catalog);
  co_return catalog;
}

Task<Catalogs> ReadChanged(ContentWork work, bool enter) {
  Catalogs changed;
  // Goes over a copy, since Enter and other tasks change the list while this one waits.
  for (const auto& catalog : Catalogs(Shared().catalogs)) {
    if (catalog->address.empty()) continue;
    const Catalog present = co_await ReadCatalog(work, catalog->address, catalog->place);
    if (IsSame(*present, *catalog)) continue;
    // FindUpdates passes false and just lists the changes; Update makes them count as well.
    if (enter) Enter(present);
    changed.push_back(present);
  }
  co_return changed;
}

Task<Catalog> ListBuiltIn(ContentWork) {
  auto& state = Shared();
  state.started = true;
  Assets::SetFinder(FindFetched);
  // Start may be called again, and LoadCatalog does so each time. The built-in catalog is made
  // once, and again only after ForgetCatalogs.
  const auto known = std::ranges::find(state.catalogs, "", &ContentCatalog::address);
  if (known != state.catalogs.end()) co_return *known;
  const Catalog catalog = std::make_shared<ContentCatalog>(ContentCatalog::BuiltIn());
  state.catalogs.insert(state.catalogs.begin(), catalog);
  co_return catalog;
}

Task<std::uint64_t> SumUp(ContentWork work, std::string key) {
  const Catalog catalog = Locate(Shared().catalogs, key).first;
  co_await LookInto(work, catalog);
  std::uint64_t octets = 0;
  for (const auto& [path, file] : catalog->files) {
    // Files that are there cost nothing, so for content that is complete the answer is 0.
    if (!DownloadCache::Has(path, file)) octets += file.size;
  }
  co_return octets;
}

// Whatever else was asked for on the way, this catalog counts now. Tells of the space's own: what
// isn't needed at once has others.
Space Claim(const Catalog& catalog, const std::string& asset) {
  const auto& catalogs = Shared().catalogs;
  // Another catalog may have pushed this one out while its files were on their way.
  if (std::ranges::find(catalogs, catalog) == catalogs.end()) Enter(catalog);
  const auto isOwn = [&, folder = FolderOfSpace(asset)](const Catalog& each) {
    // A catalog with the same folder as this one contradicts it, itself included, so in that case
    // none is found and the fetched catalog tells of the space.
    return each->folder == folder && !Contradict(*each, *catalog);
  };
  const auto own = std::ranges::find_if(catalogs, isOwn);
  const ContentCatalog& from = own == catalogs.end() ? *catalog : **own;
  return {.address = from.address, .place = from.place};
}

Task<SceneLoading> OpenWhenFetched(ContentWork work, std::string key, LoadMode mode,
                                   bool activate) {
  // The progress of what follows the download: 0 until the scene exists, then the scene's own.
  work->rest = [] { return 0.f; };
  // The changed actor holds just while the task begins. The block has ended before the co_await,
  // so it doesn't leak into whatever else runs during the wait.
  const auto fetch = [&] {
    // The person goes there: what the last space has filled of the disk doesn't keep him out.
    const Acting as(mode == LoadMode::Single ? Actor() : Acting::Now());
    return WhenFetched(work, key, ContentKind::Scene);
  }();
  const auto found = co_await fetch;
  const std::string asset = found.second.asset;
  // Claim is called by the opening, not here, since other catalogs may have been entered up to
  // that moment.
  const SceneLoading scene = OpenFetchedScene(
      asset, mode, activate, [catalog = found.first, asset] { return Claim(catalog, asset); });
  auto& scenes = Shared().scenes;
  std::erase_if(scenes, [](const auto& each) { return !IsOpenOrOpens(each.second); });
  scenes.emplace_back(asset, scene);
  // A catalog without files has nothing in the cache to read ahead.
  if (!found.first->files.empty()) ReadAheadFor(scene.GetScene(), mode, FindBeside(found.first));
  work->rest = [scene] { return scene.Progress(); };
  // Giving up the load now has to reach the scene too, as the downloads are over.
  work->givenUp.Token().WhenCancelled([scene] { SceneLoading(scene).Cancel(); });
  if (mode == LoadMode::Single) {
    scene.WhenOpen().WhenDone([scene, asset] {
      // The old content goes only once the new scene is loaded. If it fails or is cancelled, the
      // present one keeps its assets.
      if (scene.GetScene().IsLoaded()) ReleaseAllBut(asset);
    });
  }
  scene.WhenOpen().WhenDone([scene, catalog = found.first] {
    // Remembered, so that the next load reads the catalog anew before it trusts the same files
    // again.
    if (scene.WhenOpen().Status() == TaskStatus::Failed) Shared().broken.push_back(catalog);
  });
  // Without activate the caller gets the scene before it is open and decides himself when it goes
  // on.
  if (activate) co_await scene.WhenOpen();
  co_return scene;
}

Object* Read(const ContentLocation& location, bool isForeign) {
  // In force until the function returns. Foreign content is read as a stranger's even if the
  // program asks for it.
  const Reading reading(isForeign ? Actor(Actor::Stranger) : Acting::Now());
  if (location.kind == ContentKind::Template) return Template(location.asset);
  return AssetForReader(location.asset);
}

Task<Ref<Object>> LoadWhenFetched(ContentWork work, std::string key, bool isForeign) {
  const auto location = co_await WhenHere(work, key, {});
  Object* loaded = Read(location, isForeign);
  if (!loaded) throw std::runtime_error(key + " can't be read");
  // From now on the object keeps its content in use, for IsInUse as well as for ReleaseAllBut.
  Shared().lent.emplace_back(location.asset, loaded);
  co_return loaded;
}

Task<Ref<SceneObject>> CopyWhenFetched(ContentWork work, std::string key, Ref<Transform> parent,
                                       bool isForeign, Content::Change change) {
  // Noted before the wait. Afterwards an empty reference could mean that no parent was given or
  // that it was destroyed meanwhile, and only the latter cancels.
  const bool hasParent = static_cast<bool>(parent);
  const auto location = co_await WhenHere(work, key, ContentKind::Template);
  if ((hasParent && !parent) || Acting::ForSpace().isLeft) throw Cancelled();
  // The cast of null is null, so one check covers a failed read and an object of another type.
  const auto* original = dynamic_cast<const SceneObject*>(Read(location, isForeign));
  if (!original) throw std::runtime_error(key + " can't be read");
  const HoldAll memory;  // what the copy does may end it
  SceneObject& copy = Copy(*original, parent.Get(), change);
  // The copy is lent, not the template: its content stays for as long as the copy exists.
  Shared().lent.emplace_back(location.asset, &copy);
  co_return &copy;
}

}  // namespace

ContentLoad<Catalog> Content::Start() {
  return Begin("Start", ListBuiltIn);
}
bool Content::HasStarted() {
  return Shared().started;
}

const Catalogs& Content::Catalogs() {
  return Shared().catalogs;
}
void Content::ForgetCatalogs() {
  // Only the list is emptied; fetches, lent objects and the finder stay.
  Shared().catalogs.clear();
}

ContentLoad<Catalog> Content::LoadCatalog(std::string address, std::string place) {
  Start();
  return Begin(address, ReadAndEnter, address, place);
}
ContentLoad<Catalogs> Content::FindUpdates() {
  return Begin("Updates", ReadChanged, false);
}
ContentLoad<Catalogs> Content::Update() {
  return Begin("Update", ReadChanged, true);
}

std::vector<ContentLocation> Content::Find(std::string_view key, std::optional<ContentKind> kind) {
  std::vector<ContentLocation> all;
  for (const auto& catalog : Shared().catalogs)
    std::ranges::move(catalog->Find(key, kind), std::back_inserter(all));
  return all;
}

ContentLoad<std::uint64_t> Content::DownloadSize(std::string key) {
  return Begin(key, SumUp, key);
}
ContentLoad<SceneLoading> Content::LoadScene(std::string key, LoadMode mode, bool activate) {
  return Begin(key, OpenWhenFetched, key, mode, activate);
}
ContentLoad<Ref<Object>> Content::Load(std::string key, bool isForeign) {
  return Begin(key, LoadWhenFetched, key, isForeign);
}
ContentLoad<Ref<SceneObject>> Content::Instantiate(std::string key, Transform* parent,
                                                   bool isForeign, Change change) {
  return Begin(key, CopyWhenFetched, key, parent, isForeign, std::move(change));
}

void Content::SetProperty(std::string name, std::function<std::string()> value) {
  Shared().properties[std::move(name)] = std::move(value);
}

std::string Content::Resolve(std::string_view text) {
  std::string resolved;
  while (!text.empty()) {
    // Without a brace this is the end of the text. Then no closing one is found either, and the
    // rest is added as it is.
    const auto open = std::min(text.find('{'), text.size());
    const auto close = text.find('}', open);
    resolved += text.substr(0, open);
    if (close == text.npos) return resolved += text.substr(open);
    const auto name = text.substr(open + 1, close - open - 1);
    const auto property = Shared().properties.find(name);
    if (property != Shared().properties.end()) {
      // Asked for at each use, so the value is the present one. Braces in it aren't resolved
      // again, because the search goes on behind the closing brace.
      resolved += property->second();
    } else {
      LogWarning("Nothing stands for {" + std::string(name) + "}");
      // An unknown name stays in the text with its braces: "a{x}b" comes out unchanged.
      resolved += text.substr(open, close + 1 - open);
    }
    text.remove_prefix(close + 1);
  }
  return resolved;
}

}  // namespace engine
