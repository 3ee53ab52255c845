#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/TextLayout.h"

namespace engine {

enum class Axis { Horizontal, Vertical };

/// Gives its object or the objects below it their sizes and places, before each frame is drawn and
/// when it is switched on.
class LayoutPart : public Component {
 public:
  virtual void LayOut(Axis axis) = 0;

 protected:
  void WhenEnabled() override;
  RectTransform& GetRect() const { return dynamic_cast<RectTransform&>(GetTransform()); }
};

/// Lays out a rectangle and all below it at once, for code that needs the sizes now.
void RebuildLayout(RectTransform& rect);

/// Makes its object as large as the text or the group of objects that is on it.
class ContentSizeFitter : public LayoutPart {
 public:
  bool fitsWidth = false;
  bool fitsHeight = true;

  void LayOut(Axis axis) override;
};
BOOST_DESCRIBE_STRUCT(ContentSizeFitter, (), (fitsWidth, fitsHeight))

/// Puts the active objects directly below it one after the other. They keep their sizes, or have
/// them from fitters of their own.
class LayoutGroup : public LayoutPart {
 public:
  float spacing = 0;
  Vector2 paddingMin, paddingMax;  // at the left and below, at the right and above
  Alignment alignment = Alignment::UpperLeft;
  bool stretches = false;  // makes them as wide as a column is, or as high as a row

  void LayOut(Axis axis) override;
  /// What it needs for all of them.
  float PreferredSize(Axis axis) const;

 protected:
  explicit LayoutGroup(Axis along) : along_(along) {}

 private:
  std::vector<RectTransform*> Members() const;
  Axis along_;
};
BOOST_DESCRIBE_STRUCT(LayoutGroup, (), (spacing, paddingMin, paddingMax, alignment, stretches))

class VerticalLayoutGroup : public LayoutGroup {
 public:
  VerticalLayoutGroup() : LayoutGroup(Axis::Vertical) {}
};
BOOST_DESCRIBE_STRUCT(VerticalLayoutGroup, (LayoutGroup), ())

class HorizontalLayoutGroup : public LayoutGroup {
 public:
  HorizontalLayoutGroup() : LayoutGroup(Axis::Horizontal) {}
};
BOOST_DESCRIBE_STRUCT(HorizontalLayoutGroup, (LayoutGroup), ())

}  // namespace engine
