#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/TextLayout.h"

namespace engine {

enum class LayoutAxis { Horizontal, Vertical };

/// Gives its object or the objects below it their sizes and places, before each frame is drawn and
/// when it is switched on.
class LayoutPart : public Component {
 public:
  virtual void LayOut(LayoutAxis axis) = 0;
  /// Everything has its place now.
  virtual void WhenLaidOut() {}

 protected:
  void WhenEnabled() override;
  RectTransform& GetRect() const { return dynamic_cast<RectTransform&>(GetTransform()); }
  /// Gives a rectangle a size, and puts its lower or left edge there in its parent's space.
  static void Put(RectTransform& rect, LayoutAxis axis, float edge, float size);
};

/// Lays out a rectangle and all below it at once, for code that needs the sizes now.
void RebuildLayout(RectTransform& rect);

/// Makes its object as large as the text or the group of objects that is on it.
class ContentSizeFitter : public LayoutPart {
 public:
  bool fitsWidth = false;
  bool fitsHeight = true;
  float leastHeight = 0;

  void LayOut(LayoutAxis axis) override;
};
BOOST_DESCRIBE_STRUCT(ContentSizeFitter, (), (fitsWidth, fitsHeight, leastHeight))

/// How its object behaves in the group above it.
class LayoutMember : public Component {
 public:
  /// Members with a share divide among them what the others leave of a row or column.
  float share = 0;
  bool isIgnored = false;  // it stays where its anchors put it
};
BOOST_DESCRIBE_STRUCT(LayoutMember, (), (share, isIgnored))

/// Puts the active objects directly below it one after the other. They keep their sizes, or have
/// them from fitters of their own.
class LayoutGroup : public LayoutPart {
 public:
  float spacing = 0;
  Vector2 paddingMin, paddingMax;  // at the left and below, at the right and above
  Alignment alignment = Alignment::UpperLeft;
  bool stretches = false;  // makes them as wide as a column is, or as high as a row

  void LayOut(LayoutAxis axis) override;
  /// What it needs for all of them.
  virtual float PreferredSize(LayoutAxis axis) const;

 protected:
  explicit LayoutGroup(LayoutAxis along) : along_(along) {}
  std::vector<RectTransform*> Members() const;

 private:
  LayoutAxis along_;
};
BOOST_DESCRIBE_STRUCT(LayoutGroup, (), (spacing, paddingMin, paddingMax, alignment, stretches))

class VerticalLayoutGroup : public LayoutGroup {
 public:
  VerticalLayoutGroup() : LayoutGroup(LayoutAxis::Vertical) {}
};
BOOST_DESCRIBE_STRUCT(VerticalLayoutGroup, (LayoutGroup), ())

class HorizontalLayoutGroup : public LayoutGroup {
 public:
  HorizontalLayoutGroup() : LayoutGroup(LayoutAxis::Horizontal) {}
};
BOOST_DESCRIBE_STRUCT(HorizontalLayoutGroup, (LayoutGroup), ())

/// Rows of equally wide members: as many columns as fit, and no more than these rows need.
class GridLayoutGroup : public LayoutGroup {
 public:
  float leastWidth = 100;  // of a column

  GridLayoutGroup() : LayoutGroup(LayoutAxis::Vertical) {}
  void LayOut(LayoutAxis axis) override;
  float PreferredSize(LayoutAxis axis) const override;

 private:
  float Room() const { return GetRect().Size().x - paddingMin.x - paddingMax.x; }
  std::size_t Columns(std::size_t members) const;
  std::vector<float> RowHeights(const std::vector<RectTransform*>& members) const;
};
BOOST_DESCRIBE_STRUCT(GridLayoutGroup, (LayoutGroup), (leastWidth))

}  // namespace engine
