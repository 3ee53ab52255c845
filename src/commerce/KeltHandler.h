#pragma once
#include "commerce/BatteryRequests.h"
#include "engine/scene/Types.h"

namespace zevrin::commerce {

/// The way into the battery program: the scene shows its screen when somebody opens it. It sends
/// the program's requests; the scene leads their answers to that screen.
class KeltHandler : public engine::Component {
 public:
  inline static engine::Ref<KeltHandler> Instance;  // the last that came to run

  engine::Event<> keltOpen;
  engine::Event<> keltDataLoaded;     // both the totals and the statistics
  engine::Event<bool> onHarvest;      // whether it was done; after a failure, too
  engine::Event<bool> onActivateAll;  // the same, also for a single battery
  // None: one of its own.
  engine::Ref<BatteriesGetApiRequest> batteriesGetRequest;
  engine::Ref<BatteriesMoreGetRequest> batteriesPageGetRequest;
  engine::Ref<BatteriesStatisticsGetApiRequest> batteriesStatisticsGetRequest;
  engine::Ref<BatteriesHarvestPostRequest> harvestPostRequest;
  engine::Ref<BatteryActivatePostRequest> activateOneRequest;
  engine::Ref<BatteriesActivateAllPostRequest> activateAllPostRequest;

  bool IsCurrentRequestPageForActive = false;
  bool IsPageLoading = false;
  bool IsUpdating = false;  // a harvest or an activation is under way: no activation is sent
  UserBatteriesInfo userBatteriesInfo;  // the last totals

  /// Loads all for somebody who has signed in.
  void OpenKelt();
  void LoadAll();
  void LoadPage(bool isActiveBatteries, int page);
  void Harvest();
  void ActivateOne(int id);
  void ActivateAll();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void ListenToAll(bool listens);
  void OnBatteries(const BatteriesResponse& response);
  void OnStatistics();
  void CheckLoaded();
  void OnPage() { IsPageLoading = false; }
  void OnPageError(engine::WebResult result, const std::string& error);
  void OnHarvested();
  void OnHarvestError(engine::WebResult result, const std::string& error);
  void OnActivated();
  void OnActivationError(engine::WebResult result, const std::string& error);
  void OnErrorCommon(engine::WebResult result, const std::string& error);

  bool isBatteriesGet_ = false;
  bool isStatisticsGet_ = false;
};
BOOST_DESCRIBE_STRUCT(KeltHandler, (),
                      (keltOpen, keltDataLoaded, onHarvest, onActivateAll, batteriesGetRequest,
                       batteriesPageGetRequest, batteriesStatisticsGetRequest, harvestPostRequest,
                       activateOneRequest, activateAllPostRequest, OpenKelt, LoadAll, LoadPage,
                       Harvest, ActivateOne, ActivateAll))

}  // namespace zevrin::commerce
