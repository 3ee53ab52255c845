/*
 * Copies a scene object and everything below it in two passes. The first builds the objects and
 * components and pairs each original with its copy. The second copies the registered members,
 * which has to wait until all pairs are known, because a reference may lead to a component further
 * down the tree. A Building holds the callbacks back until both passes and the caller's change are
 * done.
 */
#include "engine/scene/Copying.h"

#include <optional>
#include <stdexcept>

#include "engine/core/Guard.h"
#include "engine/scene/Building.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

SceneObject& MakeLike(const SceneObject& original, Transform* parent) {
  SceneObject& copy = SceneObject::Make(original.name, parent);
  try {
    Foreign::BeLike(original.GetTransform(), copy.GetTransform());
  } catch (...) {  // there are too many
    DestroyNow(&copy);
    throw;
  }
  return copy;
}

SceneObject& CopyObjects(const SceneObject& original, Transform* parent, Copying& copying) {
  SceneObject& copy = MakeLike(original, parent);
  copy.tag = original.tag;
  copy.layer = original.layer;
  copying.Pair(original, copy);

  const auto& from = original.GetTransform();
  for (const Component* component : original.Components()) {
    const Type* type = Types::Of(*component);
    // The copy was made with a transform already, so an unregistered one is only paired, not
    // added.
    if (component == &from && !type) {
      copying.Pair(from, copy.GetTransform());
      continue;
    }
    if (!type) {
      throw std::logic_error(component->Describe() + " can't be copied: its type isn't registered");
    }
    // Adding may already have brought one that an earlier component requires.
    Component* made = nullptr;
    // One that is paired already belongs to an earlier component. With two of the same type in the
    // original, the first pairs with A; the second passes over A and has B added.
    for (Component* each : copy.Components()) {
      if (Types::Of(*each) == type && !copying.IsCopy(*each)) made = each;
    }
    if (!made) made = &copy.Add(type->fullName);
    Foreign::BeLike(*component, *made);
    copying.Pair(*component, *made);
  }
  auto& to = copy.GetTransform();
  to.SetLocalPosition(from.LocalPosition());
  to.SetLocalRotation(from.LocalRotation());
  to.SetLocalScale(from.LocalScale());

  for (const Transform* child : from.Children()) CopyObjects(child->Owner(), &to, copying);
  copy.SetActive(original.IsActive());
  return copy;
}

void CopyFields(const SceneObject& original, const Copying& copying) {
  for (const Component* component : original.Components()) {
    const Type* type = Types::Of(*component);
    if (!type) continue;
    // CopyOf throws for a component without a pair; the first pass has paired each one that has a
    // type.
    Object& copy = *copying.CopyOf(*component);
    for (const auto& member : type->Members()) {
      if (member.copy) member.copy(*component, copy, copying);
    }
  }
  for (const Transform* child : original.GetTransform().Children()) {
    CopyFields(child->Owner(), copying);
  }
}

/// Counts the copies that are made by the callbacks of others.
class CopyDepth {
 public:
  CopyDepth() {
    constexpr int kDeepest = 64;
    // Throws before counting, as no destructor runs after a failed constructor. With 64 copies
    // under way, the next one fails and the count stays 64.
    if (depth_ == kDeepest) throw std::runtime_error("A copy makes copies of itself");
    ++depth_;
  }
  ~CopyDepth() { --depth_; }
  CopyDepth(const CopyDepth&) = delete;
  CopyDepth& operator=(const CopyDepth&) = delete;

 private:
  static inline int depth_ = 0;
};

}  // namespace

SceneObject& Copy(const SceneObject& original, Transform* parent,
                  const std::function<void(SceneObject&)>& change) {
  // Outlives the call of Finish below, so copies made by the callbacks that run there count as
  // nested.
  const CopyDepth deeper;
  // Within a scene or template that is being put together, its callbacks wait for the whole.
  std::optional<Building> building;
  if (!Building::IsUnderWay()) building.emplace();
  Copying copying;
  SceneObject& copy = CopyObjects(original, parent, copying);
  CopyFields(original, copying);
  if (Foreign::Is(copy.GetTransform())) ForSpaces::TakeOutOthers(copy);
  // After the fields, which would otherwise overwrite the change, and before Finish, so that the
  // waiting callbacks find it made.
  if (change) GuardedFor(Acting::Now(), "Changing a copy", &copy, [&] { change(copy); });
  if (building) building->Finish();
  return copy;
}

Object* Copying::FindCopy(ObjectId original) const {
  const auto found = copies_.find(original);
  return found == copies_.end() ? nullptr : found->second;
}

void Copying::RedirectWires(AnyEvent& event) const {
  for (auto& wired : event.Wired()) {
    Redirect(wired.target);
    if (const auto* object = wired.constant.Exactly<Ref<Object>>()) {
      // The constant can only be read through this pointer, so a copy of the reference is
      // redirected and then stored back.
      Ref<Object> reference = *object;
      Redirect(reference);
      wired.constant = reference;
    }
  }
}

SceneObject& Copy(const SceneObject& original, const Vector3& position, const Quaternion& rotation,
                  Transform* parent) {
  // Placing goes in as the change, so it replaces the local position and rotation taken from the
  // original.
  return Copy(original, parent, [&](SceneObject& copy) {
    copy.GetTransform().SetPositionAndRotation(position, rotation);
  });
}

}  // namespace engine
