/*
 * Keeps the latest 600 values of one quantity in a ring and paints them as one point per column.
 * Push moves the ring on and, with autoScale, calls FitRange when a limit may have shifted. Strip
 * paints lazily: changes to values or properties merely reset isPainted_, and the next call
 * redraws.
 */
#include "quellin/periphery/grapher/GraphContainer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/math/Scalar.h"

namespace quellin::periphery::grapher {

using engine::Color;

GraphContainer::~GraphContainer() {
  if (strip_) engine::Assets::Release(strip_.Get());
}

void GraphContainer::SetProperties(GraphProperties properties) {
  properties_ = std::move(properties);
  properties_.group = std::max(properties_.group, 0);
  min_ = properties_.min;
  max_ = properties_.max;
  isPainted_ = false;
}

void GraphContainer::Push(float value) {
  currentIndex_ = (currentIndex_ + 1) % graphWidth;
  const float oldest = std::exchange(values_[currentIndex_], value);
  count_ = std::min(count_ + 1, graphWidth);
  isPainted_ = false;
  if (!properties_.autoScale) return;
  // The ring is rescanned if the new value lies outside the range, or if the overwritten one may
  // have set a limit. After a spike of 50 the maximum stays 50 until that slot is reused 600
  // pushes later.
  if (value < min_ || value > max_ || oldest == min_ || oldest == max_) FitRange();
}

void GraphContainer::FitRange() {
  min_ = properties_.min;
  max_ = properties_.max;
  for (int age = 0; age < count_; ++age) {
    const float value = ValueAt(age);
    if (!std::isfinite(value)) continue;
    min_ = std::min(min_, value);
    max_ = std::max(max_, value);
  }
}

void GraphContainer::Clear() {
  values_ = {};
  currentIndex_ = count_ = 0;
  FitRange();
  isPainted_ = false;
}

float GraphContainer::ValueAt(int age) const {
  return values_[(currentIndex_ + graphWidth - age % graphWidth) % graphWidth];
}

int GraphContainer::RowOf(float value) const {
  if (min_ == max_ || !std::isfinite(value)) return 0;
  // With a range of 0 to 1, the value 0.5 gives row 50, and 1 gives 100, which the clamp brings
  // down to 99.
  const int row = engine::FloorToInt((value - min_) / (max_ - min_) * graphHeight);
  return std::clamp(row, 0, graphHeight - 1);
}

engine::Texture& GraphContainer::Strip() {
  if (strip_ && isPainted_) return *strip_;
  if (!strip_) {
    strip_ = &engine::Texture::Make("Graph", graphWidth, graphHeight);
    strip_->SetPixels(std::vector<engine::Color32>(graphWidth * graphHeight));
  }
  for (int column = 0; column < graphWidth; ++column) {
    // Each column holds one point, so remembering its row lets a repaint erase a single pixel
    // instead of the whole texture.
    int& row = paintedRows_[column];
    strip_->SetPixel(column, row, Color::clear);
    if (column + 1 >= count_) continue;
    const float value = ValueAt(column + 1);
    row = RowOf(value);
    strip_->SetPixel(column, row, value >= min_ && value <= max_ ? properties_.color : Color::red);
  }
  strip_->Upload();
  isPainted_ = true;
  return *strip_;
}

}  // namespace quellin::periphery::grapher
