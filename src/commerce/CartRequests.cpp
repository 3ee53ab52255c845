/*
 * Gives the three cart requests their addresses, which share one path, and flattens the groups of
 * an answer into a single list of plots.
 */
#include "commerce/CartRequests.h"

namespace zevrin::commerce {

using engine::LogInfo;
using session::ApiUrl;

// Copies the plots group by group, in the order of the answer: groups of 2 and 3 plots give 5, and
// an empty cart gives an empty list.
std::vector<map::Parcel> CartListResponse::GetAllParcels() const {
  std::vector<map::Parcel> all;
  for (const auto& group : data) all.insert(all.end(), group.parcels.begin(), group.parcels.end());
  return all;
}

std::string CartListGetApiRequest::CreateUrl() {
  LogInfo("CartListGetApiRequest - send", this);
  return ApiUrl("/api/v1/user/cart");
}

std::string CartAddParcelApiRequest::CreateUrl() {
  LogInfo("CartAddParcelApiRequest - send", this);
  return ApiUrl("/api/v1/user/cart");
}

std::string CartDeleteParcelApiRequest::CreateUrl() {
  LogInfo("CartDeleteParcelApiRequest - send", this);
  if (ParcelId < 1) {
    engine::LogError("CartDeleteParcelApiRequest assign value to 'ParcelId' first!", this);
  }
  return ApiUrl("/api/v1/user/cart?parcel_id=" + std::to_string(ParcelId));
}

engine::WebRequest CartDeleteParcelApiRequest::CreateRequest() {
  // The plot's id travels in the address, so there is no form to build, only the bearer to add.
  engine::WebRequest request("DELETE", CreateUrl());
  session::AddBearer(request);
  return request;
}

}  // namespace zevrin::commerce
