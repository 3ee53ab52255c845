#pragma once
#include <functional>

#include "commerce/BatteryRequests.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasLine.h"
#include "engine/ui/Label.h"

// What the screen of the battery program is made of.
namespace zevrin::commerce::wallet {

/// Written the way in which all sums are read: "1 250.50".
std::string EnergyText(float energy);

/// A battery at work, whose pills show how full it is.
class ActivatedBatteryUI : public engine::Component {
 public:
  engine::Ref<engine::Button> infoButton;
  std::vector<engine::Ref<engine::SceneObject>> batteryPills;

  void Setup(const BatteryData& battery, std::function<void()> showInfo);
  /// 0 to 1. A pill is seen as soon as its share has begun.
  void UpdateFullness(float fullness);
};
BOOST_DESCRIBE_STRUCT(ActivatedBatteryUI, (), (infoButton, batteryPills, UpdateFullness))

/// What a battery has given, and has left.
class BatteryInfoUI : public engine::Component {
 public:
  engine::Ref<engine::Label> idTextComponent, producedTextComponent, leftTextComponent;

  void Setup(const BatteryData& battery);
};
BOOST_DESCRIBE_STRUCT(BatteryInfoUI, (),
                      (idTextComponent, producedTextComponent, leftTextComponent))

/// A battery that waits. Wire its button to InactiveListener(), which activates it.
class InactiveBattery : public engine::Component {
 public:
  int batteryId = 0;

  void SetId(int id) { batteryId = id; }
  void InactiveListener();
};
BOOST_DESCRIBE_STRUCT(InactiveBattery, (), (batteryId, SetId, InactiveListener))

/// A chart of how full the storage has been, day by day, with a marker at each harvest.
class KeltScheduleUI : public engine::Component {
 public:
  engine::Ref<engine::CanvasLine> lineRend;
  engine::Ref<engine::RectTransform> energyTemplate;  // the marker
  engine::Ref<engine::Transform> energyHolder;
  float totalDist = 1105;
  float totalHeight = 0;
  engine::Vector2 harvestIconPivot{0.5f, 0};

  void OnStatisticsResponse(const BatteriesStatisticsResponse& response) { Setup(response.data); }
  void Setup(const BatteriesStatistics& statistics);

 private:
  float HeightOf(const BatteriesStatisticsDay& day) const;
};
BOOST_DESCRIBE_STRUCT(KeltScheduleUI, (),
                      (lineRend, energyTemplate, energyHolder, totalDist, totalHeight,
                       harvestIconPivot, OnStatisticsResponse))

}  // namespace zevrin::commerce::wallet
