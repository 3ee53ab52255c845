#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

namespace engine {

/// One of several texts, chosen from a list that opens with a click.
class Dropdown : public Selectable, public ClickHandler {
 public:
  Event<int> OnValueChanged;
  std::vector<std::string> options;
  Ref<Label> caption;     // shows the chosen one
  Ref<SceneObject> list;  // seen while it is open; below this object
  /// An object in the list with a label. There is a copy for each option.
  Ref<SceneObject> itemTemplate;

  int Value() const;  // counts from 0
  /// Raises the event when that is new.
  void SetValue(int value);
  void SetSilently(int value);

  /// None of these raises the event.
  void ClearOptions();
  void AddOptions(const std::vector<std::string>& added);

  /// What the caption says while there is nothing to choose.
  void SetPlaceholder(std::string text);

  void Open();
  void Close();
  /// As a click in the open list does.
  void Choose(int option);

  void OnPointerClick(const PointerEvent& event) override;

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  int value_ = 0;  // as it was set, perhaps before the options
  std::string placeholder_;
  std::vector<Ref<SceneObject>> items_;
};
BOOST_DESCRIBE_STRUCT(Dropdown, (Selectable),
                      (OnValueChanged, options, caption, list, itemTemplate, ClearOptions,
                       AddOptions, SetPlaceholder, Open, Close))

}  // namespace engine
