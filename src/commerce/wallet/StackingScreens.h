#pragma once
#include "commerce/wallet/StackingRequests.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

// The screens of stacking. The scene sends the requests and leads their answers here.
namespace zevrin::commerce::wallet {

/// Shows the stakes and the profit that can be harvested.
class HarvestStackingUI : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> ZVNEarned;  // seen with the button, before a harvest
  engine::Ref<engine::Button> harvestButton;
  engine::Ref<engine::SceneObject> GoToBalanceButton, ZVNTransfered;  // the scene's, for afterwards
  engine::Ref<engine::Label> zVNAmountProfit;
  engine::Ref<engine::Label> myZVN, myUsd, myProfit, myProfitUsd;
  engine::Ref<engine::Label> otherZVN, otherUsd, otherProfit, otherProfitUsd;

  void Setup(const StackingGetResponse& response);
};
BOOST_DESCRIBE_STRUCT(HarvestStackingUI, (),
                      (ZVNEarned, harvestButton, GoToBalanceButton, ZVNTransfered, zVNAmountProfit,
                       myZVN, myUsd, myProfit, myProfitUsd, otherZVN, otherUsd, otherProfit,
                       otherProfitUsd, Setup))

/// Tells people how a harvest went.
class ZevHarvestCollect : public engine::Component {
 public:
  engine::Ref<BalanceStackingCollectRequest> balanceStackingCollectRequest;

 protected:
  void WhenEnabled() override { ListenToRequest(true); }
  void WhenDisabled() override { ListenToRequest(false); }

 private:
  void ListenToRequest(bool listens);
  void OnHarvest();
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ZevHarvestCollect, (), (balanceStackingCollectRequest))

/// How full a generator is.
class GeneratorWithFillUI : public engine::Component {
 public:
  engine::Ref<engine::Label> idText;
  engine::Ref<engine::Image> fillImage;

  void Setup(const std::string& fullness);
};
BOOST_DESCRIBE_STRUCT(GeneratorWithFillUI, (), (idText, fillImage))

/// A plot with its first five generators.
class GeneratorTemplateUI : public engine::Component {
 public:
  engine::Ref<engine::Label> idText, amountText;
  engine::Ref<GeneratorWithFillUI> generatorFillTemplate;
  engine::Ref<engine::Transform> holder;

  void Setup(const GeneratorsData& plot);
};
BOOST_DESCRIBE_STRUCT(GeneratorTemplateUI, (), (idText, amountText, generatorFillTemplate, holder))

/// Lists the plots that have generators.
class GeneratorsUI : public engine::Component {
 public:
  engine::Ref<GeneratorTemplateUI> generatorTemplate;
  engine::Ref<engine::Transform> holder;
  engine::Ref<engine::SceneObject> NothingHolder;  // seen when there are none

  void Setup(const GetGeneratorsResponse& response);
  void Clear();

 private:
  std::vector<engine::Ref<GeneratorTemplateUI>> generators_;
};
BOOST_DESCRIBE_STRUCT(GeneratorsUI, (), (generatorTemplate, holder, NothingHolder, Setup, Clear))

}  // namespace zevrin::commerce::wallet
