/*
 * Turns values into text and puts it into labels. Formatted is the common path: ArgumentOf picks a
 * typed argument and FormatAll writes it for the current culture. The setters differ in what
 * passes through the format and in the events they raise. SetTextFromMember fetches a text at
 * chosen moments, and StringEventButtons makes named copies of a template and reports their
 * clicks.
 */
#include "ui/widgets/TextSetters.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "ui/ClickRelay.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

using namespace engine;

namespace {

/// As the first of these kinds that the value is of; else as it reads.
template <class Kind, class... Others>
FormatArgument ArgumentOf(const Value& value) {
  // Keeps the value's type, so that a specifier such as F2 has a number to work on. Each recursion
  // drops one kind, and plain text is the end of the list.
  if (const auto* exact = value.Exactly<Kind>()) return FormatArgument(*exact);
  if constexpr (sizeof...(Others) > 0) {
    return ArgumentOf<Others...>(value);
  } else {
    return FormatArgument(value.ToText());
  }
}

std::string Formatted(std::string_view format, const Value& value) {
  const auto argument =
      ArgumentOf<float, double, int, std::uint16_t, std::uint32_t, std::int64_t, std::uint64_t,
                 DateTime, TimeSpan, Vector2, Vector3, Vector4, Vector2Int, Vector3Int>(value);
  return FormatAll(format, {&argument, 1}, Culture::Current());
}

}  // namespace

Label& TextSetter::TextComponent() const {
  return Beside<Label>(*this);
}

void TextSetter::SetText(const std::string& text) {
  if (text == Text()) return;
  TextComponent().text = text;
  onTextChanged.Raise(text);
}

void TextSetter::SetTextValue(const Value& value) {
  SetText(value.GetKind() == Value::Kind::Text ? value.ToText() : Formatted(textFormat, value));
}

void TextSetterTMPro::SetText(const std::string& text) {
  // Worked out before the base call overwrites the old text. A label that was already empty raises
  // nothing.
  const bool empties = text.empty() && !Text().empty();
  TextSetter::SetText(text);
  if (empties) onTextChangedToEmpty.Raise();
}

void TextSetterTMPro::SetTextValue(const Value& value) {
  SetText(Formatted(textFormat, value));
}

void TextSetterTMPro::SetTextValueFromTimespan(double timeSpanInSeconds) {
  // To the millisecond: a float's last digits are noise.
  constexpr double kLongest = 9e14;
  // 2.5 seconds become 2500. The clamp comes before the conversion, so that a huge value still
  // fits the integer.
  const double milliseconds = std::clamp(Round(timeSpanInSeconds * 1000), -kLongest, kLongest);
  SetTextValue(TimeSpan(std::chrono::milliseconds(ToInteger<std::int64_t>(milliseconds))));
}

void SetText::SetTextValue(const Value& value) {
  // The inner result is a text, which is none of the kinds in Formatted, so the outer call inserts
  // it as it reads.
  const std::string text = Formatted(textFormat, Formatted("{0}", value));
  if (std::exchange(Beside<Label>(*this).text, text) != text) onTextSet.Raise(text);
}

void SetTextFromMember::WhenCreated() {
  if (!textTarget) textTarget = Owner().Get<IText>();
  // A label alone can't be a target, so it gets a TextSetter, which is an IText.
  if (!textTarget && Owner().Get<Label>()) textTarget = &Owner().Add<TextSetter>();
  if (!textTarget) {
    LogWarning("[SetTextFromMember] Please add proper component with IText interface", this);
  }
}

void SetTextFromMember::WhenEnabled() {
  if (onEnable) UpdateText();
}

void SetTextFromMember::WhenStarted() {
  if (onStart) UpdateText();
  // With neither flag nothing is left to do after the start.
  if (!onEnable && !onUpdate) SetEnabled(false);
}

void SetTextFromMember::EachFrame() {
  if (onUpdate) UpdateText();
}

void SetTextFromMember::UpdateText() {
  if (!getMember.IsAssigned()) {
    LogWarning("[SetTextFromMember] Member not assigned", this);
    // Switched off, so that the warning doesn't come again in each frame with onUpdate.
    return SetEnabled(false);
  }
  const Value value = getMember.Get();
  const auto* text = value.Exactly<std::string>();
  // A number isn't converted here: anything but a string throws.
  if (!text) throw std::invalid_argument(getMember.name + " is no text");
  textTarget->SetText(*text);
}

void StringEventButtons::AddButton(const std::string& buttonName) {
  SceneObject& copy = Copy(*buttonTemplate, &GetTransform());
  // Makes the copy active even if the template is kept switched off.
  copy.SetActive(true);
  buttonList_.push_back(&copy);
  // A list is often filled before it is shown; then nothing in it is active.
  const Seen seen = copy.IsActiveInHierarchy() ? Seen::Active : Seen::All;
  if (auto* caption = copy.GetDownwards<IText>(seen)) caption->SetText(buttonName);
  // The name is captured as a copy, so the click doesn't depend on the caller's string.
  ClickRelay::Add(Beside<Button>(copy.GetTransform()), this,
                  [this, buttonName] { OnButtonClickEvent.Raise(buttonName); });
}

void StringEventButtons::ClearButtons() {
  // The list is emptied before the first Destroy, and entries that are already gone are skipped.
  for (const auto& button : std::exchange(buttonList_, {})) {
    if (button) Destroy(button.Get());
  }
}

}  // namespace zevrin::ui::widgets
