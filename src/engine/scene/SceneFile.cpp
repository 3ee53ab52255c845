/*
 * Turns JSON into scene objects, for whole scenes and for templates, and keeps account of the
 * spaces visited. Opening a scene only queues a build function; when Scenes runs it, it claims the
 * space, notes the visit and has ObjectBuilder make and then fill the objects. EnterNextSpace()
 * makes the latest visit the open one after the old scenes have ended, and IsToEnd() tells which
 * visits lose what they loaded. Template() reads each template once per place and shares the table
 * of them with ReleaseTemplatesBelow().
 */
#include "engine/scene/SceneFile.h"

#include <algorithm>
#include <deque>
#include <map>
#include <set>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/loop/Background.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Rescue.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Building.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Opening.h"
#include "engine/scene/Reading.h"
#include "engine/scene/Rights.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneReader.h"
#include "engine/scene/Types.h"
#include "engine/text/NearestName.h"

namespace engine {
namespace {

/// Two passes over the same document: the first makes every object and component, so that the
/// second finds whatever a field refers to.
class ObjectBuilder {
 public:
  explicit ObjectBuilder(SceneReader& reader) : reader_(reader) {}

  // Makes the objects of one list and, through SetMember(), those below them. An entry that can't
  // be made is left out with all its children, and the rest goes on. Only the top level passes
  // `roots`.
  void MakeAll(const Json& objects, Transform* parent, std::vector<SceneObject*>* roots) {
    const JsonReader::Step step(reader_, parent ? "children" : "objects");
    if (!IsList(objects)) return;
    for (std::size_t i = 0; i < objects.Items().size(); ++i) {
      const JsonReader::Step item(reader_, i);
      SceneObject* made = Make(objects[i], parent);
      if (made && roots) roots->push_back(made);
    }
  }

  void FillAll() {
    // The entries point into the JSON document, so it has to outlive this call.
    for (const auto& [component, json, path] : unfilled_) Fill(*component, *json, path);
  }

 private:
  /// One that is missing is empty.
  bool IsList(const Json& json) {
    // Problem() stands last so that it is reached only for a value that is neither a list nor
    // missing.
    return json.IsList() || json.IsNull() || reader_.Problem("expected a list");
  }

  struct Unfilled {
    Component* component;
    const Json* json;
    // The second pass no longer walks the document, so Fill() needs the place for its messages.
    std::string path;
  };

  // An object comes about in one of three ways: as a copy of a template, as a child that came with
  // a copied parent and is only changed here, or new. The members of the entry are then set on it
  // in the same way.
  SceneObject* Make(const Json& json, Transform* parent) {
    // Otherwise a problem with this entry would be told of the object before it.
    reader_.current = nullptr;
    if (!json.IsObject()) {
      reader_.Problem("expected an object");
      return nullptr;
    }
    const std::string name = json["name"].Text();
    SceneObject* object = nullptr;
    if (const Json& original = json["template"]; !original.IsNull()) {
      const SceneObject* found = Template(original.Text());
      if (!found) {
        // Tells a file that is there but failed to load from a key that leads nowhere; only the
        // second gets a suggestion.
        const bool isThere = !Assets::FindFile(original.Text(), ".json").empty();
        reader_.Problem(isThere ? "the template can't be used: " + original.Text()
                                : "there is no template \"" + original.Text() + '"' +
                                      DidYouMeanOwn(original.Text()));
        return nullptr;
      }
      object = &Copy(*found, parent);
      object->name = name.empty() ? found->name : name;
    } else if (Transform* existing = FindCopied(parent, name)) {
      object = &existing->Owner();
    } else {
      object = &SceneObject::Make(name, parent);
      // Noted so that FindCopied() doesn't take it for a part of a template.
      made_.insert(&object->GetTransform());
    }
    for (const auto& [member, value] : json.Members()) SetMember(*object, member, value);
    return object;
  }

  /// Of the template that its parent is a copy of. What this file has put beside it is another one,
  /// also if it has the same name.
  Transform* FindCopied(Transform* parent, const std::string& name) {
    Transform* found = parent ? parent->Find(name) : nullptr;
    // Two entries "Lamp" below a new object give two objects: the second finds the first, sees it
    // in made_ and is made anew.
    if (!found || (found->Parent() == parent && made_.contains(found))) return nullptr;
    const auto isNamesake = [&](const Transform* each) {
      return each->Owner().name == found->Owner().name;
    };
    if (std::ranges::count_if(found->Parent()->Children(), isNamesake) > 1) {
      reader_.Problem("the template has several \"" + name + "\"; the first is taken");
    }
    return found;
  }

  void SetMember(SceneObject& object, const std::string& member, const Json& value) {
    reader_.current = &object;
    if (member == "name" || member == "template") return;
    // These two name their own step in the path, so they leave before one is added for the member.
    if (member == "components") return MakeComponents(object, value);
    if (member == "children") return MakeAll(value, &object.GetTransform(), nullptr);

    const JsonReader::Step step(reader_, member);
    auto& transform = object.GetTransform();
    if (member == "active") {
      bool active = true;
      FromJson(value, active, reader_);
      object.SetActive(active);
    } else if (member == "tag") {
      FromJson(value, object.tag, reader_);
    } else if (member == "layer") {
      FromJson(value, object.layer, reader_);
    } else if (member == "position") {
      // Read over the present value, so whatever FromJson() leaves untouched stays as the template
      // has it.
      Vector3 position = transform.LocalPosition();
      FromJson(value, position, reader_);
      transform.SetLocalPosition(position);
    } else if (member == "rotation") {
      Quaternion rotation = transform.LocalRotation();
      FromJson(value, rotation, reader_);
      transform.SetLocalRotation(rotation);
    } else if (member == "scale") {
      Vector3 scale = transform.LocalScale();
      FromJson(value, scale, reader_);
      transform.SetLocalScale(scale);
    } else {
      reader_.WhenUnknown();
    }
  }

  void MakeComponents(SceneObject& object, const Json& components) {
    const JsonReader::Step step(reader_, "components");
    if (!IsList(components)) return;
    std::map<const Type*, int> seen;  // the n-th of a type means the n-th that a template gave
    for (std::size_t i = 0; i < components.Items().size(); ++i) {
      const JsonReader::Step item(reader_, i);
      const std::string name = components[i]["type"].Text();
      const Type* type = Types::Find(name);
      if (!type) {
        reader_.Problem("there is no component type \"" + name + '"' +
                        DidYouMean(name, TypeNames()));
        continue;
      }
      if (!MayHaveType(*type)) {
        reader_.Problem("a space can't have a " + name);
        continue;
      }
      // If the template gives one component of a type and the file lists two, the first entry has
      // index 0 and changes that one; the second has index 1, finds nothing and is added.
      Component* component = Existing(object, *type, seen[type]++);
      try {
        if (!component) component = &object.Add(name);
      } catch (const std::exception& error) {
        // A component that can't be added costs only itself; the loop goes on with the next.
        reader_.Problem(error.what());
        continue;
      }
      // Filled only after every object is made, since a field may refer to one further down in the
      // file.
      unfilled_.push_back({component, &components[i], reader_.Path()});
    }
  }

  static std::vector<std::string> TypeNames() {
    std::vector<std::string> names;
    for (const Type* type : Types::All()) names.push_back(type->name);
    return names;
  }

  static Component* Existing(const SceneObject& object, const Type& type, int index) {
    for (Component* component : object.Components()) {
      // The index falls only at components of this very type, because && skips the right side for
      // others.
      if (Types::Of(*component) == &type && index-- == 0) return component;
    }
    return nullptr;
  }

  void Fill(Component& component, const Json& json, const std::string& path) {
    const JsonReader::Step place(reader_, path);
    reader_.current = &component.Owner();
    Foreign::Fill(component);
    ReadMembers(component, json, reader_);
  }

  SceneReader& reader_;
  std::vector<Unfilled> unfilled_;
  std::set<const Transform*> made_;  // not copied
};

std::map<std::string, Ref<SceneObject>, std::less<>>& LoadedTemplates() {
  // Sorted by place, which puts everything below one folder side by side for
  // ReleaseTemplatesBelow(). A Ref may be empty when its object has been destroyed.
  static auto* templates = new std::map<std::string, Ref<SceneObject>, std::less<>>;
  return *templates;
}

struct Visited : Space {
  std::string home;  // its folder; for a scene of a bundle that of the space that has the bundle

  explicit Visited(Space space, std::string home = {})
      : Space(std::move(space)), home(std::move(home)) {}
};

// One for each visit, the latest last.
std::deque<Visited>& AllSpaces() {
  // A deque, because adding at its end leaves the other elements where they are: actors and
  // waiting loads refer to them.
  static auto* spaces = new std::deque<Visited>;
  return *spaces;
}

/// What a space keeps across its scenes belongs to the openings in which it was made. Those before
/// the present one have nothing else left.
void CheckKept(const Space& next) {
  constexpr std::size_t kMost = 100'000;
  std::size_t kept = 0;
  for (const Space& each : AllSpaces()) {
    if (&each != &Acting::OpenSpace() && each.place == next.place) kept += each.components;
  }
  // The limit itself is allowed: 60,000 and 40,000 from two earlier visits pass, one more object
  // doesn't.
  if (kept > kMost) throw std::runtime_error("The space keeps too many objects");
}

std::filesystem::path FindSceneFile(std::string_view key) {
  auto file = Assets::FindFile(key, ".json");
  // Thrown from a build function, this makes the load fail and leaves the present scene as it is.
  if (file.empty()) throw std::runtime_error("There is no file " + std::string(key) + ".json");
  return file;
}

}  // namespace

std::vector<SceneObject*> BuildObjects(const Json& file, const std::string& fileName,
                                       Transform* parent) {
  // The roots collect in the reader while the first pass runs, so they are known when the fields
  // are filled. Without "objects" the result is empty and nothing is thrown.
  SceneReader reader(fileName);
  ObjectBuilder builder(reader);
  builder.MakeAll(file["objects"], parent, &reader.roots);
  builder.FillAll();
  return reader.roots;
}

SceneLoading OpenScene(std::string_view key, LoadMode mode, bool activate) {
  // The empty Space gets its folder and place from the key when the scene is built.
  return OpenFetchedScene(key, mode, activate, [] { return Space(); });
}

// A crash while a scene is read is told under its place, and from then on if it has opened. Names
// are of its own choosing.
static void BuildInstead(const std::filesystem::path& file, const std::string& downloaded) {
  // The place of the last scene that opened this way, to go back to when the next one fails.
  static std::string open;
  Rescue::SetScene(downloaded);
  try {
    BuildObjects(Assets::ReadJson(file), file.filename());
  } catch (...) {
    Rescue::SetScene(open);
    throw;
  }
  open = downloaded;
}

static SceneLoading Open(std::string_view key, LoadMode mode, bool activate,
                         std::function<Visited()> claim) {
  const std::string name(key.substr(key.rfind('/') + 1));
  const auto build = [key = std::string(key), name, mode, claim = std::move(claim)] {
    // Called when the scene is built, not when it is asked for; if it throws, the load fails like
    // one whose file is missing.
    Visited next = claim();
    const auto file = FindSceneFile(key);
    const bool isForeign = Foreign::IsFile(file);
    const auto actorFor = [&](Space& space) {
      return isForeign ? Actor(Actor::Stranger, space) : Actor();
    };
    if (mode == LoadMode::Additive) {
      // An added scene belongs to the space that is open and makes no new visit.
      const Reading reading(actorFor(Acting::OpenSpace()), key);
      BuildObjects(Assets::ReadJson(file), file.filename());
      return;
    }
    // For "spaces/Rooftop/Hall" the folder is "spaces/Rooftop", which also serves as home and
    // place unless the claim has set them.
    next.folder = FolderOfSpace(key);
    if (next.home.empty()) next.home = next.folder;
    if (next.place.empty()) next.place = next.folder;
    // Checked before the visit is noted, so a refused one leaves no entry.
    CheckKept(next);
    // Noted before the objects are built, because they are read on behalf of this space and the
    // actor refers to it.
    Space& space = AllSpaces().emplace_back(std::move(next));
    const Reading reading(actorFor(space), key);
    BuildInstead(file, isForeign ? space.place + '/' + name : "");
  };
  return Scenes::Load(std::string(key), build, mode, activate);
}

SceneLoading OpenFetchedScene(std::string_view key, LoadMode mode, bool activate,
                              std::function<Space()> claim) {
  return Open(key, mode, activate, [claim = std::move(claim)] { return Visited(claim()); });
}

SceneLoading OpenFurtherScene(std::string_view key) {
  const Space& space = Acting::ForSpace();
  std::string home = space.folder;
  for (const Visited& each : AllSpaces()) {
    // The home can differ from the folder, for a scene of a bundle, so it is looked up in the
    // visit itself. If the acting space isn't among the visits, the folder has to do.
    if (&each == &space) home = each.home;
  }
  // With the same place and home the earlier visit isn't marked as left when this scene opens. The
  // folder stays empty and comes from the new key.
  const Visited further({.address = space.address, .place = space.place}, home);
  return Open(key, LoadMode::Single, true, [further] { return further; });
}

static const Space* ended = nullptr;
// Begins at -1, so that no frame matches before a space has ended.
static std::int64_t endedIn = -1;  // the frame, in which what it has loaded is released

void EnterNextSpace() {
  if (AllSpaces().empty()) return;
  // Has to be taken before Acting::Enter(), which changes what the open space is.
  ended = &Acting::OpenSpace();
  endedIn = Clock::Frame();
  Visited& next = AllSpaces().back();
  for (Visited& each : AllSpaces()) {
    // Once left, a visit stays so: going from A to B and back to A makes a new entry, and the
    // first A is still marked.
    each.isLeft |= each.place != next.place || each.home != next.home;  // a place can have many
  }
  Acting::Enter(next);
  // Comes after the marks are set, since it goes by them.
  Background::GiveUpForLeft();
}

bool IsToEnd(const Space& space) {
  const Space &next = Acting::ForSpace(), &open = Acting::OpenSpace();
  // While the latest visit is being read, the old space is still open and is the one to leave.
  // After the change it is `ended`, but only for the rest of that frame; at other times nothing is
  // to end.
  const bool isRead = !AllSpaces().empty() && &next == &AllSpaces().back() && &next != &open;
  const Space* left = isRead ? &open : endedIn == Clock::Frame() ? ended : nullptr;
  // The pointer becomes the answer: null gives false, the space itself true.
  if (!left || &space == left) return left;
  // Whoever had come from that space itself still has what was loaded for his visit before.
  return space.place == left->place && space.place != next.place;
}

SceneObject* Template(std::string_view key) {
  const bool isTheirs = Foreign::IsFile(Assets::FindFile(key, ".json"));
  // Whoever acts for a space gets a separate copy of a template that the program or another space
  // has.
  const bool isOwn = Foreign::Acts() && (!isTheirs || Reading::IsOthers(key));
  const Actor writer = isTheirs ? Actor::Stranger : isOwn ? Actor::Lent : Actor::Program;
  // Such a copy of "Lamp" is kept under "spaces/Rooftop//Lamp", apart from the shared one.
  const std::string place = isOwn ? Reading::PlaceOfOwn(key) : std::string(key);
  auto& templates = LoadedTemplates();
  const auto known = templates.find(place);
  // An entry whose object has been destroyed counts as unknown, and the template is read again.
  if (known != templates.end() && known->second) return known->second.Get();

  static auto& beingRead = *new std::set<std::string>;
  constexpr std::size_t kDeepest = 32;  // "a/../A" is A by another key
  // Reading a template may ask for others. One that comes up again before it is finished would go
  // on without end.
  if (beingRead.contains(place) || beingRead.size() == kDeepest) {
    LogWarning("The template " + std::string(key) + " is part of itself");
    return nullptr;
  }
  beingRead.insert(place);
  const bool read = Guarded("The template " + std::string(key), nullptr, [&] {
    const auto file = FindSceneFile(key);
    const Json json = Assets::ReadJson(file);
    Building building;  // never finished: a template's callbacks don't run
    // For a separate copy the file being read stays the one that asked, so Reading::Folder() still
    // names the asking space.
    const Reading reading(writer, isOwn ? Reading::File() : key);
    // A stranger's own comes without what he can't have. That is no mistake to tell of.
    SceneReader reader(isOwn ? "" : file.filename());
    ObjectBuilder builder(reader);
    builder.MakeAll(json["objects"], nullptr, &reader.roots);
    if (reader.roots.empty()) throw std::runtime_error("it has no object");
    // Entered before the fields are filled: a reference back to this key then finds the object
    // above instead of counting as a template inside itself.
    templates[place] = reader.roots.front();  // what it refers to may refer back to it
    builder.FillAll();
    // They were made in the active scene and must not stay there.
    for (SceneObject* root : reader.roots) Scenes::Move(*root, Scenes::Templates());
  });
  // Reached after a failure too, as Guarded() returns false instead of throwing; otherwise the key
  // would be refused from then on.
  beingRead.erase(place);
  return read ? templates[place].Get() : nullptr;
}

std::string DidYouMeanOwn(std::string_view key) {
  // In a file of "spaces/Rooftop" the key "Lamp" leads to the suggestion "spaces/Rooftop/Lamp", if
  // that file is there.
  const std::string own = Reading::Folder() + '/' + std::string(key);
  return Assets::FindFile(own, ".json").empty() ? "" : " (did you mean " + own + "?)";
}

void ReleaseTemplatesBelow(const std::string& folder) {
  auto& templates = LoadedTemplates();
  // The slash keeps "spaces/Roof" from taking in "spaces/Rooftop". Separate copies under
  // "spaces/Roof//" do begin with it, so they go too.
  auto at = templates.lower_bound(folder + '/');
  while (at != templates.end() && at->first.starts_with(folder + '/')) {
    if (at->second) DestroyNow(at->second.Get());
    // erase() gives the next entry; the old iterator is no longer valid.
    at = templates.erase(at);
  }
}

}  // namespace engine
