/*
 * Keeps a texture's pixels in a shared vector that is copied only when it is to be painted while
 * somebody else holds it. Painting goes through Edit(); Upload() hands the present vector to those
 * who draw and raises a count, so the next painting works on a copy. Whatever the format, each
 * pixel takes one Color32, and Stored() and GetPixel() translate to and from it.
 */
#include "engine/media/Texture.h"

#include <algorithm>
#include <bit>

namespace engine {

Texture& Texture::Make(std::string name, int width, int height, TextureFormat format) {
  auto& texture = Assets::Make<Texture>(std::move(name));
  texture.width_ = std::clamp(width, 0, kLongestSide);
  texture.height_ = std::clamp(height, 0, kLongestSide);
  texture.format_ = format;
  Assets::CheckRoom(std::size_t(texture.width_) * texture.height_ * sizeof(Color32));
  // Resized in place, not through Edit(): uploaded_ still shares this vector, so its size is right
  // even before the first Upload().
  texture.pixels_->resize(std::size_t(texture.width_) * texture.height_);
  return texture;
}

Texture& Texture::Make(std::string name, Picture picture) {
  auto& texture = Assets::Make<Texture>(std::move(name));
  texture.SetPicture(std::move(picture));
  texture.Upload();
  return texture;
}

// What was uploaded stays as it was.
Texture::Pixels& Texture::Edit() {
  // The other holder is uploaded_ or a function from PictureLater().
  if (pixels_.use_count() > 1) pixels_ = std::make_shared<Pixels>(*pixels_);
  return *pixels_;
}

Color32 Texture::Stored(const Color& color) const {
  if (format_ == TextureFormat::RedFloat) return std::bit_cast<Color32>(color.r);
  const Color32 fine = ToColor32(color);
  if (format_ != TextureFormat::Argb4444) return fine;
  const auto coarse = [](float channel) {
    // Rounds to one of 16 steps and spreads them over 0 to 255, as 15 * 17 = 255: 0.4 becomes step
    // 6, stored as 102.
    return static_cast<std::uint8_t>(Round(Clamp01(channel) * 15) * 17);
  };
  return {coarse(color.r), coarse(color.g), coarse(color.b), coarse(color.a)};
}

Color Texture::GetPixel(int column, int row) const {
  if (column < 0 || row < 0 || column >= width_ || row >= height_) return Color::black;
  const Color32 pixel = (*pixels_)[std::size_t(row) * width_ + column];
  if (format_ == TextureFormat::RedFloat) return {std::bit_cast<float>(pixel), 0, 0, 1};
  return static_cast<Color>(pixel);
}

void Texture::SetPixel(int column, int row, const Color& color) {
  if (column < 0 || row < 0 || column >= width_ || row >= height_) return;
  Edit()[std::size_t(row) * width_ + column] = Stored(color);
}

void Texture::SetPixels(std::span<const Color32> pixels) {
  auto& own = Edit();
  // Pixels beyond the texture's own are ignored.
  const std::size_t count = std::min(pixels.size(), own.size());
  std::transform(pixels.begin(), pixels.begin() + count, own.begin(), [this](Color32 pixel) {
    return format_ == TextureFormat::Rgba32 ? pixel : Stored(static_cast<Color>(pixel));
  });
}

void Texture::SetPicture(Picture picture) {
  const std::size_t before = std::min(pixels_->size(), picture.pixels.size());
  // Asks only for the growth. From 100 pixels to 60, before is 60 and nothing is asked for; the
  // unsigned difference can't fall below zero.
  Assets::CheckRoom((picture.pixels.size() - before) * sizeof(Color32));
  width_ = picture.width;
  height_ = picture.height;
  format_ = TextureFormat::Rgba32;
  pixels_ = std::make_shared<Pixels>(std::move(picture.pixels));
  // GetPixel() relies on width times height pixels, whatever number the picture brought.
  pixels_->resize(std::size_t(width_) * height_);
}

std::function<Picture()> Texture::PictureLater() const {
  // Holds the vector and copies of the sizes, not the texture, so it may run after later changes:
  // these find the vector shared and paint a copy.
  return [width = width_, height = height_, format = format_,
          pixels = std::shared_ptr<const Pixels>(pixels_)] {
    Picture picture{width, height, *pixels};
    if (format != TextureFormat::RedFloat) return picture;
    for (Color32& pixel : picture.pixels) {
      pixel = ToColor32({std::bit_cast<float>(pixel), 0, 0, 1});
    }
    return picture;
  };
}

void Texture::Upload() {
  uploaded_ = pixels_;
  ++uploads_;
}

}  // namespace engine
