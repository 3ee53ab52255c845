/*
 * Copies a component onto another object, member by member as the type registry lists them.
 * CopyOnto finds or adds a component of the same class, has GetAllFields choose and order the
 * members, and copies them while a Building is open, which it finishes last.
 */
#include "ui/transforms/ComponentUtil.h"

#include <algorithm>

#include "engine/scene/Building.h"
#include "engine/scene/Types.h"

namespace zevrin::ui::transforms {

using namespace engine;

namespace {

// Goes by name alone: a member counts as inherited as soon as some other registered type that
// covers the component has one called the same.
bool IsInherited(const Component& component, const MemberOfType& member) {
  return std::ranges::any_of(Types::All(), [&](const Type* base) {
    return base != Types::Of(component) && base->Covers(component) && base->FindMember(member.name);
  });
}

Component& SameKindOn(SceneObject& object, const Component& original) {
  for (Component* component : object.Components()) {
    // Compares the exact class, so a component of a derived class is passed over and a new one is
    // added.
    if (typeid(*component) == typeid(original)) return *component;
  }
  return object.Add(Types::Get(typeid(original)).fullName);
}

}  // namespace

std::vector<const MemberOfType*> ComponentUtil::GetAllFields(const Component& original,
                                                             bool withNonPublicFields) {
  std::vector<const MemberOfType*> fields;
  for (const MemberOfType& member : Types::Get(typeid(original)).Members()) {
    if (!member.copy || member.name == "name") continue;
    const bool isPublic = !member.name.starts_with('_');
    if (isPublic || (withNonPublicFields && !IsInherited(original, member))) {
      fields.push_back(&member);
    }
  }
  // Switching it on runs callbacks, which should find everything else in place.
  std::ranges::stable_partition(fields, [](const auto* field) { return field->name != "enabled"; });
  return fields;
}

Component& ComponentUtil::CopyOnto(const Component& original, SceneObject& destination,
                                   bool withNonPublicFields) {
  Building building;  // one that is added begins when it has all
  Component& target = SameKindOn(destination, original);
  for (const MemberOfType* field : GetAllFields(original, withNonPublicFields)) {
    Types::Copy(original, target, *field);
  }
  building.Finish();
  return target;
}

}  // namespace zevrin::ui::transforms
