/*
 * Describes the backend's answers about a user's batteries and the requests that fetch, harvest
 * and activate them. Each request supplies its address, while sending and reading are left to the
 * base classes. The structs mirror the answers through their Boost.Describe lists, so a new field
 * has to be added to the list too. Activating single batteries is the one request here with state
 * of its own, a queue of ids.
 */
#pragma once
#include "commerce/HarvestRequest.h"
#include "commerce/PageLinks.h"
#include "engine/text/Format.h"

// The battery program: batteries that have been activated produce energy, which is stored up to a
// capacity until their owner harvests it.
namespace zevrin::commerce {

struct BatteriesUnits {
  int units = 0;  // batteries
  int tokens = 0;
};
BOOST_DESCRIBE_STRUCT(BatteriesUnits, (), (units, tokens))

struct BatteriesBalance {
  float energy_per_second = 0;
  float energy_produced = 0;  // and stored now
  float energy_left = 0;
};
BOOST_DESCRIBE_STRUCT(BatteriesBalance, (), (energy_per_second, energy_produced, energy_left))

struct BatteriesFactory {
  int capacity = 0;
};
BOOST_DESCRIBE_STRUCT(BatteriesFactory, (), (capacity))

struct UserBatteriesData {
  BatteriesUnits active, inactive;
  BatteriesBalance balance;
  BatteriesFactory factory;
  std::string email;
};
BOOST_DESCRIBE_STRUCT(UserBatteriesData, (), (active, inactive, balance, factory, email))

struct UserBatteriesInfo {
  // A second level of data: the balance is at response.data.data.balance, since ZevResponse has a
  // data of its own.
  UserBatteriesData data;
};
BOOST_DESCRIBE_STRUCT(UserBatteriesInfo, (), (data))
using BatteriesResponse = session::ZevResponse<UserBatteriesInfo>;

class BatteriesGetApiRequest : public session::BaseZevApiBearerGetRequest<BatteriesResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/batteries"); }
};
BOOST_DESCRIBE_STRUCT(BatteriesGetApiRequest,
                      (session::BaseZevApiBearerGetRequest<BatteriesResponse>), ())

struct BatteriesStatisticsDay {
  std::string date;
  float energy_produced = 0;
  bool is_harvest_day = false;
  int active_batteries = 0;
  int storage_capacity = 0;
  float energy_per_second = 0;
};
BOOST_DESCRIBE_STRUCT(BatteriesStatisticsDay, (),
                      (date, energy_produced, is_harvest_day, active_batteries, storage_capacity,
                       energy_per_second))

struct BatteriesStatistics {
  std::vector<BatteriesStatisticsDay> data;
};
BOOST_DESCRIBE_STRUCT(BatteriesStatistics, (), (data))
using BatteriesStatisticsResponse = session::ZevResponse<BatteriesStatistics>;

class BatteriesStatisticsGetApiRequest
    : public session::BaseZevApiBearerGetRequest<BatteriesStatisticsResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/batteries/statistics"); }
};
BOOST_DESCRIBE_STRUCT(BatteriesStatisticsGetApiRequest,
                      (session::BaseZevApiBearerGetRequest<BatteriesStatisticsResponse>), ())

struct BatteryData {
  int id = 0;
  int tokens = 0;  // all the energy that it gives
  float tokens_harvested = 0;
  int order_id = 0;
  std::string data;
  float fullness = 0;  // percent
  bool is_activated = false;
  std::string activated_at;
  std::string last_harvest_at;
};
BOOST_DESCRIBE_STRUCT(BatteryData, (),
                      (id, tokens, tokens_harvested, order_id, data, fullness, is_activated,
                       activated_at, last_harvest_at))

struct BatteriesPageMeta {
  int current_page = 0;
  int from = 0;
  std::string path;
  int per_page = 0;
  int to = 0;
};
BOOST_DESCRIBE_STRUCT(BatteriesPageMeta, (), (current_page, from, path, per_page, to))

struct BatteriesPage {
  // Also nested, so batteries are at response.data.data, with links and meta beside them.
  std::vector<BatteryData> data;
  PageLinks links;
  BatteriesPageMeta meta;
};
BOOST_DESCRIBE_STRUCT(BatteriesPage, (), (data, links, meta))
using BatteriesPageResponse = session::ZevResponse<BatteriesPage>;

/// Asks for a page of the active batteries, or of the others.
class BatteriesMoreGetRequest : public session::BaseZevApiBearerGetRequest<BatteriesPageResponse> {
 public:
  bool IsActive = false;
  // Pages are counted from 1. Page and IsActive go into the address, so both must be set before
  // sending.
  int Page = 1;

 protected:
  std::string CreateUrl() override {
    return session::ApiUrl(
        engine::Format("/api/v1/user/batteries/more?is_active={0}&page={1}", IsActive, Page));
  }
};
BOOST_DESCRIBE_STRUCT(BatteriesMoreGetRequest,
                      (session::BaseZevApiBearerGetRequest<BatteriesPageResponse>),
                      (IsActive, Page))

class BatteriesHarvestPostRequest : public HarvestRequest {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/batteries/harvest"); }
};
BOOST_DESCRIBE_STRUCT(BatteriesHarvestPostRequest, (HarvestRequest), ())

class BatteriesActivateAllPostRequest : public session::TransactionRequest<BoolDataResponse> {
 protected:
  // Without an id in the path, unlike the request for a single battery.
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/batteries/activate"); }
  const char* SuccessKey() const override { return ui::AppConstants::Done; }
};
BOOST_DESCRIBE_STRUCT(BatteriesActivateAllPostRequest,
                      (session::TransactionRequest<BoolDataResponse>), ())

struct BatteriesActivateStats : BatteryData {
  float energy_per_second = 0;
};
// Naming BatteryData as the base makes its fields part of the description, so they needn't be
// listed again.
BOOST_DESCRIBE_STRUCT(BatteriesActivateStats, (BatteryData), (energy_per_second))
using BatteriesActivateResponse = session::ZevResponse<BatteriesActivateStats>;

/// Who activates another one meanwhile has that done next.
class BatteryActivatePostRequest : public session::TransactionRequest<BatteriesActivateResponse> {
 public:
  // Set it before each Send. Finish overwrites it with the next id in the queue, so it doesn't
  // keep what a caller wrote last.
  int BatteryId = 0;

  // While busy, a new id is only noted; one that is already in the queue goes to the base class
  // instead and isn't added twice.
  void Send() override;
  // The first id is the one under way, so one entry means that nothing waits. It still counts
  // while the base class handles the answer, as Finish removes it afterwards.
  bool HasMore() const { return wished_.size() > 1; }

 protected:
  bool IsQueued() const override { return true; }
  void Finish(const engine::WebRequest& request) override;
  std::string CreateUrl() override {
    // Built from the current BatteryId: 7 gives /api/v1/user/batteries/7/activate. Finish
    // therefore changes the id before it creates the next request.
    return session::ApiUrl(engine::Format("/api/v1/user/batteries/{0}/activate", BatteryId));
  }
  std::string Ordered() const override { return std::to_string(BatteryId); }
  const char* SuccessKey() const override { return ui::AppConstants::Done; }

 private:
  // In order of asking and without duplicates. Sending 7, 9 and 7 again gives 7, 9; once 7 is
  // finished, 9 moves to the front and is started. A Send while idle empties it first.
  std::vector<int> wished_;  // the first is under way
};
BOOST_DESCRIBE_STRUCT(BatteryActivatePostRequest,
                      (session::TransactionRequest<BatteriesActivateResponse>), (BatteryId))

}  // namespace zevrin::commerce
