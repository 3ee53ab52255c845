#include "engine/scene/Foreign.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "engine/scene/Asset.h"
#include "engine/scene/SceneObject.h"

namespace engine {

static std::set<std::filesystem::path>& ForeignFolders() {
  static auto* folders = new std::set<std::filesystem::path>;
  return *folders;
}

void Foreign::Set(Component& component, Actor actor) {
  // Files of a few lines ask for more than there is memory when each template has two of the next,
  // or a thing copies itself.
  constexpr std::size_t kMostOfSpace = 100'000;
  Space* space = actor.WhichSpace();
  if (space != component.actsFor_.WhichSpace()) {
    if (space->components == kMostOfSpace)
      throw std::runtime_error("The space has too many objects");
    ++space->components;
    Forget(component);
  }
  component.actsFor_ = actor;
  if (&component == &component.GetTransform()) component.Owner().actsFor_ = actor;
}

void Foreign::Forget(const Component& component) {
  if (Space* space = component.actsFor_.WhichSpace()) --space->components;
}

void Foreign::Mark(const SceneObject& object) {
  for (Component* component : object.Components()) {
    if (!Is(*component)) Set(*component, Actor::Stranger);
  }
  for (const Transform* child : object.GetTransform().Children()) Mark(child->Owner());
}

void Foreign::Mark(Asset& asset) {
  asset.actsFor_ = Actor::Stranger;
}

void Foreign::Fill(Component& component) {
  if (Acts() && Is(component)) Set(component, Acting::Now());
}

void Foreign::BeLike(const Component& original, Component& copy) {
  // The original may be an earlier visit's.
  if (Is(original)) Set(copy, Actor::Kind(original.actsFor_));
  if (&copy == &copy.GetTransform()) copy.Owner().isShown_ = original.Owner().isShown_;
}

void Foreign::Show(SceneObject& object) {
  object.isShown_ = true;
}

bool Foreign::IsShown(const Object& thing) {
  const auto* object = dynamic_cast<const SceneObject*>(&thing);
  const auto* component = dynamic_cast<const Component*>(&thing);
  const Transform* place = object      ? &object->GetTransform()
                           : component ? &component->GetTransform()
                                       : nullptr;
  while (place && !place->Owner().isShown_) place = place->Parent();
  return place;
}

/// What comes to or below something belongs to the same. Strangers don't get hold of the program's
/// objects, so whatever comes there is its own doing, whoever has caused it.
void Foreign::Take(SceneObject& newOne) {
  const Transform* parent = newOne.GetTransform().Parent();
  newOne.actsFor_ = parent ? ActorAt(parent->Owner()) : Acting::Now();
}
void Foreign::Take(Component& newOne) {
  const Actor actor = ActorAt(newOne.Owner());
  if (actor != Actor::Program) Set(newOne, actor);
}
Actor Foreign::ActorAt(const SceneObject& place) {
  return Is(place) && Acts() ? Acting::Now() : place.actsFor_;
}

void Foreign::AddFolder(const std::filesystem::path& folder) {
  ForeignFolders().insert(folder);
}

bool Foreign::IsFile(const std::filesystem::path& file) {
  return std::ranges::none_of(Assets::Folders(), [&](const std::filesystem::path& folder) {
    return file.native().starts_with(folder.native() + '/') && !ForeignFolders().contains(folder);
  });
}

}  // namespace engine
