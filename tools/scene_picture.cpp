// Checks a scene and writes a picture of it as it is after two seconds: scene_picture
// spaces/Rooftop/scenes/Rooftop rooftop.png. Says what is wrong with the space's own files, and
// ends with 1 if anything is.
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <map>
#include <set>
#include <span>
#include <thread>

#include "app/AllTypes.h"
#include "app/WorldAddress.h"
#include "content/AddressableSceneLoader.h"
#include "content/objects/PrefabOverrides.h"
#include "engine/content/Content.h"
#include "engine/content/ContentCatalog.h"
#include "engine/core/Console.h"
#include "engine/loop/Frame.h"
#include "engine/loop/MainThread.h"
#include "engine/media/Material.h"
#include "engine/media/Picture.h"
#include "engine/media/VideoPlayer.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Asset.h"
#include "engine/scene/FindAllInScenes.h"
#include "engine/scene/Opening.h"
#include "engine/scene/SceneFile.h"
#include "engine/text/NearestName.h"
#include "engine/ui/Camera.h"
#include "engine/ui/StringTable.h"
#include "engine/view/Shader.h"
#include "engine/view/View.h"
#include "engine/web/WebRequest.h"
#include "local/content/ServedSpaces.h"
#include "local/world/WorldServers.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "session/ReadAnswer.h"
#include "session/SignInRequests.h"
#include "session/ZevConfig.h"
#include "ui/utility/OnDistanceEvent.h"

namespace {

/// Tells the mistakes of the files beside the scene from those of the program's own.
class OwnMistakes {
 public:
  // Runs before the scene opens and gathers what the later checks compare against. All members are
  // declared with their defaults filled in first, so the calls below may already use Tell and the
  // sets.
  explicit OwnMistakes(const std::filesystem::path& space)
      : folder_("spaces/" + space.filename().string() + '/') {
    // Each JSON file has its own try, so that one that can't be parsed is told under its file name
    // and the rest are still read.
    for (const auto& file : engine::ContentCatalog::FilesIn(space)) {
      names_.insert(file.stem());  // that of an asset
      if (file.extension() != ".json") continue;
      files_.insert(file.filename());
      try {
        const engine::Json json = engine::ParseJson(engine::ReadFile(file));
        FindNames(json);
        // Compares the whole path, so a space.json deeper in the folder isn't taken for the one
        // that names the entrance.
        if (file == space / "space.json") CheckEntrance(space, json["engine_name"].Text());
      } catch (const std::exception& error) {
        Tell(file.filename().string() + ": " + error.what());
      }
    }
    CheckLinks(space);
  }

  // Gets the log lines from the listener that main adds. A warning counts if it speaks of the
  // space's files; an error counts also if its context is one of the space's objects.
  void Hear(const engine::LogLine& line) {
    if (line.level == engine::LogLevel::Information) return;
    // A line such as "Door.json: bad number" is cut at the first ": " and "Door.json" is looked
    // up. Without ": " find gives npos, and the whole text is looked up instead. A path with the
    // space's folder counts wherever it stands in the line.
    const bool isInFile = files_.contains(line.text.substr(0, line.text.find(": "))) ||
                          line.text.find(folder_) != std::string::npos;
    // The search through assets and scenes comes last, so it is made for errors alone, and not
    // when the text has settled it.
    if (isInFile || (line.level == engine::LogLevel::Error && IsAboutOwnObject(line))) {
      Tell(line.text);
    }
  }

  // The set lets each text through once, however many frames repeat it. Anything told here also
  // makes Any true, and so the program end with 1.
  void Tell(const std::string& text) {
    if (told_.insert(text).second) std::fprintf(stderr, "%s\n", text.c_str());
  }
  bool Any() const { return !told_.empty(); }
  /// Whether another scene of the space adds that one to itself.
  bool IsAdded(const std::string& scene) const { return added_.contains(scene); }

  void CheckMaterials() {
    using engine::Material;
    for (const auto& asset : engine::Assets::Loaded()) {
      const auto* material = dynamic_cast<const Material*>(asset.Get());
      // An empty shader name is fine for this test, since index 0 of an empty string is the null
      // character. It then goes on to CheckName like other names.
      if (!material || !names_.contains(material->name) || material->shader[0] == '@') continue;
      CheckName(*material, "shader", material->shader, engine::Shader::kOwn);
      for (const auto& [color, value] : material->colors) {
        CheckName(*material, "color", color, engine::Shader::kOwnColors);
      }
      for (const auto& [texture, value] : material->textures) {
        CheckName(*material, "texture", texture, engine::Shader::kOwnTextures);
      }
    }
  }

  /// Texts that some of their table's languages lack. One in English alone may read the same
  /// everywhere.
  void CheckTexts() {
    // Goes over each table twice: first to gather the languages that any entry has, then to find
    // the entries that lack one. With one entry in en and de and another in en and fr, the first
    // is told to lack fr and the second de.
    for (const auto& asset : engine::Assets::Loaded()) {
      const auto* table = dynamic_cast<const engine::StringTable*>(asset.Get());
      if (!table || !names_.contains(table->name)) continue;
      std::set<std::string> languages;
      for (const auto& [entry, texts] : table->texts) {
        for (const auto& [language, text] : texts) languages.insert(language);
      }
      for (const auto& [entry, texts] : table->texts) {
        // Passes over an entry with English as its sole language. One with German as its sole
        // language is still told to lack the others.
        if (texts.size() == 1 && texts.contains("en")) continue;
        for (const std::string& language : languages) {
          if (texts.contains(language)) continue;
          Tell(table->name + ".json: \"" + entry + "\" has no \"" + language + '"');
        }
      }
    }
  }

  /// Those that are named, whether or not anybody reads them here.
  void CheckEntries() {
    // The pairs come from FindNames, with the @ already taken off the table's key. A table that
    // doesn't load is passed over here, as there are no texts to compare with.
    for (const auto& [key, entry] : entries_) {
      const auto* table = engine::Assets::Load<engine::StringTable>(key);
      if (!table || table->texts.contains(entry)) continue;
      std::vector<std::string> known;
      for (const auto& [name, texts] : table->texts) known.push_back(name);
      Tell(key + ": there is no text \"" + entry + '"' + engine::DidYouMean(entry, known));
    }
  }

  /// Also those that wait to be played.
  void CheckFilms() {
    for (const auto& film : films_) {
      const bool isOnWeb = film.find("://") != film.npos;
      // An address with "://" isn't looked for on the disk, and a player without a film is no
      // mistake.
      if (film.empty() || isOnWeb || !engine::Assets::FindFile(film, "").empty()) continue;
      Tell(film + ": The film " + film + " can't be read");  // as one that plays says
    }
  }

  /// Nobody goes through them here.
  void CheckPortals() {
    const auto scenes = ScenesOfAll();
    for (const auto* portal : engine::FindAllInScenes<zevrin::content::AddressableSceneLoader>()) {
      // Looks for the event on the same object as the loader. A loader without one is not told, as
      // something else may set it off.
      const auto* reach = portal->Owner().Get<zevrin::ui::utility::OnDistanceEvent>();
      if (reach && !reach->target) {
        Tell(portal->Owner().name + ": its OnDistanceEvent has no target, so nobody gets through");
      }
      const std::string& scene = portal->defaultSceneName;
      // An empty name is left alone; others must match one of the names from ScenesOfAll exactly,
      // either the bare one or the one with its space in front.
      if (scene.empty() || std::ranges::count(scenes, scene) > 0) continue;
      Tell(portal->Owner().name + ": there is no scene \"" + scene + '"' +
           engine::DidYouMean(scene, scenes));
    }
  }

 private:
  /// By each name that a door can have for them: "Cellar", and from other spaces "Hall/Cellar".
  static std::vector<std::string> ScenesOfAll() {
    const std::filesystem::path assets = ASSETS;
    std::map<std::filesystem::path, std::string> spaces;  // by their folders
    const engine::Json list = zevrin::local::ServedSpaces::List(assets);
    for (const auto& space : list.Items()) {
      // The folder of the catalog is the key: a link "spaces/Hall/catalog.json" gives the folder
      // spaces/Hall below the assets.
      const std::filesystem::path catalog = assets / space["module_link"].Text();
      spaces[catalog.parent_path()] = space["engine_name"].Text();
    }
    // The program's own assets come first, so that its scenes are known as well as those of the
    // spaces.
    std::vector<std::filesystem::path> folders{assets};
    for (const auto& entry : std::filesystem::directory_iterator(assets / "spaces")) {
      folders.push_back(entry);
    }
    std::vector<std::string> scenes;
    for (const auto& folder : folders) {
      // Paths are compared as they are spelled, not by what they lead to. Both sides begin with
      // the same assets path, which lets them match. A folder that isn't in the list gives bare
      // scene names alone.
      const auto space = spaces.find(folder);
      for (const auto& file : engine::ContentCatalog::FilesIn(folder / "scenes")) {
        // Keeps a copy, not a reference to the new element, because the push_back below may move
        // the vector's strings elsewhere.
        const std::string scene = scenes.emplace_back(file.stem());
        if (space != spaces.end()) scenes.push_back(space->second + '/' + scene);
      }
    }
    return scenes;
  }
  void CheckName(const engine::Material& material, const std::string& what, const std::string& name,
                 std::span<const char* const> known) {
    // The name is a std::string, so this compares the letters and not the pointers.
    if (std::ranges::count(known, name) > 0) return;
    Tell(material.name + ": there is no " + what + " \"" + name + '"' +
         engine::DidYouMean(name, {known.begin(), known.end()}));
  }
  void CheckLinks(const std::filesystem::path& space) {
    // Folders without permission are skipped, and a space that can't be opened at all gives an
    // empty walk instead of an exception. The walk doesn't enter linked folders, so a link that
    // leads back up can't make it endless.
    constexpr auto kReadable = std::filesystem::directory_options::skip_permission_denied;
    std::error_code none;
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(space, kReadable, none)) {
      // Taken relative to the space, so that the hidden test and the message see none of the
      // folders above it.
      const auto path = entry.path().lexically_relative(space);
      // The first test is about the link itself, the second follows it. A link to a file or to
      // nothing is therefore passed over.
      if (!entry.is_symlink() || !entry.is_directory(none)) continue;
      if (engine::ContentCatalog::IsHidden(path)) continue;
      Tell(path.string() + " is a link to a folder, so nobody gets what is in it");
    }
  }
  /// People come to the scene that the space is named after.
  void CheckEntrance(const std::filesystem::path& space, const std::string& name) {
    std::vector<std::string> scenes;
    for (const auto& scene : engine::ContentCatalog::FilesIn(space / "scenes")) {
      scenes.push_back(scene.stem());
    }
    if (std::ranges::count(scenes, name) > 0) return;
    Tell("space.json: engine_name: there is no scene \"" + name + '"' +
         engine::DidYouMean(name, scenes));
  }
  // Calls itself for all items and members, so it finds names at any depth. It relies on a missing
  // key giving an empty text, and doesn't ask what kind of value it stands in.
  void FindNames(const engine::Json& json) {
    if (const auto& name = json["name"]; !name.Text().empty()) names_.insert(name.Text());
    // The mode may be written as a word or as a number. The scene is remembered for IsAdded, which
    // spares it the demand for a camera.
    if (const auto mode = json["LoadMode"].Text(); mode == "Additive" || mode == "1")
      added_.insert(json["defaultSceneName"].Text());
    const std::string table = json["table"].Text(), entry = json["entry"].Text();
    // A table "@texts/Signs" is kept as "texts/Signs", the key by which CheckEntries loads it.
    if (table.starts_with('@') && !entry.empty()) entries_.emplace(table.substr(1), entry);
    if (json["type"].Text() == "VideoPlayer") films_.insert(json["url"].Text());
    for (const auto& item : json.Items()) FindNames(item);
    for (const auto& member : json.Members()) FindNames(member.value);
  }
  bool IsAboutOwnObject(const engine::LogLine& line) const {
    const bool isMain = engine::MainThread::IsCurrent();
    // While overrides are being applied on this thread, an error counts whatever its context is.
    // An error from another thread at that moment is judged by its context alone.
    if (isMain && zevrin::content::objects::PrefabOverrides::AreApplied()) return true;
    for (const auto& asset : engine::Assets::Loaded()) {
      // The asset with this id decides, be it the space's or not; scenes are searched when no
      // loaded asset has it.
      if (asset && asset.Id() == line.context) return names_.contains(asset->name);
    }
    const auto all = engine::FindAllInScenes<engine::Component>();
    // Compares the context with the id of the component, but then judges by the name of the object
    // that owns it. A context found nowhere is not counted.
    const auto found = std::ranges::find(all, line.context, &engine::Component::Id);
    return found != all.end() && names_.contains((*found)->Owner().name);
  }

  const std::string folder_;  // which keys of its assets begin with
  std::set<std::string> files_, names_, added_, films_, told_;
  std::set<std::pair<std::string, std::string>> entries_;  // with their tables
};

/// All of the program's assets, but no space: what an author has of his others lies on no visitor's
/// disk.
std::filesystem::path AssetsOfVisitors() {
  const std::filesystem::path folder = engine::Folders::Temporary() + "/visitors";
  std::filesystem::create_directories(folder);
  for (const auto& entry : std::filesystem::directory_iterator(ASSETS)) {
    const auto name = entry.path().filename();
    // Links take the place of copies. Making one that exists already throws, so this can be done
    // once for a folder.
    if (name != "spaces") std::filesystem::create_symlink(entry.path(), folder / name);
  }
  return folder;
}

/// Does what the program does when a space opens.
struct Opening : engine::Object {
  // Must be made before the scene opens, or Begin misses it.
  explicit Opening(OwnMistakes& mistakes) : mistakes(mistakes) {
    engine::OnSceneOpening().Add(this, &Opening::Begin);
  }

  void Begin(engine::Scene scene, engine::LoadMode) {
    bool hasBridge = false;
    for (const auto* root : scene.Roots()) {
      // Goes on after a bridge is found, because the shared objects below the other roots still
      // need their check.
      hasBridge |= root->GetDownwards<quellin::bridge::QuellinBridge>() != nullptr;
      // What is still off will be on some day.
      for (const auto* shared :
           root->GetAllDownwards<quellin::sync::QuellinSync>(engine::Seen::All)) {
        Check(*shared);
      }
    }
    if (!hasBridge) engine::SceneObject::Make("Network").Add<quellin::bridge::QuellinBridge>();
  }

  void Check(const quellin::sync::QuellinSync& shared) {
    if (!shared.IsUnique()) return;
    const std::string& id = shared.quellinUUID;
    // emplace leaves an id that is there already with its first owner. If Lamp and Chair both have
    // "a1", Chair is told and Lamp is the one it names.
    const auto [first, isNew] = owners.emplace(id, shared.Owner().name);
    // Asked before isNew, so that objects without an id are told of that and not of sharing an
    // empty one.
    if (id.empty()) {
      mistakes.Tell(shared.Owner().name + ": what all share needs a quellinUUID of its own");
    } else if (!isNew) {
      mistakes.Tell(shared.Owner().name + ": its quellinUUID \"" + id + "\" is that of " +
                    first->second + " already, so it will go");
    }
  }

  OwnMistakes& mistakes;
  // Kept from one scene to the next, so an id that a later scene repeats is found too.
  std::map<std::string, std::string> owners;  // of the ids
};

/// Also those that come later.
void ReadTemplates(const std::filesystem::path& space) {
  for (auto file : engine::ContentCatalog::FilesIn(space / "templates")) {
    if (file.extension() != ".json") continue;
    // The name is the path below the assets without its ending:
    // spaces/Rooftop/templates/Player.json becomes spaces/Rooftop/templates/Player. What goes
    // wrong in reading it reaches the listener.
    engine::Template(file.lexically_relative(ASSETS).replace_extension().string());
  }
}

void RunFrames(int count) {
  for (int i = 0; i < count; ++i) {
    // The scene's time goes on by a sixtieth of a second however long the frame really takes, so
    // 120 frames are two seconds of the scene.
    engine::Frame::Run(1.0 / 60);
    std::this_thread::sleep_for(std::chrono::milliseconds(2));  // others read the films meanwhile
  }
}

/// Lives frames until it has come to its end. Throws what went wrong.
template <class Work>
void End(const Work& work) {
  while (!work.IsDone()) RunFrames(1);
  work.Result();
}

/// What a scene asks the backend for is answered as it is for somebody who has just come.
void SignIn() {
  // Needs the address of the local servers to be in use already, and must come before the scene,
  // whose requests may need the token.
  engine::WebRequest request("POST", zevrin::session::ApiUrl("/api/v1/auth/register"),
                             {{"email", "author@home.example"}, {"password", "scene_picture"}});
  request.Send();
  request.Await();
  const auto answer = zevrin::session::ReadAnswer<zevrin::session::LoginResponse>(request);
  if (!answer) throw std::runtime_error("The small world knows nobody");
  zevrin::session::ZevConfig::ZevAuthorizationToken = answer->data.token;
  zevrin::session::ZevConfig::SetProfile({.user_id = 1, .name = "Author"});
}

/// As people get it: from the content host, with all that its catalog lists, and no more rights
/// than a space has. Scenes of the program itself are opened as they lie there.
void Open(const std::string& scene, const engine::HttpServer& host) {
  // For spaces/Rooftop/scenes/Rooftop this is 14, so the catalog is asked for at
  // /1/spaces/Rooftop/catalog.json and the scene loaded is what follows the last slash, Rooftop.
  const auto isIn = scene.find("/scenes/");
  if (isIn == std::string::npos) return End(engine::OpenScene(scene).WhenOpen());
  // Each step is lived to its end before the next begins, and one that fails throws, so no scene
  // is loaded without its catalog.
  End(engine::Content::Start());
  End(engine::Content::LoadCatalog(host.Address() + "/1/" + scene.substr(0, isIn) +
                                   "/catalog.json"));
  End(engine::Content::LoadScene(scene.substr(scene.rfind('/') + 1)));
}

bool AwaitsFilm() {
  return std::ranges::any_of(engine::FindAllInScenes<engine::VideoPlayer>(), [](auto* player) {
    // Counts players that start by themselves and have something to show. Others might never be
    // prepared, and waiting for them would be in vain.
    return player->playOnEnable && player->IsEnabled() && !player->Url().empty() &&
           !player->IsPrepared();
  });
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) return std::puts("scene_picture SCENE FILE"), 2;
  const std::string scene = arguments[1];
  engine::Console::ShowFrom(static_cast<engine::LogLevel>(3));  // none but what is told below
  // The process id keeps runs at the same time out of each other's folders.
  const auto files =
      std::filesystem::temp_directory_path() / ("scene_picture-" + std::to_string(getpid()));
  engine::Folders::SetRoot(files);
  engine::Folders::SetAssets(ASSETS);
  engine::Assets::AddFolder(AssetsOfVisitors());
  engine::Screen::Set(1280, 720);
  // Without "/scenes/" find gives npos, and the whole argument is taken as the folder.
  const auto space = std::filesystem::path(ASSETS) / scene.substr(0, scene.find("/scenes/"));
  OwnMistakes mistakes(space);
  // Added after the space's names are gathered and before anything loads, so Hear can judge the
  // first line already.
  engine::Console::AddListener([&](const engine::LogLine& line) { mistakes.Hear(line); });
  try {
    quellin::RuntimeSettings::Load();
    zevrin::app::RegisterAllTypes();
    const Opening opening(mistakes);
    // Lives to the end of the try block, so the servers answer through all the frames and checks
    // below.
    zevrin::local::WorldServers world({.assets = ASSETS, .data = files / "accounts.json"});
    zevrin::app::WorldAddress{.ports = world.Ports()}.Use();
    SignIn();
    Open(scene, world.GetContent());
    ReadTemplates(space);
    RunFrames(120);
    // Waits ten seconds at most, 50 times 200 milliseconds, in which the scene itself goes on by
    // less than one. A film that never gets ready doesn't hold up the picture for good.
    for (int i = 0; i < 50 && AwaitsFilm(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(200));
      RunFrames(1);
    }
    RunFrames(10);
    // A scene that another adds to itself may do without a camera, since the other can bring it.
    if (!engine::Camera::Main() && !mistakes.IsAdded(scene.substr(scene.rfind('/') + 1)))
      mistakes.Tell("Nobody sees anything: there is no templates/Player");
    // These come after the templates and the frames, because materials and texts are looked for
    // among loaded assets, and portals in the open scenes.
    mistakes.CheckMaterials();
    mistakes.CheckTexts();
    mistakes.CheckEntries();
    mistakes.CheckFilms();
    mistakes.CheckPortals();
    engine::WriteFile(arguments[2], engine::WritePng(engine::View::TakePicture()));
  } catch (const std::exception& error) {
    // Whatever stopped the work counts as a mistake too. The steps after it are left out, so there
    // may be no picture.
    mistakes.Tell(error.what());
  }
  // _Exit doesn't write out what the streams still hold, so that is done here.
  std::fflush(nullptr);
  std::error_code ignored;
  // A failure to clear up must not change the answer, so it goes into an error code that nobody
  // reads. Links are removed themselves, without touching what they lead to.
  std::filesystem::remove_all(files, ignored);
  std::_Exit(mistakes.Any());  // the scene needs no farewell
}
