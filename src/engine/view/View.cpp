#include "engine/view/View.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/platform/SceneWatch.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Numbers.h"
#include "engine/ui/AreasOnScreen.h"
#include "engine/ui/Camera.h"
#include "engine/ui/RayPointer.h"
#include "engine/ui/ScreenBoard.h"
#include "engine/view/DrawingBoard.h"
#include "engine/view/Frustum.h"
#include "engine/view/GlyphAtlas.h"
#include "engine/view/GpuMeshes.h"
#include "engine/view/GpuTextures.h"
#include "engine/view/Graphics.h"
#include "engine/view/LineRenderer.h"
#include "engine/view/RenderPass.h"
#include "engine/view/Renderer.h"
#include "engine/view/SheetPainter.h"
#include "engine/view/SunShadow.h"
#include "engine/view/SurfacePainter.h"
#include "engine/view/ViewSettings.h"
#include "engine/view/Window.h"

namespace engine {
namespace {

/// Such an event's listeners may fail; the picture is drawn all the same.
template <class... Args>
void Tell(Event<Args...>& event, Args... args) {
  Guarded("A listener to the drawing failed", nullptr, [&] { event.Raise(args...); });
}

void BeginCamera(const Ref<Camera>& camera) {
  RenderPasses::Clear();
  Tell(View::OnBeginCamera(), camera);
  RenderPasses::Configure();
}

/// Those that draw textures first: others may see these.
std::vector<Ref<Camera>> CamerasInOrder() {
  auto all = Camera::All();
  std::ranges::stable_partition(all, [](const Camera* camera) { return bool(camera->target); });
  return {all.begin(), all.end()};
}

void UseScreen() {
  DrawingBoard::Use(Screen::Width(), Screen::Height());
}

void Prepare(bool hurries) {
  constexpr double kInHurry = 0.04;  // seconds
  RequireGraphics();
  DrawingBoard::Begin(hurries);
  GpuTextures::Begin(hurries ? kInHurry : HUGE_VAL);
  GpuMeshes::Tidy();
  GlyphAtlas::Begin();
}

void ClearScreen() {
  UseScreen();
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
}

void Clear(const Camera& camera) {
  if (camera.clear == CameraClear::Nothing) return;
  const Color& color = camera.background;
  glClearColor(color.r, color.g, color.b, color.a);
  glClear(GL_DEPTH_BUFFER_BIT | (camera.clear == CameraClear::Color ? GL_COLOR_BUFFER_BIT : 0));
}

/// What is drawn next, gathered once for all eyes.
struct Gathered {
  SurfaceList surfaces, shading, beforeBoard;
  SheetPainter sheets, board;
};

Gathered& TheGathered() {
  static auto* gathered = new Gathered;
  return *gathered;
}

/// What lies on the screen over that camera's picture, but for what covers most of it.
std::vector<Rect> AreasBefore(const Camera& camera) {
  if (&camera != Camera::Main() || camera.target || ScreenBoard::Current()) return {};
  auto areas = AreasOnScreen();
  std::erase_if(areas, [most = camera.PixelSize() / 2](const Rect& area) {
    return area.width * area.height > 2 * most.x * most.y;
  });
  return areas;
}

/// The area and so much around it.
Rect Around(const Rect& area, Vector2 more) {
  return {area.x - more.x, area.y - more.y, area.width + 2 * more.x, area.height + 2 * more.y};
}

/// Where labels have their places, by columns of the picture: so a further one is compared only
/// with those near it, however many people there are.
class TakenAreas {
 public:
  explicit TakenAreas(const Rect& picture) : picture_(picture) {}

  void Add(const WorldLabel& label, const Rect& area) {
    for (auto& column : ColumnsOf(area)) column.push_back({&label, area});
  }
  /// Those of the labels that count. The lowest comes first.
  template <class Counts>
  std::vector<Rect> Near(const Rect& text, Counts counts) {
    std::vector<Rect> near;
    for (const auto& column : ColumnsOf(Around(text, {text.height, 0}))) {
      for (const auto& [label, area] : column) {
        if (counts(*label)) near.push_back(area);
      }
    }
    std::ranges::sort(near, {}, [](const Rect& area) { return std::pair(area.y, area.x); });
    near.erase(std::ranges::unique(near).begin(), near.end());
    return near;
  }

 private:
  using Column = std::vector<std::pair<const WorldLabel*, Rect>>;

  std::span<Column> ColumnsOf(const Rect& area) {
    const auto numberAt = [&](float x) {
      const float share = Clamp01((x - picture_.x) / picture_.width);
      return ToInteger<std::size_t>(share * static_cast<float>(columns_.size() - 1));
    };
    const std::size_t first = numberAt(area.x);
    return std::span(columns_).subspan(first, numberAt(area.Max().x) - first + 1);
  }

  Rect picture_;
  std::array<Column, 64> columns_;
};

/// There they lie beside each other, from wherever one looks.
bool AreOnOneBoard(const WorldLabel& a, const WorldLabel& b) {
  constexpr float kFlat = 0.05f;  // metres
  const Vector3 ahead = a.GetTransform().Forward();
  const Vector3 way = b.GetTransform().Position() - a.GetTransform().Position();
  return std::abs(Dot(way, ahead)) < kFlat && Dot(ahead, b.GetTransform().Forward()) > 0.999f;
}

/// By how many pixels a name must go up so as not to lie on any of those areas, the lowest of which
/// comes first. It slides there while it comes near.
float WayAbove(const std::vector<Rect>& areas, const Rect& text) {
  const float near = text.height / 2, gap = text.height / 4;
  float up = 0;
  for (const Rect& area : areas) {
    const float beside = std::max(area.x - text.Max().x, text.x - area.Max().x);
    const float below = area.y - (text.Max().y + up), way = area.Max().y + gap - (text.y + up);
    if (way > 0) up += way * Clamp01(1 - beside / near) * Clamp01(1 - below / near);
  }
  return up;
}

/// Canvases and labels in the world, the farthest first, and then those that hang before the
/// camera. Of two labels that would lie on each other the one further away gives way: if it faces
/// whoever looks, as names do, it goes above the other, unless that is too far from its place.
/// Letters that would shine through what lies on the screen, or on a board through a name, are left
/// out.
void GatherSheets(const Camera& camera) {
  SheetPainter& painter = TheGathered().sheets;
  painter.Begin(camera.Projection() * camera.View(), camera.PixelSize(), false);
  struct Sheet {
    const Canvas* canvas;
    const WorldLabel* label;
    float distance;
    float alpha = 1;
    float higher = 0;               // pixels
    std::vector<Rect> before = {};  // what its letters must not shine through
  };
  std::vector<Sheet> sheets;
  const Vector3 eye = camera.GetTransform().Position();
  const auto add = [&](const Component& component, Sheet sheet) {
    if (!camera.layers.Has(component.Owner().layer)) return;
    sheet.distance = Distance(component.GetTransform().Position(), eye);
    sheets.push_back(sheet);
  };
  for (const Canvas* canvas : Canvas::All()) {
    const bool isInWorld = canvas->renderMode == RenderMode::World;
    const bool isBefore = !canvas->IsOverlay() && canvas->camera == &camera;
    if (isInWorld || isBefore) add(*canvas, {.canvas = canvas});
  }
  for (const WorldLabel* label : WorldLabel::All()) add(*label, {.label = label});
  std::ranges::stable_sort(sheets, std::ranges::greater(), &Sheet::distance);
  const Quaternion facing = camera.GetTransform().Rotation();
  constexpr float kMostLines = 3;
  const auto onScreen = WorldLabel::All().empty() ? std::vector<Rect>() : AreasBefore(camera);
  // A headset's other eye sees a little of what lies beside this one's picture.
  const Vector2 size = camera.PixelSize();
  const Rect picture = Around({0, 0, size.x, size.y}, size);
  TakenAreas taken(picture);  // by other labels
  for (Sheet& sheet : sheets | std::views::reverse) {
    if (!sheet.label) continue;
    const WorldLabel& label = *sheet.label;
    auto area = painter.AreaOf(label, facing);
    if (!area) {
      sheet.before = onScreen;
      continue;
    }
    if (!picture.Overlaps(*area)) {
      sheet.alpha = 0;
      continue;
    }
    const std::vector<Rect> near = taken.Near(*area, [&label](const WorldLabel& other) {
      return label.facesCamera || (!other.facesCamera && !AreOnOneBoard(label, other));
    });
    const float up = label.facesCamera ? WayAbove(near, *area) : 0;
    if (up <= kMostLines * area->height) area->y += sheet.higher = up;
    sheet.alpha = SheetPainter::ShareBeside(near, *area);
    if (sheet.alpha == 0) continue;
    if (!label.facesCamera) {
      sheet.before = taken.Near(*area, [](const WorldLabel& other) { return other.facesCamera; });
    }
    taken.Add(label, *area);
    // Single letters may reach a little beyond the area.
    const Rect letters = Around(*area, {area->height, area->height});
    if (SheetPainter::ShareBeside(onScreen, letters) == 1) continue;
    sheet.before.insert(sheet.before.end(), onScreen.begin(), onScreen.end());
  }
  for (const Sheet& sheet : sheets) {
    if (sheet.canvas) {
      painter.Add(*sheet.canvas);
    } else {
      painter.Add(*sheet.label, facing, sheet.alpha, sheet.higher, sheet.before);
    }
  }
}

/// What is flat on the screen, where that hangs in the world.
void GatherBoard(const Camera& camera, const ScreenBoard& board) {
  SheetPainter& painter = TheGathered().board;
  painter.Begin(camera.Projection() * camera.View() * board.FromScreen(), camera.PixelSize(),
                false);
  for (const Canvas* canvas : Canvas::All()) {
    if (canvas->IsOverlay()) painter.Add(*canvas);
  }
}

/// As hands reach the board before all else, so is it seen: of the world they alone stand before
/// it. Their rays end on it.
void PaintBoard(const Camera& camera, const ScreenBoard& board) {
  glClear(GL_DEPTH_BUFFER_BIT);
  TheGathered().board.SetView(camera.Projection() * camera.View() * board.FromScreen());
  TheGathered().board.Paint();
  SurfacePainter::PaintBefore(TheGathered().beforeBoard);
}

/// Where somebody is a giant, his eyes are so far apart.
Camera::Eye EyeOf(const Camera& camera, const EyeDisplay::Eye& eye) {
  const Transform& head = camera.GetTransform();
  const Matrix4x4 place = Matrix4x4::Place(head.ToWorldPoint(eye.place.position),
                                           head.Rotation() * eye.place.rotation, {1, 1, -1});
  return {Inverse(place),
          Matrix4x4::Perspective(eye.left, eye.right, eye.bottom, eye.top, camera.nearDistance,
                                 camera.farDistance),
          {static_cast<float>(eye.width), static_cast<float>(eye.height)}};
}

/// What there is to see where no camera is.
void ShowNothing(const std::vector<EyeDisplay::Eye>& eyes) {
  for (const auto& eye : eyes) {
    DrawingBoard::Use(eye.width, eye.height);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    DrawingBoard::CopyToDisplay(eye.texture);
  }
}

void DrawOverlays() {
  UseScreen();
  const auto width = static_cast<float>(Screen::Width());
  const auto height = static_cast<float>(Screen::Height());
  static SheetPainter painter;
  painter.Begin(Matrix4x4::Orthographic(0, width, 0, height, -1e4f, 1e4f), {width, height}, true);
  for (const Canvas* canvas : Canvas::All()) {
    if (canvas->IsOverlay()) painter.Add(*canvas);
  }
  painter.Paint();
}

/// Writes a line when the graphics library has a new complaint.
void Check() {
  static GLenum known = GL_NO_ERROR;
  const GLenum problem = glGetError();
  if (std::exchange(known, problem) != problem && problem != GL_NO_ERROR) {
    LogError("The graphics library complains: number " + ToText(problem));
  }
}

}  // namespace

/// What matters to a camera's picture.
struct View::Sight {
  struct Entry {
    Renderer* renderer;
    bool isSeen, isShading;
  };
  std::vector<Entry> entries;
  std::optional<Matrix4x4> ontoShadow;  // none without a sun
};

View::Sight View::Look(const Camera& camera, bool withShadows, const Eyes& eyes) {
  Sight sight;
  std::vector<Frustum> pictures;
  for (const auto& eye : eyes) {
    const Camera::Eye seen = EyeOf(camera, eye);
    pictures.emplace_back(seen.projection * seen.view);
  }
  if (eyes.empty()) pictures.emplace_back(camera.Projection() * camera.View());
  std::optional<Frustum> shadow;
  if (const Light* sun = withShadows ? SunShadow::Sun() : nullptr) {
    sight.ontoShadow = SunShadow::OntoPicture(*sun, camera);
    shadow.emplace(*sight.ontoShadow);
  }
  for (Renderer* renderer : Renderer::All()) {
    if (!camera.layers.Has(renderer->Owner().layer)) continue;
    const Bounds bounds = renderer->DrawnBounds();
    const auto sees = [&bounds](const Frustum& picture) { return picture.Sees(bounds); };
    const bool isSeen = std::ranges::any_of(pictures, sees);
    const bool isShading = shadow && shadow->Sees(bounds);
    if (isSeen || isShading) sight.entries.push_back({renderer, isSeen, isShading});
  }
  return sight;
}

Event<>& View::OnBeginFrame() {
  static auto* event = new Event<>;
  return *event;
}
Event<Ref<Camera>>& View::OnBeginCamera() {
  static auto* event = new Event<Ref<Camera>>;
  return *event;
}
Event<>& View::OnEndFrame() {
  static auto* event = new Event<>;
  return *event;
}

void View::LiveFrame(bool isDrawn, const Eyes& eyes) {
  const auto draw = [isDrawn](auto call) {
    if (isDrawn) Guarded("Drawing", nullptr, call);
  };
  for (Renderer* renderer : Renderer::All()) renderer->isSeen_ = false;
  Tell(OnBeginFrame());
  const bool isForEyes = !eyes.empty();
  isForEyes ? draw([&] {
    if (!Camera::Main()) ShowNothing(eyes);
  })
            : draw(ClearScreen);
  for (const Ref<Camera>& camera : CamerasInOrder()) {
    if (!camera) continue;
    const bool isForThese = isForEyes && !camera->target;
    if (isForThese && camera != Camera::Main()) continue;
    BeginCamera(camera);
    if (!camera) continue;
    const Sight sight = Look(*camera, isDrawn, isForThese ? eyes : Eyes());
    for (const auto& [renderer, isSeen, isShading] : sight.entries) {
      if (isSeen) renderer->isSeen_ = true;
    }
    draw([&] { isForThese ? DrawEyes(*camera, sight, eyes) : DrawCamera(*camera, sight); });
  }
  if (!isForEyes) draw(DrawOverlays);
  Tell(OnEndFrame());
  TellWhoIsVisible();
}

void View::TellWhoIsVisible() {
  std::vector<Ref<Renderer>> changed;
  std::ranges::copy_if(Renderer::All(), std::back_inserter(changed), [](const Renderer* renderer) {
    return renderer->isSeen_ != renderer->IsVisible();
  });
  for (const Ref<Renderer>& renderer : changed) {
    if (!renderer || !renderer->IsActiveAndEnabled()) continue;
    Guarded("Becoming visible or hidden", renderer.Get(),
            [&] { renderer->SetVisible(renderer->isSeen_); });
  }
}

void View::DrawFrame() {
  EyeDisplay* headset = EyeDisplay::InUse();
  const Eyes eyes = headset ? headset->Begin() : Eyes();
  const bool isForEyes = !eyes.empty();
  const bool isForWindow =
      !isForEyes && Window::IsSeen() && Clock::Frame() % ViewSettings::RenderInterval() == 0;
  if (isForEyes || isForWindow) Prepare(true);
  LiveFrame(isForEyes || isForWindow, eyes);
  const WaitForOthers display;
  if (isForEyes) headset->End();
  if (isForWindow) DrawingBoard::CopyToWindow();
  if (Window::IsSeen() && (isForEyes || isForWindow)) Window::Present();
  if (isForEyes || isForWindow) Check();
}

Picture View::TakePicture() {
  Prepare(false);
  LiveFrame(true);
  Check();
  return DrawingBoard::Read();
}

Picture View::TakePicture(Camera& camera) {
  const struct OwnTargetAgain {
    Camera& camera;
    Ref<Texture> target = std::exchange(camera.target, nullptr);
    ~OwnTargetAgain() { camera.target = target; }
  } atEnd{camera};
  Prepare(false);
  ClearScreen();
  BeginCamera(&camera);
  DrawCamera(camera, Look(camera, true));
  Check();
  return DrawingBoard::Read();
}

void View::Draw(const Camera& camera) {
  Prepare(false);
  BeginCamera(const_cast<Camera*>(&camera));
  DrawCamera(camera, Look(camera, true));
}

void View::ReadBack(Texture& target) {
  RequireGraphics();
  const unsigned texture = GpuTextures::ToDrawOn(target);
  if (!DrawingBoard::IsFine(&target)) {
    return target.SetPixels(DrawingBoard::Read(texture, target.Width(), target.Height()).pixels);
  }
  std::vector<Color32> pixels;
  for (const Color& color : DrawingBoard::ReadFine(texture, target.Width(), target.Height())) {
    pixels.push_back(ToColor32(color));
  }
  target.SetPixels(pixels);
}

void View::DrawCamera(const Camera& camera, const Sight& sight) {
  const Vector2 size = camera.PixelSize();
  if (size.x < 1 || size.y < 1) return;
  Gather(camera, sight);
  Paint(camera);
  if (camera.target) DrawingBoard::CopyTo(GpuTextures::ToDrawOn(*camera.target));
}

void View::DrawEyes(Camera& camera, const Sight& sight, const Eyes& eyes) {
  const struct OwnPictureAgain {
    Camera& camera;
    ~OwnPictureAgain() { camera.SetEye({}); }
  } atEnd{camera};
  for (const EyeDisplay::Eye& eye : eyes) {
    const bool isFirst = &eye == &eyes.front();
    camera.SetEye(EyeOf(camera, eye));
    if (isFirst) Gather(camera, sight);
    Paint(camera);
    if (const ScreenBoard* board = ScreenBoard::Current()) {
      if (isFirst) GatherBoard(camera, *board);
      PaintBoard(camera, *board);
    }
    DrawingBoard::CopyToDisplay(eye.texture);
    if (isFirst && Window::IsOpen()) DrawingBoard::FillWindow(Screen::Width(), Screen::Height());
    RenderPasses::Repeat();
  }
}

void View::Gather(const Camera& camera, const Sight& sight) {
  auto& [surfaces, shading, beforeBoard, sheets, flat] = TheGathered();
  static std::int64_t pictures = 0;
  ++pictures;
  for (SurfaceList* list : {&surfaces, &shading, &beforeBoard}) {
    list->Begin(camera.GetTransform(), pictures);
  }
  // All before anything is drawn, so that the bones are sent once.
  for (const auto& [renderer, isSeen, isShading] : sight.entries) {
    if (isSeen) renderer->Show(surfaces);
    if (isShading) renderer->Show(shading);
  }
  std::vector<const Renderer*> hands;
  for (const RayPointer* hand : RayPointer::All()) {
    Renderer* ray = hand->Owner().Get<LineRenderer>();
    if (ray && ray->IsActiveAndEnabled()) hands.push_back(ray);
  }
  const ScreenBoard* board = ScreenBoard::Current();
  if (const Transform* body = board ? board->body.Get() : nullptr) {
    for (const auto& [renderer, isSeen, isShading] : sight.entries) {
      // Whatever a space hangs onto him is none of him.
      const bool isOfHim =
          renderer->GetTransform().IsBelowOrSame(*body) && renderer->ActsFor() != Actor::Stranger;
      if (isSeen && isOfHim) hands.push_back(renderer);
    }
  }
  for (const Renderer* hand : hands) hand->Show(beforeBoard);
  if (sight.ontoShadow) SurfacePainter::PaintShadow(*sight.ontoShadow, shading);
  GatherSheets(camera);
}

void View::Paint(const Camera& camera) {
  const Vector2 size = camera.PixelSize();
  DrawingBoard::Use(static_cast<int>(size.x), static_cast<int>(size.y),
                    DrawingBoard::IsFine(camera.target.Get()));
  Clear(camera);
  auto& [surfaces, shading, beforeBoard, sheets, flat] = TheGathered();
  SurfacePainter::Paint(camera, surfaces);
  sheets.SetView(camera.Projection() * camera.View());
  sheets.Paint();
  RenderPasses::RunRest(camera);
}

}  // namespace engine
