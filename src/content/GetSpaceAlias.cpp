#include "content/GetSpaceAlias.h"

#include "ui/AppUIHelper.h"

using zevrin::content::SpaceAliaseResponse;

bool engine::JsonForm<SpaceAliaseResponse>::Read(JsonReader& reader, const Json& json,
                                                 SpaceAliaseResponse& response) {
  response.hasList = json["data"].IsList();
  FromJson(json["data"], response.data, reader);
  return response.hasList;
}

engine::Json engine::JsonForm<SpaceAliaseResponse>::Write(const SpaceAliaseResponse& response) {
  return Json::Object{{"data", ToJson(response.data)}};
}

namespace zevrin::content {

bool GetSpaceAlias::IsCacheCurrent() {
  return cachedResponse && cachedLanguage_ == ui::AppUIHelper::GetLocaleByEnum();
}

void GetSpaceAlias::OnSuccessCallback(const SpaceAliaseResponse& response) {
  cachedResponse = response;
  cachedLanguage_ = ui::AppUIHelper::GetLocaleByEnum();
  engine::LogInfo("[GetSpaceAlias] Response cached", this);
  OnGetSpaceAliasSuccess.Raise(response);
  BaseZevApiRequest::OnSuccessCallback(response);
}

}  // namespace zevrin::content
