#include <algorithm>

#include "engine/text/Numbers.h"
#include "local/backend/Paths.h"
#include "local/backend/Words.h"

// What people can present: a few pages that the festival brings along.

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

constexpr int kDocument = 1, kPages = 4;

/// Whoever has made a meetup, in whatever space.
bool MayPresent(const BackendData& data, const Person& person) {
  return std::ranges::any_of(data.meetups, [&](const Meetup& meetup) {
    return std::ranges::any_of(meetup.participants, [&](const Participant& each) {
      return each.user_id == person.profile.user_id && each.rights != Participant().rights;
    });
  });
}

Json GetDocuments(BackendData& data, Person& self, const HttpRequest& request) {
  if (!MayPresent(data, self)) return Json::List();
  Json document;
  document.Set("id", kDocument);
  document.Set("name", Say(request, "How to make a space"));
  document.Set("user", self.profile.user_id);
  return Json::List{document};
}

/// All have the same pages, but each a link of his own: by that a presenter whose line was away
/// knows whether somebody else presents by then.
Json GetPage(BackendData&, Person& self, const HttpRequest& request) {
  const int document = engine::ParseNumber<int>(request.wildcards.at(0)).value_or(0);
  const int page = engine::ParseNumber<int>(request.wildcards.at(1)).value_or(0);
  if (document != kDocument || page < 1 || page > kPages) {
    throw Refusal(404, "There is no such page");
  }
  Json answer;
  answer.Set("path", "http://" + request.headers.Get("Host") + "/spaces/Festival/pages/" +
                         std::to_string(page) + ".png?" + std::to_string(self.profile.user_id));
  return answer;
}

}  // namespace

void AddDocumentPaths(Backend& backend) {
  backend.AnswerMembers("GET /api/v1/pdf", GetDocuments);
  backend.AnswerMembers("GET /api/v1/pdf/page/*/*", GetPage);
}

}  // namespace zevrin::local
