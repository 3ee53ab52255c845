/*
 * Declares the cart as the backend sends it, and the requests that read it, add a plot and take
 * one out. All three yield a CartListResponse, so a single handler can take their answers.
 * ParcelId has to be set before sending, because the form or the address is built from it at that
 * moment.
 */
#pragma once
#include "map/Parcel.h"
#include "session/BaseZevApiRequest.h"

// The cart of land plots, which the backend keeps. Each of its requests answers with all of it.

namespace zevrin::commerce {

// The sums arrive ready-made and aren't recalculated here. The price of a whole cart is the sum of
// total_sale over its groups, not of total.
struct CartListGroup {
  float total = 0;
  float sale_percent = 0;
  float total_sale = 0;  // what it costs with that taken off
  std::vector<map::Parcel> parcels;
};
BOOST_DESCRIBE_STRUCT(CartListGroup, (), (total, sale_percent, total_sale, parcels))

struct CartListResponse : session::ZevResponse<std::vector<CartListGroup>> {
  std::vector<map::Parcel> GetAllParcels() const;
};
// No members are listed because data, which GetAllParcels() walks through, comes from the base.
BOOST_DESCRIBE_STRUCT(CartListResponse, (session::ZevResponse<std::vector<CartListGroup>>), ())

class CartListGetApiRequest : public session::BaseZevApiBearerGetRequest<CartListResponse> {
 protected:
  std::string CreateUrl() override;
};
BOOST_DESCRIBE_STRUCT(CartListGetApiRequest,
                      (session::BaseZevApiBearerGetRequest<CartListResponse>), ())

class CartAddParcelApiRequest : public session::BaseZevApiBearerPostRequest<CartListResponse> {
 public:
  int ParcelId = 0;

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override { return {{"parcel_id", std::to_string(ParcelId)}}; }
};
BOOST_DESCRIBE_STRUCT(CartAddParcelApiRequest,
                      (session::BaseZevApiBearerPostRequest<CartListResponse>), (ParcelId))

class CartDeleteParcelApiRequest : public session::BaseZevApiBearerDeleteRequest<CartListResponse> {
 public:
  // Starts below 1, so that CreateUrl() can tell an id that was never set and log it.
  int ParcelId = -1;

 protected:
  std::string CreateUrl() override;
  engine::WebRequest CreateRequest() override;
};
BOOST_DESCRIBE_STRUCT(CartDeleteParcelApiRequest,
                      (session::BaseZevApiBearerDeleteRequest<CartListResponse>), (ParcelId))

}  // namespace zevrin::commerce
