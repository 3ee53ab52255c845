#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Building.h"
#include "engine/scene/Component.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"

namespace engine {

/// Whether a look-up also sees what is inactive.
enum class Seen { Active, All };

/// The name of an operation that stands in the program's own code. Nothing else becomes one.
class OwnName {
 public:
  consteval OwnName(const char* text) : text_(text) {}
  std::string_view Text() const { return text_; }

 private:
  std::string_view text_;
};

/// A thing in a scene: a name, a place and components.
class SceneObject : public Object {
  // Each frame reads these of very many objects: they lie beside each other.
  Transform* transform_ = nullptr;  // the first component
  bool active_ = true;
  bool activeInHierarchy_ = true;
  bool ending_ = false;
  bool isShown_ = false;  // see Foreign::Show()

 public:
  int layer = 0;  // 0 to 31

  /// A new active object in the active scene, or below a parent.
  static SceneObject& Make(std::string name, Transform* parent = nullptr);

  std::string name;
  std::string tag;

  /// Its own mark; and whether it and all above it have it. Setting it runs the callbacks of its
  /// branch before it returns.
  bool IsActive() const { return active_; }
  bool IsActiveInHierarchy() const { return activeInHierarchy_; }
  void SetActive(bool active);

  /// A template is never in a scene: it is there to be read and copied, and its callbacks never
  /// run.
  bool IsTemplate() const;

  Transform& GetTransform() const { return *transform_; }
  Scene GetScene() const;
  /// Keeps the object, which must have no parent, when other scenes replace its own.
  void KeepAcrossScenes();

  /// Adds a component, and before it those that its type requires.
  template <class T>
  T& Add() {
    auto* component = new T;
    Attach(component, typeid(T));
    return *component;
  }
  /// By registered name. Throws std::invalid_argument for an unknown one.
  Component& Add(std::string_view type);

  /// All components in order, the transform first.
  const std::vector<Component*>& Components() const { return components_; }

  /// The first component of a class, or that has an interface; none if there is none.
  template <class T>
  T* Get() const {
    for (Component* component : components_) {
      if (auto* found = dynamic_cast<T*>(component)) return found;
    }
    return nullptr;
  }
  /// The same for one that must be there: throws MissingObject if it isn't.
  template <class T>
  T& Need() const {
    if (T* found = Get<T>()) return *found;
    throw MissingObject();
  }
  template <class T>
  std::vector<T*> GetAll() const {
    std::vector<T*> all;
    AddAll(all);
    return all;
  }

  /// On the object, else on the nearest above it.
  template <class T>
  T* GetUpwards(Seen seen = Seen::Active) const {
    for (auto* at = &GetTransform(); at; at = at->Parent()) {
      if (seen == Seen::Active && !at->Owner().IsActiveInHierarchy()) continue;
      if (T* found = at->Owner().Get<T>()) return found;
    }
    return nullptr;
  }
  /// On the object, else below it, depth first.
  template <class T>
  T* GetDownwards(Seen seen = Seen::Active) const {
    if (seen == Seen::Active && !IsActiveInHierarchy()) return nullptr;
    if (T* found = Get<T>()) return found;
    for (const Transform* child : GetTransform().Children()) {
      if (T* found = child->Owner().GetDownwards<T>(seen)) return found;
    }
    return nullptr;
  }
  template <class T>
  std::vector<T*> GetAllDownwards(Seen seen = Seen::Active) const {
    std::vector<T*> all;
    AddAllDownwards(all, seen);
    return all;
  }

  /// Calls a method on every component of this object that has it, switched off ones too. Returns
  /// how many there were.
  int Send(OwnName method, const std::vector<Value>& arguments = {});
  /// The same with a name that a file or somebody outside has chosen. Passes over the components
  /// that whoever acts may not change.
  int SendNamed(std::string_view method, const std::vector<Value>& arguments = {});

  std::string Describe() const override { return name; }

 private:
  friend class Transform;
  friend class Component;
  friend void DestroyNow(Object* object);
  friend class Scenes;
  friend class Foreign;

  explicit SceneObject(std::string name) : name(std::move(name)) {}
  ~SceneObject() override = default;

  int SendTo(bool (*isMeant)(const Object&), std::string_view method,
             const std::vector<Value>& arguments);
  void Attach(Component* component, const std::type_info& type);
  void Attached(Component& component, const std::type_info& type);
  void ReplaceTransform(Transform& with);
  void ActivityMayHaveChanged();
  void SpreadActivity(bool active, std::vector<Building::Waiting>& changed);
  void ChildrenChanged();
  void End();
  void EndBranch();

  template <class T>
  void AddAll(std::vector<T*>& all) const {
    for (Component* component : components_) {
      if (auto* found = dynamic_cast<T*>(component)) all.push_back(found);
    }
  }
  template <class T>
  void AddAllDownwards(std::vector<T*>& all, Seen seen) const {
    if (seen == Seen::Active && !IsActiveInHierarchy()) return;
    AddAll(all);
    for (const Transform* child : GetTransform().Children()) {
      child->Owner().AddAllDownwards(all, seen);
    }
  }

  std::vector<Component*> components_;
  int scene_ = 0;  // of an object without parent
};

/// Ends an object with all below it, a component, or an asset. They stay until the end of the
/// frame, or that many seconds longer; Now ends them before it returns.
void Destroy(Object* object, double afterSeconds = 0);
void DestroyNow(Object* object);

/// Ends what Destroy() was called for and is due. The frame calls this last.
void EndDoomed();

/// A deep copy: references inside the original lead into the copy, others stay; wired listeners are
/// copied, listeners added by code are not. If the original is active, the copy's callbacks run
/// before this returns, and after `change`. Without a place it keeps the original's, below the
/// parent if there is one.
SceneObject& Copy(const SceneObject& original, Transform* parent = nullptr,
                  const std::function<void(SceneObject&)>& change = {});
SceneObject& Copy(const SceneObject& original, const Vector3& position, const Quaternion& rotation,
                  Transform* parent = nullptr);

}  // namespace engine
