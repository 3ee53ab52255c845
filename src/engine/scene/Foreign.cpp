#include "engine/scene/Foreign.h"

#include <algorithm>
#include <set>
#include <stdexcept>
#include <unordered_set>

#include "engine/scene/Asset.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

// Files of a few lines ask for more than there is memory when each template has two of the next, or
// a thing copies itself.
constexpr std::size_t kMostComponents = 100'000;

struct ForeignThings {
  std::unordered_set<ObjectId> components;
  std::unordered_set<ObjectId> assets;
  std::set<std::filesystem::path> folders;
  std::string openScene;
  std::size_t most = kMostComponents;  // of the components
};

ForeignThings& All() {
  static auto* all = new ForeignThings;
  return *all;
}

void Count(const Component& component) {
  auto& components = All().components;
  if (components.size() >= All().most && !components.contains(component.Id())) {
    throw std::runtime_error("The space has too many objects");
  }
  components.insert(component.Id());
}

}  // namespace

bool Foreign::Is(const Component& component) {
  return All().components.contains(component.Id());
}

void Foreign::Mark(const SceneObject& object) {
  for (const Component* component : object.Components()) Count(*component);
  for (const Transform* child : object.GetTransform().Children()) Mark(child->Owner());
}

bool Foreign::Is(const Asset& asset) {
  return All().assets.contains(asset.Id());
}
void Foreign::Mark(const Asset& asset) {
  All().assets.insert(asset.Id());
}

bool Foreign::MayChange(const Asset& asset) {
  if (!IsBeingRead() || Is(asset)) return true;
  return Reading::isLent_ ? asset.IsForAll() : asset.MayAllChange();
}

bool Foreign::MayUse(const Type& type) {
  return !IsBeingRead() || (type.isForSpaces && (!type.isOnlyLent || Reading::isLent_));
}

std::string Foreign::Space() {
  const std::string_view file = Reading::file_.empty() ? All().openScene : Reading::file_;
  return std::string(file.substr(0, file.find('/', file.find('/') + 1)));
}

bool Foreign::IsOthers(std::string_view key) {
  return key.starts_with("spaces/") && !key.starts_with(Space() + '/');
}

void Foreign::Open(std::string_view scene) {
  All().openScene = scene;
  All().most = All().components.size() + kMostComponents;  // the others' are about to end
}

/// What is added to a foreign object, or below one, is foreign as well.
void Foreign::Take(const Component& newOne) {
  const Transform& place = newOne.GetTransform();
  const Transform* parent = place.Parent();
  if (IsBeingRead() || Is(place) || (parent && Is(*parent))) Count(newOne);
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
