/*
 * Derives a mesh's box, the reach of each bone and the bone that each can stay with, and reads and
 * writes the pulls of vertices. The getters share one lazy measurement, which is repeated only
 * after Changed() has raised the count.
 */
#include "engine/scene/Mesh.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

namespace engine {

namespace {

std::vector<float> MeasureBones(const Mesh& mesh) {
  std::vector<float> reaches(mesh.intoBones.size());
  if (reaches.empty()) return reaches;
  for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
    // A vertex without a pull hangs wholly on bone 0, the default.
    const auto& [bones, weights] = i < mesh.pulls.size() ? mesh.pulls[i] : Mesh::Pull();
    // It counts for a bone that has half of it, or the most where many share it.
    const float much = std::min(0.5f, *std::ranges::max_element(weights));
    for (std::size_t pull = 0; pull < bones.size(); ++pull) {
      // With shares 0.4, 0.3, 0.3 only the first bone counts; with 0.5, 0.5 both do. Bone numbers
      // beyond the list are skipped.
      if (weights[pull] < much || bones[pull] >= reaches.size()) continue;
      const Vector3 inBone = TransformPoint(mesh.intoBones[bones[pull]], mesh.vertices[i]);
      reaches[bones[pull]] = std::max(reaches[bones[pull]], Length(inBone));
    }
  }
  return reaches;
}

std::vector<int> FindLeadingBones(const Mesh& mesh, const std::vector<float>& reaches) {
  constexpr float kSmall = 0.06f;       // metres
  constexpr std::size_t kMost = 1'000;  // each is compared with all others
  if (mesh.intoBones.size() > kMost) {
    std::vector<int> themselves(mesh.intoBones.size());
    std::iota(themselves.begin(), themselves.end(), 0);
    return themselves;
  }
  std::vector<Vector3> places;
  // The inverse leads from the bone's space to the mesh's, so its position is where the bone
  // begins.
  for (const Matrix4x4& intoBone : mesh.intoBones) places.push_back(PositionOf(Inverse(intoBone)));
  std::vector<int> leaders;
  for (int bone = 0; bone < static_cast<int>(places.size()); ++bone) {
    int leader = bone;
    float nearest = std::numeric_limits<float>::max();
    // A bone that reaches 0.06 or more skips this search and leads itself. A smaller one takes the
    // nearest that isn't small, or itself if there is none.
    for (int other = 0; reaches[bone] < kSmall && other < static_cast<int>(places.size());
         ++other) {
      const float distance = Distance(places[bone], places[other]);
      if (reaches[other] < kSmall || distance >= nearest) continue;
      leader = other;
      nearest = distance;
    }
    leaders.push_back(leader);
  }
  return leaders;
}

}  // namespace

void Mesh::Measure() const {
  // Starts at -1 against 0 changes, so the first call always measures.
  if (std::exchange(measuredAt_, changes_) == changes_) return;
  // Begins at a vertex, since an empty box at the origin would draw the origin in.
  bounds_ = vertices.empty() ? Bounds{} : Bounds{vertices.front(), {}};
  for (const Vector3& vertex : vertices) bounds_.Encapsulate(vertex);
  // Must come first: the leading bones are chosen by these reaches.
  reachOfBones_ = MeasureBones(*this);
  leadingBones_ = FindLeadingBones(*this, reachOfBones_);
}

const Bounds& Mesh::GetBounds() const {
  Measure();
  return bounds_;
}

const std::vector<int>& Mesh::LeadingBones() const {
  Measure();
  return leadingBones_;
}

const std::vector<float>& Mesh::ReachOfBones() const {
  Measure();
  return reachOfBones_;
}

bool JsonForm<Mesh::Pull>::Read(JsonReader& reader, const Json& json, Mesh::Pull& pull) {
  // A lone number sets just the first bone; the weights stay, which in a new pull give it
  // everything.
  if (!json.IsList()) return JsonForm<std::uint16_t>::Read(reader, json, pull.bones[0]);
  std::vector<float> numbers;
  if (!JsonForm<std::vector<float>>::Read(reader, json, numbers)) return false;
  if (numbers.size() % 2 != 0 || numbers.size() > 8) {
    return reader.Problem("expected up to four bones, each with its share");
  }
  // Clears the default share of 1, which an empty list would otherwise keep.
  pull.weights = {};
  for (std::size_t i = 0; i < numbers.size() / 2; ++i) {
    pull.bones[i] = ToInteger<std::uint16_t>(numbers[2 * i]);
    pull.weights[i] = numbers[2 * i + 1];
  }
  return true;
}

Json JsonForm<Mesh::Pull>::Write(const Mesh::Pull& pull) {
  std::vector<float> numbers;
  // Writes all four pairs, those with no share too.
  for (std::size_t i = 0; i < pull.bones.size(); ++i) {
    numbers.insert(numbers.end(), {static_cast<float>(pull.bones[i]), pull.weights[i]});
  }
  return ToJson(numbers);
}

}  // namespace engine
