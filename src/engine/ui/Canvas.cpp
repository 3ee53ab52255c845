/*
 * Puts canvases in drawing order, lists what is on each of them and fits them to the screen or to
 * a camera. Graphics lets a Collector walk down the object tree, which hands fading, clipping,
 * pointer blocking and sorting order on from parent to child. Fit takes its numbers from PixelSize
 * and PixelsPerUnit and writes them into the rectangle, so it has to run again after the screen or
 * the camera has changed.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <map>

#include "engine/input/TapSlip.h"
#include "engine/platform/Device.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ClipArea.h"

namespace engine {
namespace {

bool IsPartOfAnother(const Canvas& canvas) {
  const Transform* parent = canvas.GetTransform().Parent();
  // The search starts at the parent, or the canvas would find itself.
  return parent && parent->Owner().GetUpwards<Canvas>();
}

Vector2 ScreenSize() {
  return {static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
}

Rect Intersection(const Rect& a, const Rect& b) {
  const Vector2 min{std::max(a.x, b.x), std::max(a.y, b.y)};
  const Vector2 max{std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)};
  // Rectangles that don't meet give an empty one, not a negative size: 0 to 10 and 20 to 30 give a
  // width of 0 at 20.
  return {min.x, min.y, std::max(0.0f, max.x - min.x), std::max(0.0f, max.y - min.y)};
}

/// Walks over what is on a canvas, in the order of drawing.
class Collector {
 public:
  explicit Collector(const Canvas& canvas) : canvas_(canvas) { Walk(canvas.GetTransform(), {}); }

  std::vector<ShownGraphic> All() const {
    std::vector<ShownGraphic> all;
    // The map goes from low to high order, and within an order the graphics stay as the walk met
    // them: parents before children, earlier siblings before later ones.
    for (const auto& [order, shown] : shown_) all.insert(all.end(), shown.begin(), shown.end());
    return all;
  }

 private:
  struct Manner {
    int order = 0;  // of the nearest canvas
    float alpha = 1;
    bool takesPointer = true;
    std::optional<Rect> clip;
  };

  // The manner comes by value: what an object changes in it holds for itself and its children, but
  // not for its siblings.
  void Walk(const Transform& at, Manner manner) {
    const SceneObject& object = at.Owner();
    if (!object.IsActiveInHierarchy()) return;
    bool clips = false;
    for (Component* component : object.Components()) {
      if (const auto* canvas = dynamic_cast<Canvas*>(component)) {
        // A canvas that is switched off hides its object and all below it, so this must come
        // before the check that merely skips a disabled component.
        if (!canvas->IsEnabled()) return;
        // The order of the canvas being walked ranks it among whole canvases in Canvas::All. Its
        // own graphics stay at 0 here, so a canvas within it with order -1 goes behind them.
        if (canvas != &canvas_) manner.order = canvas->sortingOrder;
      }
      if (!component->IsEnabled()) continue;
      if (const auto* group = dynamic_cast<CanvasGroup*>(component)) {
        // Groups multiply: 0.5 within 0.5 leaves 0.25.
        manner.alpha *= group->alpha;
        manner.takesPointer &= group->blocksRaycasts;
      } else if (dynamic_cast<ClipArea*>(component)) {
        clips = true;
      }
    }
    // A second round, so that a group counts for the graphics on its object wherever it stands
    // among the components.
    for (Component* component : object.Components()) {
      auto* graphic = dynamic_cast<Graphic*>(component);
      if (!graphic || !graphic->IsEnabled()) continue;
      const Color tint = graphic->stateTint * Color{1, 1, 1, manner.alpha * graphic->alpha};
      shown_[manner.order].push_back(
          {graphic, tint, manner.takesPointer && graphic->takesPointer, manner.clip});
    }
    // Only after the object's own graphics were stored with the outer clip: the area cuts what is
    // below it, not what is on the same object.
    if (clips) Clip(manner, dynamic_cast<const RectTransform&>(at));
    for (const Transform* child : at.Children()) Walk(*child, manner);
  }

  void Clip(Manner& manner, const RectTransform& rect) const {
    const auto corners = rect.WorldCorners();
    // In the canvas's own units, so the clip doesn't depend on where the canvas stands or how it
    // is scaled.
    const Vector3 a = canvas_.GetTransform().ToLocalPoint(corners[0]);
    const Vector3 b = canvas_.GetTransform().ToLocalPoint(corners[2]);
    const Rect area{a.x, a.y, b.x - a.x, b.y - a.y};
    manner.clip = manner.clip ? Intersection(*manner.clip, area) : area;
  }

  const Canvas& canvas_;
  std::map<int, std::vector<ShownGraphic>> shown_;  // by order
};

}  // namespace

void Canvas::WhenEnabled() {
  Fit();
}

std::vector<Canvas*> Canvas::All() {
  std::vector<Canvas*> all;
  std::ranges::remove_copy_if(Listed::All(), std::back_inserter(all),
                              [](const Canvas* canvas) { return IsPartOfAnother(*canvas); });
  // False sorts before true: canvases in the world come first, then downloaded overlays, then the
  // program's own. The sorting order decides only within such a group, so a downloaded overlay
  // with 100 still lies behind an own one with 0.
  std::ranges::stable_sort(all, {}, [](const Canvas* canvas) {
    // A downloaded space covers none of the program's own buttons.
    return std::tuple(canvas->IsOverlay(), !Foreign::Is(*canvas), canvas->sortingOrder);
  });
  return all;
}

std::vector<ShownGraphic> Canvas::Graphics() const {
  return Collector(*this).All();
}

bool Canvas::IsOverlay() const {
  return renderMode == RenderMode::Overlay || (renderMode == RenderMode::Camera && !camera);
}

Vector2 Canvas::PixelSize() const {
  if (IsOverlay()) return ScreenSize();
  // In mode Camera there is a camera here, since without one IsOverlay has already answered. A
  // board in the world counts its own units as pixels.
  return renderMode == RenderMode::Camera ? camera->PixelSize() : GetRect().Size();
}

float Canvas::PixelsPerUnit() const {
  const Vector2 pixels = PixelSize();
  // This goes before the limits for the shorter side: 1920 pixels with a reference width of 960
  // make 2 pixels per unit.
  if (referenceWidth > 0) return pixels.x / referenceWidth;
  const float side = std::min(pixels.x, pixels.y);
  const float most = Device::IsPhone() && shorterSide.y > 0 ? UnitsForFingers() : shorterSide.y;
  if (side <= 0 || most <= 0) return 1;
  // With limits of 600 and 1000, a side of 400 pixels gives 400 / 600, one of 800 gives 1 and one
  // of 1500 gives 1.5. If the limits contradict each other, the upper one wins.
  return side / std::min(std::max(side, shorterSide.x), most);
}

void Canvas::Fit() {
  // A board in the world keeps the size it was given, and a canvas within another is laid out as
  // part of that one.
  if (renderMode == RenderMode::World || IsPartOfAnother(*this)) return;
  auto& rect = GetRect();
  const Vector2 pixels = PixelSize(), pivot = rect.Pivot();
  float unit = PixelsPerUnit();  // in pixels, then in the world
  rect.SetSize(pixels / unit);

  // An overlay lies in the world with one world unit to a pixel, its lower left corner at the
  // origin.
  Vector3 position{pixels.x * pivot.x, pixels.y * pivot.y, 0};
  Quaternion rotation = Quaternion::identity;
  if (!IsOverlay()) {
    position = camera->ViewportToWorld({pivot.x, pivot.y, planeDistance});
    rotation = camera->GetTransform().Rotation();
    // The height of the view at that distance, shared among the pixels: 10 world units over 1000
    // pixels make 0.01 per pixel, so 2 pixels per unit become a scale of 0.02.
    unit *= Distance(camera->ViewportToWorld({0, 0, planeDistance}),
                     camera->ViewportToWorld({0, 1, planeDistance})) /
            pixels.y;
  }
  if (rect.Position() != position || rect.Rotation() != rotation) {
    rect.SetPositionAndRotation(position, rotation);
  }
  const Vector3 scale = Vector3::one * unit;
  if (rect.LocalScale() != scale) rect.SetLocalScale(scale);
}

}  // namespace engine
