/*
 * Builds a search filter as a tree of comparisons and groups, and writes it as JSON or text.
 * Handles of one filter share the tree, and each points at the node it stands for. Additions go
 * through Add, which makes the tree at the first call and later appends to the handle's group.
 * Open groups are kept as a stack in the tree, and End follows that stack, not the handle it is
 * called on.
 */
#include "quellin/periphery/lobbies/LobbyFilter.h"

#include <array>
#include <list>
#include <stdexcept>

#include "engine/text/Texts.h"
#include "quellin/cloud/RegionsService.h"

namespace quellin::periphery::lobbies {

using engine::Json;

namespace {

// The texts stand in the order of FilterOperator, so a new operator needs its text at the same
// place: LessOrEqualThan is 3 and gives "<=". Beyond the table, at() throws std::out_of_range.
std::string OperatorText(FilterOperator op) {
  static constexpr std::array kTexts{"=", "!=", "<", "<=", ">", ">=", "any", "between"};
  return kTexts.at(static_cast<std::size_t>(op));
}

Json One(Json value) {
  Json list;
  list.Add(std::move(value));
  return list;
}

}  // namespace

struct LobbyFilter::Node {
  std::string op;
  std::string key;          // of a comparison
  Json values;              // of a comparison
  // A list leaves its elements where they are when more are added, and node_ and openGroups hold
  // pointers to them.
  std::list<Node> members;  // of a group

  bool IsGroup() const { return key.empty(); }

  Json ToJson() const {
    // A group starts from a list, so that one without members does not give null. A comparison has
    // no members, and its values go out as they are.
    Json value = IsGroup() ? Json(Json::List()) : values;
    for (const auto& member : members) value.Add(member.ToJson());
    return Json::Object{{"op", op}, {"key", IsGroup() ? Json() : Json(key)}, {"value", value}};
  }

  std::string ToString() const {
    std::vector<std::string> parts;
    for (const auto& member : members) {
      parts.push_back(member.IsGroup() ? "(" + member.ToString() + ")" : member.ToString());
    }
    if (IsGroup()) return engine::Join(parts, " " + op + " ");

    for (const auto& value : values.Items()) parts.push_back(value.Text());
    const auto text = engine::Join(parts, ", ");
    return key + " " + op + "  " + (parts.size() > 1 ? "[" + text + "]" : text);
  }
};

struct LobbyFilter::Tree {
  Node root;
  std::vector<Node*> openGroups;  // the innermost last
};

LobbyFilter::Node& LobbyFilter::Add(const char* whenComparison) {
  // The first thing added takes the root itself, so a lone comparison needs no group around it.
  if (!tree_) {
    tree_ = std::make_shared<Tree>();
    node_ = &tree_->root;
    return *node_;
  }
  if (!node_->IsGroup()) throw std::logic_error(whenComparison);
  return node_->members.emplace_back();
}

LobbyFilter LobbyFilter::At(Node& node) const {
  LobbyFilter part = *this;
  part.node_ = &node;
  return part;
}

LobbyFilter LobbyFilter::Open(std::string op) {
  Node& group = Add("Can't add a filter group to a non-filter group.");
  group.op = std::move(op);
  tree_->openGroups.push_back(&group);
  return At(group);
}

LobbyFilter LobbyFilter::End() {
  // With an "or" open inside an "and", the "or" is popped and the "and" is given. With one group
  // open, nothing is left and the call throws.
  if (tree_ && !tree_->openGroups.empty()) tree_->openGroups.pop_back();
  if (!tree_ || tree_->openGroups.empty()) {
    throw std::logic_error("End must be used within a nested filter group.");
  }
  return At(*tree_->openGroups.back());
}

LobbyFilter LobbyFilter::Compare(std::string key, FilterOperator op, Json values) {
  // Made before Add, so that an operator without a text throws while the tree is still as it was.
  Node comparison{OperatorText(op), std::move(key), std::move(values)};
  Add("Can't nest a filter inside another non-filter group.") = std::move(comparison);
  return *this;
}

LobbyFilter LobbyFilter::WithRegion(FilterOperator op, const std::vector<std::string>& regions) {
  return Compare("region", op, engine::ToJson(regions));
}

LobbyFilter LobbyFilter::WithRegions(FilterOperator op, const std::vector<cloud::Region>& regions) {
  std::vector<std::string> names;
  for (const auto& region : regions) names.push_back(region.name);
  return WithRegion(op, names);
}

LobbyFilter LobbyFilter::WithTag(FilterOperator op, const std::vector<std::string>& tags) {
  return Compare("tag", op, engine::ToJson(tags));
}

LobbyFilter LobbyFilter::WithMaxPlayers(FilterOperator op, int maxPlayers) {
  return Compare("maxPlayers", op, One(maxPlayers));
}

LobbyFilter LobbyFilter::WithNumPlayers(FilterOperator op, int numPlayers) {
  return Compare("numPlayers", op, One(numPlayers));
}

LobbyFilter LobbyFilter::WithAvailableSlots(FilterOperator op, int availableSlots) {
  return Compare("availableSlots", op, One(availableSlots));
}

LobbyFilter LobbyFilter::WithSimulatorSlug(FilterOperator op, std::string simSlug) {
  return Compare("simSlug", op, One(std::move(simSlug)));
}

LobbyFilter LobbyFilter::WithIsPrivateLobby(FilterOperator op, bool isPrivate) {
  if (op != FilterOperator::Equals && op != FilterOperator::NotEquals) {
    throw std::invalid_argument("Filter Operator " + engine::ToText(op) +
                                " can only be Equals or NotEquals for boolean filters");
  }
  return Compare("private", op, One(isPrivate));
}

LobbyFilter LobbyFilter::WithIntAttribute(FilterOperator op, IntAttributeIndex index, int value) {
  return Compare(engine::ToText(index), op, One(value));
}

LobbyFilter LobbyFilter::WithStringAttribute(FilterOperator op, StringAttributeIndex index,
                                             std::string value) {
  return Compare(engine::ToText(index), op, One(std::move(value)));
}

Json LobbyFilter::ToJson() const {
  // Writes from this handle's node down: a chain that stops inside a nested group gives that group
  // alone, so End has to lead back to the outer one first.
  if (node_) return node_->ToJson();
  return Json::Object{{"op", nullptr}, {"key", nullptr}, {"value", nullptr}};
}

std::string LobbyFilter::ToString() const {
  return node_ ? node_->ToString() : "";
}

}  // namespace quellin::periphery::lobbies
