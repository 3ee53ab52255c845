/*
 * Keeps what people look like and what they own, as part of their record. Each handler gets the
 * signed-in person, and a setter first checks the text it was sent, then changes the record and
 * answers with what the matching getter would give. The avatar stays JSON as the client sent it,
 * while the look becomes a map from part to number.
 */
#include "local/backend/Paths.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

// Counts nesting downwards: with 0 left, only a plain value or an empty container passes. {"a":
// {"b": 1}} passes with 2 levels, but with 1 the inner object is reached at 0 and its member
// fails. Testing levels first also ends the recursion there.
bool IsNoDeeperThan(int levels, const Json& json) {
  const auto fits = [&](const Json& part) {
    return levels > 0 && IsNoDeeperThan(levels - 1, part);
  };
  return std::ranges::all_of(json.Items(), fits) &&
         std::ranges::all_of(json.Members(), [&](auto& member) { return fits(member.value); });
}

/// Says no with that message when the text is anything else.
Json ReadObject(const std::string& text, const char* refusal) {
  try {
    Json json = engine::ParseJson(text);
    if (json.IsObject() && IsNoDeeperThan(8, json)) return json;
  } catch (const engine::JsonError&) {
  }
  throw Refusal(422, refusal);
}

Json GetAvatar(BackendData&, Person& self, const HttpRequest&) {
  Json state;
  state.Set("data_state", self.avatar);
  return state;
}

Json SetAvatar(BackendData& data, Person& self, const HttpRequest& request) {
  // ReadObject throws before the assignment, so a refused text leaves the former avatar in place.
  self.avatar = ReadObject(Needed(request.Query(), "data_state"), "That is no avatar");
  return GetAvatar(data, self, request);
}

Json KeptLook(const Person& self) {
  Json answer;
  answer.Set("look", engine::ToJson(self.look));
  return answer;
}

Json GetLook(BackendData&, Person& self, const HttpRequest&) {
  return KeptLook(self);
}

Json SetLook(BackendData&, Person& self, const HttpRequest& request) {
  constexpr std::size_t kMostParts = 32;
  const Json look = ReadObject(Needed(request.Form(), "look"), "That is no look");
  const auto parts = engine::FromJson<std::map<std::string, int>>(look);
  if (parts.size() > kMostParts) throw Refusal(422, "Nobody can wear all that");
  // Replaces the whole look: parts that the request leaves out are no longer worn.
  self.look = parts;
  return KeptLook(self);
}

// What there is to wear beside the usual. Its titles name it in the wardrobe.
Json GetCatalog(BackendData&, Person&, const HttpRequest&) {
  return engine::ParseJson(R"([{"id": 1, "title": "Cap"}, {"id": 2, "title": "Crown"}])");
}

Json GetBackpack(BackendData&, Person& self, const HttpRequest&) {
  // Starts as a list, so that an empty backpack is answered as one too.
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
  backend.AnswerMembers("GET /api/v1/avatar/look", GetLook);
  backend.AnswerMembers("POST /api/v1/avatar/look", SetLook);
  backend.AnswerMembers("GET /api/v1/catalog", GetCatalog);
  backend.AnswerMembers("GET /api/v1/backpack-common", GetBackpack);
}

}  // namespace zevrin::local
