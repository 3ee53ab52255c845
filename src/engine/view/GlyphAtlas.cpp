/*
 * Draws each character once into a shared texture and remembers where it lies, by font, character,
 * boldness and size. Begin must come first, as it makes the texture; Find then looks a glyph up or
 * has it drawn, placed and uploaded. When there is no room, Find only sets a mark, and the next
 * Begin empties texture and list together.
 */
#include "engine/view/GlyphAtlas.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <tuple>
#include <unordered_map>

namespace engine {
namespace {

constexpr int kSide = 2048;
constexpr int kSpot = 4;  // its side

using Key = std::tuple<ObjectId, char32_t, bool, int>;

struct HashOfKey {
  std::size_t operator()(const Key& key) const {
    const auto& [font, character, bold, size] = key;
    // A size above 255 runs into the character's bits, which costs no more than a collision, as
    // the map compares whole keys.
    return ((std::size_t{font.slot} << 32 | character) << 8 | size) << 1 | bold;
  }
};

struct AtlasState {
  unsigned texture = 0;
  std::unordered_map<Key, GlyphAtlas::Glyph, HashOfKey> glyphs;
  // Rows are filled from the left, one below the other.
  int x = 0, y = 0, rowHeight = 0;
  bool isFull = false;
};

AtlasState& TheAtlas() {
  static auto* state = new AtlasState;
  return *state;
}

void Clear(AtlasState& state) {
  if (state.texture == 0) glGenTextures(1, &state.texture);
  glBindTexture(GL_TEXTURE_2D, state.texture);
  const std::vector<std::uint8_t> nothing(kSide * kSide);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, kSide, kSide, 0, GL_RED, GL_UNSIGNED_BYTE, nothing.data());
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  // White, as opaque as its only channel says.
  for (const GLenum channel : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B}) {
    glTexParameteri(GL_TEXTURE_2D, channel, GL_ONE);
  }
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
  const std::vector<std::uint8_t> white(kSpot * kSpot, 255);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, kSpot, kSpot, GL_RED, GL_UNSIGNED_BYTE, white.data());
  // Keeps the texture's number but forgets all glyphs. The first row starts at x = 5, beside the
  // white spot and a gap, and is at least 5 high, so the next row stays clear of the spot too.
  state = {state.texture, {}, kSpot + 1, 0, kSpot + 1, false};
}

/// Finds room for a picture and a gap beside it.
bool Place(AtlasState& state, int width, int height) {
  if (state.x + width > kSide) {
    state.x = 0;
    // The new row begins below the highest picture of the old one, and its own height is counted
    // from 0 again.
    state.y += std::exchange(state.rowHeight, 0);
  }
  state.rowHeight = std::max(state.rowHeight, height);
  return state.x + width <= kSide && state.y + height <= kSide;
}

Vector2 OnTexture(int x, int y) {
  return Vector2{static_cast<float>(x), static_cast<float>(y)} / kSide;
}

}  // namespace

void GlyphAtlas::Begin() {
  if (TheAtlas().texture == 0 || TheAtlas().isFull) Clear(TheAtlas());
}

unsigned GlyphAtlas::Texture() {
  return TheAtlas().texture;
}
Vector2 GlyphAtlas::WhiteSpot() {
  return OnTexture(kSpot / 2, kSpot / 2);
}

const GlyphAtlas::Glyph* GlyphAtlas::Find(const Font& font, char32_t character, bool bold,
                                          int size) {
  AtlasState& state = TheAtlas();
  const Key key{font.Id(), character, bold, size};
  auto known = state.glyphs.find(key);
  if (known == state.glyphs.end()) {
    const GlyphPicture picture = font.Draw(character, bold, size);
    const int width = picture.width, height = picture.height;
    if (!Place(state, width + 1, height + 1)) {
      // Nothing is cleared here, because glyphs found earlier for this picture still point to
      // their places in the texture.
      state.isFull = true;
      return nullptr;
    }
    glBindTexture(GL_TEXTURE_2D, state.texture);
    // Rows have one byte per pixel and no padding; with the usual alignment of 4, a row of 5 would
    // be read as 8.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, state.x, state.y, width, height, GL_RED, GL_UNSIGNED_BYTE,
                    picture.coverage.data());
    const Vector2 corner = OnTexture(state.x, state.y + height), extent = OnTexture(width, height);
    const Glyph glyph{{static_cast<float>(width), static_cast<float>(height)},
                      {static_cast<float>(picture.left), static_cast<float>(picture.top)},
                      {corner.x, corner.y, extent.x, -extent.y}};
    state.x += width + 1;
    known = state.glyphs.emplace(key, glyph).first;
  }
  // White space is remembered with width 0, so it isn't drawn again at each call.
  return known->second.size.x > 0 ? &known->second : nullptr;
}

}  // namespace engine
