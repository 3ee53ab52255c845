/*
 * Fetches the rights in a named space from the backend and turns them into events, in the order of
 * the answer. Check settles the name, Ask sends the request, Read parses the body and Tell raises
 * the events. The plot check needs no request, since it goes by the parcel id in ZevConfig.
 */
#include "session/account/Privileges.h"

#include "engine/scene/MainScene.h"
#include "engine/text/Encoding.h"
#include "engine/text/Numbers.h"
#include "session/BaseZevApiRequest.h"
#include "session/ZevConfig.h"

namespace zevrin::session::account {

using engine::LogWarning;

void NewPrivileges::Check() {
  if (defaultSceneName.empty()) {
    // An additively loaded scene isn't the main one, even when it is active. The name is kept, so
    // later checks ask for the same space until SetDefaultSceneName changes it.
    defaultSceneName = engine::MainScene().Name();
    engine::LogInfo("[NewPrivileges] name set to active sceneName: " + defaultSceneName, this);
  }
  CheckPrivileges(defaultSceneName);
}

engine::Routine NewPrivileges::Ask(std::string space) {
  if (!ZevConfig::IsTokenSet()) {
    LogWarning("[NewPrivileges] ZevAuthorizationToken empty. Can't check " + space, this);
    co_return;
  }
  const auto address =
      ApiUrl("/api/v1/privileges/space-privileges?space_name=") + engine::PercentEncode(space);
  engine::WebRequest request("GET", address);
  AddBearer(request);
  co_await SendAndLog(request);
  if (HasSucceeded(request)) Read(request.Body());
}

void NewPrivileges::Read(const std::string& body) {
  if (body.empty()) return LogWarning("[NewPrivileges] Empty privileges data received", this);
  try {
    const auto answer = engine::ParseJson(body);
    if (!answer["data"].IsObject()) throw std::runtime_error("There is no object \"data\"");
    // Rights before a bad value have already been told when the exception ends the loop; those
    // after it are skipped.
    for (const auto& [right, value] : answer["data"].Members()) {
      const auto isGranted = engine::ParseFlag(value.Text());
      if (!isGranted) throw std::runtime_error(right + " is neither true nor false");
      Tell(right, *isGranted);
    }
  } catch (const std::exception& problem) {
    LogWarning(std::string("[NewPrivileges] Failed to parse privileges data: ") + problem.what(),
               this);
  }
}

void NewPrivileges::Tell(const std::string& right, bool isGranted) {
  const auto names = [&](const char* word) { return right.find(word) != right.npos; };
  // Streaming is told either way and ends here, so "stream_kick" raises no kick, while a granted
  // "mute_and_kick" raises both mute and kick.
  if (names("stream")) return OnStreamingRights.Raise(isGranted);
  if (!isGranted) return;
  if (names("objectplacing")) OnObjectPlacingRights.Raise();
  if (names("mute")) OnMuteRights.Raise();
  if (names("kick")) OnKickRights.Raise();
}

void ParcelChecker::CheckParcel() {
  if (ZevConfig::parcelId == 0) return OnHadNotParcel.Raise();
  OnHadParcel.Raise(std::to_string(ZevConfig::parcelId));
}

}  // namespace zevrin::session::account
