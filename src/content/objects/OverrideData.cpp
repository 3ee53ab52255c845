/*
 * Cuts the type's name off a member's path, and searches a tree of entries depth first, each entry
 * before its children.
 */
#include "content/objects/OverrideData.h"

#include <algorithm>

namespace zevrin::content::objects {

std::string PropertyData::PropertyTypelessPath() const {
  if (objectType.empty()) return propertyPath;
  // The 1 is for the dot: "Light" takes 6 characters off "Light.color.r" and leaves "color.r". The
  // min keeps substr from throwing where the path is shorter than that.
  return propertyPath.substr(std::min(objectType.size() + 1, propertyPath.size()));
}

const OverridePropertyData* OverridePropertyData::FindData(std::string_view path) const {
  if (data.propertyPath == path) return this;
  for (const auto& child : children) {
    if (const auto* found = child.FindData(path)) return found;
  }
  return nullptr;
}

}  // namespace zevrin::content::objects
