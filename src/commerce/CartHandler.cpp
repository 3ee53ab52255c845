/*
 * Carries choices on the map to the backend and the backend's cart back to the map. A choice
 * becomes an add or delete request, and Send locks selection until an answer or an error arrives.
 * Answers end in Publish, which stores the cart, tells the listeners and unlocks; the answer to a
 * list request also renews the selection on the map. Choices are compared with lastResponse_, so a
 * plot already in it isn't added again and one that isn't in it isn't deleted.
 */
#include "commerce/CartHandler.h"

#include "engine/platform/Application.h"
#include "engine/scene/Listen.h"
#include "engine/text/Format.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce {

using engine::Format, engine::LogInfo;
using map::Parcel;
using session::ZevConfig;

// The flag is cleared by hand because no answer reaches this handler once it has stopped
// listening. Left true, it would keep RefreshCart() from sending after the handler is enabled
// again.
void CartHandler::WhenDisabled() {
  ListenToAll(false);
  SetIsRefreshRequestInProgress(false);
}

// Attaches and detaches in one place, so that both always cover the same events; references that
// aren't set are skipped. Answers to add and delete go straight to Publish rather than OnList, as
// the map already shows the choice that caused them.
void CartHandler::ListenToAll(bool listens) {
  if (auto* map = buildingModeBehaviour.Get()) {
    engine::Listen(listens, map->OnParcelSelected, this, &CartHandler::OnParcelSelected);
    engine::Listen(listens, map->OnParcelDiselected, this, &CartHandler::OnParcelDiselected);
  }
  if (auto* request = listGetRequest.Get()) {
    engine::Listen(listens, request->onSuccess, this, &CartHandler::OnList);
    engine::Listen(listens, request->onError, this, &CartHandler::OnListError);
  }
  if (auto* request = addParcelRequest.Get()) {
    engine::Listen(listens, request->onSuccess, this, &CartHandler::Publish);
    engine::Listen(listens, request->onError, this, &CartHandler::OnAddError);
  }
  if (auto* request = deleteParcelRequest.Get()) {
    engine::Listen(listens, request->onSuccess, this, &CartHandler::Publish);
    engine::Listen(listens, request->onError, this, &CartHandler::OnDeleteError);
  }
}

void CartHandler::WhenFocusChanged(bool focused) {
  if (focused) RefreshCart();
}

/// An answer that is still on its way is meant for the person who has gone.
void CartHandler::OnUserLogOut() {
  using Request = engine::Ref<session::RequestSender>;
  for (const Request& request :
       {Request(listGetRequest), Request(addParcelRequest), Request(deleteParcelRequest)}) {
    if (request) request->ForceStop();
  }
  // The empty cart published next replaces lastResponse_, so the next person's choices aren't
  // compared with the old one, and it releases the lock that a stopped request may have left.
  buildingModeBehaviour->DeselectAll();
  Publish({});
}

void CartHandler::RefreshCart() {
  if (engine::Application::IsQuitting() || !ZevConfig::IsLoggedIn()) return;
  // A refresh asked for while another request is awaited is dropped; that request's answer brings
  // the whole cart as well.
  if (!isRefreshRequestInProgress_) Send(*listGetRequest);
}

// Sends nothing itself: the request goes out from OnParcelDiselected, when the map reports the
// deselection.
void CartHandler::DeleteParcel(const Parcel& parcel) {
  buildingModeBehaviour->DeselectParcel(parcel, true);
}

/// What the request refuses to send is not waited for.
void CartHandler::Send(session::RequestSender& request) {
  request.Send();
  // Without a request on its way nothing would clear the flag, and the map would stay locked.
  if (!request.IsBusy()) return;
  SetIsRefreshRequestInProgress(true);
  OnCartListRequested.Raise();
}

void CartHandler::SetIsRefreshRequestInProgress(bool inProgress) {
  isRefreshRequestInProgress_ = inProgress;
  if (buildingModeBehaviour) buildingModeBehaviour->IsSelectAvailable = !inProgress;
}

int CartHandler::GetResponseParcelsCount(const CartListResponse& response) {
  return static_cast<int>(response.GetAllParcels().size());
}

// What people choose

bool CartHandler::IsInCart(const Parcel& parcel) const {
  // Kept in a local because GetAllParcels() returns a new vector each time, and both iterators
  // below must belong to the same one.
  const auto parcels = lastResponse_.GetAllParcels();
  return std::ranges::find(parcels, parcel.id, &Parcel::id) != parcels.end();
}

void CartHandler::OnParcelSelected(const Parcel& parcel) {
  if (!ZevConfig::IsLoggedIn()) {
    StartRoutine(AskToSignIn());
    return;
  }
  // This also stops plots that OnList chooses on the map from being sent back as new ones.
  if (IsInCart(parcel)) {
    return LogInfo(
        Format("[CartHandler] OnParcelSelectedListener parcel '{0}' already selected!", parcel.id),
        this);
  }
  LogInfo(Format("[CartHandler] OnParcel Selected Listener parcel id:{0} coords x:{1} y:{2}",
                 parcel.id, parcel.x, parcel.y),
          this);
  addParcelRequest->ParcelId = parcel.id;
  Send(*addParcelRequest);
}

engine::Routine CartHandler::AskToSignIn() {
  // The map is still reporting the selection when this starts, so the deselection waits until the
  // frame is over, and the pop-up comes a frame after it.
  co_await engine::EndOfFrame();
  buildingModeBehaviour->DeselectAll();
  co_await engine::EndOfFrame();
  authPopUpCaller->AuthPopUpEnableCall();
}

void CartHandler::OnParcelDiselected(const Parcel& parcel) {
  if (!ZevConfig::IsLoggedIn()) return;
  if (!IsInCart(parcel)) {
    return LogInfo(
        Format("[CartHandler] OnParcelDiselectedListner parcel '{0}' not in cart!", parcel.id),
        this);
  }
  LogInfo(Format("[CartHandler] OnParcel Diselected Listener parcel id:{0} coords x:{1} y:{2}",
                 parcel.id, parcel.x, parcel.y),
          this);
  deleteParcelRequest->ParcelId = parcel.id;
  Send(*deleteParcelRequest);
}

// What the backend says

void CartHandler::OnList(const CartListResponse& response) {
  // Must come before the selection below, so that IsInCart() already knows these plots.
  Publish(response);
  buildingModeBehaviour->DeselectAll();
  for (const auto& parcel : response.GetAllParcels()) {
    if (!buildingModeBehaviour->IsParcelSelected(parcel)) {
      buildingModeBehaviour->SelectParcel(parcel, false);
    }
  }
}

void CartHandler::Publish(const CartListResponse& response) {
  // Stored before the event, so listeners that ask LastResponse() get the new cart. The flag falls
  // last: whoever waits for it, as CartPaymentHandler does, then finds the new cart in place.
  lastResponse_ = response;
  OnCartListRecieved.Raise(response);
  LogInfo(Format("[CartHandler] OnCartListRecieved - list groups:{0}", response.data.size()), this);
  SetIsRefreshRequestInProgress(false);
}

void CartHandler::OnListError(engine::WebResult result, const std::string& error) {
  LogInfo(Format("[CartHandler] OnListGetRequestAnyError result:{0} error:{1}", result, error),
          this);
  // The last known cart stays as it was; only the lock is released.
  SetIsRefreshRequestInProgress(false);
}

/// The backend may have done it all the same.
void CartHandler::OnChangeError(const char* what, engine::WebResult result,
                                const std::string& error) {
  LogInfo(Format("[CartHandler] {0} result:{1} error:{2}", what, result, error), this);
  // Has to fall first, or RefreshCart() would return without sending. The fresh list then brings
  // the map back to what the backend really holds.
  SetIsRefreshRequestInProgress(false);
  RefreshCart();
}

}  // namespace zevrin::commerce
