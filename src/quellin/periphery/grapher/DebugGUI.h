#pragma once
#include <boost/describe/class.hpp>
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Component.h"
#include "quellin/periphery/grapher/GraphContainer.h"

namespace quellin::periphery::grapher {

/// Draws lines of text and rows of graphs over everything else, for developers. Pointing at a graph
/// reads its values; pressing there holds all graphs, and what is pushed meanwhile is lost.
class DebugGUI : public engine::Component {
 public:
  static constexpr double temporaryLogLifetime = 5;  // seconds of real time

  bool drawInBuild = false;  // also without --development
  bool displayGraphs = true;
  bool displayLogs = true;
  engine::Color backgroundColor{0, 0, 0, 0.7f};
  bool IsOnRight = true;  // the graphs

  bool LogsEnabled() const;
  bool GraphsEnabled() const;

  /// A line that stays until it is replaced or removed.
  void InstanceLogPersistent(const std::string& key, const std::string& message);
  void InstanceRemovePersistent(const std::string& key) { persistentLogs_.erase(key); }
  void InstanceClearPersistent() { persistentLogs_.clear(); }
  /// A line that goes by itself.
  void InstanceLog(const std::string& text);
  /// All that there is to read, from top to bottom.
  std::vector<std::string> Lines() const;

  // These two make the graph if it isn't there.
  void InstanceGraph(const std::string& key, float value);
  void InstanceSetGraphProperties(const std::string& key, GraphProperties properties);
  bool InstanceGetGraphExists(const std::string& key) const { return graphs_.contains(key); }
  void InstanceRemoveGraph(const std::string& key) { graphs_.erase(key); }
  void InstanceRemoveAllGraphs() { graphs_.clear(); }
  void InstanceClearGraph(const std::string& key);
  void InstanceClearAllGraphs();
  /// Throws std::out_of_range when there is no such.
  GraphContainer& GetGraph(const std::string& key) { return graphs_.at(key); }

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  struct TransientLog {
    std::string text;
    double expiryTime;
  };
  using Row = std::vector<GraphContainer*>;

  void Draw();
  void DrawLogs();
  void DrawGraphs();
  float DrawLabels(const Row& row, const engine::Rect& strip);
  void Hover(const std::map<int, Row>& rows, float left);
  void DrawBox(const engine::Rect& place, const engine::Color& color);

  engine::OrderedMap<std::string, GraphContainer> graphs_;
  engine::OrderedMap<std::string, std::string> persistentLogs_;
  std::deque<TransientLog> transientLogs_;
  engine::Ref<engine::Texture> boxTexture_;
  float graphLabelWidth_ = 0;  // as found in the frame before
  bool freezeGraphs_ = false;
};
BOOST_DESCRIBE_STRUCT(DebugGUI, (),
                      (drawInBuild, displayGraphs, displayLogs, backgroundColor, IsOnRight,
                       InstanceLog, InstanceLogPersistent, InstanceGraph))

}  // namespace quellin::periphery::grapher
