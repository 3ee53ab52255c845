#pragma once
#include "engine/ui/InputField.h"
#include "ui/PanelSwitch.h"

namespace zevrin::commerce::wallet {

/// A panel's button whose labels and images all have one colour for each state.
class MapPanelButtonUI : public ui::BasePanelButtonUI {
 public:
  std::vector<engine::Ref<engine::Label>> texts;
  std::vector<engine::Ref<engine::Image>> images;
  engine::Ref<engine::SceneObject> imageOn, imageOff;
  engine::Color enableColor, disabledColor;

  void SetButton(bool isActive) override;
  engine::Color GetColor(bool isActive) const { return isActive ? enableColor : disabledColor; }
};
BOOST_DESCRIBE_STRUCT(MapPanelButtonUI, (ui::BasePanelButtonUI),
                      (texts, images, imageOn, imageOff, enableColor, disabledColor))

/// Puts what a label says on the clipboard.
class CopyTextButton : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> _copyText;  // seen for a moment afterwards
  engine::Ref<engine::Label> _text;            // none: that of its own object, as is the next
  engine::Ref<engine::Button> _button;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Copy();
  void ShowMark(bool shown);
  void HideMark() { ShowMark(false); }
};
BOOST_DESCRIBE_STRUCT(CopyTextButton, (), (_copyText, _text, _button))

class PasteTextButton : public engine::Component {
 public:
  engine::Ref<engine::InputField> _inputFieldToPasteText;

  void PasteTextFromBuffer();
};
BOOST_DESCRIBE_STRUCT(PasteTextButton, (), (_inputFieldToPasteText, PasteTextFromBuffer))

}  // namespace zevrin::commerce::wallet
