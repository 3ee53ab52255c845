#pragma once
#include <string>
#include <vector>

#include "engine/ui/InputField.h"

// What labels and text fields do beside showing their texts.

namespace zevrin::ui::widgets {

/// Keeps the rectangle of the label on its object as large as the text.
class TextRectResizeHelper : public engine::Component {
 public:
  float padding = 10;
  bool controlWidth = false;
  bool controlHeight = false;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(TextRectResizeHelper, (), (padding, controlWidth, controlHeight))

/// Opens the address of a <link=...> that is clicked.
class TMProUGUIHyperlink : public engine::Component, public engine::ClickHandler {
 public:
  engine::Ref<engine::Label> textComponent;  // none: the one on its object

  void OnPointerClick(const engine::PointerEvent& event) override;
};
BOOST_DESCRIBE_STRUCT(TMProUGUIHyperlink, (), (textComponent))

/// Passes on what is submitted in the text field on its object.
class TMProOnSubmit : public engine::Component {
 public:
  engine::Event<std::string> onSubmit;
  engine::Event<> onAfterSubmit;

  /// As if Enter had been pressed: for a button that sends.
  void RaiseOnSubmitEvent();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Submit(std::string text);
};
BOOST_DESCRIBE_STRUCT(TMProOnSubmit, (), (onSubmit, onAfterSubmit, RaiseOnSubmitEvent))

/// Gives text fields and their placeholders a font when it is created.
class RoomsInputFieldTextFontSetter : public engine::Component {
 public:
  engine::Ref<engine::Font> font;
  std::vector<engine::Ref<engine::InputField>> inputFields;

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(RoomsInputFieldTextFontSetter, (), (font, inputFields))

/// One message of a conversation.
class ChatBubble : public engine::Component {
 public:
  engine::Ref<engine::Label> textName, textData;

  /// It is headed by the role, not by the author.
  void SetBubble(const std::string& role, const std::string& author, const std::string& text,
                 bool hidden);

  bool IsHidden() const { return isHidden_; }
  /// Switches its object.
  void SetHidden(bool hidden);

 private:
  bool isHidden_ = false;
};
BOOST_DESCRIBE_STRUCT(ChatBubble, (), (textName, textData, SetBubble))

}  // namespace zevrin::ui::widgets
