#pragma once
#include "commerce/CartRequests.h"
#include "map/BuildingModeBehaviour.h"
#include "session/AuthPopUp.h"

namespace zevrin::commerce {

/// Keeps the cart and the plots that are chosen on the map the same: what people choose there goes
/// into the cart, and what the backend says is in it is chosen there. While it asks the backend,
/// nothing can be chosen.
class CartHandler : public engine::Component {
 public:
  engine::Event<> OnCartListRequested;
  engine::Event<CartListResponse> OnCartListRecieved;  // whenever it may have changed
  engine::Ref<map::BuildingModeBehaviour> buildingModeBehaviour;
  engine::Ref<session::AuthPopUpCall> authPopUpCaller;
  engine::Ref<CartListGetApiRequest> listGetRequest;
  engine::Ref<CartAddParcelApiRequest> addParcelRequest;
  engine::Ref<CartDeleteParcelApiRequest> deleteParcelRequest;

  void OnUserLogIn() { RefreshCart(); }
  void OnUserLogOut();
  void RefreshCart();
  /// Takes a plot out, if it is chosen on the map.
  void DeleteParcel(const map::Parcel& parcel);

  bool IsRefreshRequestInProgress() const { return isRefreshRequestInProgress_; }
  void SetIsRefreshRequestInProgress(bool inProgress);

  /// What the backend has said last.
  const CartListResponse& LastResponse() const { return lastResponse_; }

  static int GetResponseParcelsCount(const CartListResponse& response);

 protected:
  void WhenEnabled() override { ListenToAll(true); }
  void WhenDisabled() override;
  void WhenFocusChanged(bool focused) override;

 private:
  void ListenToAll(bool listens);
  void Send(session::RequestSender& request);
  bool IsInCart(const map::Parcel& parcel) const;

  void OnParcelSelected(const map::Parcel& parcel);
  void OnParcelDiselected(const map::Parcel& parcel);
  engine::Routine AskToSignIn();

  void OnList(const CartListResponse& response);
  void Publish(const CartListResponse& response);
  void OnListError(engine::WebResult result, const std::string& error);
  void OnAddError(engine::WebResult result, const std::string& error) {
    OnChangeError("OnAddParcelRequestError", result, error);
  }
  void OnDeleteError(engine::WebResult result, const std::string& error) {
    OnChangeError("OnDeleteParcelRequestError", result, error);
  }
  void OnChangeError(const char* what, engine::WebResult result, const std::string& error);

  bool isRefreshRequestInProgress_ = false;
  CartListResponse lastResponse_;
};
BOOST_DESCRIBE_STRUCT(CartHandler, (),
                      (OnCartListRequested, OnCartListRecieved, buildingModeBehaviour,
                       authPopUpCaller, listGetRequest, addParcelRequest, deleteParcelRequest,
                       OnUserLogIn, OnUserLogOut, RefreshCart, DeleteParcel))

}  // namespace zevrin::commerce
