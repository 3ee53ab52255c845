#pragma once
#include "engine/scene/Types.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutPart.h"

namespace zevrin::session::account {

enum class ViewEditUIState { Wait, View, Edit };
BOOST_DESCRIBE_ENUM(ViewEditUIState, Wait, View, Edit)

/// One text of somebody's account, which he can look at and change. A class for each such text
/// fetches and saves it.
class BaseEditProfileUI : public engine::Component {
 public:
  static constexpr auto emptyText = "None";

  engine::Ref<engine::SceneObject> viewGroup, editGroup, waitGroup;
  engine::Ref<engine::RectTransform> rectTransformToRefresh;
  engine::Ref<engine::ContentSizeFitter> sizeFitterToRefresh;
  engine::Ref<engine::Label> viewText;
  engine::Ref<engine::SceneObject> emptyNote;  // is seen in place of an empty text; none: "None" is
  engine::Ref<engine::Button> editButton, saveButton, cancelButton;
  engine::Ref<engine::InputField> inputField;
  engine::Ref<engine::Label> lengthText;
  int minLengthLimit = 40;
  int lengthLimit = 0;

  void SetView(ViewEditUIState state);

 protected:
  virtual void SaveButtonListener() = 0;
  virtual void OnInputFieldChanged(const std::string& text);
  /// They don't count towards the least length.
  virtual bool TakesBlanks() const { return false; }
  /// What the backend has.
  void ShowValue(const std::string& value);

  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Edit() { SetView(ViewEditUIState::Edit); }
  void View() { SetView(ViewEditUIState::View); }
};
BOOST_DESCRIBE_STRUCT(BaseEditProfileUI, (),
                      (viewGroup, editGroup, waitGroup, rectTransformToRefresh, sizeFitterToRefresh,
                       viewText, emptyNote, editButton, saveButton, cancelButton, inputField,
                       lengthText, minLengthLimit, lengthLimit, SetView))

}  // namespace zevrin::session::account
