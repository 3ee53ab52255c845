/*
 * Turns a flat list of member paths into a tree with one step of a path in each node. BuildTree
 * splits the paths, and AddNode walks down from the root and makes the steps that are missing. A
 * node's value can stay undecoded until UpdateDeserializedValue is called with the member's type.
 * Children can also be ordered by index, and the tree printed with two blanks for each level.
 */
#include "content/objects/OverrideInfoNode.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/text/Texts.h"

namespace zevrin::content::objects {

constexpr std::size_t kMostSteps = 64;  // trees are walked by recursion

OverrideInfoNode OverrideInfoNode::BuildTree(std::vector<OverrideInfoNode> nodesList,
                                             std::string rootNodePath) {
  OverrideInfoNode root{std::move(rootNodePath)};
  for (auto& node : nodesList) {
    auto parts = engine::Split(node.Path, ".");
    // Empty steps are dropped, so "a..b" means "a.b". A path of dots alone has no parts left, and
    // AddNode throws.
    std::erase(parts, "");
    AddNode(root, parts, 0, std::move(node));
  }
  return root;
}

void OverrideInfoNode::AddNode(OverrideInfoNode& parent, const std::vector<std::string>& parts,
                               std::size_t index, OverrideInfoNode nodeToAdd) {
  if (index >= parts.size() || parts.size() > kMostSteps) {
    throw std::invalid_argument('"' + nodeToAdd.Path + "\" is no path of a member");
  }
  auto* siblings = &parent.Children;
  // Stops one step before the last: for "color.r" it finds or makes "color", and "r" is added
  // beneath it afterwards.
  for (; index + 1 < parts.size(); ++index) {
    auto step = std::ranges::find(*siblings, parts[index], &OverrideInfoNode::Path);
    // insert may move the siblings in memory, so only the iterator that it returns is used from
    // here on.
    if (step == siblings->end()) step = siblings->insert(step, OverrideInfoNode{parts[index]});
    siblings = &step->Children;
  }
  nodeToAdd.Path = parts.back();
  // The last step isn't merged with a sibling of the same name: two entries for one path stay two
  // nodes, in their order.
  siblings->push_back(std::move(nodeToAdd));
}

const engine::Value& OverrideInfoNode::UpdateDeserializedValue(std::type_index type,
                                                               const engine::Value& target) {
  // The decoded value replaces the one from which the node was built. Without a Deserialize, that
  // one is the answer.
  if (Deserialize) Value = Deserialize(type, target);
  return Value;
}

int OverrideInfoNode::GetIndexFromPath(const std::string& path) {
  constexpr int kNone = std::numeric_limits<int>::max();
  const auto open = path.find('['), close = path.find(']');
  // A missing '[' is npos, which is greater than any position of ']', so the second test covers
  // it.
  if (close == path.npos || open > close) return kNone;
  return engine::ParseNumber<int>(path.substr(open + 1, close - open - 1)).value_or(kNone);
}

void OverrideInfoNode::SortChildrenByIndex(OverrideInfoNode& node) {
  // Children without an index share the greatest key and come last. The sort isn't stable, so
  // their order among themselves may change.
  std::ranges::sort(node.Children, {},
                    [](const OverrideInfoNode& child) { return GetIndexFromPath(child.Path); });
  for (auto& child : node.Children) SortChildrenByIndex(child);
}

void OverrideInfoNode::PrintTreeWithIdentations(const OverrideInfoNode& node) {
  std::string text;
  PrintNode(node, 0, text);
  engine::LogInfo(text);
}

void OverrideInfoNode::PrintNode(const OverrideInfoNode& node, int indentLevel,
                                 std::string& builder) {
  builder += std::string(2 * indentLevel, ' ') + node.Path + ": " + node.Value.ToText() + '\n';
  for (const auto& child : node.Children) PrintNode(child, indentLevel + 1, builder);
}

}  // namespace zevrin::content::objects
