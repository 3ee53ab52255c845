#include "commerce/HouseAndGroundUI.h"

#include "session/ZevConfig.h"

namespace zevrin::commerce {

void HouseAndGroundUI::Setup(const map::HouseAndGroundData& offer) {
  _nameText->text = offer.name;
  _descText->text = offer.description;
  _parcText->text = offer.plots;
  _costText->text = offer.price + " ZVN";
  _houseAndGroundBuy->ProductId = offer.id;
  if (const auto& config = session::ZevConfig::Instance) {
    config->SetNextSceneName(offer.virtual_space_id);
  }
  _child->SetActive(true);
  if (!offer.image_url.empty()) _textureDownloader->DownloadOrApplyFromCache(offer.image_url);
}

}  // namespace zevrin::commerce
