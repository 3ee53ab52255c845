/*
 * Decides what a space, or what is lent to it, may change, be handed or have as a component.
 * MayChangeNow() rests on MayChangeByName(), which lets the program pass first and then judges
 * assets and things in a scene by different rules.
 */
#include "engine/scene/Rights.h"

#include "engine/core/Console.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/PersonsAct.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {

// Else it is an asset, or a part of one.
static bool IsInScene(const Object& thing) {
  return dynamic_cast<const SceneObject*>(&thing) || dynamic_cast<const Component*>(&thing);
}

bool MayChangeByName(const Object& thing) {
  if (!Foreign::Acts()) return true;
  if (const auto* asset = dynamic_cast<const Asset*>(&thing)) {
    if (Foreign::Is(thing)) return true;
    // An asset that isn't its own has to permit the change itself, and what is lent asks another
    // permission than the space does.
    return Acting::Now() == Actor::Lent ? asset->IsForAll() : asset->MayAllChange();
  }
  if (!IsInScene(thing)) return true;
  const Type* type = Types::Of(thing);
  // Both must hold: the thing is foreign and its type is allowed. One without a known type passes
  // the second test.
  if (!Foreign::Is(thing) || (type && !MayHaveType(*type))) return false;
  // The visitor himself is made of what is lent.
  return thing.ActsFor() >= Acting::Now() || !Foreign::IsShown(thing);
}

bool MayChangeNow(const Asset& asset) {
  const bool may = MayChangeByName(asset);
  if (!may) LogWarning("A space can't change " + asset.Describe(), &asset);
  return may;
}

bool ChangesForVisit() {
  return Acting::Now() == Actor::Stranger && !PersonsAct::IsChoice();
}

bool MayBeHanded(const Object& thing) {
  return Foreign::Is(thing) || !IsInScene(thing) || Foreign::IsShown(thing);
}

bool MayHaveType(const Type& type) {
  if (!Foreign::Acts()) return true;
  return type.isForSpaces && (!type.isOnlyLent || Acting::Now() == Actor::Lent);
}

}  // namespace engine
