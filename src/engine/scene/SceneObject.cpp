/*
 * Builds objects, keeps their activity in step with the tree and takes them apart again.
 * Components come in through Attach() and Attached(), which refresh them at once or leave them to
 * the Building under way. A change of activity marks the whole branch before its components are
 * refreshed, so that callbacks find it complete. Destroy() only queues; EndDoomed() hands what is
 * due to DestroyNow(), and for an object End() then disables the branch before EndBranch() takes
 * it apart.
 */
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Building.h"
#include "engine/scene/Doomed.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Levels.h"
#include "engine/scene/Rights.h"
#include "engine/scene/Types.h"

namespace engine {

SceneObject& SceneObject::Make(std::string name, Transform* parent) {
  // Checked before anything is allocated or linked, so that this throw leaves nothing behind.
  if (parent && !HasRoomBelow(*parent)) {
    throw std::runtime_error("A space can't have so many levels of objects");
  }
  auto* object = new SceneObject(std::move(name));
  auto* transform = new Transform;
  transform->owner_ = object;
  // Put in by hand, since Attach() would look for an older transform to replace.
  object->components_.push_back(transform);
  object->transform_ = transform;
  if (parent) {
    transform->parent_ = parent;
    parent->children_.push_back(transform);
    object->activeInHierarchy_ = parent->Owner().activeInHierarchy_;
  } else {
    Scenes::Enter(*object, Scenes::Active());
  }
  Foreign::Take(*object);
  try {
    object->Attached(*transform, typeid(Transform));
  } catch (...) {  // there are too many
    // The object already hangs in its parent or scene, so it has to be unlinked the regular way.
    DestroyNow(object);
    throw;
  }
  if (parent) parent->Owner().ChildrenChanged();
  return *object;
}

void SceneObject::SetActive(bool active) {
  if (active_ == active) return;
  active_ = active;
  ActivityMayHaveChanged();
}

// Works out the activity from the object's own mark and its parent's state. An object marked
// active below an inactive parent stays inactive, and calling SetActive(true) on it runs no
// callbacks until the parent changes.
void SceneObject::ActivityMayHaveChanged() {
  const Transform* parent = GetTransform().Parent();
  const bool active =
      active_ && !ending_ && !IsTemplate() && (!parent || parent->Owner().activeInHierarchy_);
  if (active == activeInHierarchy_) return;
  std::vector<Building::Waiting> branch;
  SpreadActivity(active, branch);
  Building::Refresh(branch);
}

void SceneObject::SpreadActivity(bool active, std::vector<Building::Waiting>& changed) {
  activeInHierarchy_ = active;
  // Only collected here: a callback run in the middle of the walk could change the tree that is
  // being walked.
  for (Component* component : components_) changed.push_back({component, Hold(component)});
  for (const Transform* child : GetTransform().Children()) {
    SceneObject& object = child->Owner();
    // A child that is switched off itself ends the walk there, as all below it is inactive
    // already.
    if (object.active_ && object.activeInHierarchy_ != active)
      object.SpreadActivity(active, changed);
  }
}

bool SceneObject::IsTemplate() const {
  return GetScene() == Scenes::Templates();
}

Scene SceneObject::GetScene() const {
  // Only the root's scene number counts; those of objects below it may be out of date.
  return Scene(GetTransform().Root().Owner().scene_);
}

void SceneObject::KeepAcrossScenes() {
  if (GetTransform().Parent()) {
    LogWarning("Only an object without parent can be kept across scenes", this);
    return;
  }
  Scenes::Move(*this, Scenes::Kept());
}

void SceneObject::Attach(Component* component, const std::type_info& type) {
  if (const Type* known = Types::Find(type)) {
    for (const auto& required : known->Required()) {
      const Type& other = Types::Get(required);
      const auto has = [&](const Component* each) { return other.Covers(*each); };
      // Goes through Attach() again, so that what the required type itself requires comes first. A
      // component of a type that the required one covers is enough.
      if (std::ranges::none_of(components_, has)) Add(other.fullName);
    }
  }
  component->owner_ = this;
  component->ownerMemory_ = Hold(this);
  auto* transform = dynamic_cast<Transform*>(component);
  if (transform) {
    ReplaceTransform(*transform);
  } else {
    components_.push_back(component);
  }
  Attached(*component, type);
}

void SceneObject::Attached(Component& component, const std::type_info& type) {
  component.type_ = Types::Find(type);
  Foreign::Take(component);
  // During a Building the component waits in its list, to be refreshed later with the others.
  if (Building::current) {
    component.building_ = true;
    Building::current->waiting_.push_back({&component, Hold(&component)});
  } else {
    component.Refresh();
  }
}

// A more special kind of transform takes over the place of the plain one.
void SceneObject::ReplaceTransform(Transform& with) {
  Transform& old = GetTransform();
  with.localPosition_ = old.localPosition_;
  with.localRotation_ = old.localRotation_;
  with.localScale_ = old.localScale_;
  with.parent_ = old.parent_;
  with.children_ = std::move(old.children_);
  with.watchers_ = std::move(old.watchers_);
  with.isWatched_ = old.isWatched_;
  with.isWatchedBelow_ = old.isWatchedBelow_;
  with.version_ = old.version_;  // so that those below notice the next one
  for (Transform* child : with.children_) child->parent_ = &with;
  // Takes the old one's very position, so that the order of the siblings stays.
  if (with.parent_) std::ranges::replace(with.parent_->children_, &old, &with);
  // The transform must stay at the front: EndBranch() removes everything behind index 0.
  components_.front() = transform_ = &with;
  old.End();
  with.ParentChanged();
  for (Transform* child : with.children_) child->ParentChanged();
}

Component& SceneObject::Add(std::string_view type) {
  const Type& known = Types::Get(type);
  auto* component = dynamic_cast<Component*>(known.Make());
  if (!component) throw std::invalid_argument(known.name + " is no component");
  Attach(component, typeid(*component));
  return *component;
}

int SceneObject::SendTo(bool (*isMeant)(const Object&), std::string_view method,
                        const std::vector<Value>& arguments) {
  int receivers = 0;
  // Goes through a copy, since a called method may add or remove components. Those added meanwhile
  // are not called.
  for (Component* component : std::vector(components_)) {
    if (!component->IsAlive() || !Types::Has(*component, method) || !isMeant(*component)) continue;
    const Hold memory(component);
    ++receivers;
    Types::CallAnyway(*component, method, arguments);
  }
  return receivers;
}

int SceneObject::Send(OwnName method, const std::vector<Value>& arguments) {
  return SendTo([](const Object&) { return true; }, method.Text(), arguments);
}

int SceneObject::SendNamed(std::string_view method, const std::vector<Value>& arguments) {
  return SendTo(MayChangeByName, method, arguments);
}

void SceneObject::ChildrenChanged() {
  for (Component* component : std::vector(components_)) {
    // Components that aren't created yet are passed over.
    if (component->created_) component->Run("WhenChildrenChanged", &Component::WhenChildrenChanged);
  }
}

void SceneObject::End() {
  if (!IsAlive()) return;
  const Hold memory(this);
  ending_ = true;
  ActivityMayHaveChanged();  // all below are disabled before the first is destroyed
  EndBranch();
}

// Takes the branch apart from below: first the object's other components, then its children, then
// its link to parent or scene. The transform goes last because all these steps still need it.
void SceneObject::EndBranch() {
  const Hold memory(this);
  ending_ = true;
  auto& transform = GetTransform();
  // Whoever looks for components meanwhile finds those that are left.
  while (components_.size() > 1) components_[1]->Detach();
  // A copy, because each child erases itself from the list.
  for (Transform* child : std::vector(transform.Children())) child->Owner().EndBranch();

  if (Transform* parent = transform.Parent()) {
    std::erase(parent->children_, &transform);
    // A parent that is ending too isn't told. If an object with three children ends, only the
    // parent of that object hears of it, once.
    if (!parent->Owner().ending_) parent->Owner().ChildrenChanged();
  } else {
    Scenes::Leave(*this);
  }
  transform.End();
  Expire(this);
}

namespace {

struct Doomed {
  Ref<Object> object;
  double due;
};

std::vector<Doomed>& AllDoomed() {
  // Never deleted, so that it can still be used while other statics are destroyed at exit.
  static auto* doomed = new std::vector<Doomed>;
  return *doomed;
}

}  // namespace

void Destroy(Object* object, double afterSeconds) {
  // With a clock at 10 and a delay of 2, it is due from 12 on.
  if (object) AllDoomed().push_back({object, Clock::Now() + afterSeconds});
}

// True as soon as the object or one above it is queued and due, even though it still lives until
// EndDoomed(). Queued components and delays still running don't count.
bool IsDoomed(const SceneObject& object) {
  return std::ranges::any_of(AllDoomed(), [&](const Doomed& doomed) {
    const auto* whole = dynamic_cast<const SceneObject*>(doomed.object.Get());
    return whole && doomed.due <= Clock::Now() &&
           object.GetTransform().IsBelowOrSame(whole->GetTransform());
  });
}

void DestroyNow(Object* object) {
  // An object may be queued twice or end before its turn, so nothing happens for null or what has
  // ended.
  if (!object || !object->IsAlive()) return;
  if (auto* whole = dynamic_cast<SceneObject*>(object)) {
    whole->End();
  } else if (auto* component = dynamic_cast<Component*>(object)) {
    component->Detach();
  } else {
    Expire(object);
  }
}

void EndDoomed() {
  // Callbacks may doom others: those go in the same frame, unless there is no end of them.
  constexpr int kMostRounds = 100;
  bool any = true;
  // What is still due after 100 rounds stays queued for the next call.
  for (int round = 0; any && round < kMostRounds; ++round) {
    std::vector<Doomed> due;
    // Those due leave the queue before the first is destroyed, as callbacks may add to it through
    // Destroy().
    std::erase_if(AllDoomed(), [&](const Doomed& doomed) {
      if (doomed.due > Clock::Now()) return false;
      due.push_back(doomed);
      return true;
    });
    any = !due.empty();
    for (const auto& doomed : due) DestroyNow(doomed.object.Get());
  }
}

}  // namespace engine
