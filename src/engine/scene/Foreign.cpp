#include "engine/scene/Foreign.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Opening.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

// Files of a few lines ask for more than there is memory when each template has two of the next, or
// a thing copies itself.
constexpr std::size_t kMostComponents = 100'000;

struct ForeignThings {
  std::size_t components = 0;
  std::set<std::filesystem::path> folders;
  std::shared_ptr<const Space> open = std::make_shared<Space>(), next = open;
  std::size_t most = kMostComponents;  // of the components
};

ForeignThings& All() {
  static auto* all = new ForeignThings;
  return *all;
}

}  // namespace

void Foreign::Set(Component& component, Actor actor) {
  if (actor != Actor::Program && !Is(component)) {
    if (All().components >= All().most) throw std::runtime_error("The space has too many objects");
    ++All().components;
  }
  component.actsFor_ = actor;
  if (&component == &component.GetTransform()) component.Owner().actsFor_ = actor;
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
  if (Is(original)) Set(copy, original.actsFor_);
  if (&copy == &copy.GetTransform()) copy.Owner().isShown_ = original.Owner().isShown_;
}

bool Foreign::MayChange(const Object& thing) {
  if (!Acts()) return true;
  if (const auto* asset = dynamic_cast<const Asset*>(&thing)) {
    if (Is(thing)) return true;
    return Acting::Now() == Actor::Lent ? asset->IsForAll() : asset->MayAllChange();
  }
  const auto* object = dynamic_cast<const SceneObject*>(&thing);
  const auto* component = dynamic_cast<const Component*>(&thing);
  if (!object && !component) return true;  // a part of an asset, got from that
  const Type* type = component ? Types::Of(thing) : nullptr;
  if (!Is(thing) || (type && !MayUse(*type))) return false;
  // The visitor himself is made of what is lent.
  if (thing.ActsFor() >= Acting::Now()) return true;
  return !IsShown(object ? &object->GetTransform() : &component->GetTransform());
}

bool Foreign::Changes(const Asset& asset) {
  const bool may = MayChange(asset);
  if (!may) LogWarning("A space can't change " + asset.Describe(), &asset);
  return may;
}

bool Foreign::MayUse(const Type& type) {
  if (!Acts()) return true;
  return type.isForSpaces && (!type.isOnlyLent || Acting::Now() == Actor::Lent);
}

bool Foreign::MayHave(const Object& thing) {
  if (Is(thing)) return true;
  const auto* object = dynamic_cast<const SceneObject*>(&thing);
  const auto* component = dynamic_cast<const Component*>(&thing);
  if (!object && !component) return true;
  return IsShown(object ? &object->GetTransform() : &component->GetTransform());
}

bool Foreign::IsShown(const Transform* place) {
  while (place && !place->Owner().isShown_) place = place->Parent();
  return place;
}

void Foreign::Show(SceneObject& object) {
  object.isShown_ = true;
}

std::string Foreign::Space() {
  return Reading::file_.empty() ? All().open->folder : FolderOfSpace(Reading::file_);
}

bool Foreign::IsOthers(std::string_view key) {
  return key.starts_with("spaces/") && !key.starts_with(Space() + '/');
}

const std::shared_ptr<const Space>& TheSpace() {
  return All().open;
}

void SetNextSpace(Space next) {
  if (next.place.empty()) next.place = next.folder;
  All().next = std::make_shared<Space>(std::move(next));
  All().most = All().components + kMostComponents;  // the others' are about to end
}

void EnterNextSpace() {
  All().open = All().next;
}

std::string FolderOfSpace(std::string_view key) {
  return std::string(key.substr(0, key.find('/', key.find('/') + 1)));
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

void Foreign::Forget(const Component& component) {
  if (Is(component)) --All().components;
}

void Foreign::AddFolder(const std::filesystem::path& folder) {
  All().folders.insert(folder);
}

bool Foreign::IsFile(const std::filesystem::path& file) {
  return std::ranges::none_of(Assets::Folders(), [&](const std::filesystem::path& folder) {
    return file.native().starts_with(folder.native() + '/') && !All().folders.contains(folder);
  });
}

}  // namespace engine
