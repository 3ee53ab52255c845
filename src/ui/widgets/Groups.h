#pragma once
#include <optional>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"

// What shows and hides objects together.

namespace zevrin::ui::widgets {

class ElementActiveToggleUI : public engine::Component {
 public:
  void Toggle() { Owner().SetActive(!Owner().IsActive()); }
};
BOOST_DESCRIBE_STRUCT(ElementActiveToggleUI, (), (Toggle))

class GameObjectsGroupHelper : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SceneObject>> objects;

  void Show() { SetActive(true); }
  void Hide() { SetActive(false); }
  void SetActive(bool isActive);
};
BOOST_DESCRIBE_STRUCT(GameObjectsGroupHelper, (), (objects, Show, Hide, SetActive))

/// Hides a part of its panel while the window is small, until the button for it is pressed.
class FoldAway : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> part;
  engine::Ref<engine::SceneObject> button;  // only there in a small window
  /// The shorter side of a window that has room for all, in units of the canvas.
  float smallest = 600;

  void Toggle() { part->SetActive(!part->IsActive()); }

 protected:
  void WhenEnabled() override { Fit(); }
  void EachFrame() override { Fit(); }

 private:
  void Fit();

  std::optional<bool> isSmall_;
};
BOOST_DESCRIBE_STRUCT(FoldAway, (), (part, button, smallest, Toggle))

/// A canvas group, and objects that come and go with it.
class GroupUI : public engine::Component {
 public:
  engine::Ref<engine::CanvasGroup> canvasGroup;  // none: the one on its object
  std::vector<engine::Ref<engine::SceneObject>> objToActivate;

  void SetActive(bool isActive);
};
BOOST_DESCRIBE_STRUCT(GroupUI, (), (canvasGroup, objToActivate, SetActive))

/// Shows one of such groups at a time.
class BaseGroupsUI : public engine::Component {
 public:
  std::vector<engine::Ref<GroupUI>> groups;

  void ShowGroup(int index);
};
BOOST_DESCRIBE_STRUCT(BaseGroupsUI, (), (groups, ShowGroup))

}  // namespace zevrin::ui::widgets
