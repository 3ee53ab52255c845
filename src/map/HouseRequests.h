#pragma once
#include <cstdint>

#include "map/HouseRecords.h"
#include "session/Transaction.h"

namespace zevrin::map {

/// Asks for all kinds of houses and where they stand.
class GetHousesApiRequest : public session::BaseZevApiGetRequest<HousesResponse> {
 protected:
  std::string CreateUrl() override;
};
BOOST_DESCRIBE_STRUCT(GetHousesApiRequest, (session::BaseZevApiGetRequest<HousesResponse>), ())

/// Asks for the houses that the person can still place.
class GetAvailableHousesRequest : public session::BaseZevApiBearerGetRequest<HousesResponse> {
 protected:
  std::string CreateUrl() override;
};
BOOST_DESCRIBE_STRUCT(GetAvailableHousesRequest,
                      (session::BaseZevApiBearerGetRequest<HousesResponse>), ())

/// Puts one of them on his land.
class PlaceHousesApiRequest : public session::TransactionRequest<HouseAndGroundBuyData> {
 public:
  int Id = 0;  // of its kind
  int Angle = 0;
  std::vector<int> Parcels;

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
  std::string Ordered() const override {
    return Parcels.empty() ? "" : std::to_string(Parcels.front());
  }
  const char* DoubtKey() const override { return "perhapsplaced"; }  // it costs nothing
};
BOOST_DESCRIBE_STRUCT(PlaceHousesApiRequest, (session::TransactionRequest<HouseAndGroundBuyData>),
                      (Id, Angle, Parcels))

/// Asks for the houses that are sold with their land.
class ZevHouseGroundApiRequest
    : public session::BaseZevApiBearerGetRequest<HouseAndGroundResponse> {
 protected:
  std::string CreateUrl() override;
};
BOOST_DESCRIBE_STRUCT(ZevHouseGroundApiRequest,
                      (session::BaseZevApiBearerGetRequest<HouseAndGroundResponse>), ())

struct MapParcel {
  int id = 0;
  int x = 0;
  int y = 0;
};
BOOST_DESCRIBE_STRUCT(MapParcel, (), (id, x, y))

using MapParcelsResponse = session::ZevResponse<MapParcel>;

/// Asks where a plot lies.
class MapParcelsApiRequests : public session::BaseZevApiBearerGetRequest<MapParcelsResponse> {
 public:
  MapParcelsResponse Response;  // the last that came
  std::int64_t parcelId = 0;

  void SetParcelId(std::int64_t id) { parcelId = id; }

 protected:
  std::string CreateUrl() override;
  void OnSuccessCallback(const MapParcelsResponse& response) override;
};
BOOST_DESCRIBE_STRUCT(MapParcelsApiRequests,
                      (session::BaseZevApiBearerGetRequest<MapParcelsResponse>),
                      (parcelId, SetParcelId))

}  // namespace zevrin::map
