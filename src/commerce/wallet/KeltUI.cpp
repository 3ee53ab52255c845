/*
 * Runs the battery screen: it chooses the view, fills two rows of tiles page by page and counts
 * the stored energy up each second. Opening shows the guest or loading view, and the loaded data
 * then brings the main one and asks for the first page. The statistics give the totals and empty
 * both rows, since pages are counted against those totals. From then on EachFrame() asks for more
 * when a row is scrolled to its end.
 */
#include "commerce/wallet/KeltUI.h"

#include <cmath>

#include "commerce/Rows.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Pages.h"
#include "engine/ui/LayoutPart.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce::wallet {

using engine::Format, engine::LogInfo;

namespace {

// Both the wait before a page is asked for again and the respite after the rows are emptied.
constexpr double kPause = 3;  // seconds

}  // namespace

void KeltUI::WhenCreated() {
  availableCount->text.clear();
  activatedCount->text.clear();
  // No holder equals null, so all three are hidden until the screen is opened.
  ShowView(nullptr);
  getUnitsButton->OnClick.Add(this, &KeltUI::GetUnitsListener);
  activateAllButton->OnClick.Add(this, &KeltUI::ActivateAllListener);
  harvestButton->OnClick.Add(this, &KeltUI::HarvestListener);
}

void KeltUI::SetPanel(bool isActive) {
  BasePanelUI::SetPanel(isActive);
  // Counting begins again only when data is loaded anew.
  if (!isActive) production_.Stop();
}

void KeltUI::ShowView(const engine::SceneObject* view) {
  for (const auto& holder : {guestHolder, loadingHolder, keltHolder}) {
    holder->SetActive(holder.Get() == view);
  }
  // It tells of a tile in the view that is being left or renewed.
  infoPanel->Owner().SetActive(false);
}

void KeltUI::GetUnitsListener() {
  engine::OpenPage(getUnitsLink.empty() ? session::ApiUrl("/batteries") : getUnitsLink);
}

void KeltUI::OnOpenListener() {
  SetPanel(true);
  ShowView((session::ZevConfig::IsLoggedIn() ? loadingHolder : guestHolder).Get());
}

void KeltUI::OnKeltDataLoadedListener() {
  ShowView(keltHolder.Get());
  ClearRows();  // of a page that has come before the statistics
  keltHandler->LoadPage(true, 1);
  // Data can be loaded again while the screen is open, and a second routine beside the first would
  // count each second twice.
  production_.Stop();
  production_ = StartRoutine(Produce());
}

void KeltUI::OnBatteriesListener(const BatteriesResponse& response) {
  const UserBatteriesData& totals = response.data.data;
  active_.batteries = totals.active.units;
  inactive_.batteries = totals.inactive.units;
  activatedCount->text = engine::ToText(active_.batteries);
  availableCount->text = engine::ToText(inactive_.batteries);
  const bool anyWaits = inactive_.batteries > 0;
  emptyInactivePlaceholder->SetActive(!anyWaits);
  getUnitsButton->Owner().SetActive(!anyWaits);
  activateAllButton->Owner().SetActive(anyWaits);

  produced_ = totals.balance.energy_produced;
  capacity_ = static_cast<float>(totals.factory.capacity);
  productionPerSecond_ = totals.balance.energy_per_second;
  constexpr float kFullScale = 600;  // energy an hour
  // 0.05 a second is 180 an hour, which fills 0.3 of the scale.
  const float speed = productionPerSecond_ * 60 * 60 / kFullScale;
  speedFillImg->SetFillAmount(speed);
  speedSlider->SetValue(speed);
  ShowStorage();
  // Takes away tiles of pages that came before these totals. If no page comes within the pause,
  // EachFrame() asks for the first one again.
  ClearRows();
}

void KeltUI::ClearRows() {
  // Only the total survives. Tiles, pages and the mark of the end start from nothing.
  active_ = {.batteries = active_.batteries};
  inactive_ = {.batteries = inactive_.batteries};
  nextPageAt_ = engine::Clock::Now() + kPause;
  RemoveRowsOf(*activeHolder);
  RemoveRowsOf(*inactiveHolder);
  engine::Copy(*emptyTemplate, activeHolder.Get()).SetActive(true);
}

void KeltUI::OnBatteriesPageListener(const BatteriesPageResponse& response) {
  // Read before LoadPage() below asks for the other row.
  const bool isActive = keltHandler->IsCurrentRequestPageForActive;
  const BatteriesPage& page = response.data;
  Row& row = isActive ? active_ : inactive_;
  if (row.tiles < row.batteries) {
    // Only entries that got a tile are counted, so a row can stay short of its total until an
    // empty page ends it.
    for (const auto& battery : page.data) row.tiles += AddTile(battery, isActive);
    LogInfo(Format("KeltUI Spawn {0} Batteries {1} to {2}", isActive ? "Activate" : "Intivate",
                   page.meta.from, page.meta.to),
            this);
    // LoadNextIfAtEnd() measures the width of the row, which must include the new tiles.
    engine::RebuildLayout(isActive ? *activeHolder : *inactiveHolder);
  }
  ++row.pages;
  row.hasEnded = page.data.empty();
  // The page has come, so the next may be asked for without a pause.
  nextPageAt_ = 0;
  // The first page of one row brings the first of the other. Later pages come by scrolling alone.
  if ((isActive ? inactive_ : active_).pages == 0) keltHandler->LoadPage(!isActive, 1);
}

bool KeltUI::AddTile(const BatteryData& battery, bool isActive) {
  // An empty battery gets no tile among those at work, nor an activated one among those that wait.
  if (isActive ? battery.fullness == 0 : battery.is_activated) return false;
  if (!isActive) {
    AddRow(inactiveTemplate, *inactiveHolder).SetId(battery.id);
    return true;
  }
  auto& tile = AddRow(activeTemplate, *activeHolder);
  // The panel can be gone by the time of a click, so it is held by a Ref and tested. The tile's
  // own button runs this.
  tile.Setup(battery, [self = engine::Ref<KeltUI>(this), battery, &tile] {
    if (self) self->ShowBatteryInfo(battery, tile.GetTransform());
  });
  return true;
}

void KeltUI::EachFrame() {
  if (!IsPanelEnabled() || !keltHolder->IsActive()) return;
  LoadNextIfAtEnd(active_, *activeHolder, true);
  LoadNextIfAtEnd(inactive_, *inactiveHolder, false);
}

void KeltUI::LoadNextIfAtEnd(const Row& row, const engine::RectTransform& holder, bool isActive) {
  if (row.hasEnded || row.tiles >= row.batteries) return;
  if (keltHandler->IsPageLoading || engine::Clock::Now() < nextPageAt_) return;
  // A row 1200 wide that has moved by 1000 has 200 left and waits; at 1200 it gets its next page.
  // A row without pages doesn't need to be scrolled.
  const float wayLeft = std::abs(holder.Size().x) - std::abs(holder.LocalPosition().x);
  if (row.pages > 0 && wayLeft > 0.001f) return;
  // Set before asking, as this runs each frame. If the page fails, the same number is asked for
  // after the pause.
  nextPageAt_ = engine::Clock::Now() + kPause;
  keltHandler->LoadPage(isActive, row.pages + 1);
  LogInfo(Format("KeltUI LoadNext page:{0}", row.pages + 1), this);
}

void KeltUI::ShowBatteryInfo(const BatteryData& battery, const engine::Transform& tile) {
  engine::Vector3 place = infoPanel->GetTransform().Position();
  // The panel moves sideways to the tile and keeps its own height.
  place.x = tile.Position().x;
  infoPanel->GetTransform().SetPosition(place);
  infoPanel->Setup(battery);
  infoPanel->Owner().SetActive(true);
}

engine::Routine KeltUI::Produce() {
  while (true) {
    // Waits first, so that a second's energy is added when that second has passed.
    co_await engine::Delay(1);
    produced_ += productionPerSecond_;
    ShowStorage();
  }
}

void KeltUI::ShowStorage() {
  // What is produced beyond the capacity is not counted, whether it comes from the backend or from
  // Produce().
  produced_ = std::min(produced_, capacity_);
  constexpr float kLeastShown = 0.01f;
  harvestButton->interactable = produced_ >= kLeastShown;
  harvestText->text = Format("<b>{0}</b> / {1}", EnergyText(produced_), EnergyText(capacity_));
  // Without a capacity the bar is empty, and nothing is divided by 0.
  harvestFillImage->SetFillAmount(capacity_ > 0 ? produced_ / capacity_ : 0);
  harvestBubble->SetActive(capacity_ > 0 && produced_ >= capacity_);
}

}  // namespace zevrin::commerce::wallet
