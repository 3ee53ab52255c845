/*
 * Three screens around the second factor, each listening to its requests while enabled. Turning it
 * on takes the longest path: the current state is looked up, a secret is requested if needed, and
 * the secret is handed to the request that will confirm it.
 */
#include "commerce/wallet/DoubleAuthScreens.h"

#include "commerce/wallet/WalletTexts.h"
#include "engine/scene/Listen.h"
#include "session/AbstractZevAPIRequest.h"

namespace zevrin::commerce::wallet {

using engine::WebResult;
namespace account = session::account;

void ZevDoubleAuthInit::WhenEnabled() {
  // Listening comes first, so that what Open() sets off finds its handlers in place.
  ListenToAll(true);
  StartRoutine(Open());
}

engine::Routine ZevDoubleAuthInit::Open() {
  // While the backend may have accepted the last secret, that secret and its picture stay visible
  // and no new one is requested, since the person may already depend on it.
  const bool isInDoubt = doubleAuthOnRequest->IsSecretInDoubt();
  if (!isInDoubt) {
    key->text.clear();
    qr->Owner().SetActive(false);
  }
  const auto look = account::DoubleAuthCheckApiRequest::Look();
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(look);
  // The turn-on request may have been sent during the wait above. A new secret now would replace
  // the one it is confirming.
  if (doubleAuthOnRequest->IsBusy()) co_return;  // it tells how that ends
  // Just a definite yes counts. If the lookup gave no answer, the screen goes on as if the factor
  // were off.
  if (account::DoubleAuthCheckApiRequest::IsOn(look) == true) {
    doubleAuthOnRequest->TakeAsDone();
  } else if (!isInDoubt) {
    doubleAuthInitRequest->Send();
  }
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
  // The label and the turn-on request get the same secret, so a typed code is checked against what
  // was shown.
  key->text = doubleAuthOnRequest->Secret = response.data.secret;
  doubleAuthOnRequest->QR = response.data.qr;
  if (!response.data.qr.empty()) imageDownloader->DownloadOrApplyFromCache(response.data.qr);
}

void ZevDoubleAuthInit::OnInitError(WebResult result, const std::string& error) {
  LogFailure(*this, "Zev Login Request", result, error);
  // Deactivating the object also disables this component, which ends its listening.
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
  // Exactly one of the two buttons is seen after an answer; a failed check leaves both as they
  // were.
  _buttonOn->SetActive(!response.data);
  _buttonOff->SetActive(response.data);
}

void AboutTabDoubleAuthCheck::OnError(WebResult result, const std::string& error) {
  LogFailure(*this, "2fa Check Request", result, error);
}

}  // namespace zevrin::commerce::wallet
