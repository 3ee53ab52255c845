/*
 * Fills the tiles, the info panel and the chart of the battery screen from data that has already
 * come. Apart from InactiveBattery, which hands its id to the one KeltHandler, the pieces only
 * write into their own widgets. Sums of energy go through EnergyText(), so that they read alike
 * here and on the storage bar.
 */
#include "commerce/wallet/KeltPieces.h"

#include <algorithm>

#include "commerce/KeltHandler.h"
#include "commerce/Rows.h"
#include "ui/ClickRelay.h"
#include "ui/ShownNumber.h"

namespace zevrin::commerce::wallet {

std::string EnergyText(float energy) {
  // Parsed from plain decimal digits. Less than nothing reads as 0.
  const auto sum = engine::Decimal::Parse(engine::Format("{0:F18}", std::max(energy, 0.0f)));
  return sum ? ui::WriteSum(*sum) : engine::ToText(energy);
}

void ActivatedBatteryUI::Setup(const BatteryData& battery, std::function<void()> showInfo) {
  UpdateFullness(battery.fullness / 100);
  ui::ClickRelay::Add(*infoButton, this, std::move(showInfo));
}

void ActivatedBatteryUI::UpdateFullness(float fullness) {
  float begin = 0;
  for (const auto& pill : batteryPills) {
    // Of four pills, 0.5 lights three, whose shares begin at 0, 0.25 and 0.5. The first begins at
    // 0, so an empty battery needs the test of its own.
    pill->SetActive(fullness != 0 && fullness >= begin);
    begin += 1 / static_cast<float>(batteryPills.size());
  }
}

void BatteryInfoUI::Setup(const BatteryData& battery) {
  idTextComponent->text = engine::Format("#{0}", battery.id);
  producedTextComponent->text = EnergyText(battery.tokens_harvested);
  leftTextComponent->text =
      EnergyText(static_cast<float>(battery.tokens) - battery.tokens_harvested);
}

void InactiveBattery::InactiveListener() {
  KeltHandler::Instance->ActivateOne(batteryId);
}

void KeltScheduleUI::Setup(const BatteriesStatistics& statistics) {
  RemoveRowsOf(*energyHolder);
  const auto& days = statistics.data;
  std::vector<engine::Vector2> points;
  float x = 0;
  for (std::size_t i = 0; i < days.size(); ++i) {
    const bool isHarvest = days[i].is_harvest_day;
    if (isHarvest && i > 0) {
      // The line first rises to the height of the day before, then drops to 0 at the same x, which
      // draws an upright edge with the marker at its top.
      points.push_back({x, HeightOf(days[i - 1])});
      auto& marker = AddRow(energyTemplate, *energyHolder);
      marker.SetPivot(harvestIconPivot);
      marker.SetAnchoredPosition(points.back());
    }
    points.push_back({x, isHarvest ? 0 : HeightOf(days[i])});
    // With five days and a width of 1105 the points are 221 apart, and the last day is at 884.
    x += totalDist / static_cast<float>(days.size());
  }
  lineRend->SetPoints(std::move(points));
}

float KeltScheduleUI::HeightOf(const BatteriesStatisticsDay& day) const {
  if (day.storage_capacity <= 0) return 0;
  return totalHeight *
         engine::Clamp01(day.energy_produced / static_cast<float>(day.storage_capacity));
}

}  // namespace zevrin::commerce::wallet
