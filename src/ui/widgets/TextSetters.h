#pragma once
#include <string>
#include <vector>

#include "engine/scene/MemberReference.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"

// What puts values into the label on its object. A `textFormat` has the value as {0}, see
// engine/text/Format.h; numbers are written as the person's culture does.

namespace zevrin::ui::widgets {

/// Something that shows a text.
class IText {
 public:
  virtual const std::string& Text() const = 0;
  virtual void SetText(const std::string& text) = 0;

 protected:
  ~IText() = default;
};

class TextSetter : public engine::Component, public IText {
 public:
  engine::Event<std::string> onTextChanged;
  std::string textFormat = "{0}";

  engine::Label& TextComponent() const;
  const std::string& Text() const override { return TextComponent().text; }
  /// The same text again does nothing.
  void SetText(const std::string& text) override;

  /// A number goes through the format, a text doesn't.
  virtual void SetTextValue(const engine::Value& value);
  void TestFloatValue() { SetTextValue(0.35f); }
};
BOOST_DESCRIBE_STRUCT(TextSetter, (), (onTextChanged, textFormat, SetTextValue, TestFloatValue))

class TextSetterTMPro : public TextSetter {
 public:
  engine::Event<> onTextChangedToEmpty;
  engine::Event<std::string> TextStringEvent;

  void SetText(const std::string& text) override;
  /// All go through the format: texts, flags, numbers, vectors and objects.
  void SetTextValue(const engine::Value& value) override;
  void SetTextValueFromTimespan(double timeSpanInSeconds);
  void CopyText(engine::Ref<engine::Label> reference) { SetText(reference->text); }
  void InvokeTextStringEvent() { TextStringEvent.Raise(Text()); }
};
BOOST_DESCRIBE_STRUCT(TextSetterTMPro, (TextSetter),
                      (onTextChangedToEmpty, TextStringEvent, SetTextValueFromTimespan, CopyText,
                       InvokeTextStringEvent))

/// Here a number is a text before it meets the format, so "{0:F2}" is no more than "{0}".
class SetText : public engine::Component {
 public:
  engine::Event<std::string> onTextSet;  // when it is another
  std::string textFormat = "{0}";

  void SetTextValue(const engine::Value& value);
};
BOOST_DESCRIBE_STRUCT(SetText, (), (onTextSet, textFormat, SetTextValue))

/// Shows what a field, property or method of somebody says, which must be a text.
class SetTextFromMember : public engine::Component {
 public:
  engine::MemberReference getMember;
  engine::Ref<IText> textTarget;  // none: the one on its object, or the label there
  bool onStart = false;
  bool onEnable = false;
  bool onUpdate = false;  // in each frame

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void UpdateText();
};
BOOST_DESCRIBE_STRUCT(SetTextFromMember, (), (getMember, textTarget, onStart, onEnable, onUpdate))

/// Makes buttons below its object, and tells the name of the one that is clicked.
class StringEventButtons : public engine::Component {
 public:
  engine::Event<std::string> OnButtonClickEvent;
  engine::Ref<engine::SceneObject> buttonTemplate;  // its first IText shows the name

  void AddButton(const std::string& buttonName);
  void ClearButtons();

 private:
  std::vector<engine::Ref<engine::SceneObject>> buttonList_;
};
BOOST_DESCRIBE_STRUCT(StringEventButtons, (),
                      (OnButtonClickEvent, buttonTemplate, AddButton, ClearButtons))

}  // namespace zevrin::ui::widgets
