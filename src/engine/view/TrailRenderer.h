#pragma once
#include <deque>

#include "engine/view/LineRenderer.h"

namespace engine {

/// Draws a line where its object has lately been.
class TrailRenderer : public LineRenderer {
 public:
  float time = 5;                  // seconds that a point stays
  float minVertexDistance = 0.1f;  // metres from one to the next

  void Clear();

 protected:
  void EachFrameLate() override;

 private:
  std::deque<double> made_;  // when, for each point
};
BOOST_DESCRIBE_STRUCT(TrailRenderer, (LineRenderer), (time, minVertexDistance, Clear))

}  // namespace engine
