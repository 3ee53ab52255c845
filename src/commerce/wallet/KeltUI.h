#pragma once
#include "commerce/KeltHandler.h"
#include "commerce/wallet/KeltPieces.h"
#include "engine/ui/Slider.h"
#include "ui/BasePanelUI.h"

namespace zevrin::commerce::wallet {

/// The screen of the battery program. The scene leads the events of the handler and the answers of
/// its requests to the listeners here. Between two answers it counts the stored energy up itself.
class KeltUI : public ui::BasePanelUI {
 public:
  engine::Ref<KeltHandler> keltHandler;
  engine::Ref<engine::Label> availableCount, activatedCount;
  engine::Ref<engine::SceneObject> guestHolder, loadingHolder, keltHolder;  // one of them is seen
  engine::Ref<engine::Button> getUnitsButton, activateAllButton, harvestButton;
  engine::Ref<engine::Label> harvestText;
  engine::Ref<engine::Image> harvestFillImage;
  engine::Ref<engine::SceneObject> harvestBubble;  // the storage is full
  /// Rows that are scrolled sideways. One is at its end, and gets another page, when it has moved
  /// by its width: so its pivot is at its left, and its parent's at the right.
  engine::Ref<engine::RectTransform> inactiveHolder, activeHolder;
  engine::Ref<InactiveBattery> inactiveTemplate;
  engine::Ref<ActivatedBatteryUI> activeTemplate;
  engine::Ref<engine::SceneObject> emptyInactivePlaceholder;
  engine::Ref<engine::SceneObject> emptyTemplate;  // stands first in the active row
  engine::Ref<engine::Slider> speedSlider;
  engine::Ref<engine::Image> speedFillImg;
  engine::Ref<BatteryInfoUI> infoPanel;
  std::string getUnitsLink;  // the page where people get batteries; "": the backend's

  void SetPanel(bool isActive) override;
  void OnOpenListener();
  void OnForceUpdateListener() { keltHandler->OpenKelt(); }
  void OnKeltDataLoadedListener();
  void OnBatteriesListener(const BatteriesResponse& response);
  void OnBatteriesPageListener(const BatteriesPageResponse& response);
  void ShowBatteryInfo(const BatteryData& battery, const engine::Transform& tile);

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  struct Row {
    int batteries = 0;  // in all
    int tiles = 0;
    int pages = 0;
    bool hasEnded = false;  // a page has come without entries
  };

  void GetUnitsListener();
  void ActivateAllListener() { keltHandler->ActivateAll(); }
  void HarvestListener() { keltHandler->Harvest(); }
  void ShowView(const engine::SceneObject* view);
  void ClearRows();
  /// Answers whether it has got one.
  bool AddTile(const BatteryData& battery, bool isActive);
  void LoadNextIfAtEnd(const Row& row, const engine::RectTransform& holder, bool isActive);
  engine::Routine Produce();
  void ShowStorage();

  Row active_, inactive_;
  double nextPageAt_ = 0;  // a page that has not come is asked for again, but not at once
  float capacity_ = 0, produced_ = 0, productionPerSecond_ = 0;
  engine::RunningRoutine production_;
};
BOOST_DESCRIBE_STRUCT(KeltUI, (ui::BasePanelUI),
                      (keltHandler, availableCount, activatedCount, guestHolder, loadingHolder,
                       keltHolder, getUnitsButton, activateAllButton, harvestButton, harvestText,
                       harvestFillImage, harvestBubble, inactiveHolder, activeHolder,
                       inactiveTemplate, activeTemplate, emptyInactivePlaceholder, emptyTemplate,
                       speedSlider, speedFillImg, infoPanel, getUnitsLink, OnOpenListener,
                       OnForceUpdateListener, OnKeltDataLoadedListener, OnBatteriesListener,
                       OnBatteriesPageListener))

}  // namespace zevrin::commerce::wallet
