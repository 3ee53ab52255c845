#pragma once
#include <algorithm>
#include <boost/describe/enum.hpp>
#include <stdexcept>
#include <vector>

#include "engine/core/Ref.h"
#include "ui/BasePanelUI.h"

namespace zevrin::ui {

enum class ShowStatus : int { Show, Hide };
BOOST_DESCRIBE_ENUM(ShowStatus, Show, Hide)

/// Shows one of several panels of a kind, or several at once, by their places in a list. Places
/// that the list doesn't have are ignored, and so are panels that have gone.
template <class Panel>
class GenericPanelHandlerUI : public engine::Component {
 public:
  bool AllowMultiplePanels = false;
  std::vector<engine::Ref<Panel>> panels;
  bool isStartWithPanel = true;
  int startActiveIndex = 0;

  void EnablePanel(int index) {
    if (!IsPlace(index) || !panels[static_cast<std::size_t>(index)]) return;
    if (!AllowMultiplePanels && !shown_.empty()) DisablePanel(shown_.front());
    SetPanel(index, true);
    shown_.push_back(index);
  }

  void DisablePanel(int index) {
    if (!IsPlace(index)) return;
    SetPanel(index, false);
    const auto found = std::ranges::find(shown_, index);
    if (found != shown_.end()) shown_.erase(found);
  }

  /// Hides all that is shown, or brings it back.
  void ApplyShowStatus(ShowStatus showStatus) {
    switch (showStatus) {
      case ShowStatus::Hide:
        return HideAll();
      case ShowStatus::Show:
        for (int i = 0; IsPlace(i); ++i) {
          if (std::ranges::find(shown_, i) != shown_.end()) SetPanel(i, true);
        }
        return;
    }
    throw std::out_of_range("showStatus");
  }

 protected:
  void WhenCreated() override {
    shown_.clear();
    HideAll();
    if (isStartWithPanel) EnablePanel(startActiveIndex);
  }

  virtual void SetPanel(int index, bool isActive) {
    const auto panel = panels.at(static_cast<std::size_t>(index));
    if (panel) panel->SetPanel(isActive);
  }

 private:
  bool IsPlace(int index) const { return index >= 0 && index < std::ssize(panels); }
  void HideAll() {
    for (int i = 0; IsPlace(i); ++i) SetPanel(i, false);
  }

  std::vector<int> shown_;  // from the oldest; one that was enabled twice stands there twice
};

}  // namespace zevrin::ui
