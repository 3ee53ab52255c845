/*
 * Each frame drops points that have outlived their time from the front, and adds the object's
 * place at the back once it has moved far enough.
 */
#include "engine/view/TrailRenderer.h"

#include "engine/loop/Clock.h"
#include "engine/scene/Transform.h"

namespace engine {

void TrailRenderer::Clear() {
  points.clear();
  made_.clear();
}

void TrailRenderer::EachFrameLate() {
  if (points.size() != made_.size()) Clear();  // a copy, or somebody else's points
  // With a time of 5, a point made at 10 goes once the clock passes 15.
  while (!made_.empty() && made_.front() + time < Clock::Now()) {
    made_.pop_front();
    points.erase(points.begin());
  }
  const Vector3 here = GetTransform().Position();
  if (!points.empty() && Distance(points.back(), here) < minVertexDistance) return;
  points.push_back(here);
  made_.push_back(Clock::Now());
}

}  // namespace engine
