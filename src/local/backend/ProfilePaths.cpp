#include <algorithm>

#include "engine/platform/Locales.h"
#include "engine/text/Numbers.h"
#include "local/backend/Paths.h"
#include "local/backend/Words.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

Json GetProfile(BackendData&, Person& self, const HttpRequest& request) {
  Json profile = engine::ToJson(self.profile);
  profile.Set("auth_method", Say(request, self.profile.auth_method));
  return profile;
}

Json PatchProfile(BackendData& data, Person& self, const HttpRequest& request) {
  self.profile.name = Needed(request.Form(), "name");
  return GetProfile(data, self, request);
}

Json GetLanguage(BackendData&, Person& self, const HttpRequest&) {
  return self.language;
}

Json SetLanguage(BackendData&, Person& self, const HttpRequest& request) {
  const auto language = Needed(request.Form(), "language");
  if (std::ranges::count(engine::Locales::All(), language, &engine::Locale::code) == 0) {
    throw Refusal(422, "That language isn't spoken here");
  }
  return self.language = language;
}

Json CheckPrivilege(BackendData& data, Person&, const HttpRequest& request) {
  const auto form = request.Form();
  const auto email = Needed(form, "email"), privilege = Needed(form, "privilege");
  return std::ranges::any_of(data.people, [&](const Person& person) {
    const auto& own = person.privileges;
    return person.profile.email == email && std::ranges::find(own, privilege) != own.end();
  });
}

/// The code of whoever brought somebody here is his id.
Json RegisterReferral(BackendData& data, Person& self, const HttpRequest& request) {
  const auto id = engine::ParseNumber<int>(Needed(request.Form(), "ref"));
  const Person* sponsor = FindPerson(data, id.value_or(0));
  if (!sponsor || sponsor == &self) throw Refusal(404, "Nobody has that code");
  self.sponsor = sponsor->profile.user_id;
  Json user;
  user.Set("id", self.profile.user_id);
  user.Set("email", self.profile.email);
  user.Set("driver", self.profile.auth_method);
  user.Set("sponsor_id", self.sponsor);
  return user;
}

}  // namespace

void AddProfilePaths(Backend& backend) {
  backend.AnswerMembers("GET /api/v1/profile", GetProfile);
  backend.AnswerMembers("PATCH /api/v1/profile", PatchProfile);
  backend.AnswerMembers("GET /api/v1/profile/language", GetLanguage);
  backend.AnswerMembers("POST /api/v1/profile/language", SetLanguage);
  backend.AnswerMembers("POST /api/v1/privileges/check", CheckPrivilege);
  backend.AnswerMembers("POST /api/v1/referral/register", RegisterReferral);
}

}  // namespace zevrin::local
