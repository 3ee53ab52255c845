#pragma once
#include <map>
#include <string>

#include "content/objects/OverrideInfoNode.h"

namespace zevrin::content::objects {

/// Writes into members along their paths. What isn't there or doesn't fit is a line in the log, and
/// the rest is written all the same. A length or index that can't be one throws.
class ReflectionOverrides {
 public:
  using Values = std::map<std::string, engine::Value>;

  /// Writes the tree below a node. A node with children is written through them alone. A list that
  /// gets another "size" begins anew. Returns the target; a plain value is changed only there.
  static engine::Value GetModifiedObject(engine::Value target, OverrideInfoNode& node);
  /// The same for values by path: {{"color.r", 0.5f}}.
  static engine::Value ModifyFields(engine::Value target, const Values& propertyValues);

  static void PrintDebugWithIdentations(const std::map<std::string, Values>& structModifications);
};

}  // namespace zevrin::content::objects
