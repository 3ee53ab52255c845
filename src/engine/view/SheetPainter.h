#pragma once
#include <array>
#include <optional>
#include <span>
#include <vector>

#include "engine/math/Matrix4x4.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"

namespace engine {

/// Draws flat things onto the present picture, in the order in which they are added: canvases and
/// texts.
class SheetPainter {
 public:
  /// The matrix leads from the world onto [-1, 1]. On a flat picture the world is the screen in
  /// pixels, and nothing lies before anything else.
  void Begin(const Matrix4x4& ontoPicture, Vector2 pixelSize, bool isFlat);
  /// For painting the same once more, from nearly the same place.
  void SetView(const Matrix4x4& ontoPicture) { ontoPicture_ = ontoPicture; }

  void Add(const Canvas& canvas);
  /// What is turned like `facing` faces the camera. `higher` is by how many pixels. Of its letters
  /// those are seen that lie beside all that is `before` it.
  void Add(const WorldLabel& label, const Quaternion& facing, float alpha = 1, float higher = 0,
           std::span<const Rect> before = {});
  /// Where its letters lie on the picture, in pixels; none if it isn't seen.
  std::optional<Rect> AreaOf(const WorldLabel& label, const Quaternion& facing) const;
  /// How much is to be seen of a text beside those areas: it fades as it comes to lie on one.
  static float ShareBeside(std::span<const Rect> areas, const Rect& text);
  void Paint();

 private:
  struct Vertex {
    Vector3 position;
    Vector2 uv;
    Color32 color;
    Vector4 inside;  // how far inside of each edge of what is seen
  };
  /// Triangles that show the same texture.
  struct Run {
    unsigned texture;
    bool hasEdges;
    std::size_t end;  // of their corners
  };
  /// Where and how something is drawn.
  struct Manner {
    Matrix4x4 place;
    Color tint;
    std::optional<Rect> clip = {};
    Matrix4x4 intoClip = {};
    bool hasEdges = false;              // dark ones, to be read before any background
    std::span<const Rect> before = {};  // letters that lie on these pixels fade
  };
  /// What covers an area: a texture, or a part of it.
  struct Cover {
    unsigned texture;
    Rect part{0, 0, 1, 1};
  };
  static Cover Plain();

  Matrix4x4 PlaceOf(const WorldLabel& label, const Quaternion& facing) const;
  /// In pixels; none if a part of it isn't before the camera.
  std::optional<Rect> OnPicture(const Matrix4x4& place, const Rect& area) const;
  void Add(const Graphic& graphic, const Manner& manner);
  void AddArea(const Graphic& graphic, const Rect& room, const Cover& cover, const Manner& manner);
  void AddText(const Label& label, const Manner& manner);
  void AddWaveform(const Texture& loudness, const Graphic& graphic, const Manner& manner);
  void AddPolygon(std::span<const Vector2> corners, const Rect& room, const Cover& cover,
                  const Color& color, const Manner& manner);
  void AddVertices(std::span<const Vector2> corners, const Rect& room, const Cover& cover,
                   Color32 color, const Manner& manner);
  float PixelsPerUnit(const Matrix4x4& place) const;
  /// Before the camera. Without perspective everything is far away.
  float DistanceTo(const Vector3& point) const;
  void Send();

  Matrix4x4 ontoPicture_;
  Vector2 pixelSize_;
  bool isFlat_ = false;
  bool isSent_ = false;  // to the graphics library
  std::vector<Vertex> vertices_;
  std::vector<unsigned> corners_;  // of triangles, by their places in that list
  std::vector<Run> runs_;
  std::array<unsigned, 2> buffers_{};  // the graphics library's copies of the first two
};

}  // namespace engine
