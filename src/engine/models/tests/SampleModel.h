/*
 * Builds a small binary glTF file in memory, so that tests need no file on disk and can break it
 * in one chosen place. The numbers and a picture are laid one after another into a block of 400
 * octets, which the JSON describes by fixed offsets. Whoever changes one of the arrays must change
 * those offsets as well.
 */
#pragma once
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>

#include "engine/media/Picture.h"

namespace engine {

/// A binary model: a red triangle that hangs on a bone "Head", 1.5 m up, and faces forward. One
/// piece of its description can be replaced.
inline std::string SampleModel(const std::string& old = "", const std::string& with = "") {
  const auto octets = [](const auto& value) {
    return std::string(reinterpret_cast<const char*>(&value), sizeof value);
  };
  const float positions[] = {-1, 1, 0, 2, 1, 0, 0, 3, 0};
  const float weights[] = {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
  // Undoes the place of "Head", column by column, so the triangle rests where its positions say.
  const float intoHead[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -0.25f, -1.5f, 0, 1};
  // The fourth is no corner of the triangle. It fills the block to a multiple of four, and a test
  // that shifts the offset by one reads it as a corner that doesn't exist.
  const std::uint8_t corners[] = {0, 1, 2, 3};
  const std::string png = WritePng({1, 1, {{255, 0, 0, 255}}});
  // They begin at 0, 36, 84, 148 and 152, as the views and accessors below say.
  std::string data = octets(positions) + octets(weights) + octets(intoHead) + octets(corners) + png;
  // The picture's view is 248 octets long, whatever the picture needs: 152 + 248 = 400.
  data.resize(400);

  std::string json = R"({"asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}],
    "nodes": [{"name": "Armature", "children": [1, 2]},
              {"name": "Head", "translation": [0.25, 1.5, 0]},
              {"name": "Face", "mesh": 0, "skin": 0}],
    "skins": [{"joints": [1], "inverseBindMatrices": 2}],
    "meshes": [{"primitives": [
      {"attributes": {"POSITION": 0, "WEIGHTS_0": 1}, "indices": 3, "material": 0}]}],
    "materials": [{"extensions": {"KHR_materials_unlit": {}},
                   "pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}],
    "textures": [{"source": 0}], "images": [{"bufferView": 2, "mimeType": "image/png"}],
    "accessors": [
      {"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
      {"bufferView": 0, "byteOffset": 36, "componentType": 5126, "count": 3, "type": "VEC4"},
      {"bufferView": 0, "byteOffset": 84, "componentType": 5126, "count": 1, "type": "MAT4"},
      {"bufferView": 1, "byteOffset": 0, "componentType": 5121, "count": 3, "type": "SCALAR"},
      {"componentType": 5126, "count": 3, "type": "VEC3", "sparse": {"count": 1,
       "indices": {"bufferView": 1, "byteOffset": 1, "componentType": 5121},
       "values": {"bufferView": 0, "byteOffset": 12}}}],
    "bufferViews": [{"buffer": 0, "byteLength": 148},
                    {"buffer": 0, "byteOffset": 148, "byteLength": 4},
                    {"buffer": 0, "byteOffset": 152, "byteLength": 248}],
    "buffers": [{"byteLength": 400}]})";
  // A piece that isn't found would leave the model whole and a test without meaning. The empty
  // default is found at the start and changes nothing.
  if (json.find(old) == std::string::npos) throw std::logic_error("No " + old);
  // Only the first place where it occurs is replaced.
  json.replace(json.find(old), old.size(), with);
  // Chunks must end at a multiple of four, and JSON may end with spaces: 1801 would become 1804.
  json.resize((json.size() + 3) / 4 * 4, ' ');

  const auto number = [&](std::size_t n) { return octets(static_cast<std::uint32_t>(n)); };
  // The 28 are 12 octets of file header and 8 for each of the two chunks. "BIN" needs its length
  // given, as the zero after it belongs to the name.
  return "glTF" + number(2) + number(28 + json.size() + data.size()) + number(json.size()) +
         "JSON" + json + number(data.size()) + std::string("BIN", 4) + data;
}

}  // namespace engine
