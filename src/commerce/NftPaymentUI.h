#pragma once
#include "commerce/ZevPaymentUI.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Label.h"

namespace zevrin::commerce {

enum class NftPayGroupType { ChoosePayment, MerchantLink, AlreadyOwned, CongratsTitle, ShowError };
BOOST_DESCRIBE_ENUM(NftPayGroupType, ChoosePayment, MerchantLink, AlreadyOwned, CongratsTitle,
                    ShowError)

/// The panel where something from the catalogue is bought: shows how far that has come, a group of
/// it at a time.
class NftPaymentUI : public engine::Component {
 public:
  engine::Ref<engine::CanvasGroup> choosePaymentGroup, merchantLinkGroup, alreadyOwnedGroup,
      congratsGroup, showErrorGroup;
  engine::Ref<ZevPaymentUI> zevPaymentUI;
  engine::Ref<engine::SceneObject> imageFrameHolder, descriptionHolder;  // not for congratulations
  engine::Ref<engine::Button> linkButton;  // opens the page where it is paid
  engine::Ref<engine::Label> errorText;
  engine::Ref<engine::SceneObject> loadingCurtain;

  void ShowGroup(NftPayGroupType type);
  void SetErrorText(const std::string& text) { errorText->text = text; }
  void SetLinkUrl(const std::string& url) { linkUrl_ = url; }
  void ShowLoadingCurtain(bool shown);

 protected:
  void WhenCreated() override;

 private:
  void OpenLink() { zevPaymentUI->webViewHandler->OpenWebView(linkUrl_); }

  std::string linkUrl_;
};
BOOST_DESCRIBE_STRUCT(NftPaymentUI, (),
                      (choosePaymentGroup, merchantLinkGroup, alreadyOwnedGroup, congratsGroup,
                       showErrorGroup, zevPaymentUI, imageFrameHolder, descriptionHolder,
                       linkButton, errorText, loadingCurtain, ShowGroup, SetErrorText, SetLinkUrl,
                       ShowLoadingCurtain))

}  // namespace zevrin::commerce
