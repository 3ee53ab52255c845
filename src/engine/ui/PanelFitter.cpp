/*
 * Fits a panel into its parent in two passes and looks after its scrolled content once all is
 * placed. The width must come first, since the height pass reads the panel's left and right edges
 * to see whether it lies under the free corner or across the middle. Once everything has its
 * place, the list gets its least height for the next layout, and the field being written in is
 * scrolled into view. What was seen last time is kept in members, so that only changes cause a
 * move.
 */
#include "engine/ui/PanelFitter.h"

#include <algorithm>
#include <limits>

#include "engine/input/Input.h"
#include "engine/input/TextInput.h"
#include "engine/input/Touchscreen.h"
#include "engine/platform/Device.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/InputField.h"

namespace engine {

void PanelFitter::LayOut(LayoutAxis axis) {
  const auto* parent = dynamic_cast<const RectTransform*>(GetTransform().Parent());
  if (!parent) return;
  const Rect room = area.value_or(parent->LocalRect());
  axis == LayoutAxis::Horizontal ? FitWidth(room) : FitHeight(room);
}

void PanelFitter::FitWidth(const Rect& parent) {
  constexpr float kMostWidening = 1.5f;
  const float right = isBesideCorner ? std::max(margin, freeCorner.x) : margin;
  const float room = std::max(0.0f, parent.width - margin - right);
  // In a parent 500 wide and 900 high, with a margin of 12, room is 476. That is less than 400 *
  // 1.5, so a panel of width 400 takes all 476. In one 500 wide and 300 high it stays at 400.
  const bool fills = room < width * (parent.height > parent.width ? kMostWidening : 1);
  const float size = fills ? room : width;
  const float edge = parent.x + margin + (parent.width - 2 * margin - size) * ShareOf(alignment).x;
  // Alignment ignores the corner, so the edge is limited afterwards. With a parent 500 wide, a
  // free corner of 60 beside it and a size of 400, the centred edge would be 50, but 500 - 60 -
  // 400 = 40 wins.
  Put(GetRect(), LayoutAxis::Horizontal, std::min(edge, parent.Max().x - right - size), size);
}

void PanelFitter::FitHeight(const Rect& parent) {
  const float left = GetRect().LocalPosition().x + GetRect().LocalRect().x;
  const float right = left + GetRect().Size().x;
  hasSunk_ = sinksWhenUpright && parent.height > parent.width;
  // The old value equals hasSunk_ just when the list's place has to change, so it isn't moved in
  // every layout.
  if (list && std::exchange(isListBelow_, !hasSunk_) == hasSunk_) MoveList();
  const float share = hasSunk_ ? 0 : ShareOf(alignment).y;
  const Vector2 middle = parent.Center();

  float bottom = parent.y + margin, top = parent.Max().y - margin;
  const bool isBelowCorner = !isBesideCorner && right > parent.Max().x - freeCorner.x;
  if (isBelowCorner) top = std::min(top, parent.Max().y - freeCorner.y);
  const float hidden = HiddenHeight(parent);
  bottom += hidden;
  if (spare) spare->SetActive(hidden == 0);
  const bool isAcross = left < middle.x && right > middle.x;
  // Once a keyboard takes room, the middle is no longer kept free, as too little would be left.
  if (freeMiddle > 0 && hidden == 0 && (isAcross || leavesSticks)) {
    if (share == 1) bottom = middle.y + freeMiddle;
    if (share == 0) top = std::min(top, middle.y - freeMiddle);
  }
  const float size = std::min(WantedHeight(), std::max(0.0f, top - bottom));
  const float edge = parent.y + margin + (parent.height - 2 * margin - size) * share;
  // The upper limit is applied last. In a parent 600 high with a margin of 12 and 250 hidden,
  // bottom is 262 and top 588. A wanted 400 becomes 326, and the centred edge of 137 is raised to
  // 262.
  Put(GetRect(), LayoutAxis::Vertical, std::min(std::max(edge, bottom), top - size), size);

  if (!view || !view->verticalBar) return;
  view->verticalBar->Owner().SetActive(view->verticalBar->size < 0.999f);
}

// Must be called only when isListBelow_ has just changed: a second call with the list below would
// remember the last place as its old one.
void PanelFitter::MoveList() {
  Transform& place = list->GetTransform();
  if (isListBelow_) listIndex_ = place.SiblingIndex();
  place.SetSiblingIndex(isListBelow_ ? std::numeric_limits<std::size_t>::max() : listIndex_);
}

/// Down to there a list is kept that gets shorter: else what lies above it comes back into sight,
/// and to where he presses. One that nothing is left in isn't. While it is filled anew, all of it
/// is hidden.
static float ToLowerEdge(const ContentSizeFitter& list, const ScrollView& view) {
  const bool isThere = std::ranges::any_of(
      list.GetTransform().Children(), [](const auto* part) { return part->Owner().IsActive(); });
  const auto& lines = list.Owner().Need<LayoutGroup>();
  if (isThere && lines.PreferredSize(LayoutAxis::Vertical) == 0) return 0;
  const auto& room = view.Owner().Need<RectTransform>();
  // With the list's top 120 above the view's lower edge this gives 120. If the top is scrolled out
  // above, it gives the view's whole height.
  const float top = room.ToLocalPoint(list.Owner().Need<RectTransform>().WorldCorners()[2]).y;
  return std::min(top, room.LocalRect().Max().y) - room.LocalRect().y;
}

/// Scrolls when he comes to a field, and when the room around it has changed or something has come
/// above it. Otherwise he may look about.
void PanelFitter::WhenLaidOut() {
  constexpr float kMargin = 8;
  if (list) {
    const float size = list->Owner().Need<RectTransform>().Size().y;
    // Position 1 is the top of the content; the tolerance is for rounding.
    const bool isAbove = isListBelow_ && view && view->VerticalPosition() < 0.999f;
    const float seen = isAbove ? std::min(size, ToLowerEdge(*list, *view)) : 0;
    list->leastHeight = EventSystem::IsPressing() ? size : seen;
  }
  if (!view) return;
  const auto& room = view->Owner().Need<RectTransform>();
  const Ref field = InputField::Focused();
  // Both exchanges come before the returns below, so that a change is noted even when there is
  // nothing to scroll.
  const bool isNew = std::exchange(writtenIn_, field) != field;
  const bool isResized = std::exchange(viewSize_, room.Size()) != room.Size();
  if (!field || !view->content || !field->GetTransform().IsBelowOrSame(*view->content)) return;
  const auto corners = field->Owner().Need<RectTransform>().WorldCorners();
  const Vector3 place = view->content->ToLocalPoint(corners[2]);
  const bool isMoved = Distance(std::exchange(place_, place), place) > 1;
  if (!isNew && !isResized && !isMoved) return;
  // How far the field, with its margin, sticks out below the view, and then above it; negative
  // when it doesn't.
  const float below = room.LocalRect().y + kMargin - room.ToLocalPoint(corners[0]).y;
  const float above = room.ToLocalPoint(corners[2]).y + kMargin - room.LocalRect().Max().y;
  const float hidden = view->content->Size().y - room.Size().y;
  if (hidden <= 0 || (below <= 0 && above <= 0)) return;
  // The position is a share of the hidden height. With content 1000 high in a view of 400, a field
  // whose lower edge is 22 under the view gives below = 30, and the position falls by 30 / 600 =
  // 0.05. Without the check above, hidden could be 0 here.
  view->SetVerticalPosition(view->VerticalPosition() -
                            (std::max(below, 0.0f) - std::max(above, 0.0f)) / hidden);
}

/// How much of its parent lies under a keyboard. Nothing moves under a finger.
float PanelFitter::HiddenHeight(const Rect& parent) {
  constexpr float kPhones = 0.5f;  // of the screen, at most
  const auto* canvas = Owner().GetUpwards<Canvas>();
  if (isKeyboard || !canvas || !canvas->IsOverlay()) return 0;
  const auto* fingers = Input::Current<Touchscreen>();
  // While a finger is down the last decision stands, so the panel doesn't slip away between press
  // and release.
  if (!fingers || fingers->Touches().empty()) {
    isAside_ = Device::IsPhone() && TextInput::IsKeyboardWanted();
  }
  const float height =
      isAside_ ? kPhones * static_cast<float>(Screen::Height()) : TextInput::Covered();
  if (height == 0) return 0;
  // A parent that begins above the keyboard has nothing hidden, hence the limit at 0.
  return std::max(0.0f, GetTransform().Parent()->ToLocalPoint({0, height, 0}).y - parent.y);
}

// A fixed height wins. Otherwise the view's present height within the column is exchanged for that
// of its whole content: a column of 500 with a view of 200 and content of 350 wants 650. FitHeight
// cuts that to the room there is, and the view scrolls the rest.
float PanelFitter::WantedHeight() const {
  const auto* column = Owner().Get<LayoutGroup>();
  if (height > 0 || !column) return height;
  const float asItIs = column->PreferredSize(LayoutAxis::Vertical);
  if (!view || !view->Owner().IsActive() || !view->content) return asItIs;
  return asItIs - view->Owner().Need<RectTransform>().Size().y + view->content->Size().y;
}

}  // namespace engine
