/*
 * Supplies the addresses for reading coin limits and for booking a coin, and the forms of the
 * bookings. The Zvn requests name their room in the query, while the Vantoria ones carry no
 * parameter. Each of these methods also writes a log line.
 */
#include "commerce/coins/LimitedCoinRequests.h"

namespace zevrin::commerce::coins {

using engine::LogInfo;
using session::ApiUrl;

std::string GetVantoriaLimitApiRequest::CreateUrl() {
  LogInfo("GetVantoriaLimitApiRequest CreateUrl", this);
  return ApiUrl("/api/v1/vantoria/limits");
}

std::string GetVantoriaPersonalLimitApiRequest::CreateUrl() {
  LogInfo("GetVantoriaPersonalLimitApiRequest CreateUrl", this);
  return ApiUrl("/api/v1/vantoria/user/limits");
}

std::string PostVantoriaCoinsApiRequest::CreateUrl() {
  LogInfo("PostVantoriaCoinsApiRequest CreateUrl", this);
  return ApiUrl("/api/v1/vantoria/coins/collect");
}

engine::WebForm PostVantoriaCoinsApiRequest::CreateForm() {
  LogInfo("Post VantoriaCoins Api Request", this);
  // The form names neither the coin nor an amount.
  return {};
}

std::string GetZVNCoinsLimitApiRequest::CreateUrl() {
  LogInfo("GetZVNCoinsLimitApiRequest CreateUrl", this);
  // The room is read when the address is built, so room_uid has to be set before sending.
  return ApiUrl("/api/v1/zvn-coins/limits?room_uid=" + room_uid);
}

std::string PostZvnCoinsApiRequest::CreateUrl() {
  LogInfo("Post ZVN CoinsApiRequest CreateUrl", this);
  return ApiUrl("/api/v1/zvn-coins/collect?room_uid=" + room_uid);
}

engine::WebForm PostZvnCoinsApiRequest::CreateForm() {
  LogInfo("Post ZVN Coins Api Request", this);
  return {};
}

}  // namespace zevrin::commerce::coins
