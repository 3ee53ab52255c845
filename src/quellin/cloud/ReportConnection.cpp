#include "quellin/cloud/ReportConnection.h"

#include "engine/loop/Clock.h"
#include "engine/text/Hash.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/cloud/SavePrefs.h"
#include "quellin/foundation/Prefs.h"

namespace quellin::cloud {
namespace {

std::string AnalyticsId(const std::string& projectId, const CloudUniqueId& uniqueId) {
  const auto key = TextOf("Quellin.Proj", projectId, ".Id", uniqueId, ".AnalyticsId");
  auto id = Prefs().GetString(key);
  if (id.empty()) {
    id = engine::NewGuid();
    Prefs().SetString(key, id);
    SavePrefs();
  }
  return id;
}

engine::Task<> SendReport(std::shared_ptr<RequestFactory> requestFactory, Request request) {
  try {
    co_await requestFactory->SendRequest(std::move(request));
  } catch (const RequestException&) {
  }
}

}  // namespace

void ReportConnection(RequestFactory& requestFactory, const RuntimeSettings& settings,
                      const CloudUniqueId& uniqueId) {
  if (settings.projectID.empty()) return;
  const auto now = engine::Clock::Utc().time_since_epoch();
  engine::Json report;
  report.Set("timestamp_ms", std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
  report.Set("analytics_id", AnalyticsId(settings.projectID, uniqueId));
  report.Set("event_name", "connection");
  report.Set("sdk_ver", settings.SdkVersion());
  report.Set("rs_ver", settings.RsVersion());
  report.Set("sim_slug", settings.simulatorSlug);
  report.Set("schema_id", settings.schemaID);
  SendReport(requestFactory.shared_from_this(), {.name = "AnalyticsClient.Analytics",
                                                 .method = "POST",
                                                 .basePath = "/analytics",
                                                 .body = engine::WriteJson(report)})
      .Forget();
}

}  // namespace quellin::cloud
