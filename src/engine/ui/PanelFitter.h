#pragma once
#include <optional>

#include "engine/ui/LayoutPart.h"
#include "engine/ui/ScrollView.h"

namespace engine {

class InputField;

/// Gives the column on its object a size and a place within its parent, however small that is, and
/// above the keyboard while somebody writes. The field that he comes to write in is then in
/// sight. It stands before the column among the components.
class PanelFitter : public LayoutPart {
 public:
  float width = 400;  // where there is room; in an upright parent that is a little wider, all of it
  float height = 0;   // where there is room; 0: that of what is in it
  Alignment alignment = Alignment::MiddleCenter;
  bool sinksWhenUpright = false;  // in an upright parent it is aligned below
  float margin = 12;
  /// It stays below so much of the parent's upper right corner, or to the left of it.
  Vector2 freeCorner;
  bool isBesideCorner = false;
  /// One that is aligned above or below stays so far from the parent's middle; 0: it may cover it.
  float freeMiddle = 0;
  bool leavesSticks = false;  // so far, too, beside the middle, where one walks by a finger
  bool isKeyboard = false;    // other panels give way to it
  /// The part of the parent that it keeps to; none: all of it.
  std::optional<Rect> area;
  /// The member that scrolls what doesn't fit. Its bar is only there while something is hidden.
  Ref<ScrollView> view;
  /// The member that gives way to the phone's keyboard.
  Ref<SceneObject> spare;
  /// The member that unfolds. Unless the panel has sunk it lies below the others, which so keep
  /// their places. It doesn't shrink while he presses on, and takes one thing after the other out,
  /// nor so far that what he has scrolled away comes back by itself.
  Ref<ContentSizeFitter> list;

  void LayOut(LayoutAxis axis) override;
  void WhenLaidOut() override;

 private:
  void FitWidth(const Rect& parent);
  void FitHeight(const Rect& parent);
  float WantedHeight() const;
  float HiddenHeight(const Rect& parent);
  void MoveList();

  bool hasSunk_ = false;
  bool isListBelow_ = false;
  std::size_t listIndex_ = 0;  // else
  bool isAside_ = false;       // for the keyboard
  Ref<InputField> writtenIn_;  // when that was looked at last
  Vector3 place_;              // of its corner in the view's content
  Vector2 viewSize_;
};
BOOST_DESCRIBE_STRUCT(PanelFitter, (),
                      (width, height, alignment, sinksWhenUpright, margin, freeCorner,
                       isBesideCorner, freeMiddle, leavesSticks, isKeyboard, view, spare, list))

}  // namespace engine
