/*
 * Fills the labels with the first item that a catalogue lookup brings. Enabling it listens first
 * and sends then, so that the answer finds its listener; disabling it stops the listening.
 */
#include "commerce/collectables/ZevNFTCatalogName.h"

#include "engine/scene/Listen.h"
#include "engine/text/Format.h"

namespace zevrin::commerce::collectables {

using engine::Format, engine::LogInfo;

void ZevNFTCatalogName::WhenEnabled() {
  ListenToRequest(true);
  getCatalogNameRequest->Send();
}

void ZevNFTCatalogName::ListenToRequest(bool listens) {
  if (!getCatalogNameRequest) return;
  engine::Listen(listens, getCatalogNameRequest->onSuccess, this, &ZevNFTCatalogName::OnSuccess);
  engine::Listen(listens, getCatalogNameRequest->onError, this, &ZevNFTCatalogName::OnError);
}

void ZevNFTCatalogName::OnSuccess(const NFTCatalogNameResponse& response) {
  // When nothing was found, the labels keep what they showed before.
  if (response.data.empty()) return;
  const auto& item = response.data.front();
  LogInfo(Format("[ZevNFTCatalogName]: Zev catalog name: {0}", item.id), this);
  for (const auto& label : {nftName, nftNameWarning, nftNameLabel}) label->text = item.name;
  // Written as the device's culture does it: 2.5 becomes "2,5" in German.
  price->text = Format(engine::Culture::Current(), "{0}", item.price_usd_sale);
  // The number may have been entered before the price came, so the field is made to report it once
  // more.
  inputZVNHandler->InvokeInputField();
}

void ZevNFTCatalogName::OnError(engine::WebResult result, const std::string& error) {
  LogInfo(Format("[ZevNFTCatalogName]: Zev catalog name request Error type:{0}! message:{1}",
                 result, error),
          this);
}

}  // namespace zevrin::commerce::collectables
