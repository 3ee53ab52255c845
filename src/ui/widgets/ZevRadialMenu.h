#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace zevrin::ui::widgets {

class ZevRadialMenu;

/// A sector of a ZevRadialMenu. It lies at the menu's centre and is turned about that, so its
/// button belongs above its pivot.
class ZevRadialMenuElement : public engine::Component {
 public:
  engine::Ref<engine::Button> button;
  std::string label;              // the menu's caption while it is highlighted
  bool keepChildRotation = true;  // what is on it stays upright

  // The menu sets these. Degrees, clockwise from the top.
  engine::Ref<ZevRadialMenu> parentRM;
  int assignedIndex = 0;
  float angleMin = 0, angleMax = 0, angleOffset = 0;

  /// Turns it to the middle of a sector of that size.
  void setAllAngles(float offset, float baseOffset);

  bool IsHighlighted() const { return active_; }
  void highlightThisElement(const engine::PointerEvent& pointer);
  void unHighlightThisElement(const engine::PointerEvent& pointer);
  void setParentMenuLable(const std::string& text);
  void clickMeTest() const;

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  void ShowCaption() { setParentMenuLable(label); }
  void ClearCaption() { setParentMenuLable(""); }

  bool active_ = false;
};
BOOST_DESCRIBE_STRUCT(ZevRadialMenuElement, (),
                      (button, label, keepChildRotation, setAllAngles, setParentMenuLable,
                       clickMeTest))

/// A pie menu on an overlay, eleven elements a page. The direction of the mouse or a stick
/// highlights one; the left button or Enter submits its button.
class ZevRadialMenu : public engine::Component {
 public:
  engine::Event<int> ElementClickAction;

  std::vector<engine::Ref<ZevRadialMenuElement>> elements;  // clockwise
  float globalOffset = 0;  // of the first element, degrees from the top
  float angleOffset = 0;   // degrees for each element
  bool useGamepad = false;
  bool useLazySelection = true;  // by direction; otherwise the pointer must meet a button
  bool useSelectionFollower = true;
  engine::Ref<engine::RectTransform> selectionFollowerContainer;  // turns with the direction
  engine::Ref<engine::Label> textLabel;                           // the caption, if there is one

  int Page() const { return page_; }
  void SelectPage(int p);
  /// From the first page it closes the menu.
  void SelectPrevPage();

  /// For the elements' buttons to be wired to.
  void OnElementClick(int n);

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void ArrangeElements();
  void ShowPage();
  /// Degrees clockwise from the top; none while the stick rests.
  std::optional<float> Direction() const;
  void TurnFollower(float degrees);
  void SelectByAngle();

  int page_ = 0;
  float currentAngle_ = 0;  // from where the first sector begins
  engine::Ref<ZevRadialMenuElement> highlighted_;
};
BOOST_DESCRIBE_STRUCT(ZevRadialMenu, (),
                      (ElementClickAction, elements, globalOffset, angleOffset, useGamepad,
                       useLazySelection, useSelectionFollower, selectionFollowerContainer,
                       textLabel, SelectPage, SelectPrevPage, OnElementClick))

}  // namespace zevrin::ui::widgets
