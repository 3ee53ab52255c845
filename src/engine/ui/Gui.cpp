/*
 * Draws panels that are described anew in each frame. DrawAll raises OnDraw, and the listeners'
 * calls place controls through Add, which takes objects from a pool in order; those left over are
 * hidden. A stack of scopes, with the whole screen at the bottom, says where places count from and
 * where the next control goes; Within pushes one while a callback runs and reports how far its
 * content reached. The drawing calls read the top scope, so they belong inside OnDraw. What Window
 * and ScrollView return is meant to be passed in again in the next frame.
 */
#include "engine/ui/Gui.h"

#include <algorithm>

#include "engine/input/LegacyInput.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace engine {
namespace {

constexpr int kOverAll = 1 << 20;
constexpr float kGap = 4;
constexpr float kTitleHeight = 20;
constexpr float kWheelStep = 30;
constexpr Color kBoxColor{0.1f, 0.1f, 0.1f, 0.8f};
constexpr Color kButtonColor{0.35f, 0.35f, 0.35f, 0.9f};
constexpr Color kHoveredColor{0.5f, 0.5f, 0.5f, 0.9f};

/// Something that was drawn: a picture with a text over it. The objects serve again in each frame.
struct Item {
  Ref<RawImage> picture;
  Ref<Label> text;
};

/// A part of the screen that is being filled.
struct Scope {
  Rect room;        // on the screen, from the upper left
  float width = 0;  // of a column in it
  Vector2 next;
  bool isRow = false;
  Vector2 reached;           // the lower right corner of what is in it
  std::optional<Rect> seen;  // only what lies within
};

struct GuiState {
  Ref<Canvas> canvas;
  std::vector<Item> items;
  std::size_t used = 0;
  std::vector<Scope> scopes;
  Color color = Color::white;
  Vector2 pressedAt;
  int window = 0;     // that is being drawn
  // It is 0 while none is dragged, so windows need other ids.
  int dragged = 0;    // window
  Vector2 draggedAt;  // the mouse was in the last frame
  Vector2 drag;       // in this frame
};

GuiState& TheGui() {
  static auto* state = new GuiState;
  return *state;
}

// The input counts from the bottom and panels from the top: at a height of 1080, 1000 becomes 80.
Vector2 MousePlace() {
  const Vector2 position = LegacyInput::MousePosition();
  return {position.x, static_cast<float>(Screen::Height()) - position.y};
}

Item& NextItem() {
  auto& state = TheGui();
  if (!state.canvas) {
    // The items hung below a canvas that is gone, so their references are of no more use.
    state.items.clear();
    SceneObject& object = SceneObject::Make("Gui");
    object.KeepAcrossScenes();
    state.canvas = &object.Add<Canvas>();
    state.canvas->sortingOrder = kOverAll;
  }
  if (state.used == state.items.size()) {
    SceneObject& object = SceneObject::Make("Item", &state.canvas->GetTransform());
    const Item item{&object.Add<RawImage>(), &object.Add<Label>()};
    auto& rect = item.text->GetRect();
    // With anchors and pivot in the upper left corner, Move only has to turn y round.
    for (const auto set :
         {&RectTransform::SetAnchorMin, &RectTransform::SetAnchorMax, &RectTransform::SetPivot}) {
      (rect.*set)({0, 1});
    }
    item.text->hasMarkup = item.text->takesPointer = false;
    state.items.push_back(item);
  }
  return state.items[state.used++];
}

// Only what fits in whole is shown: with a view from 100 to 150, a line from 140 to 160 is hidden.
// Width isn't looked at.
bool IsSeen(const Rect& place) {
  const auto& scopes = TheGui().scopes;
  const auto& seen = scopes.back().seen;
  return !seen || (place.y >= seen->y && place.y + place.height <= seen->y + seen->height);
}

void Move(const Item& item, const Rect& place) {
  item.text->GetRect().SetSizeDelta(place.Size());
  item.text->GetRect().SetAnchoredPosition({place.x, -place.y});
}

Item& Add(const Rect& place, const Color& background, const std::string& text,
          const GuiStyle& style) {
  Item& item = NextItem();
  item.text->Owner().SetActive(IsSeen(place));
  Move(item, place);
  item.picture->SetEnabled(background.a > 0);
  item.picture->color = background;
  item.picture->texture = nullptr;
  item.text->text = text;
  item.text->fontSize = style.fontSize;
  item.text->bold = style.bold;
  item.text->color = style.color * TheGui().color;
  item.text->alignment = style.alignment;
  return item;
}

// In the coordinates of the screen.
Rect OnScreen(const Rect& place) {
  const Rect& room = TheGui().scopes.back().room;
  return {room.x + place.x, room.y + place.y, place.width, place.height};
}

// In a column at (10, 20), a size of 100 by 30 leaves `next` at (10, 54) and `reached` at (110,
// 50), so the gap counts for the next control but not for the extent.
Rect Take(Vector2 size) {
  Scope& scope = TheGui().scopes.back();
  const Rect place{scope.next.x, scope.next.y, size.x, size.y};
  scope.reached = {std::max(scope.reached.x, place.Max().x),
                   std::max(scope.reached.y, place.Max().y)};
  (scope.isRow ? scope.next.x : scope.next.y) += (scope.isRow ? size.x : size.y) + kGap;
  return place;
}

bool AddButton(const Rect& place, const std::string& text,
               const GuiStyle& style = {.alignment = Alignment::MiddleCenter}) {
  const bool isHovered = IsSeen(place) && place.Contains(MousePlace());
  Add(place, isHovered ? kHoveredColor : kButtonColor, text, style);
  // A click needs both ends on the button: the press that DrawAll noted and the release now.
  return isHovered && LegacyInput::WentUp(0) && place.Contains(TheGui().pressedAt);
}

// Returns the lower right corner of what was drawn.
Vector2 Within(Scope scope, const std::function<void()>& content) {
  auto& scopes = TheGui().scopes;
  scope.reached = scope.next;
  if (!scope.seen && !scopes.empty()) scope.seen = scopes.back().seen;
  scopes.push_back(scope);
  const std::size_t depth = scopes.size();
  content();
  // By index, as nested scopes may have moved the vector's memory.
  const Vector2 reached = scopes[depth - 1].reached;
  scopes.resize(depth - 1);
  return reached;
}

}  // namespace

Event<>& Gui::OnDraw() {
  static auto* event = new Event<>;
  return *event;
}

void Gui::SetColor(const Color& color) {
  TheGui().color = color;
}

void Gui::Box(const Rect& place, const std::string& text) {
  Add(OnScreen(place), kBoxColor, text, {.alignment = Alignment::UpperCenter});
}

void Gui::Text(const Rect& place, const std::string& text, const GuiStyle& style) {
  Add(OnScreen(place), Color::clear, text, style);
}

bool Gui::Button(const Rect& place, const std::string& text) {
  return AddButton(OnScreen(place), text);
}

void Gui::Picture(const Rect& place, Texture& texture, bool mirrored) {
  Item& item = Add(OnScreen(place), TheGui().color, "", {});
  item.picture->texture = &texture;
  item.picture->part = mirrored ? Rect{1, 0, -1, 1} : Rect{0, 0, 1, 1};
}

Vector2 Gui::TextSize(const std::string& text, const GuiStyle& style) {
  const TextStyle layout{&Font::Default(), style.fontSize, style.bold,
                         style.alignment,  false,          false};
  return LayOutText(text, layout, {}).size;
}

void Gui::Text(const std::string& text, const GuiStyle& style) {
  Add(Take(TextSize(text, style)), Color::clear, text, style);
}

bool Gui::Button(const std::string& text, const GuiStyle& style) {
  const Scope& scope = TheGui().scopes.back();
  const Vector2 size = TextSize(text, style) + Vector2{2 * kGap, kGap};
  // A row's scope has no width, so buttons there fit their text with a gap on each side; in a
  // column they fill it.
  return AddButton(Take({scope.isRow ? size.x : scope.width, size.y}), text, style);
}

void Gui::Space(float pixels) {
  Scope& scope = TheGui().scopes.back();
  (scope.isRow ? scope.next.x : scope.next.y) += pixels;
}

void Gui::Row(const std::function<void()>& content) {
  // A copy, as pushing the row's scope may move the vector. Buttons of 50 and 60 by 24 from (10,
  // 20) reach (124, 44), so the row takes 114 by 24 from the scope around it.
  const Scope around = TheGui().scopes.back();
  const Vector2 reached =
      Within({.room = around.room, .next = around.next, .isRow = true}, content);
  Take(reached - around.next);
}

Rect Gui::Window(int id, const Rect& place, const std::string& title,
                 const std::function<void()>& content) {
  auto& state = TheGui();
  // A copy, because the content's own items may make the vector grow, and the box gets its final
  // size only after the content is drawn.
  const Item box =
      Add(place, kBoxColor, title, {.bold = true, .alignment = Alignment::UpperCenter});
  const int around = std::exchange(state.window, id);
  const Vector2 start = place.Min() + Vector2{kGap, title.empty() ? kGap : kTitleHeight};
  const Vector2 reached =
      Within({.room = place, .width = place.width - 2 * kGap, .next = start}, content);
  state.window = around;

  // At x 10 and 100 wide, with content up to 130, it becomes 124 wide. As `place` is the least
  // size, a window that gets its result back grows but doesn't shrink.
  Rect now{place.x, place.y, std::max(place.width, reached.x + kGap - place.x),
           std::max(place.height, reached.y + kGap - place.y)};
  Move(box, now);
  // DragWindow is called within the content, so this has to come after it. The move shows once the
  // caller passes the new place in.
  if (state.dragged != id) return now;
  now.x += state.drag.x;
  now.y += state.drag.y;
  return now;
}

void Gui::DragWindow(const Rect& handle) {
  auto& state = TheGui();
  if (LegacyInput::WentDown(0) && OnScreen(handle).Contains(MousePlace()))
    state.dragged = state.window;
}

void Gui::Area(const Rect& place, const std::function<void()>& content) {
  const Rect room = OnScreen(place);
  Within({.room = room, .width = room.width, .next = room.Min()}, content);
}

float Gui::ScrollView(float scrolled, Vector2 size, const std::function<void()>& content) {
  const Rect view = Take(size);
  const Vector2 start = view.Min() - Vector2{0, scrolled};
  const Vector2 reached =
      Within({.room = view, .width = view.width, .next = start, .seen = view}, content);
  if (view.Contains(MousePlace())) scrolled -= LegacyInput::MouseScroll().y * kWheelStep;
  // Content 300 high in a view of 100 can scroll by 200 at most. If it is lower than the view, the
  // limit is negative and max brings it to 0.
  return std::max(0.0f, std::min(scrolled, reached.y - start.y - size.y));
}

void Gui::DrawAll() {
  auto& state = TheGui();
  state.used = 0;
  if (OnDraw().HasListeners()) {
    // Both are set at the press, so the drag is zero in that frame and earlier movement of the
    // mouse doesn't count.
    if (LegacyInput::WentDown(0)) state.pressedAt = state.draggedAt = MousePlace();
    if (!LegacyInput::IsHeld(0)) state.dragged = 0;
    state.drag = MousePlace() - std::exchange(state.draggedAt, MousePlace());
    state.color = Color::white;
    const Rect screen{0, 0, static_cast<float>(Screen::Width()),
                      static_cast<float>(Screen::Height())};
    state.scopes = {{.room = screen, .width = screen.width}};
    Guarded("Drawing a panel", nullptr, [] { OnDraw().Raise(); });
  }
  // Without listeners `used` is still 0, so this hides the whole pool.
  for (std::size_t i = state.used; i < state.items.size(); ++i) {
    if (state.items[i].text) state.items[i].text->Owner().SetActive(false);
  }
}

}  // namespace engine
