/*
 * Enters the scene module's types into the registry, with the names by which scene files set their
 * members and listeners call their methods. It also installs the hook that lists the empty
 * references of an object, which works from the same registry. Beyond that it adds loaders that
 * turn text files into assets.
 */
#include "engine/scene/SceneTypes.h"

#include "engine/core/MissingReferences.h"
#include "engine/platform/Files.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Pace.h"
#include "engine/scene/SceneList.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SharedEventListener.h"
#include "engine/scene/SharedWatcher.h"
#include "engine/scene/TextAsset.h"
#include "engine/scene/Types.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

// Enters a shared variable together with its watcher. The members of the variable are named one by
// one; the extra "template" is needed because the type that Add returns depends on Shared.
template <class Shared, class Watcher>
void AddShared() {
  Types::Add<Watcher>();
  Types::Add<Shared>()
      .template Field<&Shared::value>("value")
      .template Field<&Shared::mayAllChange>("mayAllChange")
      .template Method<&Shared::Set>("Set");
}

/// " (none: target, Lamp)", or nothing.
std::string MissingReferences(const Object& object) {
  const Type* type = Types::Of(object);
  if (!type) return {};
  std::vector<std::string> missing;
  for (const auto& member : type->Members()) {
    try {
      // A member without a getter yields an empty value, which isn't of the kind Reference and so
      // isn't listed. A reference that holds null is.
      const Value value = member.get ? member.get(object) : Value();
      if (value.GetKind() == Value::Kind::Reference && !value.As<Object*>()) {
        missing.push_back(member.name);
      }
    } catch (const std::exception&) {
      // A property that can't be read now tells nothing.
    }
  }
  return missing.empty() ? "" : " (none: " + Join(missing, ", ") + ")";
}

}  // namespace

void RegisterSceneTypes() {
  Types::Add<SceneList>();
  // Lives to the end of the function: SceneList is entered before it exists, the other types while
  // it does. Mind on which side a new type goes.
  const ForSpaces all;
  missingReferencesOf = MissingReferences;
  Types::Add<SceneObject>()
      .Field<&SceneObject::name>("name")
      .Field<&SceneObject::tag>("tag")
      .Field<&SceneObject::layer>("layer")
      .Property<&SceneObject::IsActive, &SceneObject::SetActive>("active")
      .Method<&SceneObject::SetActive>("SetActive");
  Types::Add<Transform>()
      .Property<&Transform::LocalPosition, &Transform::SetLocalPosition>("localPosition")
      .Property<&Transform::LocalRotation, &Transform::SetLocalRotation>("localRotation")
      .Property<&Transform::LocalScale, &Transform::SetLocalScale>("localScale");
  Types::Add<Mesh>();
  Types::Add<Pace>();
  AddShared<SharedFlag, SharedFlagWatcher>();
  AddShared<SharedInt, SharedIntWatcher>();
  AddShared<SharedFloat, SharedFloatWatcher>();
  AddShared<SharedText, SharedTextWatcher>();
  Types::Add<SharedEvent>()
      .Field<&SharedEvent::OnRaised>("OnRaised")
      .Field<&SharedEvent::mayAllChange>("mayAllChange")
      .Method<&SharedEvent::Raise>("Raise");
  for (const char* ending : {".txt", ".csv"}) {
    // The asset is named by the stem alone: "texts/Names.csv" becomes "Names", and so would
    // "Names.txt".
    Assets::AddLoader(ending, [](const std::filesystem::path& file) -> Asset* {
      return &TextAsset::Make(file.stem(), ReadFile(file));
    });
  }
  Types::Add<SharedEventListener>();
}

}  // namespace engine
