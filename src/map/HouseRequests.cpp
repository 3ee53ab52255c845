/*
 * Supplies the addresses for the house and plot requests, and the form that places a house.
 * Sending and reading the answers is left to the base classes.
 */
#include "map/HouseRequests.h"

namespace zevrin::map {

using engine::LogInfo;
using session::ApiUrl;

std::string GetHousesApiRequest::CreateUrl() {
  LogInfo("[GetHousesApiRequest] CreateUrl /api/v1/houses/list", this);
  return ApiUrl("/api/v1/houses/list");
}

std::string GetAvailableHousesRequest::CreateUrl() {
  LogInfo("[GetHousesApiRequest] CreateUrl /api/v1/houses/available", this);
  return ApiUrl("/api/v1/houses/available");
}

std::string PlaceHousesApiRequest::CreateUrl() {
  LogInfo("[HouseAndGroundBuyApiRequest] CreateUrl /api/v1/houses/place", this);
  return ApiUrl("/api/v1/houses/place");
}

engine::WebForm PlaceHousesApiRequest::CreateForm() {
  engine::WebForm form;
  form.Add("id", Id);
  form.Add("angle", Angle);
  for (std::size_t i = 0; i < Parcels.size(); ++i) {
    // Each plot gets an indexed field of its own: plots 17 and 18 become parcels[0]=17 and
    // parcels[1]=18.
    form.Add("parcels[" + std::to_string(i) + ']', Parcels[i]);
  }
  return form;
}

std::string ZevHouseGroundApiRequest::CreateUrl() {
  LogInfo("[ZevHouseGroundApiRequest] CreateUrl /api/v1/house-and-ground", this);
  return ApiUrl("/api/v1/house-and-ground");
}

std::string MapParcelsApiRequests::CreateUrl() {
  // The id is part of the path, so it has to be set before the request is sent.
  return ApiUrl("/api/v1/maps/parcels/" + std::to_string(parcelId));
}

void MapParcelsApiRequests::OnSuccessCallback(const MapParcelsResponse& response) {
  // Kept before the event is raised, so listeners that read Response find this answer.
  Response = response;
  onSuccess.Raise(response);
}

}  // namespace zevrin::map
