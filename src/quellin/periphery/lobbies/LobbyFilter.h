#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/json/Json.h"
#include "quellin/periphery/lobbies/CloudAttribute.h"

namespace quellin::cloud {
struct Region;
}

namespace quellin::periphery::lobbies {

enum class FilterOperator {
  Equals,
  NotEquals,
  LessThan,
  LessOrEqualThan,
  GreaterThan,
  GreaterOrEqualThan,
  Any,
  Between,
};
BOOST_DESCRIBE_ENUM(FilterOperator, Equals, NotEquals, LessThan, LessOrEqualThan, GreaterThan,
                    GreaterOrEqualThan, Any, Between)

/// Which lobbies a search shall find: one comparison, or a group of comparisons and other groups.
///
///   LobbyFilter().WithAnd().WithRegion(Equals, {"eu"})
///       .WithOr().WithTag(Equals, {"a"}).WithTag(Equals, {"b"}).End()
///       .WithAvailableSlots(GreaterOrEqualThan, 2)
///
/// An empty filter becomes what is first added to it. Nothing can be added to a comparison: that
/// throws std::logic_error. Copies of a filter that is not empty are the same filter.
class LobbyFilter {
 public:
  /// Open a group and give that.
  LobbyFilter WithAnd() { return Open("and"); }
  LobbyFilter WithOr() { return Open("or"); }
  /// Closes the innermost group and gives the one around it. Throws for the outermost.
  LobbyFilter End();

  LobbyFilter WithRegion(FilterOperator op, const std::vector<std::string>& regions);
  LobbyFilter WithRegions(FilterOperator op, const std::vector<cloud::Region>& regions);
  LobbyFilter WithTag(FilterOperator op, const std::vector<std::string>& tags);
  LobbyFilter WithMaxPlayers(FilterOperator op, int maxPlayers);
  LobbyFilter WithNumPlayers(FilterOperator op, int numPlayers);
  LobbyFilter WithAvailableSlots(FilterOperator op, int availableSlots);
  LobbyFilter WithSimulatorSlug(FilterOperator op, std::string simSlug);
  /// Throws std::invalid_argument unless it is Equals or NotEquals.
  LobbyFilter WithIsPrivateLobby(FilterOperator op, bool isPrivate);
  LobbyFilter WithIntAttribute(FilterOperator op, IntAttributeIndex index, int value);
  LobbyFilter WithStringAttribute(FilterOperator op, StringAttributeIndex index, std::string value);

  engine::Json ToJson() const;
  std::string ToString() const;

 private:
  struct Node;
  struct Tree;

  LobbyFilter Open(std::string op);
  LobbyFilter Compare(std::string key, FilterOperator op, engine::Json values);
  Node& Add(const char* whenComparison);
  LobbyFilter At(Node& node) const;

  std::shared_ptr<Tree> tree_;  // none while it is empty
  Node* node_ = nullptr;        // the part of the tree that this stands for
};

}  // namespace quellin::periphery::lobbies
