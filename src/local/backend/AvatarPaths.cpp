#include "local/backend/Paths.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

Json GetAvatar(BackendData&, Person& self, const HttpRequest&) {
  Json state;
  state.Set("data_state", self.avatar);
  return state;
}

Json SetAvatar(BackendData& data, Person& self, const HttpRequest& request) {
  Json avatar;
  try {
    avatar = engine::ParseJson(Needed(request.Query(), "data_state"));
  } catch (const engine::JsonError&) {
  }
  if (!avatar.IsObject()) throw Refusal(422, "That is no avatar");
  self.avatar = avatar;
  return GetAvatar(data, self, request);
}

// What there is to wear beside the usual. Its titles name it in the wardrobe.
Json GetCatalog(BackendData&, Person&, const HttpRequest&) {
  return engine::ParseJson(R"([{"id": 1, "title": "Cap"}, {"id": 2, "title": "Crown"}])");
}

Json GetBackpack(BackendData&, Person& self, const HttpRequest&) {
  Json items = Json::List{};
  for (const int id : self.backpack) {
    Json item;
    item.Set("catalog_id", id);
    items.Add(item);
  }
  return items;
}

}  // namespace

void AddAvatarPaths(Backend& backend) {
  backend.AnswerMembers("GET /api/v1/avatar/state/get", GetAvatar);
  backend.AnswerMembers("POST /api/v1/avatar/state/set", SetAvatar);
  backend.AnswerMembers("GET /api/v1/catalog", GetCatalog);
  backend.AnswerMembers("GET /api/v1/backpack-common", GetBackpack);
}

}  // namespace zevrin::local
