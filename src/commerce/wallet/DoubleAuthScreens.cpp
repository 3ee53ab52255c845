#include "commerce/wallet/DoubleAuthScreens.h"

#include "commerce/wallet/WalletTexts.h"
#include "engine/scene/Listen.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/PlainRequests.h"
#include "session/Toast.h"
#include "ui/AppConstants.h"

namespace zevrin::commerce::wallet {

using engine::WebResult;
using ui::AppConstants, ui::NotificationType;
namespace account = session::account;

engine::Routine DoubleAuthScreen::ExplainRefusal(Request refused, bool isToBeOn) {
  auto check = session::BearerPost(session::ApiUrl(account::DoubleAuthCheckApiRequest::kPath), {});
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(check);
  const engine::Json isOn = session::ObjectIn(check)["data"];
  if (session::HasSucceeded(check) && isOn == engine::Json(isToBeOn)) {
    refused->TakeAsDone();
  } else {
    session::ShowToast(NotificationType::Failed, AppConstants::InvalidKey);
  }
}

void ZevDoubleAuthInit::WhenEnabled() {
  ListenToAll(true);
  key->text.clear();
  qr->Owner().SetActive(false);
  doubleAuthInitRequest->Send();
}

void ZevDoubleAuthInit::ListenToAll(bool listens) {
  engine::Listen(listens, doubleAuthInitRequest, this, &ZevDoubleAuthInit::OnInit,
                 &ZevDoubleAuthInit::OnInitError);
  engine::Listen(listens, doubleAuthOnRequest, this, &ZevDoubleAuthInit::OnTurnedOn,
                 &ZevDoubleAuthInit::OnTurnOnError);
  if (!imageDownloader) return;
  engine::Listen(listens, imageDownloader->onDownloaded, this, &ZevDoubleAuthInit::OnPicture);
}

void ZevDoubleAuthInit::OnInit(const account::DoubleAuthInitResponse& response) {
  key->text = doubleAuthOnRequest->Secret = response.data.secret;
  doubleAuthOnRequest->QR = response.data.qr;
  if (!response.data.qr.empty()) imageDownloader->DownloadOrApplyFromCache(response.data.qr);
}

void ZevDoubleAuthInit::OnInitError(WebResult result, const std::string& error) {
  LogFailure(*this, "Zev Login Request", result, error);
  Owner().SetActive(false);
}

void ZevDoubleAuthInit::OnPicture(engine::Ref<engine::Texture> picture) {
  qr->texture = picture;
  qr->Owner().SetActive(true);
}

void ZevDoubleAuthInit::OnTurnedOn(const account::DoubleAuthOnResponse& response) {
  LogOutcome(*this, "Zev 2fa turn on success with result: " + response.data.result);
}

void ZevDoubleAuthInit::OnTurnOnError(WebResult result, const std::string& error) {
  LogFailure(*this, "Zev 2fa turn on", result, error);
  if (doubleAuthOnRequest->outcome().kind != session::Outcome::Refused) return;
  StartRoutine(ExplainRefusal(doubleAuthOnRequest, true));
}

void ZevDoubleAuthOff::ListenToRequest(bool listens) {
  engine::Listen(listens, doubleAuthOffRequest, this, &ZevDoubleAuthOff::OnTurnedOff,
                 &ZevDoubleAuthOff::OnError);
}

void ZevDoubleAuthOff::OnTurnedOff(const account::DoubleAuthOffResponse& response) {
  LogOutcome(*this, "Zev 2fa turn off success with result: " + response.data.result);
}

void ZevDoubleAuthOff::OnError(WebResult result, const std::string& error) {
  LogFailure(*this, "Zev 2fa turn off", result, error);
  if (doubleAuthOffRequest->outcome().kind != session::Outcome::Refused) return;
  StartRoutine(ExplainRefusal(doubleAuthOffRequest, false));
}

void AboutTabDoubleAuthCheck::WhenEnabled() {
  ListenToRequest(true);
  doubleAuthCheckApiRequest->Send();
}

void AboutTabDoubleAuthCheck::ListenToRequest(bool listens) {
  engine::Listen(listens, doubleAuthCheckApiRequest, this, &AboutTabDoubleAuthCheck::OnCheck,
                 &AboutTabDoubleAuthCheck::OnError);
}

void AboutTabDoubleAuthCheck::OnCheck(const account::DoubleAuthCheckResponse& response) {
  _buttonOn->SetActive(!response.data);
  _buttonOff->SetActive(response.data);
}

void AboutTabDoubleAuthCheck::OnError(WebResult result, const std::string& error) {
  LogFailure(*this, "2fa Check Request", result, error);
}

}  // namespace zevrin::commerce::wallet
