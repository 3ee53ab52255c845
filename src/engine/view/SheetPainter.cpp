/*
 * Turns canvases, their graphics and labels in the world into one list of textured triangles and
 * draws it in few calls. Begin() sets the view and empties the lists; the Add() functions work out
 * places and shapes, which AddPolygon() and AddVertices() append as vertices, corner indices and
 * runs that share a texture. Paint() uploads the lists once after each Begin() and draws the runs
 * in the order in which they were added, since later things blend over earlier ones. So whatever
 * is to be seen has to be added between Begin() and the first Paint().
 */
#include "engine/view/SheetPainter.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/RoundCorners.h"
#include "engine/view/GlyphAtlas.h"
#include "engine/view/GpuTextures.h"
#include "engine/view/Program.h"

namespace engine {
namespace {

// The four dark copies are instances: number 0 goes to (-1, -1) times `edge`, number 3 to (1, 1)
// times it. The factor w cancels the later division by w, so the shift on the picture is the same
// at each distance.
constexpr char kVertexShader[] = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 inside;
uniform mat4 ontoPicture;
uniform vec2 edge;  // how far aside each of four dark copies lies; zero for the thing itself
out vec2 texturePlace;
out vec4 ownColor;
out vec4 within;
void main() {
  texturePlace = uv;
  ownColor = edge == vec2(0) ? color : color * vec4(0, 0, 0, 0.5);
  within = inside;
  gl_Position = ontoPicture * vec4(position, 1);
  gl_Position.xy += (vec2(gl_InstanceID & 1, gl_InstanceID >> 1) * 2.0 - 1.0) * edge * gl_Position.w;
}
)";

// `within` holds the distances to the four sides of the clip. One of them is negative where a
// pixel lies outside.
constexpr char kFragmentShader[] = R"(
in vec2 texturePlace;
in vec4 ownColor;
in vec4 within;
uniform sampler2D texture0;
out vec4 result;
void main() {
  if (any(lessThan(within, vec4(0)))) discard;
  result = ownColor * texture(texture0, texturePlace);
}
)";

constexpr int kSmallestText = 4, kLargestText = 128;  // pixels
constexpr int kSmallestWithEdges = 8;

/// In the world, texts are drawn in few sizes and then shrunk a little.
int SizeInWorld(float pixels) {
  // Steps of a quarter let nearby sizes share a picture in the atlas: for 10 pixels it goes 4, 5,
  // 6.25, 7.8, 9.8, 12.2 and returns 13, and the same for 11 or 12.
  float size = kSmallestText;
  while (size < pixels && size < kLargestText) size *= 1.25f;
  return static_cast<int>(std::ceil(size));
}

// The largest area with the picture's proportions, in the middle of the room: a square picture in
// a room of 200 by 100 gets 100 by 100. A picture without size has no proportions and gets the
// whole room.
Rect Fitted(const Rect& room, const Texture& picture) {
  if (picture.Width() == 0 || picture.Height() == 0) return room;
  const float wide = static_cast<float>(picture.Width()) / static_cast<float>(picture.Height());
  const Vector2 size{std::min(room.width, room.height * wide),
                     std::min(room.height, room.width / wide)};
  return {room.Center().x - size.x / 2, room.Center().y - size.y / 2, size.x, size.y};
}

// Clockwise from the lower left, an order that RoundOutline() relies on for its angles.
std::array<Vector2, 4> CornersOf(const Rect& area) {
  return {area.Min(), {area.x, area.Max().y}, area.Max(), {area.Max().x, area.y}};
}

/// Clockwise. All of it lies `outwards` further out.
std::vector<Vector2> RoundOutline(const Rect& room, float radius, float outwards) {
  constexpr int kSteps = 8;  // of a corner
  // More than half a side would make the corners overlap.
  radius = std::min({radius, room.width / 2, room.height / 2});
  const auto middles = CornersOf(
      {room.x + radius, room.y + radius, room.width - 2 * radius, room.height - 2 * radius});
  std::vector<Vector2> points;
  // Angles run clockwise from the top, so this one points down. The lower left corner turns from
  // down to left, and each further corner starts a quarter later. That makes 36 points whatever
  // the radius, so two outlines can be joined point by point.
  float from = kPi;
  for (const Vector2 middle : middles) {
    for (int step = 0; step <= kSteps; ++step) {
      const float angle = from + kPi / 2 * static_cast<float>(step) / kSteps;
      points.push_back(middle + Vector2{std::sin(angle), std::cos(angle)} * (radius + outwards));
    }
    from += kPi / 2;
  }
  return points;
}

/// The part of a rectangle that a pointer sweeps over, clockwise from the top.
std::vector<Vector2> Sector(const Rect& room, float share) {
  const auto onEdge = [&room](float turns) {
    const float angle = turns * 2 * kPi;
    const Vector2 way{std::sin(angle), std::cos(angle)};
    // Dividing by this makes the larger coordinate one half, which puts the point on the edge of a
    // square of size 1. An eighth of a turn gives (0.5, 0.5), which is the room's upper right
    // corner whatever its proportions.
    const float reach = 2 * std::max(std::abs(way.x), std::abs(way.y));
    return room.Center() + Scale(way / reach, room.Size());
  };
  std::vector<Vector2> points{room.Center(), onEdge(0)};
  // Each corner that the pointer has passed needs a point, or the outline would cut across it. A
  // share of 0.5 gives the centre, the top, both right corners and the bottom.
  for (float corner = 0.125f; corner < share; corner += 0.25f) points.push_back(onEdge(corner));
  points.push_back(onEdge(share));
  return points;
}

std::vector<Vector2> FilledPart(const Image& image, Rect room) {
  const float share = image.FillAmount();
  if (image.fillMethod == FillMethod::Radial && share < 1) return Sector(room, share);
  // The room shrinks towards its left side here, and towards its lower side below.
  if (image.fillMethod == FillMethod::Horizontal) room.width *= share;
  if (image.fillMethod == FillMethod::Vertical) room.height *= share;
  const auto corners = CornersOf(room);
  return {corners.begin(), corners.end()};
}

}  // namespace

void SheetPainter::Begin(const Matrix4x4& ontoPicture, Vector2 pixelSize, bool isFlat) {
  ontoPicture_ = ontoPicture;
  pixelSize_ = pixelSize;
  isFlat_ = isFlat;
  isSent_ = false;
  vertices_.clear();
  corners_.clear();
  runs_.clear();
}

float SheetPainter::PixelsPerUnit(const Matrix4x4& place) const {
  const Matrix4x4 all = ontoPicture_ * place;
  const Vector4 origin = all * Vector4{0, 0, 0, 1};
  // The origin isn't before the camera, so it has no size on the picture. AddText() draws nothing
  // at 0, and AddArea() leaves the corners square.
  if (origin.w <= 0) return 0;
  // How far a short way up leads, on the picture.
  const Vector4 way{all(0, 1), all(1, 1), 0, 0};
  // The picture is 2 wide and high in these coordinates, hence the half: a way of 0.2 with w = 1
  // on a picture 1000 pixels high makes 100 pixels.
  return std::hypot(way.x * pixelSize_.x, way.y * pixelSize_.y) / 2 / origin.w;
}

float SheetPainter::DistanceTo(const Vector3& point) const {
  // The last row of a perspective matrix yields w, which grows with the distance before the
  // camera. Without perspective it holds no direction; then all counts as infinitely far, and
  // nothing shrinks or fades for being near.
  const Vector3 way{ontoPicture_(3, 0), ontoPicture_(3, 1), ontoPicture_(3, 2)};
  if (way == Vector3::zero) return std::numeric_limits<float>::infinity();
  return Dot(way, point) + ontoPicture_(3, 3);
}

SheetPainter::Cover SheetPainter::Plain() {
  // The part has no size, so all corners read the same white spot and only the colour shows. As
  // glyphs use this texture too, plain areas and text can share a run.
  const Vector2 white = GlyphAtlas::WhiteSpot();
  return {GlyphAtlas::Texture(), {white.x, white.y, 0, 0}};
}

void SheetPainter::Add(const Canvas& canvas) {
  const Matrix4x4 intoCanvas = Inverse(canvas.GetTransform().LocalToWorld());
  for (const ShownGraphic& shown : canvas.Graphics()) {
    Manner manner{shown.graphic->GetTransform().LocalToWorld(), shown.tint, shown.clip};
    const Material* material = shown.graphic->material.Get();
    if (material) manner.tint = manner.tint * material->ColorOr("_Color", Color::white);
    // Clips are in the canvas's space, so a graphic's corners go into the world and from there
    // into the canvas.
    if (shown.clip) manner.intoClip = intoCanvas * manner.place;
    Add(*shown.graphic, manner);
  }
}

// Metres before the camera: from there on what faces it grows no more, fades, and is gone.
constexpr float kLargest = 3, kFading = 1, kGone = 0.4f;

Matrix4x4 SheetPainter::PlaceOf(const WorldLabel& label, const Quaternion& facing) const {
  const Matrix4x4 place = label.GetTransform().LocalToWorld();
  if (!label.facesCamera) return place;
  // Nearer than kLargest the scale shrinks along with the distance, which keeps the size on the
  // picture the same: at 1.5 metres it is halved.
  const Vector3 scale = ScaleOf(place) * Clamp01(DistanceTo(PositionOf(place)) / kLargest);
  return Matrix4x4::Place(PositionOf(place), facing, scale);
}

std::optional<Rect> SheetPainter::AreaOf(const WorldLabel& label, const Quaternion& facing) const {
  const Matrix4x4 place = PlaceOf(label, facing);
  if (label.text.empty() || label.alpha == 0 || DistanceTo(PositionOf(place)) <= kGone) return {};
  const Rect room = label.GetRect().LocalRect();
  const Vector2 size = label.Layout().size;
  const Vector2 low = room.Min() + Scale(room.Size() - size, ShareOf(label.alignment));
  const float blank = 0.2f * label.fontSize;  // over capitals, and under most letters
  // With a font size of 1, a layout 1.2 high leaves an area 0.8 high. A very low one can come out
  // negative, which the next line turns into none.
  const auto area = OnPicture(place, {low.x, low.y + blank, size.x, size.y - 2 * blank});
  return area && area->height > 0 ? area : std::nullopt;
}

std::optional<Rect> SheetPainter::OnPicture(const Matrix4x4& place, const Rect& area) const {
  const Matrix4x4 all = ontoPicture_ * place;
  // Both start beyond the far side, so that the first corner replaces them.
  Vector2 from{1e6f, 1e6f}, to{-1e6f, -1e6f};
  for (const Vector2 corner : CornersOf(area)) {
    const Vector4 at = all * Vector4{corner.x, corner.y, 0, 1};
    // Dividing by such a w would mirror the corner to a wrong place, so the whole area counts as
    // none.
    if (at.w <= 0) return {};
    // From -1 to 1 becomes 0 to the picture's size: 0.5 on a width of 800 gives 600.
    const Vector2 pixel = Scale(Vector2{at.x / at.w + 1, at.y / at.w + 1} / 2, pixelSize_);
    from = {std::min(from.x, pixel.x), std::min(from.y, pixel.y)};
    to = {std::max(to.x, pixel.x), std::max(to.y, pixel.y)};
  }
  return Rect{from.x, from.y, to.x - from.x, to.y - from.y};
}

float SheetPainter::ShareBeside(std::span<const Rect> areas, const Rect& text) {
  // For a text 20 pixels high this is 5. At least 1 keeps the division below sound for an empty
  // text.
  const float most = std::max(text.height / 4, 1.0f);  // of it may lie on one
  float share = 1;
  for (const Rect& area : areas) {
    const Vector2 common{std::min(area.Max().x, text.Max().x) - std::max(area.x, text.x),
                         std::min(area.Max().y, text.Max().y) - std::max(area.y, text.y)};
    // The shorter side of the overlap counts: 30 by 2 pixels with `most` at 5 leaves 0.6, and from
    // 5 pixels on nothing is left. Areas that don't meet have a negative side, which is clamped to
    // a full share.
    share = std::min(share, Clamp01(1 - std::min(common.x, common.y) / most));
  }
  return share;
}

void SheetPainter::Add(const WorldLabel& label, const Quaternion& facing, float alpha, float higher,
                       std::span<const Rect> before) {
  Matrix4x4 place = PlaceOf(label, facing);
  if (const float scale = PixelsPerUnit(place); higher != 0 && scale > 0) {
    // Column 1 is the label's up axis and column 3 its position. At 50 pixels per unit, `higher` =
    // 10 moves it up by 0.2 units.
    for (int row = 0; row < 3; ++row) place(row, 3) += place(row, 1) * higher / scale;
  }
  const float distance = DistanceTo(PositionOf(place));
  const float pixels = label.fontSize * PixelsPerUnit(place);
  if (pixels < kSmallestText / 2 || distance <= kGone) return;
  // At 0.7 metres this is (0.7 - 0.4) / (1 - 0.4) = 0.5, so the label is half faded.
  alpha *= label.alpha * Clamp01((distance - kGone) / (kFading - kGone));
  if (alpha == 0) return;
  AddText(label, {.place = place,
                  .tint = {1, 1, 1, alpha},
                  .hasEdges = pixels >= kSmallestWithEdges,
                  .before = before});
}

void SheetPainter::Add(const Graphic& graphic, const Manner& manner) {
  const Rect& room = graphic.GetRect().LocalRect();
  if (const auto* label = dynamic_cast<const Label*>(&graphic)) {
    // Asked before the kinds of image, as the material decides here: such a graphic shows bars
    // instead of its picture.
    AddText(*label, manner);
  } else if (graphic.material && graphic.material->shader == "Unlit/WaveformVisualizer") {
    const Texture* loudness = graphic.material->FindTexture("_WaveformTex");
    if (loudness) AddWaveform(*loudness, graphic, manner);
  } else if (const auto* raw = dynamic_cast<const RawImage*>(&graphic)) {
    const Cover cover{GpuTextures::Of(raw->texture.Get()), raw->part};
    AddArea(*raw, room, cover, manner);
  } else if (const auto* image = dynamic_cast<const Image*>(&graphic)) {
    const Texture* picture = image->Picture();
    const Rect area = picture && image->keepsAspect ? Fitted(room, *picture) : room;
    const Cover cover = picture ? Cover{GpuTextures::Of(picture)} : Plain();
    // Only a wholly filled image goes through AddArea() and can have round corners.
    if (image->FillAmount() == 1) return AddArea(*image, area, cover, manner);
    // The whole area is passed along with the shape, so that the picture is cut off and not
    // squeezed into the filled part.
    AddPolygon(FilledPart(*image, area), area, cover, image->color, manner);
  }
}

// A bar for each value, as high as on a surface.
void SheetPainter::AddWaveform(const Texture& loudness, const Graphic& graphic,
                               const Manner& manner) {
  const Rect& room = graphic.GetRect().LocalRect();
  for (int i = 0; i < loudness.Width(); ++i) {
    const float width = room.width / static_cast<float>(loudness.Width());
    // A value of 0.05 fills 0.4 of the height, and from 0.125 on the bar is full.
    const float height = room.height * Clamp01(loudness.GetPixel(i, 0).r * 8);
    const Rect bar{room.x + width * static_cast<float>(i), room.Center().y - height / 2, width,
                   height};
    AddPolygon(CornersOf(bar), bar, Plain(), graphic.color, manner);
  }
}

void SheetPainter::AddArea(const Graphic& graphic, const Rect& room, const Cover& cover,
                           const Manner& manner) {
  const auto* round = graphic.Owner().Get<RoundCorners>();
  // Zero stands both for no round corners and for a place without a size on the picture; either
  // way the area is a plain rectangle.
  const float scale = round && round->IsEnabled() ? PixelsPerUnit(manner.place) : 0;
  if (scale <= 0) return AddPolygon(CornersOf(room), room, cover, graphic.color, manner);

  const std::size_t inner = vertices_.size();
  // The full colour ends half a pixel inside the true edge and the clear outline lies half a pixel
  // outside, so the fading is centred on the edge.
  AddPolygon(RoundOutline(room, round->radius, -0.5f / scale), room, cover, graphic.color, manner);
  // Nothing was added, as the colour is clear or the room empty, so there is no outline to
  // continue.
  if (vertices_.size() == inner) return;
  // Within a pixel it fades out, so that the curves have no steps.
  const std::size_t outer = vertices_.size(), count = outer - inner;
  // Only alpha goes to zero. The colour stays, or the rim would darken as it fades.
  Color32 clear = vertices_.back().color;
  clear.a = 0;
  AddVertices(RoundOutline(room, round->radius, 0.5f / scale), room, cover, clear, manner);
  // Two triangles join each pair of neighbours on the inner outline to the same pair on the outer
  // one; the remainder closes the ring.
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t next = (i + 1) % count;
    for (const auto corner :
         {inner + i, outer + i, outer + next, inner + i, outer + next, inner + next}) {
      corners_.push_back(static_cast<unsigned>(corner));
    }
  }
  // The ring uses the same cover and manner, so it belongs to the run that AddPolygon() has just
  // extended.
  runs_.back().end = corners_.size();
}

void SheetPainter::AddText(const Label& label, const Manner& manner) {
  const float scale = PixelsPerUnit(manner.place);
  if (scale <= 0) return;
  const Font& font = label.font ? *label.font : Font::Default();
  const TextLayout& layout = label.Layout();
  const auto addStrokes = [&](const std::vector<TextLayout::Stroke>& strokes) {
    for (const auto& [area, color] : strokes) {
      AddPolygon(CornersOf(area), area, Plain(), label.ColorOf(color), manner);
    }
  };
  // No depths are written in Paint(), so order alone puts highlights below the glyphs and strokes
  // above them.
  addStrokes(label.highlights);
  const auto addGlyph = [&](const TextLayout::Glyph& glyph) {
    const float pixels = glyph.size * scale;
    // Flat text gets a picture of its rounded size, up to the largest, and beyond that is
    // stretched: 200 pixels at a scale of 2 use size 128 and a unit of 200 / 128 / 2 = 0.78.
    const int size =
        isFlat_ ? std::clamp(RoundToInt(pixels), 1, kLargestText) : SizeInWorld(pixels);
    // A pixel of the glyph's picture. On a screen it stays one, so that the text is sharp.
    const float unit =
        (isFlat_ ? std::max(1.0f, pixels / kLargestText) : pixels / static_cast<float>(size)) /
        scale;
    const auto* drawn = GlyphAtlas::Find(font, glyph.character, glyph.bold, size);
    if (!drawn) return;
    Vector2 pen = glyph.pen;
    if (isFlat_) {
      const Vector3 onScreen = TransformPoint(manner.place, {pen.x, pen.y, 0});
      // Moves the pen to a whole pixel. The difference is in pixels and is divided by the scale to
      // fit the label's units: 10.3 at a scale of 2 moves it by -0.15.
      pen += Vector2{Round(onScreen.x) - onScreen.x, Round(onScreen.y) - onScreen.y} / scale;
    }
    const Vector2 corner = pen + drawn->fromPen * unit, extent = drawn->size * unit;
    // `corner` is the upper left one, while a Rect starts at the lower left.
    const Rect area{corner.x, corner.y - extent.y, extent.x, extent.y};
    Color color = label.ColorOf(glyph.color);
    if (!manner.before.empty()) {
      // Each glyph is measured by itself, so a text fades only where it runs into an earlier area.
      color.a *= ShareBeside(manner.before, OnPicture(manner.place, area).value_or(Rect{}));
    }
    AddPolygon(CornersOf(area), area, {GlyphAtlas::Texture(), drawn->part}, color, manner);
  };
  for (const auto& glyph : layout.Pictures()) addGlyph(glyph);
  addStrokes(layout.strokes);
}

void SheetPainter::AddPolygon(std::span<const Vector2> corners, const Rect& room,
                              const Cover& cover, const Color& color, const Manner& manner) {
  const Color32 shown = ToColor32(color * manner.tint);
  // Leaving out empty rooms also keeps AddVertices() from dividing by zero.
  if (shown.a == 0 || room.width <= 0 || room.height <= 0) return;
  // Only neighbours in the list are joined into a run, since joining others would change what lies
  // over what.
  if (runs_.empty() || runs_.back().texture != cover.texture ||
      runs_.back().hasEdges != manner.hasEdges) {
    runs_.push_back({cover.texture, manner.hasEdges, 0});
  }

  const auto first = static_cast<unsigned>(vertices_.size());
  AddVertices(corners, room, cover, shown, manner);
  // A fan around the first corner: four corners give the triangles 0, 1, 2 and 0, 2, 3. The shape
  // therefore has to be convex or, like that of Sector(), start at a point from which all of it
  // can be reached in straight lines.
  for (unsigned last = first + 2; last < vertices_.size(); ++last) {
    for (const unsigned corner : {first, last - 1, last}) corners_.push_back(corner);
  }
  runs_.back().end = corners_.size();
}

void SheetPainter::AddVertices(std::span<const Vector2> corners, const Rect& room,
                               const Cover& cover, Color32 color, const Manner& manner) {
  const Matrix4x4& m = manner.place;
  const Vector3 right{m(0, 0), m(1, 0), m(2, 0)}, up{m(0, 1), m(1, 1), m(2, 1)};
  const Vector3 origin{m(0, 3), m(1, 3), m(2, 3)};
  // Corners are placed on the cover in proportion to the room, so one slightly outside the room
  // also reads slightly outside the part.
  const Vector2 onCover{cover.part.width / room.width, cover.part.height / room.height};
  for (const Vector2 corner : corners) {
    Vertex& vertex = vertices_.emplace_back();
    vertex.position = right * corner.x + up * corner.y + origin;
    vertex.uv = cover.part.Min() + Scale(corner - room.Min(), onCover);
    vertex.color = color;
    // Without a clip these stay positive across the triangle, and the fragment shader drops
    // nothing.
    vertex.inside = {1, 1, 1, 1};
    if (manner.clip) {
      const Vector3 at = TransformPoint(manner.intoClip, {corner.x, corner.y, 0});
      const Vector2 min = manner.clip->Min(), max = manner.clip->Max();
      vertex.inside = {at.x - min.x, at.y - min.y, max.x - at.x, max.y - at.y};
    }
  }
}

void SheetPainter::Send() {
  if (buffers_[0] == 0) glGenBuffers(2, buffers_.data());
  // Bound at each call, even if nothing is sent: the vertex array in Paint() is shared by all
  // sheet painters, and its pointers and indices must lead to this one's buffers.
  glBindBuffer(GL_ARRAY_BUFFER, buffers_[0]);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers_[1]);
  if (std::exchange(isSent_, true)) return;
  const auto send = [](GLenum target, const auto& list) {
    glBufferData(target, static_cast<GLsizeiptr>(list.size() * sizeof(list[0])), list.data(),
                 GL_STREAM_DRAW);
  };
  send(GL_ARRAY_BUFFER, vertices_);
  send(GL_ELEMENT_ARRAY_BUFFER, corners_);
}

void SheetPainter::Paint() {
  if (vertices_.empty()) return;
  // Made at the first call that has something to draw, because it needs a current OpenGL context.
  static const Program program("", kVertexShader, kFragmentShader);
  static unsigned arrays = 0;
  if (arrays == 0) glGenVertexArrays(1, &arrays);
  glBindVertexArray(arrays);
  Send();
  const auto read = [](unsigned place, int count, GLenum kind, std::size_t offset) {
    glEnableVertexAttribArray(place);
    // Colour bytes are normalized, so 255 reaches the shader as 1; floats go as they are.
    glVertexAttribPointer(place, count, kind, kind == GL_UNSIGNED_BYTE, sizeof(Vertex),
                          reinterpret_cast<const void*>(offset));
  };
  read(0, 3, GL_FLOAT, offsetof(Vertex, position));
  read(1, 2, GL_FLOAT, offsetof(Vertex, uv));
  read(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
  read(3, 4, GL_FLOAT, offsetof(Vertex, inside));

  program.Use();
  program.Set("ontoPicture", ontoPicture_);
  glDisable(GL_CULL_FACE);
  isFlat_ ? glDisable(GL_DEPTH_TEST) : glEnable(GL_DEPTH_TEST);
  // Depths from faded pixels and the empty parts of glyphs would hide what is drawn behind them
  // later.
  glDepthMask(false);
  glEnable(GL_BLEND);
  glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glActiveTexture(GL_TEXTURE0);
  std::size_t first = 0;
  for (const Run& run : runs_) {
    glBindTexture(GL_TEXTURE_2D, run.texture);
    const auto draw = [&](Vector2 edge, int copies) {
      program.Set("edge", edge);
      // The range is counted in indices, but OpenGL wants its start in bytes.
      glDrawElementsInstanced(GL_TRIANGLES, static_cast<int>(run.end - first), GL_UNSIGNED_INT,
                              reinterpret_cast<const void*>(first * sizeof(unsigned)), copies);
    };
    // 2 divided by the size in pixels is one pixel, so the dark copies lie one pixel aside to each
    // corner. They come first so that the text covers them.
    if (run.hasEdges) draw({2 / pixelSize_.x, 2 / pixelSize_.y}, 4);
    draw({}, 1);
    first = run.end;
  }
  glDisable(GL_BLEND);
  glDepthMask(true);
}

}  // namespace engine
