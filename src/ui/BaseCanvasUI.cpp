/*
 * Shows a panel by hiding all known ones and then switching on the one asked for. Hiding goes
 * through the virtual Hide, so an override sees each panel that goes. The names of the current and
 * the previous panel are kept, and ShowPrevious swaps them.
 */
#include "ui/BaseCanvasUI.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Console.h"

namespace zevrin::ui {

engine::Ref<BasePanelUI> BaseCanvasUI::Find(const std::string& id) const {
  if (!panels_ || !panels_->contains(id)) {
    throw std::out_of_range("There is no panel \"" + id + '"');
  }
  return panels_->at(id);
}

void BaseCanvasUI::Show(std::string id) {
  // Showing the same panel again must not make it its own previous one. After A and then B,
  // ShowPrevious gives A, with B as the previous one.
  if (currPanel_ != id) previousPanel_ = std::exchange(currPanel_, id);
  HideAll();
  if (std::ranges::find(activePanels_, id) == activePanels_.end()) activePanels_.push_back(id);
  Find(id)->SetPanel(true);
}

void BaseCanvasUI::ShowPrevious() {
  engine::LogInfo("ShowPrevious - " + previousPanel_);
  Show(previousPanel_);
}

void BaseCanvasUI::Hide(std::string id) {
  if (const auto panel = Find(id)) panel->SetPanel(false);  // the others outlive it
  std::erase(activePanels_, id);
}

void BaseCanvasUI::HideAll() {
  if (!panels_) return engine::LogError("Initialize BaseCanvasUI first!");
  const auto all = *panels_;  // whoever hears of it may take panels out
  for (const auto& [id, panel] : all) {
    if (panels_->contains(id)) Hide(id);
  }
}

void BaseCanvasUI::AddPanel(std::string id, engine::Ref<BasePanelUI> panel) {
  if (!panels_) panels_.emplace();
  if (!panels_->emplace(id, panel).second) {
    throw std::invalid_argument("There is a panel \"" + id + "\" already");
  }
}

void BaseCanvasUI::RemovePanel(std::string id) {
  if (panels_) panels_->erase(id);
}

}  // namespace zevrin::ui
