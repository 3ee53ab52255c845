#pragma once
#include <functional>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/scene/Value.h"

namespace zevrin::content::objects {

/// Something to be written into a member, or a tree of such things.
struct OverrideInfoNode {
  /// Gets the member's type and what is being written into. No value means: write nothing.
  using DeserializeDelegate = std::function<engine::Value(std::type_index, const engine::Value&)>;

  std::string Path;  // "color.r" or "sharedMaterials.[1]"; in a tree only its last step
  engine::Value Value;
  std::vector<OverrideInfoNode> Children;
  DeserializeDelegate Deserialize;  // may be none

  /// Paths that begin alike share those steps. Throws std::invalid_argument for a path without a
  /// step, or with absurdly many.
  static OverrideInfoNode BuildTree(std::vector<OverrideInfoNode> nodesList,
                                    std::string rootNodePath);
  static void AddNode(OverrideInfoNode& parent, const std::vector<std::string>& parts,
                      std::size_t index, OverrideInfoNode nodeToAdd);

  const engine::Value& UpdateDeserializedValue(std::type_index type, const engine::Value& target);

  /// 3 for "[3]"; the greatest int for what has no index.
  static int GetIndexFromPath(const std::string& path);
  static void SortChildrenByIndex(OverrideInfoNode& node);

  static void PrintTreeWithIdentations(const OverrideInfoNode& node);
  static void PrintNode(const OverrideInfoNode& node, int indentLevel, std::string& builder);
};

}  // namespace zevrin::content::objects
