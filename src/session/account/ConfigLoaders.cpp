/*
 * Fetches a named value from the backend and hands its JSON on unparsed; separately, turns a JSON
 * list of catalogs into one event per address. The loader starts by itself and ends each request
 * in one of its two events. The two components don't call each other: Parse() takes its text from
 * whoever calls it.
 */
#include "session/account/ConfigLoaders.h"

#include "engine/scene/Foreign.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::session::account {

using engine::LogInfo;

void ZevConfigsLoader::SendRequest() {
  // Without a key nothing is sent and neither event is raised, so listeners hear nothing.
  if (key.empty()) return engine::LogError("[ZevConfigsLoader] config key is not set", this);
  StartRoutine(Load());
}

engine::Routine ZevConfigsLoader::Load() {
  // The value is handed on as it was sent: what stands between this and the closing brace.
  constexpr std::string_view kOpening = R"({"data":)";

  // While Foreign::Acts() holds, the path set on the component is ignored in favour of the
  // constant one.
  engine::WebRequest request("GET", ApiUrl((engine::Foreign::Acts() ? kPath : path) + key));
  AddBearer(request);
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() != engine::WebResult::Success) co_return Fail(request.Error());

  const std::string body = request.Body();
  // Keeps the subtraction below from wrapping round: a body of just 8 characters would ask for a
  // length of -1.
  if (body.size() <= kOpening.size()) co_return Fail("The answer holds no value");
  LogInfo("[ZevConfigsLoader] config " + key + " loaded:\n" + body, this);
  // Only the length of the opening is used, so the answer must have exactly this form, with
  // nothing after the value but the brace. {"data":{"a":1}} has 16 characters; 16 - 8 - 1 leaves
  // the 7 of {"a":1}.
  onConfigLoaded.Raise(body.substr(kOpening.size(), body.size() - kOpening.size() - 1));
}

void ZevConfigsLoader::Fail(const std::string& reason) {
  engine::LogWarning("[ZevConfigsLoader] config " + key + " failed to load: " + reason, this);
  onConfigFailedToLoad.Raise();
}

void ZevModulesLoader::Parse(const std::string& data) {
  const auto list = engine::FromJson<ExternalCatalogsInfo>(engine::ParseJson(data));
  // The names bind by position, so they depend on the order of the members in ExternalCatalogInfo.
  // The scenes are only logged; listeners get the address alone.
  for (const auto& [address, scenes] : list.catalogs) {
    LogInfo("[ZevModulesLoader] Received catalogURL " + address, this);
    OnURLReceived.Raise(address);
    for (const auto& scene : scenes) LogInfo("    catalog scene name " + scene, this);
  }
}

void ZevModulesLoader::DumpJSON() {
  // One catalog with the address "test" and an empty list of scenes.
  const ExternalCatalogsInfo sample{{{"test", {}}}};
  LogInfo(engine::WriteJson(engine::ToJson(sample)), this);
}

}  // namespace zevrin::session::account
