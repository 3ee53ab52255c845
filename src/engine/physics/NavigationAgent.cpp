/*
 * Plans a way when a destination is set and walks along it frame by frame. SetDestination takes
 * the straight line if IsFree allows it and otherwise asks FindWay for corners around the
 * obstacles. The corners are kept in way_ from the last to the next, so EachFrame can take off
 * each one it reaches at the back. An empty way_ means that there is nothing to walk.
 */
#include "engine/physics/NavigationAgent.h"

#include <map>

#include "engine/loop/Clock.h"
#include "engine/physics/Physics.h"

namespace engine {

namespace {

constexpr float kStepHeight = 0.3f;  // what is lower is no obstacle
constexpr float kSmallestRadius = 0.1f;
constexpr std::size_t kMostCells = 2000;  // that one search looks at

}  // namespace

void NavigationAgent::SetDestination(const Vector3& place) {
  const Vector3 here = GetTransform().Position();
  // The goal is moved to the height of the walker, as the search and the walk stay on one level.
  const Vector3 goal{place.x, here.y, place.z};
  if (!IsNumber(goal)) return;
  // A goal that moves a little doesn't cause a new search. plannedFor_ stays as it was then, so
  // small moves add up: with a radius of 0.5, two moves of 0.3 the same way lead to a new plan.
  const bool isPlanned = destination_ && !way_.empty() && Distance(plannedFor_, goal) < radius;
  destination_ = place;
  if (IsFree(here, goal)) {
    way_ = {goal};
    plannedFor_ = goal;
  } else if (!isPlanned) {
    way_ = FindWay(goal);
    plannedFor_ = goal;
  }
}

bool NavigationAgent::IsFree(const Vector3& from, const Vector3& to) const {
  // Lifts the capsule so that its lowest point is at the step height: with a radius of 0.5 its
  // middle is at 0.8 and its bottom at 0.3.
  const Vector3 lift = Vector3::up * (kStepHeight + radius);
  const auto met =
      Physics::OverlapCapsule(from + lift, to + lift, radius, {LayerMask::all, Triggers::Ignored});
  // Things with a body may move away, and the walker's own colliders would block each way.
  return std::ranges::all_of(met, [&](const Collider* collider) {
    return collider->Body() || collider->GetTransform().IsBelowOrSame(GetTransform());
  });
}

/// A* over a grid that is felt out as far as it is needed.
std::vector<Vector3> NavigationAgent::FindWay(const Vector3& goal) const {
  using Cell = std::pair<int, int>;
  struct Visit {
    Cell from;
    float walked;
  };
  const Vector3 start = GetTransform().Position();
  // The lower limit keeps the cells apart when radius is zero; they would all be the same place
  // otherwise.
  const float width = 2 * std::max(radius, kSmallestRadius);
  const auto place = [&](Cell cell) {
    return start + Vector3{float(cell.first), 0, float(cell.second)} * width;
  };
  const auto left = [&](Cell cell) { return Distance(place(cell), goal); };

  std::map<Cell, Visit> visited;
  // Sorted by the length walked plus the straight distance left, so the most promising step is
  // taken first. A cell can wait here several times, reached from different neighbours.
  std::multimap<float, std::pair<Cell, Visit>> open{{0.f, {}}};
  Cell nearest;
  std::vector<Vector3> way;
  while (!open.empty() && visited.size() < kMostCells) {
    const auto [cell, visit] = open.extract(open.begin()).mapped();
    if (visited.contains(cell)) continue;
    // Tested only now, so steps that are never taken out cost no overlap test. The start has no
    // step before it and is let through.
    if (!visited.empty() && !IsFree(place(visit.from), place(cell))) continue;
    visited[cell] = visit;
    // Remembered in case the goal can't be reached or the cells run out: the way then ends at this
    // one.
    if (left(cell) < left(nearest)) nearest = cell;
    if (IsFree(place(cell), goal)) {
      nearest = cell;
      way = {goal};
      break;
    }
    // Counts through the 3 by 3 cells around this one: i = 5 gives the offset (1, 0). The middle,
    // i = 4, is already visited and drops out.
    for (int i = 0; i < 9; ++i) {
      const Cell next{cell.first + i % 3 - 1, cell.second + i / 3 - 1};
      const float walked = visit.walked + Distance(place(cell), place(next));
      if (!visited.contains(next)) open.insert({walked + left(next), {next, {cell, walked}}});
    }
  }
  // Goes back from the end to the start, which gives the order that way_ needs. The start itself
  // is left out.
  for (Cell cell = nearest; cell != Cell{}; cell = visited[cell].from) way.push_back(place(cell));
  return way;
}

float NavigationAgent::RemainingDistance() const {
  float distance = 0;
  Vector3 at = GetTransform().Position();
  for (auto corner = way_.rbegin(); corner != way_.rend(); ++corner) {
    distance += Distance(std::exchange(at, *corner), *corner);
  }
  return distance;
}

void NavigationAgent::EachFrame() {
  if (isStopped || way_.empty()) return;
  const auto seconds = static_cast<float>(Clock::Delta());
  Transform& walker = GetTransform();
  const Vector3 from = walker.Position();
  Vector3 at = from;
  // What is left of the stride at a corner goes into the next piece: with 0.5 to walk and a corner
  // at 0.2, 0.3 remain. The break skips pop_back, so a corner not yet reached stays.
  for (float stride = speed * seconds; stride > 0 && !way_.empty(); way_.pop_back()) {
    const float distance = Distance(at, way_.back());
    at = MoveTowards(at, way_.back(), stride);
    if (distance > stride) break;
    stride -= distance;
  }
  // Without a move there is no direction to turn to.
  if (Same(at, from)) return;
  walker.SetPositionAndRotation(
      at, RotateTowards(walker.Rotation(), Quaternion::LookRotation(at - from),
                        angularSpeed * seconds));
}

}  // namespace engine
