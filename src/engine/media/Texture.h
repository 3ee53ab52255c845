#pragma once
#include <functional>
#include <memory>
#include <span>

#include "engine/media/Picture.h"
#include "engine/scene/Asset.h"
#include "engine/text/Enumeration.h"

namespace engine {

/// How finely a texture keeps colours: eight or four bits a channel, or red alone as a float.
/// RgbaHalf is for cameras to draw on: four 16-bit floats, of which code reads and paints eight
/// bits.
enum class TextureFormat { Rgba32, Argb4444, RedFloat, RgbaHalf };
BOOST_DESCRIBE_ENUM(TextureFormat, Rgba32, Argb4444, RedFloat, RgbaHalf)

/// A picture for surfaces and screens: from a file ("@pictures/map"), or painted by code. Painting
/// is seen after Upload().
class Texture : public Asset {
 public:
  static Texture& Make(std::string name, int width, int height,
                       TextureFormat format = TextureFormat::Rgba32);
  static Texture& Make(std::string name, Picture picture);

  bool smooth = true;    // between its pixels, when it is seen enlarged
  bool repeats = false;  // beyond its edges

  std::size_t Octets() const override { return pixels_->size() * sizeof(Color32); }

  int Width() const { return width_; }
  int Height() const { return height_; }
  TextureFormat Format() const { return format_; }

  /// Column and row count from the lower left. Outside there is nothing to set, and black to get.
  Color GetPixel(int column, int row) const;
  void SetPixel(int column, int row, const Color& color);
  /// All, row by row from the bottom; those that are missing stay as they are.
  void SetPixels(std::span<const Color32> pixels);
  /// Takes on a picture and its size, in 32 bits a pixel.
  void SetPicture(Picture picture);
  Picture GetPicture() const { return PictureLater()(); }
  /// The present one, to be made by another thread.
  std::function<Picture()> PictureLater() const;

  void Upload();

  /// For those who draw it: what was uploaded last, and how often there was something new. Of a
  /// RedFloat texture, the four octets of each pixel are its float.
  const std::vector<Color32>& Uploaded() const { return *uploaded_; }
  int Uploads() const { return uploads_; }

 private:
  using Pixels = std::vector<Color32>;
  Color32 Stored(const Color& color) const;
  Pixels& Edit();

  int width_ = 0;
  int height_ = 0;
  TextureFormat format_ = TextureFormat::Rgba32;
  std::shared_ptr<Pixels> pixels_ = std::make_shared<Pixels>();
  std::shared_ptr<const Pixels> uploaded_ = pixels_;
  int uploads_ = 0;
};

}  // namespace engine
