/*
 * Keeps the table of scenes by handle and takes every load from its request to the open scene.
 * Load() enters a scene that doesn't count as loaded yet and queues it; OpenDue(), run first in a
 * frame, picks those that are activated and read; Open() builds the objects, ends the other scenes
 * in single mode and then lets callbacks run. Root objects stand in the list of their scene
 * through Enter() and Leave(), and End() relies on that to empty it. Callbacks may change this
 * shared state, so loops that call out work on copies or look anew each time.
 */
#include "engine/scene/Scene.h"

#include <algorithm>
#include <map>

#include "engine/core/Acting.h"
#include "engine/core/Guard.h"
#include "engine/loop/Frame.h"
#include "engine/platform/Application.h"
#include "engine/platform/HostSocket.h"
#include "engine/scene/Building.h"
#include "engine/scene/ComponentSteps.h"
#include "engine/scene/MainScene.h"
#include "engine/scene/Opening.h"
#include "engine/scene/Pace.h"
#include "engine/scene/ReadAhead.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {

struct SceneLoading::State {
  Scene scene;
  std::function<void()> build;
  LoadMode mode;
  bool activate;
  TaskSource<Scene> outcome;
  // Set when Load() makes this state, so it is the space that asked for the scene, not the one
  // that is open when its turn comes.
  const Space& space = Acting::ForSpace();
};

namespace {

struct Entry {
  std::string key;
  // False from Load() until Open() has built the scene, and again as soon as it is to end.
  bool loaded = true;
  std::vector<SceneObject*> roots;
  std::unique_ptr<ReadAhead> ahead;
};

struct ScenesState {
  std::map<int, Entry> scenes;  // by handle, which is the order of loading
  // Raised before it is used, so the first scene gets 1 and 0 stays free for "none".
  int lastHandle = 0;
  Scene active, main, kept, templates;
  std::vector<std::shared_ptr<SceneLoading::State>> loading;
  Event<Scene, LoadMode> onOpening, onLoaded;
};

void FillFrame() {
  Frame::Fill("FixedUpdate", "ComponentSteps", [] { ComponentSteps::Run(Component::kPhysics); });
  Frame::Fill("Update", "ComponentSteps", [] {
    ComponentSteps::RunStarts();
    Pace::BeginFrame();
    ComponentSteps::Run(Component::kFrame);
    ComponentSteps::RunCalls();
  });
  Frame::Fill("PreLateUpdate", "ComponentSteps", [] { ComponentSteps::Run(Component::kLate); });
  Frame::Fill("Render", "Destruction", EndDoomed);
}

ScenesState& TheScenes() {
  // Not freed, so it can still be used while other statics are destroyed at exit.
  static auto* state = new ScenesState;
  return *state;
}

// Null for a scene that has ended and for the handle 0. Entries of a map stay where they are when
// others are added, so the pointer holds until this scene is erased.
Entry* Find(Scene scene) {
  auto& scenes = TheScenes().scenes;
  const auto found = scenes.find(scene.Handle());
  return found == scenes.end() ? nullptr : &found->second;
}

const ReadAhead* AheadOf(Scene scene) {
  const Entry* entry = Find(scene);
  return entry ? entry->ahead.get() : nullptr;
}

}  // namespace

bool Scene::IsValid() const {
  return Find(*this) != nullptr;
}
bool Scene::IsLoaded() const {
  const Entry* entry = Find(*this);
  return entry && entry->loaded;
}
std::string KeyOf(Scene scene) {
  const Entry* entry = Find(scene);
  return entry ? entry->key : "";
}
std::string Scene::Name() const {
  const std::string key = KeyOf(*this);
  // "spaces/Rooftop/Hall" gives "Hall". Without a slash rfind() gives npos, and npos + 1 is 0, so
  // the whole key is the name.
  return key.substr(key.rfind('/') + 1);
}
std::vector<SceneObject*> Scene::Roots() const {
  const Entry* entry = Find(*this);
  return entry ? entry->roots : std::vector<SceneObject*>();
}

Scene Scenes::Make(std::string key) {
  // The first scene of a run hooks the engine into the frame and the program; a static's
  // initialiser runs just once.
  static const bool inFrame = [] {
    FillFrame();
    Frame::RunFirst(OpenDue);
    Frame::RunFirst(ComponentSteps::RunStarts);
    JoinProgram();
    return true;
  }();
  (void)inFrame;
  auto& state = TheScenes();
  const Scene scene(++state.lastHandle);
  state.scenes[scene.handle_].key = std::move(key);
  return scene;
}

Scene Scenes::Kept() {
  if (!TheScenes().kept.IsValid()) TheScenes().kept = Make("Kept");
  return TheScenes().kept;
}
Scene Scenes::Templates() {
  // Compared with "none" instead of asked for validity: it is made once, while Kept() makes a new
  // scene after EndAll() has ended the old one.
  if (TheScenes().templates == Scene()) TheScenes().templates = Make("Templates");
  return TheScenes().templates;
}

Scene Scenes::Active() {
  auto& state = TheScenes();
  if (!state.active.IsValid()) state.active = Make("Main");
  return state.active;
}

bool Scenes::SetActive(Scene scene) {
  if (!scene.IsLoaded()) return false;
  TheScenes().active = scene;
  return true;
}

Scene MainScene() {
  const Scene main = TheScenes().main;
  return main.IsValid() ? main : Scenes::Active();
}

std::vector<Scene> Scenes::All() {
  std::vector<Scene> all;
  // Scenes that still wait to open are in here too; ask IsLoaded() to tell them apart.
  for (const auto& [handle, entry] : TheScenes().scenes) {
    const Scene scene(handle);
    if (scene != TheScenes().kept && scene != TheScenes().templates) all.push_back(scene);
  }
  return all;
}

void ReadAheadFor(Scene scene, LoadMode mode, const Assets::Finder& find) {
  // The scene must be in the table already. Its entry owns the reading, so giving up the scene
  // ends that as well.
  Find(scene)->ahead = std::make_unique<ReadAhead>(KeyOf(scene), mode, find);
}

Event<Scene, LoadMode>& OnSceneOpening() {
  return TheScenes().onOpening;
}

Event<Scene, LoadMode>& Scenes::OnLoaded() {
  return TheScenes().onLoaded;
}

SceneLoading Scenes::Load(std::string key, std::function<void()> build, LoadMode mode,
                          bool activate) {
  SceneLoading loading;
  loading.state_ = std::make_shared<SceneLoading::State>(
      SceneLoading::State{Make(std::move(key)), std::move(build), mode, activate, {}});
  // Make() counts a scene as loaded, which is wrong for one whose objects are still to be built.
  Find(loading.GetScene())->loaded = false;
  TheScenes().loading.push_back(loading.state_);
  return loading;
}

void Scenes::OpenDue() {
  // Taken out of the queue before the first one opens, because building or a callback may load or
  // cancel others and so change the queue. From here on Cancel() no longer finds them.
  std::vector<std::shared_ptr<SceneLoading::State>> due;
  std::erase_if(TheScenes().loading, [&](const auto& loading) {
    const ReadAhead* ahead = AheadOf(loading->scene);
    const bool isDue = loading->activate && (!ahead || ahead->IsDone());
    if (isDue) due.push_back(loading);
    return isDue;
  });
  for (const auto& loading : due) Open(*loading);
  ReadAhead::GoOn();
}

void Scenes::Open(SceneLoading::State& loading) {
  Application::Reach(StartStage::BeforeFirstScene);
  auto& state = TheScenes();
  const Scene scene = loading.scene, before = state.active;
  // Taken from the entry and held to the end of this method, so the files that were read serve the
  // build and go afterwards, also when it fails.
  const ReadAhead::Use files(std::exchange(Find(scene)->ahead, nullptr));
  Building building;
  try {
    // New objects go to the active scene, so the one being built has to be active meanwhile.
    state.active = scene;
    loading.build();
  } catch (...) {
    // No other scene has been touched up to here, so giving back the active scene and ending the
    // new one undoes the load.
    state.active = before;
    End(scene);
    loading.outcome.Fail(std::current_exception());
    return;
  }
  state.active = before;
  if (loading.mode == LoadMode::Single) {
    for (const Scene other : All()) {
      // Those that aren't loaded are still in the queue and keep their place; the loop below
      // decides about them.
      if (other != scene && other.IsLoaded()) End(other);
    }
    state.main = scene;
    EnterNextSpace();
    // What a space that has been left holds, or was still to add, would keep its files in memory,
    // and come into this one. Whoever goes back there has it read anew.
    for (const auto& each : std::vector(state.loading)) {
      // An activated load in single mode is the next change of scene, so it survives the space
      // that asked for it. The loop runs over a copy because Cancel() takes entries out of the
      // queue.
      const bool isToCome = each->activate && each->mode == LoadMode::Single;
      SceneLoading left;
      left.state_ = each;
      if (!isToCome && each->space.isLeft && AheadOf(each->scene)) left.Cancel();
    }
  }
  // An added scene becomes active only when there was none, as when the first scene of a run is an
  // added one.
  if (loading.mode == LoadMode::Single || !before.IsValid()) state.active = scene;
  Find(scene)->loaded = true;
  Guarded("OnSceneOpening", nullptr, [&] { state.onOpening.Raise(scene, loading.mode); });
  // The callbacks of the new objects come after OnSceneOpening() and before OnLoaded(), so
  // listeners of the second meet objects that have begun.
  building.Finish();
  Guarded("OnLoaded", nullptr, [&] { state.onLoaded.Raise(scene, loading.mode); });
  Application::Reach(StartStage::AfterFirstScene);
  loading.outcome.Succeed(scene);
}

void Scenes::End(Scene scene) {
  Entry* entry = Find(scene);
  if (!entry) return;
  // Said first, so whatever runs while the objects end sees the scene as leaving. The loop below
  // ends only because each root takes itself out of the list; asking for the front anew allows one
  // root to end others.
  entry->loaded = false;
  while (!entry->roots.empty()) entry->roots.front()->End();
  TheScenes().scenes.erase(scene.handle_);
}

Task<> Scenes::Unload(Scene scene) {
  if (Entry* entry = Find(scene)) entry->loaded = false;
  co_await EndOfFrame();
  // It may have ended in the meantime; then this does nothing.
  End(scene);
}

void Scenes::EndAll() {
  for (const Scene scene : All()) End(scene);
  End(Kept());
}

void Scenes::JoinProgram() {
  // Components hear of quitting while their scenes are still there; EndAll() belongs to the later
  // event.
  Application::Quitting().Add(
      [] { ForEach([](Component& each) { each.Run("WhenQuitting", &Component::WhenQuitting); }); });
  Application::Ending().Add(EndAll);
  Application::FocusChanged().Add([](bool focused) {
    ForEach([focused](Component& each) {
      if (!each.running_) return;
      Guarded("WhenFocusChanged", &each, [&] { each.WhenFocusChanged(focused); });
    });
  });
}

void Scenes::ForEach(const std::function<void(Component&)>& call) {
  // Collected before the first call, since a call may add, move or destroy objects and so change
  // the lists being walked.
  std::vector<Component*> components;
  for (const auto& [handle, entry] : TheScenes().scenes) {
    for (const SceneObject* root : entry.roots) {
      for (Component* each : root->GetAllDownwards<Component>()) components.push_back(each);
    }
  }
  // Has to live through the loop: IsAlive() is asked of components that an earlier call may have
  // destroyed.
  const HoldAll memory;
  for (Component* each : components) {
    if (each->IsAlive() && each->created_) call(*each);
  }
}

// Goes by handle, so of two objects with the same name the one in the scene that was made first is
// found.
SceneObject* Scenes::FindObject(std::string_view name) {
  for (const auto& [handle, entry] : TheScenes().scenes) {
    for (const SceneObject* root : entry.roots) {
      for (const auto* transform : root->GetAllDownwards<Transform>()) {
        if (transform->Owner().name == name) return &transform->Owner();
      }
    }
  }
  return nullptr;
}

void Scenes::Deliver(const HostMessage& message) {
  SceneObject* object = FindObject(message.object);
  if (!object) throw std::invalid_argument("there is no active object " + message.object);
  // The object's own operation may destroy it, and it is still needed for SendNamed().
  const Hold memory(object);
  const bool isItsOwn = Types::Has(*object, message.operation);
  if (isItsOwn) Types::Call(*object, message.operation, {message.text});
  // SendNamed() stands first so that the components are called even when the object itself has
  // taken the message. It is an error only if neither did.
  if (object->SendNamed(message.operation, {message.text}) == 0 && !isItsOwn) {
    throw std::invalid_argument(message.object + " has no " + message.operation);
  }
}

void Scenes::Enter(SceneObject& object, Scene scene) {
  object.scene_ = scene.handle_;
  if (Entry* entry = Find(scene)) entry->roots.push_back(&object);
}

void Scenes::Leave(SceneObject& object) {
  if (Entry* entry = Find(Scene(object.scene_))) std::erase(entry->roots, &object);
}

void Scenes::Move(SceneObject& object, Scene scene) {
  // Leave() finds the old list by the scene noted in the object, which Enter() overwrites, so the
  // order matters.
  Leave(object);
  Enter(object, scene);
  object.ActivityMayHaveChanged();
}

void Scenes::Reorder(SceneObject& object, std::size_t index) {
  Entry* entry = Find(Scene(object.scene_));
  if (!entry) return;
  // The index counts without the object itself: in A, B, C, moving A to 2 gives B, C, A. A larger
  // index means the end.
  std::erase(entry->roots, &object);
  entry->roots.insert(
      entry->roots.begin() + static_cast<std::ptrdiff_t>(std::min(index, entry->roots.size())),
      &object);
}

float SceneLoading::Progress() const {
  if (state_->outcome.Get().IsDone()) return 1;
  const ReadAhead* ahead = AheadOf(state_->scene);
  // Half read gives 0.45. With nothing to read it is 0.9 at once, and the rest comes with the
  // opening.
  return 0.9f * (ahead ? ahead->Progress() : 1);
}
Scene SceneLoading::GetScene() const {
  return state_->scene;
}
void SceneLoading::Activate() {
  state_->activate = true;
}
Task<Scene> SceneLoading::WhenOpen() const {
  return state_->outcome.Get();
}

void SceneLoading::Cancel() {
  // Nothing to erase means that it is opening, open or given up already, and then its outcome must
  // stay as it is.
  if (std::erase(TheScenes().loading, state_) == 0) return;
  Scenes::End(state_->scene);
  state_->outcome.Cancel();
}

}  // namespace engine
