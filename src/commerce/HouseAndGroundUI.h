#pragma once
#include "commerce/BuyRequests.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"
#include "map/HouseRecords.h"
#include "ui/media/CachedTextureDownloader.h"

namespace zevrin::commerce {

/// Shows a house that is sold with its land, and prepares its purchase.
class HouseAndGroundUI : public engine::Component {
 public:
  inline static engine::Ref<HouseAndGroundUI> Instance;

  engine::Ref<engine::SceneObject> _child;  // what is seen of it
  engine::Ref<engine::Label> _nameText, _descText, _parcText, _costText;
  engine::Ref<ui::media::CachedTextureDownloader> _textureDownloader;
  engine::Ref<HouseAndGroundBuyApiRequest> _houseAndGroundBuy;

  /// The offer's space becomes the next scene.
  void Setup(const map::HouseAndGroundData& offer);
  /// For the buy request, in a scene without a payment handler.
  void OnHouseBuySuccess(const map::HouseAndGroundBuyData& order);
  void OnHouseBuyError(engine::WebResult result, const std::string& error);

 protected:
  void WhenCreated() override { Instance = this; }
};
BOOST_DESCRIBE_STRUCT(HouseAndGroundUI, (),
                      (_child, _nameText, _descText, _parcText, _costText, _textureDownloader,
                       _houseAndGroundBuy, Setup, OnHouseBuySuccess, OnHouseBuyError))

}  // namespace zevrin::commerce
