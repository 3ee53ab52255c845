#pragma once
#include <string>

#include "commerce/BuyRecords.h"
#include "content/LoadAllCatalogs.h"
#include "session/BaseZevApiRequest.h"

// The backend keeps what has been placed in a space, as one text that it doesn't look into.

namespace zevrin::rooms::meetups {

struct PlaceableJsonData {
  int id = 0;
  int virtual_space_id = 0;
  std::string objects_json;
  std::string created_at;
  std::string updated_at;
};
BOOST_DESCRIBE_STRUCT(PlaceableJsonData, (),
                      (id, virtual_space_id, objects_json, created_at, updated_at))
using PlaceableJsonResponse = session::ZevResponse<PlaceableJsonData>;

class GetPlaceableJson : public session::BaseZevApiGetRequest<PlaceableJsonResponse> {
 public:
  int ID = 0;  // of the space

 protected:
  std::string CreateUrl() override {
    return session::ApiUrl("/api/v1/virtual-space/constructor/?virtual_space_id=" +
                           std::to_string(ID));
  }
};
BOOST_DESCRIBE_STRUCT(GetPlaceableJson, (session::BaseZevApiGetRequest<PlaceableJsonResponse>),
                      (ID))

/// A space can store only what is placed in itself.
class StorePlaceableJsonRequest
    : public session::BaseZevApiBearerPostRequest<commerce::CartBuyResponse> {
 public:
  std::string ID;  // of the space
  std::string Json;

 protected:
  std::string CreateUrl() override {
    return session::ApiUrl("/api/v1/virtual-space/constructor/store");
  }
  engine::WebForm CreateForm() override {
    return {{"virtual_space_id", ID}, {"objects_json", Json}};
  }
  session::SpacesMay Spaces() const override {
    return content::LoadAllCatalogs::IsOpenSpace(ID) ? session::SpacesMay::Send
                                                     : session::SpacesMay::NotSend;
  }
  bool IsQueued() const override { return true; }  // the last state counts
};
BOOST_DESCRIBE_STRUCT(StorePlaceableJsonRequest,
                      (session::BaseZevApiBearerPostRequest<commerce::CartBuyResponse>), (ID, Json))

}  // namespace zevrin::rooms::meetups
