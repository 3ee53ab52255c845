/*
 * Lets members read and change what is kept about them, and ask whether an address has some
 * privilege. Changes go straight into the Person that the backend hands over, and those of name
 * and picture end in GetProfile, so that the client gets the record as it now stands. Pictures are
 * files in one folder, and the profile holds just a file's name.
 */
#include <algorithm>

#include "engine/platform/Files.h"
#include "engine/platform/Locales.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/text/Numbers.h"
#include "engine/web/ServedFolder.h"
#include "local/backend/Paths.h"
#include "local/backend/Words.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

// GetProfile builds addresses with this, and AddProfilePaths serves the files under it, so both
// change together.
constexpr char kPictures[] = "/storage/people/";

namespace fs = std::filesystem;

Json GetProfile(BackendData&, Person& self, const HttpRequest& request) {
  Json profile = engine::ToJson(self.profile);
  // The address takes the host from the request, so it leads back to the server by the name that
  // the client used. Without a picture the field stays as ToJson has set it.
  if (const auto& picture = self.profile.avatar; !picture.empty()) {
    profile.Set("avatar", "http://" + request.headers.Get("Host") + kPictures + picture);
  }
  profile.Set("auth_method", Say(request, self.profile.auth_method));
  return profile;
}

Json PatchProfile(BackendData& data, Person& self, const HttpRequest& request) {
  self.profile.name = Needed(request.Form(), "name");
  return GetProfile(data, self, request);
}

// Looks at the first octets only, those of a PNG or a JPEG, whatever the file was called.
bool IsPicture(std::string_view octets) {
  return octets.starts_with("\x89PNG") || octets.starts_with("\xFF\xD8\xFF");
}

/// Under a new name each time, as clients keep what they have fetched. None takes it away.
void ChangePicture(const fs::path& folder, Person& self, const std::string& octets) {
  // Comes before any change, so a refusal leaves the old picture in place. No octets at all are
  // allowed: that takes the picture away.
  if (!octets.empty() && !IsPicture(octets)) throw Refusal(422, "That is no picture");
  const std::string name = octets.empty() ? "" : engine::ToHex(engine::RandomOctets(16));
  // The new file is written before the profile names it, and the old one goes last, so the profile
  // doesn't name a file that has just been removed.
  if (!name.empty()) engine::WriteFile(folder / name, octets);
  const std::string before = std::exchange(self.profile.avatar, name);
  // With an error code to fill, remove doesn't throw: an old file that can't be deleted doesn't
  // spoil the change.
  std::error_code gone;
  if (!before.empty()) fs::remove(folder / before, gone);
}

Json GetLanguage(BackendData&, Person& self, const HttpRequest&) {
  return self.language;
}

Json SetLanguage(BackendData&, Person& self, const HttpRequest& request) {
  const auto language = Needed(request.Form(), "language");
  // Only the codes of known locales are kept, and they must match exactly.
  if (std::ranges::count(engine::Locales::All(), language, &engine::Locale::code) == 0) {
    throw Refusal(422, "That language isn't spoken here");
  }
  return self.language = language;
}

Json CheckPrivilege(BackendData& data, Person&, const HttpRequest& request) {
  const auto form = request.Form();
  const auto email = Needed(form, "email"), privilege = Needed(form, "privilege");
  // One and the same person must have both the address and the privilege. An unknown address gives
  // false, not a refusal.
  return std::ranges::any_of(data.people, [&](const Person& person) {
    const auto& own = person.privileges;
    return person.profile.email == email && std::ranges::find(own, privilege) != own.end();
  });
}

/// The code of whoever brought somebody here is his id.
Json RegisterReferral(BackendData& data, Person& self, const HttpRequest& request) {
  const auto id = engine::ParseNumber<int>(Needed(request.Form(), "ref"));
  // A code that is no number is looked up as 0. The next line compares pointers, so self must be
  // the entry in data.people itself for his own code to be refused.
  const Person* sponsor = FindPerson(data, id.value_or(0));
  if (!sponsor || sponsor == &self) throw Refusal(404, "Nobody has that code");
  // A later call with another code replaces the sponsor.
  self.sponsor = sponsor->profile.user_id;
  Json user;
  user.Set("id", self.profile.user_id);
  user.Set("email", self.profile.email);
  user.Set("driver", self.profile.auth_method);
  user.Set("sponsor_id", self.sponsor);
  return user;
}

}  // namespace

void AddProfilePaths(Backend& backend, const fs::path& pictures) {
  backend.AnswerMembers("POST " + std::string(kPicturePath),
                        [pictures](auto& data, Person& self, const HttpRequest& request) {
                          ChangePicture(pictures, self, request.Form().Get("avatar"));
                          return GetProfile(data, self, request);
                        });
  // Raw, so pictures are fetched without a member being asked for. The folder is made once and
  // kept in the function.
  backend.AnswerRaw(std::string("GET ") + kPictures + "*",
                    [folder = engine::ServedFolder(pictures)](auto&, const HttpRequest& request) {
                      return folder(request);
                    });
  backend.AnswerMembers("GET /api/v1/profile", GetProfile);
  backend.AnswerMembers("PATCH /api/v1/profile", PatchProfile);
  backend.AnswerMembers("GET /api/v1/profile/language", GetLanguage);
  backend.AnswerMembers("POST /api/v1/profile/language", SetLanguage);
  backend.AnswerMembers("POST /api/v1/privileges/check", CheckPrivilege);
  backend.AnswerMembers("POST /api/v1/referral/register", RegisterReferral);
}

}  // namespace zevrin::local
