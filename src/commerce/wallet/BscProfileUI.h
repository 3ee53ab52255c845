#pragma once
#include "session/BaseZevApiRequest.h"
#include "session/account/BaseEditProfileUI.h"

// The address of the person's own wallet on the BSC chain, which the backend keeps.
namespace zevrin::commerce::wallet {

struct BscData {
  int id = 0;
  int user_id = 0;
  std::string bsc_address;
  std::string created_at;
  std::string updated_at;
};
BOOST_DESCRIBE_STRUCT(BscData, (), (id, user_id, bsc_address, created_at, updated_at))
using BscGetResponse = session::ZevResponse<BscData>;

class BscGetApiRequest : public session::BaseZevApiBearerGetRequest<BscGetResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/bsc"); }
};
BOOST_DESCRIBE_STRUCT(BscGetApiRequest, (session::BaseZevApiBearerGetRequest<BscGetResponse>), ())

struct BscSetResult {
  std::string result;  // "ok" when it is kept
};
BOOST_DESCRIBE_STRUCT(BscSetResult, (), (result))
using BscPostResponse = session::ZevResponse<BscSetResult>;

class BscPostApiRequest : public session::BaseZevApiBearerPostRequest<BscPostResponse> {
 public:
  std::string BscAddress;

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/bsc"); }
  engine::WebForm CreateForm() override { return {{"bsc_address", BscAddress}}; }
  bool IsQueued() const override { return true; }  // the last choice counts
};
BOOST_DESCRIBE_STRUCT(BscPostApiRequest, (session::BaseZevApiBearerPostRequest<BscPostResponse>),
                      (BscAddress))

/// Shows the address and lets him change it. The scene sends the first request for it, and leads
/// back to the view when one has been saved.
class BscProfileUI : public session::account::BaseEditProfileUI {
 public:
  engine::Event<std::string> OnGetBSC;  // whenever it may be another one; "" when he has none
  engine::Event<> OnSaved;
  engine::Ref<BscGetApiRequest> bscGetApiRequest;
  engine::Ref<BscPostApiRequest> bscPostApiRequest;

 protected:
  void SaveButtonListener() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void ListenToRequests(bool listens);
  void Show(const std::string& address);
  void OnAnswerToSave(const BscPostResponse& response);
  void OnAddress(const BscGetResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(BscProfileUI, (session::account::BaseEditProfileUI),
                      (OnGetBSC, OnSaved, bscGetApiRequest, bscPostApiRequest))

}  // namespace zevrin::commerce::wallet
