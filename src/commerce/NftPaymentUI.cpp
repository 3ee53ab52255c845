/*
 * Switches the payment panel between its groups and opens the stored link on a click, so
 * SetLinkUrl() has to come before that click.
 */
#include "commerce/NftPaymentUI.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::commerce {

void NftPaymentUI::WhenCreated() {
  linkButton->OnClick.Add(this, &NftPaymentUI::OpenLink);
}

// Tells each group on every call, so the one shown before is hidden without being remembered.
void NftPaymentUI::ShowGroup(NftPayGroupType type) {
  imageFrameHolder->SetActive(type != NftPayGroupType::CongratsTitle);
  descriptionHolder->SetActive(type != NftPayGroupType::CongratsTitle);
  choosePaymentGroup->Show(type == NftPayGroupType::ChoosePayment);
  merchantLinkGroup->Show(type == NftPayGroupType::MerchantLink);
  alreadyOwnedGroup->Show(type == NftPayGroupType::AlreadyOwned);
  congratsGroup->Show(type == NftPayGroupType::CongratsTitle);
  showErrorGroup->Show(type == NftPayGroupType::ShowError);
}

void NftPaymentUI::ShowLoadingCurtain(bool shown) {
  loadingCurtain->SetActive(shown);
}

}  // namespace zevrin::commerce
