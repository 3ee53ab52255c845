#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "engine/core/Ref.h"
#include "ui/BasePanelUI.h"

namespace zevrin::ui {

/// Keeps panels under names and shows one at a time. A name that it doesn't know throws
/// std::out_of_range.
class BaseCanvasUI : public engine::Component {
 public:
  virtual void Show(std::string id);
  virtual void ShowSingle(std::string id) { Show(id); }
  /// The one before: two calls lead back.
  virtual void ShowPrevious();
  virtual void Hide(std::string id);
  virtual void HideAll();

  /// Throws std::invalid_argument for a name that is taken.
  virtual void AddPanel(std::string id, engine::Ref<BasePanelUI> panel);
  virtual void RemovePanel(std::string id);  // leaves it as it looks

  const std::vector<std::string>& ActivePanels() const { return activePanels_; }
  const std::string& PreviousPanel() const { return previousPanel_; }

 protected:
  /// Forgets all panels.
  void Initialize() { panels_.emplace(); }

 private:
  engine::Ref<BasePanelUI> Find(const std::string& id) const;

  using Panels = engine::OrderedMap<std::string, engine::Ref<BasePanelUI>>;
  std::optional<Panels> panels_;
  std::vector<std::string> activePanels_;
  std::string previousPanel_, currPanel_;
};

}  // namespace zevrin::ui
