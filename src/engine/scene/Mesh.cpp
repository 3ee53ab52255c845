#include "engine/scene/Mesh.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

namespace engine {

namespace {

/// How far what hangs on each bone reaches from where the bone begins.
std::vector<float> ReachOfBones(const Mesh& mesh) {
  std::vector<float> reaches(mesh.intoBones.size());
  for (std::size_t i = 0; i < std::min(mesh.pulls.size(), mesh.vertices.size()); ++i) {
    const auto& [bones, weights] = mesh.pulls[i];
    for (std::size_t pull = 0; pull < bones.size(); ++pull) {
      if (weights[pull] < 0.5f || bones[pull] >= reaches.size()) continue;
      const Vector3 inBone = TransformPoint(mesh.intoBones[bones[pull]], mesh.vertices[i]);
      reaches[bones[pull]] = std::max(reaches[bones[pull]], Length(inBone));
    }
  }
  return reaches;
}

std::vector<int> FindLeadingBones(const Mesh& mesh) {
  constexpr float kSmall = 0.06f;       // metres
  constexpr std::size_t kMost = 1'000;  // each is compared with all others
  if (mesh.intoBones.size() > kMost) {
    std::vector<int> themselves(mesh.intoBones.size());
    std::iota(themselves.begin(), themselves.end(), 0);
    return themselves;
  }
  const std::vector<float> reaches = ReachOfBones(mesh);
  std::vector<Vector3> places;
  for (const Matrix4x4& intoBone : mesh.intoBones) places.push_back(PositionOf(Inverse(intoBone)));
  std::vector<int> leaders;
  for (int bone = 0; bone < static_cast<int>(places.size()); ++bone) {
    int leader = bone;
    float nearest = std::numeric_limits<float>::max();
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
  if (std::exchange(measuredAt_, changes_) == changes_) return;
  bounds_ = vertices.empty() ? Bounds{} : Bounds{vertices.front(), {}};
  for (const Vector3& vertex : vertices) bounds_.Encapsulate(vertex);
  leadingBones_ = FindLeadingBones(*this);
}

const Bounds& Mesh::GetBounds() const {
  Measure();
  return bounds_;
}

const std::vector<int>& Mesh::LeadingBones() const {
  Measure();
  return leadingBones_;
}

bool JsonForm<Mesh::Pull>::Read(JsonReader& reader, const Json& json, Mesh::Pull& pull) {
  if (!json.IsList()) return JsonForm<std::uint16_t>::Read(reader, json, pull.bones[0]);
  std::vector<float> numbers;
  if (!JsonForm<std::vector<float>>::Read(reader, json, numbers)) return false;
  if (numbers.size() % 2 != 0 || numbers.size() > 8) {
    return reader.Problem("expected up to four bones, each with its share");
  }
  pull.weights = {};
  for (std::size_t i = 0; i < numbers.size() / 2; ++i) {
    pull.bones[i] = ToInteger<std::uint16_t>(numbers[2 * i]);
    pull.weights[i] = numbers[2 * i + 1];
  }
  return true;
}

Json JsonForm<Mesh::Pull>::Write(const Mesh::Pull& pull) {
  std::vector<float> numbers;
  for (std::size_t i = 0; i < pull.bones.size(); ++i) {
    numbers.insert(numbers.end(), {static_cast<float>(pull.bones[i]), pull.weights[i]});
  }
  return ToJson(numbers);
}

}  // namespace engine
