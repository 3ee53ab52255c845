#pragma once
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
