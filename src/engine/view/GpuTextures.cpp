/*
 * Keeps a copy of each texture in the graphics library, found by the texture's id, and compares
 * counts of uploads to see whether it is out of date. Of copies the pixels when needed, while
 * ToDrawOn gives the same copy empty storage to be drawn on; either replaces what the other left.
 * Begin sets how much time first copies may take and deletes what is no longer held. Compress and
 * Release only change the records, and the work follows at a later call of Of or Begin.
 */
#include "engine/view/GpuTextures.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <bit>
#include <chrono>
#include <unordered_map>

#include "engine/view/DrawingBoard.h"

namespace engine {
namespace {

struct TextureCopy {
  Ref<const Texture> texture;
  unsigned id = 0;
  // While it is -1, the next copy counts as a first one, with smaller copies and its time
  // measured.
  int uploads = -1;  // there were when it was copied
  bool isDrawnOn = false;
};

std::unordered_map<ObjectId, TextureCopy>& TextureCopies() {
  static auto* copies = new std::unordered_map<ObjectId, TextureCopy>;
  return *copies;
}

/// How long new textures may still take with this picture: small ones and large ones.
std::array<std::chrono::duration<double>, 2> left;

std::chrono::duration<double>& LeftFor(const Texture& texture) {
  constexpr std::size_t kSmall = 16 << 20;
  // The comparison serves as index: up to 16 MiB takes from the first allowance, anything above
  // from the second, so a large texture can't use up the time of the small ones.
  return left[texture.Octets() > kSmall];
}

std::vector<Ref<const Texture>>& Compressed() {
  static auto* textures = new std::vector<Ref<const Texture>>;
  return *textures;
}

// Both compressed formats have 16 bits per pixel. If each pixel is either wholly clear or opaque,
// one bit of alpha is enough and colours get 5 bits each; a single pixel with alpha 128 leads to 4
// bits for everything.
int ColorFormat(const Texture& texture) {
  if (!GpuTextures::IsCompressed(texture)) return GL_RGBA8;
  const auto isPartlyClear = [](Color32 pixel) { return pixel.a != 0 && pixel.a != 255; };
  return std::ranges::any_of(texture.Uploaded(), isPartlyClear) ? GL_RGBA4 : GL_RGB5_A1;
}

/// On a unit of its own, so that textures can be looked up while others are being bound.
void Bind(unsigned texture) {
  glActiveTexture(GL_TEXTURE8);
  glBindTexture(GL_TEXTURE_2D, texture);
}

unsigned MakeWhite() {
  unsigned id;
  glGenTextures(1, &id);
  Bind(id);
  constexpr Color32 kWhite{255, 255, 255, 255};
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &kWhite);
  // The default filter wants smaller copies, and without them the texture would count as
  // incomplete and not show white.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
  return id;
}

void Fill(const Texture& texture, const void* pixels) {
  const int width = texture.Width(), height = texture.Height();
  if (texture.Format() == TextureFormat::RedFloat) {
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R32F, width, height, 0, GL_RED, GL_FLOAT, pixels);
  } else if (!pixels && DrawingBoard::IsFine(&texture)) {
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA16F, width, height, 0, GL_RGBA, GL_HALF_FLOAT, nullptr);
  } else {
    const int format = pixels ? ColorFormat(texture) : GL_RGBA8;
    glTexImage2D(GL_TEXTURE_2D, 0, format, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
  }
}

// OpenGL ES 3 doesn't promise to filter 32-bit floats, so these are looked up without smoothing,
// whatever the texture asks for.
bool IsSmooth(const Texture& texture) {
  return texture.smooth && texture.Format() != TextureFormat::RedFloat;
}

/// Otherwise the driver takes memory for a large texture twice, without and with its smaller
/// copies.
void AnnounceSmaller(const Texture& texture) {
  const auto side = static_cast<unsigned>(std::max(texture.Width(), texture.Height()));
  // The number of the last level, that of a single pixel: a side of 1000 has a bit width of 10, so
  // the levels go from 0 to 9.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, std::bit_width(side) - 1);
}

/// What changes all the time, such as a film, is not worth smaller copies for the distance.
void SetManner(const Texture& texture, bool changes) {
  const bool smooth = IsSmooth(texture);
  const bool hasSmaller = smooth && !changes;
  if (hasSmaller) glGenerateMipmap(GL_TEXTURE_2D);
  const int near = smooth ? GL_LINEAR : GL_NEAREST;
  const int edge = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                  hasSmaller ? GL_LINEAR_MIPMAP_LINEAR : near);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, near);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
}

// Leaves the copy bound, which Fill and SetManner rely on, as they act on the bound texture.
TextureCopy& CopyOf(const Texture& texture) {
  TextureCopy& copy = TextureCopies()[texture.Id()];
  if (copy.id == 0) {
    copy.texture = &texture;
    glGenTextures(1, &copy.id);
  }
  Bind(copy.id);
  return copy;
}

}  // namespace

unsigned GpuTextures::Of(const Texture* texture) {
  static const unsigned white = MakeWhite();
  if (!texture || texture->Width() == 0 || texture->Height() == 0) return white;
  const bool isNew = !TextureCopies().contains(texture->Id());
  const bool mayWait = texture->ActsFor() != Actor::Program;  // not its menus
  // Returns before a record is made, so the texture is still new, and tried again, when it is next
  // asked for.
  if (isNew && mayWait && LeftFor(*texture).count() <= 0) return white;
  TextureCopy& copy = CopyOf(*texture);
  // After ToDrawOn the counts are equal, so what was drawn stays until the next upload.
  if (copy.uploads != texture->Uploads()) {
    const auto begin = std::chrono::steady_clock::now();
    const bool changes = copy.uploads >= 0;
    // Has to come before Fill, which takes the memory.
    if (IsSmooth(*texture) && !changes) AnnounceSmaller(*texture);
    Fill(*texture, texture->Uploaded().data());
    SetManner(*texture, changes);
    copy.uploads = texture->Uploads();
    copy.isDrawnOn = false;
    // A copy once begun is finished even if it takes too long: with 0.01 s left, one of 0.03 s
    // leaves -0.02, and the next new ones wait. Later uploads of a known texture cost nothing
    // here.
    if (!changes) LeftFor(*texture) -= std::chrono::steady_clock::now() - begin;
  }
  return copy.id;
}

unsigned GpuTextures::ToDrawOn(const Texture& texture) {
  TextureCopy& copy = CopyOf(texture);
  // Storage is made anew only if the copy shows uploaded pixels or is out of date; otherwise
  // earlier drawing is kept.
  if (copy.uploads != texture.Uploads() || !copy.isDrawnOn) {
    Fill(texture, nullptr);
    SetManner(texture, true);
    copy.uploads = texture.Uploads();
    copy.isDrawnOn = true;
  }
  return copy.id;
}

bool GpuTextures::IsDrawnOn(const Texture& texture) {
  const auto copy = TextureCopies().find(texture.Id());
  return copy != TextureCopies().end() && copy->second.isDrawnOn &&
         copy->second.uploads == texture.Uploads();
}

void GpuTextures::Compress(const Texture& texture) {
  if (IsCompressed(texture)) return;
  std::erase(Compressed(), nullptr);
  Compressed().push_back(&texture);
  const auto copy = TextureCopies().find(texture.Id());
  // Has the pixels copied again in the smaller format. A copy that was drawn on is left alone, as
  // its content exists nowhere else.
  if (copy != TextureCopies().end() && !copy->second.isDrawnOn) copy->second.uploads = -1;
}

bool GpuTextures::IsCompressed(const Texture& texture) {
  return std::ranges::count(Compressed(), texture.Id(), &Ref<const Texture>::Id) > 0;
}

void GpuTextures::Release(const Texture& texture) {
  const auto copy = TextureCopies().find(texture.Id());
  // The number stays in the record without a texture, by which the next Begin knows that it has to
  // delete it.
  if (copy != TextureCopies().end()) copy->second = {.texture = nullptr, .id = copy->second.id};
}

void GpuTextures::Begin(double secondsForNew) {
  left.fill(std::chrono::duration<double>(secondsForNew));
  std::erase_if(TextureCopies(), [](const auto& entry) {
    const bool hasGone = !entry.second.texture;
    if (hasGone) glDeleteTextures(1, &entry.second.id);
    return hasGone;
  });
}

}  // namespace engine
