/*
 * Loads and saves one address through two requests, whose answers arrive while the screen is
 * enabled. Either a loaded or a newly saved address passes through Show, which updates the view
 * and tells OnGetBSC.
 */
#include "commerce/wallet/BscProfileUI.h"

#include "engine/scene/Listen.h"
#include "engine/text/Format.h"

namespace zevrin::commerce::wallet {

void BscProfileUI::WhenEnabled() {
  BaseEditProfileUI::WhenEnabled();
  ListenToRequests(true);
}

void BscProfileUI::WhenDisabled() {
  BaseEditProfileUI::WhenDisabled();
  ListenToRequests(false);
}

void BscProfileUI::ListenToRequests(bool listens) {
  engine::Listen(listens, bscGetApiRequest, this, &BscProfileUI::OnAddress, &BscProfileUI::OnError);
  engine::Listen(listens, bscPostApiRequest, this, &BscProfileUI::OnAnswerToSave,
                 &BscProfileUI::OnError);
}

void BscProfileUI::Show(const std::string& address) {
  ShowValue(address);
  OnGetBSC.Raise(address);
}

void BscProfileUI::SaveButtonListener() {
  // A press during a save is dropped, so BscAddress still holds the address that was sent when
  // OnAnswerToSave shows it.
  if (bscPostApiRequest->IsBusy()) return;
  bscPostApiRequest->BscAddress = inputField->Text();
  bscPostApiRequest->Send();
}

/// The old address must not be seen again, should asking for the new one fail.
void BscProfileUI::OnAnswerToSave(const BscPostResponse& response) {
  // The request can succeed without the address being kept; then nothing is shown or announced as
  // saved.
  if (response.data.result != "ok") return;
  Show(bscPostApiRequest->BscAddress);
  OnSaved.Raise();
  bscGetApiRequest->Send();
}

void BscProfileUI::OnAddress(const BscGetResponse& response) {
  const BscData& data = response.data;
  engine::LogInfo(engine::Format("On BscGetSuccess\nid:{0}\nuser_id:{1}\nbsc_address:{2}\n",
                                 data.id, data.user_id, data.bsc_address),
                  this);
  Show(data.bsc_address);
}

void BscProfileUI::OnError(engine::WebResult result, const std::string& error) {
  engine::LogWarning(
      engine::Format("[BscProfileUI] bscGet request result: '{0}' error: '{1}'", result, error),
      this);
  // Reached when loading fails as well as when saving does.
  inputField->TypeAgain();
}

}  // namespace zevrin::commerce::wallet
