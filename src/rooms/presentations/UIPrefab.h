#pragma once
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"

namespace zevrin::rooms::presentations {

/// An item of a list in which one is selected, and some may be marked to be deleted.
class UIPrefab : public engine::Component {
 public:
  engine::Ref<engine::Button> _chooseButton;
  engine::Ref<engine::SceneObject> _selectedSign;
  bool MarkedOnDeletion = false;

  engine::SceneObject& SelectedSign() const { return *_selectedSign; }
  /// Selects it or not, at the end of the frame. A hidden one stays as it is.
  void SetPrefabActive(bool active) {
    if (Owner().IsActiveInHierarchy()) StartRoutine(SetPrefabActiveDelaed(active));
  }

  virtual engine::Routine SetPrefabActiveDelaed(bool active) = 0;
  virtual void DeleteMarkedPrefabContent() = 0;
};
BOOST_DESCRIBE_STRUCT(UIPrefab, (),
                      (_chooseButton, _selectedSign, MarkedOnDeletion, SetPrefabActive,
                       DeleteMarkedPrefabContent))

/// Such a list: the items that are below it when it is created, hidden ones too.
class UiPrefabHandler : public engine::Component {
 public:
  /// Selects one, and no other.
  void SetPrefabActive(engine::Ref<UIPrefab> enabledController);
  /// Tells each item again whether it is selected.
  void ReturnLastActive();
  void PreformDeletion();
  void RefreshDeletionMarks();

 protected:
  void WhenCreated() override;

  std::vector<engine::Ref<UIPrefab>> uiPrefabs_;
};
BOOST_DESCRIBE_STRUCT(UiPrefabHandler, (),
                      (SetPrefabActive, ReturnLastActive, PreformDeletion, RefreshDeletionMarks))

}  // namespace zevrin::rooms::presentations
