/*
 * Looks the text up afresh whenever its table entry, its arguments or the language changes, and
 * hands it to the label and the event. It listens for a new language only while enabled.
 */
#include "engine/ui/LocalizedText.h"

#include "engine/platform/Locales.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"

namespace engine {

void LocalizedText::Refresh() {
  if (!text.table || text.entry.empty()) return;
  const std::string now = text.Text();
  if (auto* label = Owner().Get<Label>()) label->text = now;
  OnUpdate.Raise(now);
}

void LocalizedText::SetText(const LocalizedString& other) {
  text = other;
  Refresh();
}

void LocalizedText::SetEntry(const std::string& entry) {
  text.entry = entry;
  Refresh();
}

void LocalizedText::SetArguments(const std::vector<std::string>& arguments) {
  text.arguments = arguments;
  Refresh();
}

void LocalizedText::WhenEnabled() {
  listener_ = Locales::Changed().Add([this] { Refresh(); });
  // The language may have changed while nobody listened.
  Refresh();
}

void LocalizedText::WhenDisabled() {
  Locales::Changed().Remove(listener_);
}

}  // namespace engine
