#pragma once
#include <array>
#include <string>

#include "engine/core/Ref.h"
#include "engine/math/Color.h"
#include "engine/media/Texture.h"

namespace quellin::periphery::grapher {

struct GraphProperties {
  std::string label;
  float min = 0, max = 1;  // the range is never narrower
  int group = 0;           // graphs of one group share a row
  engine::Color color;
  bool autoScale = false;  // the range takes in all values that it has
};

/// The last values of one quantity, and their picture: a point for each.
class GraphContainer {
 public:
  static constexpr int graphWidth = 600, graphHeight = 100;

  GraphContainer() = default;
  ~GraphContainer();
  GraphContainer(const GraphContainer&) = delete;
  GraphContainer& operator=(const GraphContainer&) = delete;

  const GraphProperties& Properties() const { return properties_; }
  void SetProperties(GraphProperties properties);
  float Min() const { return min_; }
  float Max() const { return max_; }

  /// What is not finite shows as out of range, and widens nothing.
  void Push(float value);
  /// Forgets the values and what they did to the range.
  void Clear();

  /// The value of so many pushes ago; 0 before the first.
  float ValueAt(int age) const;
  /// Column 0 has the value before the newest; those out of range are red, at the edge. Painted
  /// only when somebody asks, so a push costs the same whether it is seen or not.
  engine::Texture& Strip();

 private:
  void FitRange();
  int RowOf(float value) const;

  GraphProperties properties_;
  float min_ = 0, max_ = 1;
  std::array<float, graphWidth> values_{};  // a ring
  int currentIndex_ = 0;                    // of the newest
  int count_ = 0;

  engine::Ref<engine::Texture> strip_;
  std::array<int, graphWidth> paintedRows_{};
  bool isPainted_ = false;
};

}  // namespace quellin::periphery::grapher
