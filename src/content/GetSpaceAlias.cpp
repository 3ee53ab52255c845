/*
 * Converts the backend's list of spaces from and to JSON and keeps the latest answer for the whole
 * run.
 */
#include "content/GetSpaceAlias.h"

using zevrin::content::SpaceAliaseResponse;

bool engine::JsonForm<SpaceAliaseResponse>::Read(JsonReader& reader, const Json& json,
                                                 SpaceAliaseResponse& response) {
  response.hasList = json["data"].IsList();
  FromJson(json["data"], response.data, reader);
  // Only the list itself decides: an empty one succeeds, while a null in its place fails.
  return response.hasList;
}

engine::Json engine::JsonForm<SpaceAliaseResponse>::Write(const SpaceAliaseResponse& response) {
  return Json::Object{{"data", ToJson(response.data)}};
}

namespace zevrin::content {

void GetSpaceAlias::OnSuccessCallback(const SpaceAliaseResponse& response) {
  // The cache is filled before anybody is told, so listeners already find the new answer there.
  cachedResponse = response;
  isOutdated = false;
  engine::LogInfo("[GetSpaceAlias] Response cached", this);
  OnGetSpaceAliasSuccess.Raise(response);
  BaseZevApiRequest::OnSuccessCallback(response);
}

}  // namespace zevrin::content
