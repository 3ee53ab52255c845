/*
 * Keeps the number of the chosen option, shows its text in the caption and fills the list with
 * copies of the template while it is open. A click on a copy leads to Choose, which closes the
 * list and sets the value. Whether there are copies in items_ is what tells open from closed. The
 * number is stored as it was given, and Value limits it to the options that exist.
 */
#include "engine/ui/Dropdown.h"

#include "engine/ui/EventSystem.h"

namespace engine {
namespace {

/// An option in the open list. That may open right under the pointer, and whoever clicks twice on
/// the dropdown hasn't chosen.
class DropdownItem : public Component, public ClickHandler, public Weighty {
 public:
  Ref<Dropdown> dropdown;
  int option = 0;

  void OnPointerClick(const PointerEvent& event) override {
    if (event.button == MouseButton::Left) dropdown->Choose(option);
  }
  bool MustBeSeen() const override { return true; }
};

}  // namespace

int Dropdown::Value() const {
  // With three options a stored 7 gives 2. With none the upper limit is -1, and the outer max
  // makes that 0.
  return std::max(0, std::min(value_, static_cast<int>(options.size()) - 1));
}

void Dropdown::SetValue(int value) {
  const int before = Value();
  SetSilently(value);
  // Compares the limited values: with three options, going from 2 to 7 raises nothing.
  if (Value() != before) OnValueChanged.Raise(Value());
}

void Dropdown::SetSilently(int value) {
  // Not limited here, so that a value set before its options takes effect once AddOptions brings
  // them.
  value_ = value;
  if (!caption) return;
  caption->text = options.empty() ? placeholder_ : options[static_cast<std::size_t>(Value())];
}

void Dropdown::ClearOptions() {
  options.clear();
  SetSilently(0);
}

void Dropdown::AddOptions(const std::vector<std::string>& added) {
  options.insert(options.end(), added.begin(), added.end());
  SetSilently(value_);
}

void Dropdown::SetPlaceholder(std::string text) {
  placeholder_ = std::move(text);
  SetSilently(value_);
}

void Dropdown::Open() {
  // Removes copies from an earlier opening, or the options would be listed twice.
  Close();
  if (!list || !itemTemplate) return;
  itemTemplate->SetActive(false);
  // Walks a copy, so that the loop stays valid if code on an item changes the options.
  for (const std::string& option : std::vector(options)) {
    SceneObject& item = Copy(*itemTemplate, itemTemplate->GetTransform().Parent());
    if (auto* label = item.GetDownwards<Label>(Seen::All)) label->text = option;
    auto& choice = item.Add<DropdownItem>();
    choice.dropdown = this;
    // The number of items made so far: 0 for the first.
    choice.option = static_cast<int>(items_.size());
    item.SetActive(true);
    items_.push_back(&item);
  }
  list->SetActive(true);
}

void Dropdown::Close() {
  if (list) list->SetActive(false);
  // The list is emptied before anything is destroyed, so the dropdown already counts as closed.
  for (const auto& item : std::exchange(items_, {})) Destroy(item.Get());
}

void Dropdown::OnPointerClick(const PointerEvent& event) {
  if (!IsInteractable() || event.button != MouseButton::Left) return;
  items_.empty() ? Open() : Close();
}

void Dropdown::Choose(int option) {
  if (!IsInteractable()) return;
  // Closes first, so that whoever hears of the new value finds the list closed.
  Close();
  SetValue(option);
}

void Dropdown::WhenEnabled() {
  Close();
  SetSilently(value_);
}

void Dropdown::EachFrame() {
  // A press elsewhere selects something else.
  const SceneObject* selected = EventSystem::Selected();
  // The list lies below this object, so a selection within it counts as use as well.
  const bool isInUse = selected && selected->GetTransform().IsBelowOrSame(GetTransform());
  if (!items_.empty() && !isInUse) Close();
}

void Dropdown::WhenDisabled() {
  Close();
  Selectable::WhenDisabled();
}

}  // namespace engine
