#include "engine/scene/Mesh.h"

namespace engine {

const Bounds& Mesh::GetBounds() const {
  if (std::exchange(boundsAt_, changes_) != changes_) {
    bounds_ = vertices.empty() ? Bounds{} : Bounds{vertices.front(), {}};
    for (const Vector3& vertex : vertices) bounds_.Encapsulate(vertex);
  }
  return bounds_;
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
