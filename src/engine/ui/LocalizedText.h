#pragma once
#include "engine/scene/Component.h"
#include "engine/ui/StringTable.h"

namespace engine {

/// Keeps the label on its object, and whoever listens, in the selected language.
class LocalizedText : public Component {
 public:
  Event<std::string> OnUpdate;
  LocalizedString text;

  /// Shows what `text` says now and raises the event, unless it names no entry yet. The others do
  /// so too.
  void Refresh();
  void SetText(const LocalizedString& text);
  void SetEntry(const std::string& entry);  // of the same table
  void SetArguments(const std::vector<std::string>& arguments);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  int listener_ = 0;
};
BOOST_DESCRIBE_STRUCT(LocalizedText, (), (OnUpdate, text, Refresh, SetText, SetEntry, SetArguments))

}  // namespace engine
