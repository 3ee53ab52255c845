#pragma once
#include <boost/describe/enum.hpp>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/loop/Task.h"
#include "engine/scene/Event.h"

namespace engine {

class Component;
class SceneObject;
struct HostMessage;

/// Names a scene. The number is never used again in a run.
class Scene {
 public:
  Scene() = default;  // none

  int Handle() const { return handle_; }
  bool IsValid() const;
  bool IsLoaded() const;  // its objects are there and not on their way out
  std::string Name() const;
  std::vector<SceneObject*> Roots() const;

  friend bool operator==(const Scene&, const Scene&) = default;

 private:
  friend class Scenes;
  friend class SceneObject;
  explicit Scene(int handle) : handle_(handle) {}
  int handle_ = 0;
};

enum class LoadMode { Single, Additive };
BOOST_DESCRIBE_ENUM(LoadMode, Single, Additive)

/// A scene on its way in. Copies mean the same one.
class SceneLoading {
 public:
  /// 0 to 1. One that waits for Activate() stays at 0.9.
  float Progress() const;
  Scene GetScene() const;

  /// Opens a scene that was to wait for this.
  void Activate();
  /// Gives it up, unless it is open already.
  void Cancel();

  /// Ends when the scene is open; cancelled when it was given up.
  Task<Scene> WhenOpen() const;

  struct State;

 private:
  friend class Scenes;
  std::shared_ptr<State> state_;
};

/// The open scenes.
class Scenes {
 public:
  static Scene Active();  // where new objects go
  static bool SetActive(Scene scene);
  static std::vector<Scene> All();  // in order of loading, without the objects that are kept

  /// Opens a scene at the start of the next frame. `build` makes its objects with all fields and
  /// references; then, in single mode, the other scenes end; then the callbacks run, and OnLoaded
  /// is raised. When `build` throws, the load fails and the other scenes stay.
  static SceneLoading Load(std::string name, std::function<void()> build,
                           LoadMode mode = LoadMode::Single, bool activate = true);
  /// At the end of the frame.
  static Task<> Unload(Scene scene);

  /// An empty scene, at once.
  static Scene Make(std::string name);

  static Event<Scene, LoadMode>& OnLoaded();

  /// Moves an object that has no parent.
  static void Move(SceneObject& object, Scene scene);

  /// Where objects are that no load replaces, and templates. Neither is in All().
  static Scene Kept();
  static Scene Templates();

  /// The first active object of that name, also among the kept ones; none if there is none.
  static SceneObject* FindObject(std::string_view name);
  /// Calls an operation of the object that is meant, and of all its components that have it. Throws
  /// std::invalid_argument when nobody is there to take the message.
  static void Deliver(const HostMessage& message);

  /// Ends all scenes, kept objects last. So does the end of the program, once the components have
  /// had their WhenQuitting.
  static void EndAll();

 private:
  friend class Scene;
  friend class SceneLoading;
  friend class SceneObject;
  friend class Transform;

  static void Enter(SceneObject& object, Scene scene);
  static void Leave(SceneObject& object);
  static void Reorder(SceneObject& object, std::size_t index);
  static void OpenDue();
  static void Open(SceneLoading::State& loading);
  static void End(Scene scene);
  static void JoinProgram();
  static void ForEach(const std::function<void(Component&)>& call);
};

}  // namespace engine
