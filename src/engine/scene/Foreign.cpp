#include "engine/scene/Foreign.h"

#include <algorithm>
#include <set>
#include <unordered_set>

#include "engine/scene/Asset.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

struct ForeignThings {
  std::unordered_set<ObjectId> components;
  std::unordered_set<ObjectId> assets;
  std::set<std::filesystem::path> folders;
};

ForeignThings& All() {
  static auto* all = new ForeignThings;
  return *all;
}

}  // namespace

bool Foreign::Is(const Component& component) {
  return All().components.contains(component.Id());
}

void Foreign::Mark(const SceneObject& object) {
  for (const Component* component : object.Components()) All().components.insert(component->Id());
  for (const Transform* child : object.GetTransform().Children()) Mark(child->Owner());
}

void Foreign::Mark(const Asset& asset) {
  All().assets.insert(asset.Id());
}

bool Foreign::MayChange(const Asset& asset) {
  return !IsBeingRead() || asset.IsForAll() || All().assets.contains(asset.Id());
}

/// What is added to a foreign object, or below one, is foreign as well.
void Foreign::Take(const Component& newOne) {
  const Transform& place = newOne.GetTransform();
  const Transform* parent = place.Parent();
  if (IsBeingRead() || Is(place) || (parent && Is(*parent))) {
    All().components.insert(newOne.Id());
  }
}

void Foreign::Forget(const Component& component) {
  All().components.erase(component.Id());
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
