/*
 * Fills the panel with an offer and readies the buy request for it, then closes the panel once an
 * order has come. Sending the request is left to others.
 */
#include "commerce/HouseAndGroundUI.h"

#include "engine/text/Format.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"
#include "ui/AppConstants.h"

namespace zevrin::commerce {

void HouseAndGroundUI::Setup(const map::HouseAndGroundData& offer) {
  _nameText->text = offer.name;
  _descText->text = offer.description;
  _parcText->text = offer.plots;
  _costText->text = offer.price + " ZVN";
  _houseAndGroundBuy->ProductId = offer.id;
  // The next scene is set when the offer is shown, not when it is bought. Without a config this
  // step is left out.
  if (const auto& config = session::ZevConfig::Instance) {
    config->SetNextSceneName(offer.virtual_space_id);
  }
  _child->SetActive(true);
  // Also without a picture, so that the last offer's doesn't stay.
  if (_textureDownloader) _textureDownloader->DownloadOrApplyFromCache(offer.image_url);
}

void HouseAndGroundUI::OnHouseBuySuccess(const map::HouseAndGroundBuyData& order) {
  engine::LogInfo("[HouseAndGroundUI]: OnHouseBuy Success with name: " + order.name, this);
  // An id of 0 counts as no order: the person is told of an error and the panel stays open.
  if (order.id == 0)
    return session::ShowToast(ui::NotificationType::Failed, ui::AppConstants::Error);
  session::ShowToast(ui::NotificationType::Success, ui::AppConstants::PaymentSuccess);
  _child->SetActive(false);
}

// Only logs; the panel stays open.
void HouseAndGroundUI::OnHouseBuyError(engine::WebResult result, const std::string& error) {
  engine::LogInfo(
      engine::Format("[HouseAndGroundUI]: OnHouseBuy Error type: {0}! message: {1}", result, error),
      this);
}

}  // namespace zevrin::commerce
